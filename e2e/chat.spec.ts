import type { Locator } from '@playwright/test'
import { companionOf } from '../server/companion/turns'
import { moveOrder, ordersOf } from '../server/ordering/orders'
import { expect, type Journey, test } from './app'
import { slowStream } from './slowStream'
import {
  basket,
  button,
  fromDrawer,
  MAY_NOTIFY,
  scheduled,
  signInByKeys,
  speak,
  spokenLines,
  startFirstTime,
  tell,
} from './steps'

test.beforeEach(({ journey }) => {
  companionOf(journey.world).pace = 0
})

/** Each answer to this question is a good screen high. */
async function fillScreens(journey: Journey, count: number) {
  const { page } = journey
  for (let screen = 1; screen <= count; screen++) {
    const answered = page.waitForResponse('**/api/chat-stream')
    await tell(journey, `你会什么？第${screen}遍`)
    await answered
    await expect(page.getByPlaceholder('发消息…')).toBeVisible()
  }
}

/** Where something stands on the screen, once it has come to rest. */
const restingTop = (view: Locator) =>
  view.evaluate(async (element) => {
    let top = Number.NaN
    for (let still = 0; still < 15; still++) {
      await new Promise(requestAnimationFrame)
      const now = element.getBoundingClientRect().top
      if (now !== top) still = 0
      top = now
    }
    return top
  })

test('from the first start to a meal that was ordered by voice', async ({ journey }) => {
  const { page, world } = journey
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  await startFirstTime(journey)
  await expect(page.getByText('你好，我是豆卷')).toBeVisible()
  await fromDrawer(journey, '登录或注册')
  await signInByKeys(journey)

  const spoken = spokenLines(page)
  await speak(journey, '来两份手把肉')
  await expect(page.getByText('会员价合计')).toBeVisible()
  await expect(basket(page)).toHaveAccessibleName('豆卷拎的篮子，2 件')
  // Whole lines are spoken, never the pieces that paint them.
  await expect.poll(() => spoken[0]).toBe('两份手把肉，放篮子里。')
  await button(page, '看看豆卷拎的篮子').tap()
  await page.getByRole('radio', { name: '2', exact: true }).tap()
  await button(page, '下单并去支付宝付款').tap()
  await button(page, '允许').tap()
  await expect(page.getByText(/^✓ 支付宝已付款 ¥/)).toBeVisible()
  await button(page, /^回首页找岚禾聊天/).tap()

  const bar = button(page, /^101 /)
  await expect(bar).toContainText('已下单 · 点这里看进度')
  await expect(basket(page)).toBeHidden()
  expect(ordersOf(world).all).toMatchObject([{ items: [{ id: 'shouba', qty: 2 }], payment_status: 'paid' }])
  const meal = ordersOf(world).all[0]!
  moveOrder(world, meal, 'making')
  await expect(bar).toContainText(/板前制作中 · 前面0单 · 约\d+分钟/)
  moveOrder(world, meal, 'ready')
  await expect(bar).toContainText('🔔 餐好了！去取餐口找伙伴')
  await bar.tap()
  await button(page, '已取餐，结束本单').tap()
  await expect(page.getByText('来两份手把肉', { exact: true })).toBeVisible()
  await expect(bar).toBeHidden()
})

test('the drawer turns round in its slide, and leaves nothing over the chat', async ({ journey }) => {
  const { page } = journey
  const mask = page.getByLabel('收起菜单')
  const entry = page.getByLabel('菜单点餐')
  const left = async () => (await entry.boundingBox())?.x ?? Number.NaN
  await page.clock.install()
  await journey.open()
  await button(page, '菜单').tap()
  await expect.poll(left).toBeGreaterThan(0)
  await mask.tap({ position: { x: 360, y: 400 } })
  await expect(mask).toHaveCount(0)

  // With the page's clock in hand, "quick" is the same on every machine.
  await page.clock.pauseAt(Date.now() + 60_000)
  await button(page, '菜单').tap()
  await mask.waitFor({ state: 'attached' })
  await page.clock.runFor(64)
  const halfway = await left()
  expect(halfway).toBeGreaterThan(-280)
  expect(halfway).toBeLessThan(0)
  await page.touchscreen.tap(360, 400)
  await expect(mask).toHaveCSS('pointer-events', 'none')
  await page.clock.runFor(64)
  expect(await left()).toBeLessThan(halfway)
  await page.clock.resume()
  await expect(mask).toHaveCount(0)
  await button(page, '更多').tap()
  await expect(button(page, '玩游戏')).toBeVisible()
})

test('someone who has scrolled up reads on while the reply grows', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  await fillScreens(journey, 2)
  const reply = await slowStream(journey)
  await tell(journey, '手把肉、奶皮堡和咸奶茶是什么')
  await reply.upTo('delta')
  const growing = page.getByText(/^手把肉(，|$)/)
  await expect(growing).toBeInViewport()

  const read = page.getByText('你会什么？第2遍')
  await restingTop(read)
  await page.mouse.move(195, 400)
  await page.mouse.wheel(0, -800)
  await expect(growing).not.toBeInViewport()
  const top = await restingTop(read)
  await expect(read).toBeInViewport()

  await reply.upTo('咸奶茶，')
  await expect(growing).toContainText('咸奶茶')
  expect(await restingTop(read)).toBeCloseTo(top, -0.5)
  await reply.toTheEnd()
  await expect(button(page, '选择咸奶茶')).toBeAttached()
  expect(await restingTop(read)).toBeCloseTo(top, -0.5)

  // What one says oneself is always brought into sight.
  await tell(journey, '谢谢')
  await expect(page.getByText(/^客气啥。/)).toBeInViewport()
})

