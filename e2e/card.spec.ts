import { moveOrder, ordersOf } from '../server/ordering/orders'
import { moveCash } from '../server/routes/member/storedValue'
import { expect, type Journey, test } from './app'
import { button, fromDrawer, MAY_NOTIFY, tell } from './steps'

/** Who asks the way is offered the page. */
async function openCard(journey: Journey) {
  await tell(journey, '会员卡在哪')
  await button(journey.page, /^打开会员卡/).tap()
}

test('pasted coupons become orders, each coupon once', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await journey.open({ signedIn: true })
  await fromDrawer(journey, '抖音券兑换')
  const field = page.getByLabel('抖音券码')
  const redeem = page.getByRole('button', { name: '兑换，马上出餐' })
  await redeem.tap()
  await expect(page.getByText('先把券码粘贴进来')).toBeVisible()

  await page.evaluate(() => navigator.clipboard.writeText('  券码 100000000001，100000000002 '))
  await page.getByText('粘贴', { exact: true }).tap()
  await expect(field).toHaveValue('券码 100000000001，100000000002')
  await expect(page.getByText('先把券码粘贴进来')).toBeHidden()
  const sent: string[] = []
  page.on('request', (request) => sent.push(request.url()))
  // The key that says "done" is pressed twice.
  await field.evaluate((input) => {
    const press = () => input.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', bubbles: true }))
    press()
    press()
  })
  await button(page, '允许').tap()
  await expect(page.getByText('兑换好了，后厨已经在做')).toBeVisible()
  await expect(page.getByText('取餐号 101、102')).toBeVisible()
  await expect(page.getByText(/没兑换成功/)).toBeHidden()
  expect(sent.filter((url) => url.endsWith('/self-redeem'))).toHaveLength(1)
  for (const meal of ordersOf(world).all) moveOrder(world, meal, 'ready')
  await page.locator('#bell').click()
  await expect(page.getByText(/^📢 10\d 号，你的餐好了/)).toHaveCount(2)
  await page.locator('#bell').click()

  await page.getByText('还有券，接着兑换').tap()
  await expect(field).toHaveValue('')
  await field.fill('100000000001')
  await redeem.tap()
  await expect(page.getByText('1 张没兑换成功，找店员看一下')).toBeVisible()
  await expect(field).toHaveValue('100000000001')

  await field.fill('100000000001 100000000003')
  await redeem.tap()
  await expect(page.getByText('取餐号 103')).toBeVisible()
  await expect(page.getByText('1 张没兑换成功，找店员看一下')).toBeVisible()
  await page.getByText('看取餐进度').tap()
  await expect(page.getByText('103').last()).toBeVisible()
  expect(ordersOf(world).all).toHaveLength(3)
})

test('a guest signs in first and finds the coupon still in the field', async ({ journey }) => {
  const { page } = journey
  journey.allowConsole(/status of 401/)
  await journey.open()
  await fromDrawer(journey, '抖音券兑换')
  await page.getByLabel('抖音券码').fill('100000000001')
  await page.getByRole('button', { name: '兑换，马上出餐' }).tap()
  await expect(page.getByText('岚禾 · 帮你办会员')).toBeVisible()
  await page.getByRole('link', { name: '返回, back' }).last().tap()
  await expect(page.getByText('先用手机号登录，登录就是会员，登录完回来再兑换')).toBeVisible()
  await expect(page.getByLabel('抖音券码')).toHaveValue('100000000001')
})

test('what was done is told, although its reply got lost: a coupon that is cooked, a recharge', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  journey.allowConsole(/ERR_/)
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
  await fromDrawer(journey, '抖音券兑换')
  await page.getByLabel('抖音券码').fill('券码 100000000001')
  await journey.plan({ path: '/api/douyin/self-redeem', drop: 'after' })
  await button(page, '兑换，马上出餐').tap()
  await expect(page.getByText('取餐号 101')).toBeVisible()
  await expect(page.getByText(/没兑换成功/)).toBeHidden()

  await page.goBack()
  await openCard(journey)
  await button(page, '充值 ¥ 100.00').tap()
  await button(page, '好').tap()
  await journey.plan({ path: '/api/stored-value/recharges', drop: 'after' })
  await page.getByText('完成沙箱支付（仅演示/测试）').tap()
  await expect(page.getByText('沙箱入账完成')).toBeVisible()
  await button(page, '好').tap()
  await expect(page.getByText('¥ 100.00', { exact: true }).first()).toBeVisible()
  await expect(page.getByText('+¥ 100.00')).toBeVisible()
})

