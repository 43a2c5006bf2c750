import type { Page } from '@playwright/test'
import { companionOf } from '../server/companion/turns'
import { moveOrder, ordersOf } from '../server/ordering/orders'
import { paceOf } from '../server/routes/writing/drafts'
import { postsOf } from '../server/writing/posts'
import { type Journey, expect as soon, test } from './app'
import {
  basket,
  beLedTo,
  button,
  follow,
  fromDrawer,
  hear,
  lookAgain,
  pressTalk,
  SENTENCE_MS,
  scheduled,
  signInByKeys,
  speak,
  spokenLines,
  tell,
} from './steps'

// Among so many steps, one will meet the moment when the machine is busiest.
const expect = soon.configure({ timeout: 30_000 })

test.use({ viewport: { width: 360, height: 740 } })

const MONDAY_NOON = '2026-05-04T12:00:00+08:00'
const MONDAY_NIGHT = '2026-05-04T22:30:00+08:00'
const TUESDAY_MORNING = '2026-05-05T07:00:30+08:00'
const GREETING = '主人早。我在这儿，慢慢醒。'
const OTHER_PHONE = '13900139111'

/** Whatever the first member said, ordered, noted, weighed or wrote. */
const TRACES = /两份手把肉|早饭老样子，|取餐号 ?10\d|交房租|妈妈|鞋柜|171\.4|85\.7|老房子|牧民8000|138(0013|\*{4})8000/

const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true }).first()

function setServerClock({ world }: Journey, time: string) {
  const ahead = Date.parse(time) - Date.now()
  world.now = () => Date.now() + ahead
}

async function skipTo(journey: Journey, time: string) {
  setServerClock(journey, time)
  await journey.page.clock.pauseAt(time)
  await journey.page.clock.resume()
}

/** Gives a function that tells, for every voice that began, which voices sounded then. */
async function watchVoices(page: Page) {
  await page.addInitScript(() => {
    const players = new Set<HTMLMediaElement>()
    const moments: string[][] = []
    // The chime is no voice, and may lie under one.
    const speaks = ({ paused, muted, src }: HTMLMediaElement) => !paused && !muted && !src.includes('/connect.')
    const note = () => moments.push([...players].filter(speaks).map(({ src }) => decodeURIComponent(src)))
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      players.add(this)
      this.addEventListener('playing', note)
      return play.call(this)
    }
    Object.assign(window, { moments })
  })
  return () => page.evaluate(() => (window as unknown as { moments: string[][] }).moments)
}

/** Address and body of every request from now on. */
function watchRequests(page: Page): string[] {
  const sent: string[] = []
  page.on('request', (request) => sent.push(`${decodeURIComponent(request.url())} ${request.postData() ?? ''}`))
  return sent
}

async function tapNotification(page: Page, title: string) {
  await page.locator('#bell').click()
  await button(page, `通知：${title}`).filter({ hasText: '刚刚' }).click()
}

async function tellAge(page: Page) {
  await button(page, '26–35 岁').tap()
  await expect(page.getByText('选一下你的年龄段')).toBeHidden()
}

async function shareBodyData(page: Page) {
  await button(page, '好，发吧').tap()
  await expect(shown(page, '刚才那句再说一遍吧')).toBeVisible()
}

async function payTheBasket(page: Page) {
  await page.getByRole('radio', { name: '🥡 打包带走' }).tap()
  await button(page, '下单并去支付宝付款').tap()
  await expect(shown(page, /^✓ 支付宝已付款 ¥/)).toBeVisible()
}

async function startAndSignIn(journey: Journey) {
  const { page } = journey
  setServerClock(journey, MONDAY_NOON)
  await page.clock.install({ time: MONDAY_NOON })
  await journey.open({ fresh: true })
  await page.getByText('跳过', { exact: true }).tap()
  await page.getByText('同意并继续').tap()
  await fromDrawer(journey, '登录或注册')
  await signInByKeys(journey)
  await button(page, '允许').tap()
  await tellAge(page)
}

