import type { Page } from './page'

const notice = (title: string, lead: string, parts: [heading: string, text: string][]): Page => ({
  title,
  body: `<h1>${title}</h1><p><small>${lead}</small></p>${parts
    .map(([heading, text]) => `<section class="card"><h2>${heading}</h2><p>${text}</p></section>`)
    .join('')}`,
})

export const TERMS = notice('用户协议', '这是供试用的岚禾服务器。正式的用户协议由餐厅的服务器提供。', [
  ['点餐和付款', '在这里下的单不会真的做，付的款也不会真的收。'],
  ['账号和积分', '用手机号注册就是会员。积分、红包和储值都只是演示，服务器一关就没了。'],
  ['你的信息', '怎么保存、怎么删除，见<a href="/privacy">《隐私政策》</a>。'],
])

export const PRIVACY = notice('隐私政策', '这是供试用的岚禾服务器。正式的隐私政策由餐厅的服务器提供。', [
  ['保存什么', '这台试用服务器只把你输入的内容放在内存里，关掉就没了，也不会发给任何人。'],
  ['查看和删除', '豆卷记住的称呼、口味和上次点的菜，在「会员与订单 → 豆卷记住的我」里可以一条条删掉。'],
  ['注销', '在「会员与订单 → 账号注销」里注销后，账号立即删除，订单不再和你有关联。'],
])

export const supportPage = (phone: string) =>
  notice('客服与支持', '这是供试用的岚禾服务器，这里没有人值班。正式的客服由餐厅的服务器提供。', [
    ['打电话', `<a href="tel:${phone}">${phone}</a>（试用号码，打不通）`],
    ['订单到哪一步了', '在首页左上角的菜单里点「我的订单」。'],
    ['还想加一道菜', '跟豆卷说一声，或者<a href="/m">看图点餐</a>。'],
  ])

export const NO_PAGE = notice('没有这一页', '这是供试用的岚禾服务器，只带了几个页面。', [])
