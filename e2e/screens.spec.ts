import type { Page } from '@playwright/test'
import { ordersOf, payOrder, placeOrder } from '../server/ordering/orders'
import { blocksOf } from '../server/routes/member/social'
import { writerOf } from '../server/writing/writers'
import type { RouteName, RouteParams } from '../src/services/navigation'
import { expect, test } from './app'
import { inspect } from './inspect'
import { basket, button, MAY_NOTIFY } from './steps'

// Every route on a small phone: each control tells its role and its name, and nothing sticks out sideways.

test.use({ viewport: { width: 360, height: 740 } })

const NOON = Date.parse('2030-05-01T12:00:00+08:00')
const ORDER = { id: 'o1', pickup_no: '101', status: 'making', items: [{ name: '手把肉', qty: 1 }] }

/** In the reader 豆卷 peeks in from the edge, on purpose. */
const PEEKS = /^sideways: button 豆卷：点一下跟它说话/

/** For each route a text or a name that is there once its content is, and what the route is opened with. */
const SCREENS: { [Name in RouteName]: [sign: string, params?: RouteParams[Name]] } = {
  Home: ['你好，我是豆卷'],
  Menu: ['把奶皮堡加入购物车'],
  DishDetail: ['看全部 ›', { item: { id: 'shouba', name: '手把肉', price: 88 } }],
  Cart: ['下单并去支付宝付款'],
  Delivery: ['详细地址'],
  Pickup: ['取餐号 101', { order: ORDER }],
  SharePoster: ['我的取餐号', { order: ORDER }],
  DouyinRedeem: ['抖音券码'],
  MemberCard: ['充值金额'],
  StoredValueAgreement: ['岚禾会员储值'],
  Profile: ['已接单'],
  Legal: ['用户协议', { path: '/terms', title: '用户协议' }],
  InfoList: ['准点闹钟', { kind: 'perm' }],
  About: ['运营主体'],
  BlockedUsers: ['解除拉黑：'],
  Live: ['举报或拉黑'],
  Gallery: ['图片：'],
  Checkin: ['4 星'],
  ReviewWall: ['的晒单'],
  DoujuanFace: ['摸摸豆卷的头毛'],
  DoujuanAlarm: ['加5分钟'],
  DoujuanButler: ['按住说话'],
  DoujuanMorning: ['早饭老样子'],
  DoujuanSkills: ['技能广场'],
  DoujuanRewrite: ['想怎么改豆卷'],
  DoujuanVersions: ['再改一段'],
  DoujuanSlim: ['手动记'],
  WritingHome: ['正在吵'],
  WritingSquare: ['写长文'],
  WritingRead: ['看评论', { id: 'milk-tea' }],
  WritingMe: ['编辑资料'],
  WritingMine: ['写一封信'],
  WritingEditor: ['点下面那个回形针'],
  WritingAvatar: ['现成的头像'],
  WritingPost: ['下一页', { id: 'milk-tea' }],
  WritingAuthor: ['他写的信', { id: 'w1' }],
  WritingAgent: ['他评过的', { key: 'laoma' }],
  Register: ['打字输入'],
}

interface Navigation {
  popToTop(): void
  push(name: string, params?: object): void
}

/** The chat's own handle on the navigator, from React's tree: no link and no reply may open every route. */
const navigationOf = (page: Page) =>
  button(page, '菜单').evaluateHandle((element): Navigation => {
    let view = Object.entries(element).find(([key]) => key.startsWith('__reactFiber'))?.[1]
    while (!view.memoizedProps?.navigation?.push) view = view.return
    return view.memoizedProps.navigation
  })

async function fillBasket(page: Page) {
  await page.getByLabel('把炭烤牛骨髓加入购物车').tap()
  await expect(basket(page)).toContainText('1 件')
}

const flaws = async (page: Page) => (await inspect(page)).filter((line) => !PEEKS.test(line))

test('every route opens, its controls have roles and names, and nothing sticks out', async ({ journey }) => {
  test.setTimeout(240_000)
  const { page, world } = journey
  world.now = () => NOON
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  await page.clock.install({ time: NOON })
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  const member = world.members.get('1')!
  writerOf(member).avatarUrl = '/avatar.png'
  blocksOf(member).set('g4', NOON)
  payOrder(world, placeOrder(world, member, '', { items: [{ id: 'chuanr', qty: 1 }], payment_method: 'alipay' }))
  const navigation = await navigationOf(page)
  const chat = button(page, '切到打字')

  for (const [name, [sign, params]] of Object.entries(SCREENS)) {
    await test.step(name, async () => {
      if (name !== 'Home') {
        await navigation.evaluate((navigation, to) => navigation.push(to.name, to.params), { name, params })
        await expect(chat).toBeHidden()
      }
      await expect(page.getByText(sign).or(page.getByLabel(sign)).filter({ visible: true }).first()).toBeVisible()
      // What slides in from the side is outside for a moment.
      await expect.soft.poll(() => flaws(page), { message: name }).toEqual([])
      if (name === 'Menu') await fillBasket(page)
      if (name !== 'Home') await navigation.evaluate((navigation) => navigation.popToTop())
      await expect(chat).toBeVisible()
    })
  }
})

test('the check finds what it looks for', async ({ page }) => {
  await page.setContent(`
    <meta name="viewport" content="width=device-width, minimum-scale=1">
    <body style="margin: 0; overflow: hidden">
    <button>好</button> <input aria-label="备注"> <button aria-hidden="true"></button>
    <div style="overflow-x: auto"><p style="width: 900px">可以滑</p></div>
    <div id="bare">点我</div> <button>&#xF0026;</button> <input placeholder="没有名字">
    <div role="switch">字幕</div> <p style="margin-left: 340px; width: 60px">出去了</p>
    <script>bare.__reactProps$x = { onClick() {} }</script>`)
  const found = (await inspect(page)).map((line) => line.replace(/ at .*/, ''))
  expect(found).toEqual([
    'role: div 点我',
    'name: button',
    'name: input',
    'state: switch 字幕',
    'sideways: p 出去了',
    'sideways: the whole page',
  ])
})