async function orderLunch(journey: Journey) {
  const { page, world } = journey
  const spoken = spokenLines(page)
  await speak(journey, '来两份手把肉')
  await expect(basket(page)).toHaveAccessibleName('豆卷拎的篮子，2 件')
  await button(page, '看看豆卷拎的篮子').tap()
  await payTheBasket(page)
  moveOrder(world, ordersOf(world).all[0]!, 'making')
  moveOrder(world, ordersOf(world).all[0]!, 'ready')
  await expect.poll(() => spoken.join()).toContain('取餐号 101')
  await button(page, '已取餐，结束本单').tap()
}

async function setAlarmAndNotes(journey: Journey) {
  const { page } = journey
  await speak(journey, '每天早上七点叫我起床')
  await expect.poll(() => scheduled(page, 'wake')).toMatchObject([{ trigger: { hour: 7, minute: 0 } }])
  await speak(journey, '提醒我明天下午3点交房租')
  await expect.poll(() => scheduled(page, 'butler_note')).toHaveLength(1)
  await tell(journey, '妈妈的生日是5月9号')
  await expect.poll(() => scheduled(page, 'butler_person')).toHaveLength(2)
  await tell(journey, '只在手机记住：备用钥匙在鞋柜第三格，可以让模型知道')
  await expect(shown(page, /^好，.*记在你手机/)).toBeVisible()
}

async function weighIn(journey: Journey) {
  const { page } = journey
  await tell(journey, '我今天171.4斤')
  await shareBodyData(page)
  await tell(journey, '我今天171.4斤')
  await expect(shown(page, '体重记下了。')).toBeVisible()
}

async function writeLetter(journey: Journey) {
  const { page, world } = journey
  await skipTo(journey, MONDAY_NIGHT)
  await beLedTo(journey, 'WritingHome')
  await button(page, '说话').tap()
  await hear(journey, { text: '帮我写一篇日记，讲讲老房子门口的那棵树' })
  const lift = await pressTalk(page)
  await expect.poll(journey.openMicrophones).toBe(1)
  await page.waitForTimeout(SENTENCE_MS)
  await lift()
  await button(page, '就这样发').tap()
  await expect(shown(page, /^✅ 发布成功！/)).toBeVisible()
  expect(postsOf(world)).toMatchObject([{ body: expect.stringContaining('老房子') }])
}

async function wakeUpToBreakfast(journey: Journey) {
  const { page, world } = journey
  const spoken = spokenLines(page)
  await skipTo(journey, TUESDAY_MORNING)
  await tapNotification(page, '豆卷叫你起床')
  for (const line of [GREETING, '· 15:00 交房租', '· 4 天后是妈妈的生日']) {
    await expect(shown(page, line)).toBeVisible()
  }
  await expect.poll(() => spoken.join()).toContain(GREETING)
  await button(page, '早饭老样子').tap()
  await button(page, '确认买单').tap()
  await payTheBasket(page)
  const meal = { items: [{ id: 'shouba', qty: 2 }], payment_status: 'paid' }
  expect(ordersOf(world).all).toMatchObject([meal, meal])
}

/** From the morning's screen. */
async function openMyPage(page: Page) {
  await button(page, '知道啦').tap()
  await button(page, '我的主页').tap()
  await lookAgain(page)
}

/** With all the screens of the day still open below. */
async function signOut({ page }: Journey) {
  await follow(page, 'lanhe://doujuan/morning')
  await openMyPage(page)
  await button(page, '会员与订单').tap()
  await button(page, '退出登录').tap()
  await expect(shown(page, '还没注册')).toBeVisible()
}

/** Covered screens and the phone's notifications, shown or to come, count too. */
async function expectNoTrace(page: Page, onceShown: string | RegExp) {
  await expect(shown(page, onceShown)).toBeVisible()
  await expect(page.getByText(TRACES).or(page.getByLabel(TRACES))).toHaveText([])
}