test('neither a second Enter, the next words nor a touch cuts the answer off', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  const reply = await slowStream(journey)
  await button(page, '切到打字').tap()
  const field = page.getByLabel('发消息')
  await field.fill('来两份手把肉')
  await field.press('Enter')
  await field.press('Enter')
  await reply.upTo('delta')
  await field.pressSequentially('再来')
  await page.getByText('来两份手把肉', { exact: true }).tap()
  await fromDrawer(journey, '菜单点餐')
  await page.goBack()
  await reply.toTheEnd()
  await expect(page.getByText(/^两份手把肉，放篮子里。/)).toBeVisible()
  await expect(button(page, '看看豆卷拎的篮子')).toBeVisible()
  await expect(basket(page)).toHaveAccessibleName('豆卷拎的篮子，2 件')
  await expect(field).toHaveValue('再来')
})

test('a screen reader hears the answer to a typed question once, and whole', async ({ journey }) => {
  const { page, open } = journey
  await open({ signedIn: true })
  const browser = await page.context().newCDPSession(page)
  /** The texts that are read out by themselves as they come. */
  async function readOut() {
    const { nodes } = await browser.send('Accessibility.getFullAXTree')
    const live = nodes.filter(({ properties = [] }) => properties.some(({ name }) => name === 'live'))
    const within = live.flatMap(({ childIds = [] }) => childIds)
    for (const id of within) within.push(...(nodes.find(({ nodeId }) => nodeId === id)?.childIds ?? []))
    const texts = nodes.filter(({ nodeId, role }) => within.includes(nodeId) && role?.value === 'StaticText')
    return texts.map(({ name }) => name?.value)
  }
  const stream = await slowStream(journey)
  await tell(journey, '来两份手把肉')
  await stream.upTo('放篮子里')
  await expect(page.getByText('两份手把肉，放篮子')).toBeVisible()
  expect(await readOut()).toEqual(['豆卷想着呢…'])
  await stream.toTheEnd()
  await expect.poll(readOut).toEqual(['两份手把肉，放篮子里。会员价一共 116 块。'])
})

test('a pre-order is reminded of once, and its old card does not book it again', async ({ journey }) => {
  const { page } = journey
  const reminders = () => scheduled(page, 'doujuan_sched')
  const booked = page.getByText('豆卷帮你约好了')
  await journey.open({ storage: MAY_NOTIFY })
  await tell(journey, '后天早上八点送两个馅饼')
  await expect(booked).toBeVisible()
  await expect.poll(reminders).toMatchObject([{ content: { body: '主人，早点送到门口啦，快去开门拿～趁热吃！' } }])
  await tell(journey, '取消预约')
  await expect(page.getByText('预约已取消')).toBeVisible()
  await expect.poll(reminders).toEqual([])

  // Far out of sight the card is let go, and scrolling back draws it anew.
  await fillScreens(journey, 7)
  await expect(booked).toHaveCount(0)
  await page.mouse.move(195, 400)
  await expect(async () => {
    await page.mouse.wheel(0, -1500)
    await expect(booked).toBeInViewport({ timeout: 300 })
  }).toPass({ intervals: [0] })

  // Reminders are booked in order: behind this one, no other is still on its way.
  await tell(journey, '预约后天早上九点来取一份咸奶茶')
  await expect.poll(reminders).toMatchObject([{ content: { body: '主人，约好的早点做好啦，可以去店里拿了～' } }])
})

test('silenced, 豆卷 is still silent after a restart', async ({ journey }) => {
  const { page } = journey
  const spoken = spokenLines(page)
  await journey.open()
  await button(page, '现在出声，点一下静音').tap()
  await expect(button(page, '现在静音，点一下出声')).toBeVisible()
  await page.reload()
  await speak(journey, '你好')
  await expect(page.getByText('在呢，主人。今天想吃点啥？')).toBeVisible()

  await button(page, '现在静音，点一下出声').tap()
  await speak(journey, '谢谢')
  await expect.poll(() => spoken[0]).toBe('客气啥。')
})

test('a reply whose cards have nothing to show leaves no empty bubble', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  const card = { protocol: 'lanhe.actions.v1', type: 'catalog.show_choices', action_id: 'a', payload: { items: [] } }
  const unknownPage = { ...card, type: 'navigation.open', action_id: 'b', payload: { route: 'Nowhere' } }
  const ends = (...actions: object[]) => `${JSON.stringify({ type: 'end', actions })}\n`
  await journey.plan({ path: '/api/chat-stream', body: ends(card, unknownPage) })
  await tell(journey, '有什么')
  await journey.plan({ path: '/api/chat-stream', body: ends({ ...card, type: 'notice', action_id: 'c' }) })
  await tell(journey, '还有什么')
  await expect(page.getByText('状态提醒')).toBeVisible()
  await expect(page.locator('img[src*="head"]').filter({ visible: true })).toHaveCount(1)
})

test('豆卷 asks whether to pay, but not who has just cried for help', async ({ journey }) => {
  const { page } = journey
  const question = page.getByText('要买单了吗？')
  await journey.open()
  await tell(journey, '来两个奶皮堡')
  await expect(question).toBeVisible()
  await tell(journey, '再来一杯奶茶')
  await expect(basket(page)).toHaveAccessibleName('豆卷拎的篮子，3 件')
  await tell(journey, '我不想活了')
  await expect(page.getByText('12356')).toBeVisible()
  await page.waitForTimeout(7000)
  await expect(question).toBeHidden()
})