test('a sandbox recharge reaches the balance once', async ({ journey }) => {
  const { page, world } = journey
  await journey.open({ signedIn: true })
  const member = world.members.get('1')
  if (member) moveCash(world, member, '到店消费', -1200)
  await openCard(journey)
  await expect(page.getByText('¥ -12.00', { exact: true })).toHaveCount(2)

  await page.getByRole('radio', { name: '¥ 200.00' }).tap()
  await page.getByRole('radio', { name: '支付宝' }).tap()
  const recharge = page.getByRole('button', { name: '充值 ¥ 200.00' })
  await recharge.evaluate((button) => {
    button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
    button.dispatchEvent(new MouseEvent('click', { bubbles: true }))
  })
  await expect(page.getByText('沙箱支付单已创建')).toBeVisible()
  await page.getByRole('button', { name: '好' }).tap()
  await expect(page.getByText('待支付')).toBeVisible()

  const finish = page.getByText('完成沙箱支付（仅演示/测试）')
  journey.allowConsole(/status of 503/)
  await journey.plan({ path: '/api/stored-value/recharges', status: 503, body: { error: '银行在忙' } })
  await finish.tap()
  await expect(page.getByText('沙箱支付失败')).toBeVisible()
  await page.getByRole('button', { name: '好' }).tap()
  await finish.tap()
  await expect(page.getByText('沙箱入账完成')).toBeVisible()
  await page.getByRole('button', { name: '好' }).tap()
  await expect(finish).toBeHidden()
  await expect(page.getByText('¥ 188.00', { exact: true })).toBeVisible()
  await expect(page.getByText('+¥ 200.00')).toBeVisible()
  await expect(page.getByText('已到账')).toBeVisible()
  await expect(page.getByText('待支付')).toBeHidden()
})

test('what is not open yet is explained and never charged', async ({ journey }) => {
  const { page } = journey
  const providers = { wechat: { available: true }, alipay: { available: false, reason: '审核中' } }
  const body = { recharge: { enabled: true, sandbox: false, providers } }
  await journey.plan({ path: '/api/stored-value', body })
  await journey.open({ signedIn: true })
  await openCard(journey)
  await expect(page.getByText('¥ 0.00', { exact: true })).toBeVisible()
  await page.getByRole('button', { name: '微信支付即将开放' }).tap()
  await expect(page.getByText(/尚未接入对应平台的官方原生支付组件/)).toBeVisible()
  await page.getByRole('button', { name: '好' }).tap()
  await page.getByRole('radio', { name: '支付宝' }).tap()
  await page.getByRole('button', { name: '支付宝支付未开通' }).tap()
  await expect(page.getByText(/发卡主体、商户号和正式退款规则确认后/)).toBeVisible()
  await page.getByRole('button', { name: '好' }).tap()

  await journey.plan({ path: '/api/stored-value', body: { account: { balance_cents: 500 } } })
  await page.getByRole('link', { name: /^会员储值协议/ }).tap()
  await page.getByRole('link', { name: '返回, back' }).last().tap()
  await expect(page.getByText('线上充值暂未开放，现有余额可在门店消费。')).toBeVisible()
})

test('without a sign-in the card only leads there', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  await openCard(journey)
  await expect(page.getByText('现金储值与草原金分别记账，不会互相转换。')).toBeVisible()
  await page.getByText('去登录 / 注册').tap()
  await expect(page.getByText('岚禾 · 帮你办会员')).toBeVisible()
})