async function signInAsAnother(journey: Journey) {
  const { page } = journey
  await button(page, '手机号一分钟注册 →').tap()
  await signInByKeys(journey, OTHER_PHONE)
  await tellAge(page)
  await expectNoTrace(page, '还没有订单')
  await page.keyboard.press('Escape')
  await button(page, '菜单').tap()
  await expectNoTrace(page, '还没跟豆卷说过话')
  await button(page, '跟豆卷聊天').tap()
}

async function lookAround(journey: Journey) {
  const { page } = journey
  await tell(journey, '早饭跟上次一样')
  await expectNoTrace(page, '你还没在我这儿点过呢')
  await tell(journey, '我体重多少')
  await shareBodyData(page)
  await tell(journey, '我体重多少')
  await expectNoTrace(page, '还没称过呢。')

  const byReply = { Cart: '篮子还空着', Checkin: '最近 30 天没有能晒的单', WritingMine: '还没发过。' }
  for (const [route, sign] of Object.entries(byReply)) {
    await beLedTo(journey, route)
    await expectNoTrace(page, sign)
    await page.keyboard.press('Escape')
  }

  await follow(page, 'lanhe://doujuan/face')
  await button(page, '跟豆卷的聊天记录').tap()
  await expectNoTrace(page, '你：早饭跟上次一样')
  await button(page, '收起聊天记录').tap()
  const byLink = { butler: '今天想让我帮你做点什么？', alarm: '起床时间', morning: GREETING }
  for (const [path, sign] of Object.entries(byLink)) {
    await follow(page, `lanhe://doujuan/${path}`)
    await expectNoTrace(page, sign)
  }

  // The letter floats by on the stage, for everyone; but it is not this member's.
  await openMyPage(page)
  await expect(shown(page, /^还没发过。点「写长文」/)).toBeVisible()
}

async function comeBack(journey: Journey) {
  const { page } = journey
  await button(page, '会员与订单').tap()
  await button(page, '退出登录').tap()
  await button(page, '手机号一分钟注册 →').tap()
  await signInByKeys(journey)
  await expect
    .poll(() => scheduled(page, 'butler_note'))
    .toMatchObject([{ content: { body: expect.stringContaining('交房租') } }])
  await expect.poll(() => scheduled(page, 'butler_person')).toHaveLength(2)
}

test('a day with 豆卷, of which the next member finds nothing but the alarm', async ({ journey }) => {
  test.setTimeout(300_000)
  const { page, world } = journey
  companionOf(world).pace = 0
  ordersOf(world).delayFactor = Number.POSITIVE_INFINITY
  paceOf(world).polishMs = 0
  const voices = await watchVoices(page)

  await test.step('first start and sign-in', () => startAndSignIn(journey))
  await test.step('lunch, ordered by talking', () => orderLunch(journey))
  await test.step('an alarm and notes', () => setAlarmAndNotes(journey))
  await test.step('on the scale', () => weighIn(journey))
  await test.step('a letter at night', () => writeLetter(journey))
  await test.step('the wake call and breakfast', () => wakeUpToBreakfast(journey))
  await test.step('signing out', () => signOut(journey))

  const sent = watchRequests(page)
  await test.step('someone else signs in', () => signInAsAnother(journey))
  await test.step('and looks everywhere', () => lookAround(journey))
  expect(sent.filter((request) => TRACES.test(request))).toEqual([])
  expect(await scheduled(page, 'wake')).toHaveLength(1)

  await test.step('the first member is back, and so are the reminders', () => comeBack(journey))

  const moments = await voices()
  expect(moments.flat()).not.toEqual([])
  expect(moments.filter((sounding) => sounding.length > 1)).toEqual([])
  expect(await journey.openMicrophones()).toBe(0)
})
