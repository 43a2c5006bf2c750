import type { Page } from '@playwright/test'
import { companionOf } from '../server/companion/turns'
import { expect, type Journey, test } from './app'
import {
  button,
  follow,
  fromDrawer,
  hear,
  MAY_NOTIFY,
  pressTalk,
  scheduled,
  spokenLines,
  talkAWhile,
  watchFor,
} from './steps'

const OPENING = '今天想让我帮你做点什么？定闹钟、记个事，还是看看天气？'
const COACHED = { 'lanhe_slim_v1:u:1': JSON.stringify({ profile: { goal: 'cut', sex: 'm', heightCm: 178, age: 34 } }) }
/** The evening before a Monday. */
const EVENING = new Date('2026-05-03T21:00:00+08:00')

const shown = (page: Page, text: string | RegExp) => page.getByText(text).filter({ visible: true })

/** Gives a function that counts the sounds that play or are about to. */
async function watchSpeaker(page: Page) {
  await page.addInitScript(() => {
    const sounds = new Set<HTMLMediaElement>()
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = function () {
      // The chime of a reminder is no line.
      if (this.src.includes('/connect.')) return play.call(this)
      if (this instanceof HTMLAudioElement) sounds.add(this)
      // A line lasts until the app ends it, however slow the machine is.
      this.loop = true
      return play.call(this)
    }
    Object.assign(window, { sounding: () => [...sounds].filter((sound) => !sound.paused).length })
  })
  return () => page.evaluate(() => (window as unknown as { sounding(): number }).sounding())
}

/** By a link, after a first touch: before that a browser plays no sound. */
async function openButler({ page, open, world }: Journey, storage: Record<string, string> = {}) {
  companionOf(world).pace = 0
  await open({ signedIn: true, storage: { ...MAY_NOTIFY, ...storage } })
  await page.getByText('你好，我是豆卷').tap()
  await follow(page, 'lanhe://doujuan/butler')
  await expect(shown(page, OPENING)).toBeVisible()
}

async function type(page: Page, text: string, field = '打字也行') {
  const box = page.getByRole('textbox', { name: field })
  if (!(await box.isVisible())) await button(page, '打字').first().tap()
  await box.fill(text)
  await box.press('Enter')
}

async function ask(page: Page, text: string, answer: string | RegExp) {
  await type(page, text)
  await expect(page.getByRole('status')).toContainText(answer)
}

test('without a network an alarm, a note and a birthday are kept, and read out again', async ({ journey }) => {
  const { page, allowConsole } = journey
  allowConsole(/ERR_INTERNET_DISCONNECTED|WebSocket/)
  await openButler(journey)
  await page.context().setOffline(true)
  await ask(page, '每天早上七点叫我起床', '7点叫你')
  await ask(page, '提醒我后天下午3点交电费', '后天15:00提醒你交电费')
  await ask(page, '妈妈的生日是3月5号', '3月5号')
  await ask(page, '我都让你记了什么', /交电费.*妈妈/)
  expect(await scheduled(page, 'wake')).toMatchObject([{ trigger: { hour: 7, minute: 0 } }])
  expect(await scheduled(page, 'butler_note')).toHaveLength(1)
  expect(await scheduled(page, 'butler_person')).toHaveLength(2)
  await ask(page, '讲个笑话', '网络打了个盹，再说一遍？')
  await ask(page, '我不想活了', /\d{3}/)
})

test('a reminder outlives a sign-in that lapses, and is read out and deleted without one', async ({ journey }) => {
  const { page, world, allowConsole } = journey
  allowConsole(/status of 401/)
  await openButler(journey)
  await ask(page, '提醒我后天下午3点交电费', '后天15:00提醒你交电费')
  world.sessions.clear()
  await page.goto(`${journey.url}/?link=${encodeURIComponent('lanhe://doujuan/butler')}`)
  await expect(shown(page, OPENING)).toBeVisible()
  await expect.poll(() => page.evaluate(() => localStorage.getItem('lanhe_token'))).toBeNull()
  await ask(page, '我都让你记了什么', /交电费/)
  expect(await scheduled(page, 'butler_note')).toHaveLength(1)
  await ask(page, '把交电费的提醒取消', '删掉了：交电费')
  expect(await scheduled(page, 'butler_note')).toEqual([])
})

test('after a sign-out a reminder rings on, and the next user knows nothing of it', async ({ journey }) => {
  const { page } = journey
  await openButler(journey)
  await ask(page, '后天下午三点提醒我去肛肠科复查', '肛肠科')
  await page.goBack()
  await fromDrawer(journey, '会员与订单')
  await button(page, '退出登录').tap()
  await expect(shown(page, '还没注册')).toBeVisible()
  const sent: string[] = []
  page.on('request', (request) => sent.push(request.postData() ?? ''))
  await page.goto(`${journey.url}/?link=${encodeURIComponent('lanhe://doujuan/butler')}`)
  await expect(shown(page, OPENING)).toBeVisible()
  await ask(page, '我都让你记了什么', '什么都没让我记')
  await ask(page, '取消去肛肠科复查的提醒', '没找到')
  await ask(page, '把提醒都删了', '本子还是空的')
  expect(sent.join()).toContain('把提醒都删了')
  expect(sent.join()).not.toContain('肛肠科')
  expect(await scheduled(page, 'butler_note')).toHaveLength(1)
})

test("two tabs keep and know each other's notes", async ({ journey }) => {
  const { page, url } = journey
  await openButler(journey)
  const second = await page.context().newPage()
  await second.goto(`${url}/?link=${encodeURIComponent('lanhe://doujuan/butler')}`)
  await expect(shown(second, OPENING)).toBeVisible()
  await ask(page, '提醒我后天下午3点交电费', '后天15:00提醒你交电费')
  await ask(second, '提醒我后天下午4点买牛奶', '后天16:00提醒你买牛奶')
  await ask(page, '我都让你记了什么', /买牛奶.*交电费/)
  await second.close()
})

test('a covered alarm screen shows what the butler changed, and the weather notice follows the wake call', async ({
  journey,
}) => {
  const { page, world } = journey
  world.now = () => EVENING.getTime()
  await page.clock.install({ time: EVENING })
  companionOf(world).pace = 0
  const path = `/?link=${encodeURIComponent('lanhe://doujuan/alarm')}`
  await journey.open({ path, storage: { ...MAY_NOTIFY, lanhe_doujuan_activity_v1: '{"city":"北京"}' } })
  const wake = page.getByRole('group', { name: '起床时间' })
  const weatherAt = (time: string) =>
    expect
      .poll(async () => (await scheduled(page, 'weather')).map(({ at }) => at))
      .toEqual([Date.parse(`2026-05-04T${time}:00+08:00`)])

  await wake.getByRole('switch').tap()
  await weatherAt('07:01')
  await follow(page, 'lanhe://doujuan/butler')
  await ask(page, '明早不用叫我了', '不叫你了')
  await weatherAt('07:30')
  await ask(page, '每天早上五点叫我', '5点叫你')
  await weatherAt('05:01')
  await page.goBack()
  await expect(wake).toContainText('05:00')
  await button(page, '加5分钟').last().tap()
  await expect(wake).toContainText('05:05')
  await weatherAt('05:06')
})

test('the weather, a meal and an order; leaving for the cart silences the butler', async ({ journey }) => {
  const { page } = journey
  const sounding = await watchSpeaker(page)
  await openButler(journey, COACHED)

  await hear(journey, { text: '明天天气怎么样' })
  const lift = await pressTalk(page)
  await expect.poll(journey.openMicrophones).toBe(1)
  expect(await sounding()).toBe(0)
  await talkAWhile(journey)
  await lift()
  await expect(page.getByRole('status')).toHaveText('你在哪个城市？说个城市名就行。')
  await ask(page, '北京', '主人，明天')
  await expect(shown(page, /^北京 · 明天：/)).toBeVisible()

  await ask(page, '我吃了一碗米饭', '这顿饭记上了。')
  const { meals } = await page.evaluate(() => JSON.parse(localStorage.getItem('lanhe_slim_v1:u:1') ?? '{}'))
  expect(meals).toHaveLength(1)

  await ask(page, '来两份手把肉', '两份手把肉，放篮子里。')
  await expect.poll(sounding).toBe(1)
  await button(page, '确认买单').tap()
  await expect(page.getByRole('heading', { name: '购物车' })).toBeVisible()
  await expect.poll(sounding).toBe(0)
})

test('a reply opens the menu', async ({ journey }) => {
  const { page } = journey
  await openButler(journey)
  const answered = await watchFor(page, '篮子还空着', '[role=status]')
  await type(page, '买单')
  await answered()
  await expect(page.getByRole('heading', { name: '看图点餐' })).toBeVisible()
})

test('the wake call leads to the morning, "起来了" ends it for the day, and the next call begins afresh', async ({
  journey,
}) => {
  const { page, world } = journey
  const sounding = await watchSpeaker(page)
  const spoken = spokenLines(page)
  let now = EVENING
  world.now = () => now.getTime()
  await page.clock.install({ time: now })
  await openButler(journey, { ...COACHED, lanhe_doujuan_activity_v1: '{"city":"北京"}' })
  await ask(page, '每天早上七点叫我起床', '要不要顺便看下明天的天气？')
  await ask(page, '好', '主人，明天')
  await ask(page, '提醒我明天下午3点交电费', '交电费')
  await ask(page, '妈妈的生日是5月9号', '5月9号')

  async function wakeUpOn(day: string) {
    now = new Date(`2026-05-${day}T07:00:30+08:00`)
    await page.clock.pauseAt(now)
    await page.clock.resume()
    spoken.length = 0
    await page.locator('#bell').click()
    await page.getByRole('button', { name: '通知：豆卷叫你起床' }).filter({ hasText: '刚刚' }).click()
    await expect(page.getByRole('heading', { name: '主人早。我在这儿，慢慢醒。' })).toBeVisible()
  }

  await wakeUpOn('04')
  for (const text of [/^主人，今天.+度/, /^北京 · /, /^先上秤称一下/, '· 15:00 交电费', '· 5 天后是妈妈的生日']) {
    await expect(shown(page, text)).toBeVisible()
  }
  await expect.poll(sounding).toBe(1)
  await expect.poll(() => spoken.join()).toMatch(/主人早。我在这儿，慢慢醒。今天.+度.+先上秤称一下/)
  await type(page, '起来了', '比如：我已经起来了别催')
  await expect(page.getByRole('status')).toHaveText('好，那我不催了。')
  expect(await sounding()).toBe(0)

  spoken.length = 0
  await follow(page, 'lanhe://doujuan/morning')
  await expect(page.getByRole('status')).toHaveText('今天你已经说过起来了，我不再催。')
  await expect(shown(page, /^先上秤称一下/)).toBeVisible()
  await expect(shown(page, /^主人，今天.+度/)).toBeVisible()
  expect([await sounding(), spoken]).toEqual([0, []])

  await wakeUpOn('05')
  await expect(page.getByRole('status')).toHaveCount(0)
  await expect.poll(sounding).toBe(1)
})

test('the morning asks for the city, and "早饭老样子" sends its sentence once', async ({ journey }) => {
  const { page, open, world } = journey
  companionOf(world).pace = 0
  const asked: unknown[] = []
  page.on('request', (request) => request.url().endsWith('/chat-stream') && asked.push(request.postDataJSON().text))
  await open({ signedIn: true, storage: MAY_NOTIFY, path: `/?link=${encodeURIComponent('lanhe://doujuan/morning')}` })
  await expect(shown(page, '主人在哪个城市？')).toBeVisible()
  await button(page, '打字').last().tap()
  await type(page, '尚海', '比如：北京')
  await expect(shown(page, /^没找到尚海的天气/)).toBeVisible()
  await type(page, '上海', '比如：北京')
  await expect(shown(page, /^上海 · /)).toBeVisible()
  await expect(shown(page, '主人在哪个城市？')).toHaveCount(0)

  await button(page, '早饭老样子').evaluate((link: HTMLElement) => {
    link.click()
    setTimeout(() => link.click(), 5)
  })
  await expect(shown(page, /你还没在我这儿点过呢/)).toBeVisible({ timeout: 30_000 })
  await page.goBack()
  await button(page, '豆卷管家').tap()
  await expect(shown(page, OPENING)).toBeVisible()
  expect(asked).toEqual(['早饭老样子，跟上次一样帮我点'])
})

test('on a small phone the keyboard lifts only the bar that is typed in', async ({ journey }) => {
  const { page } = journey
  const keyboard = (shown: boolean) => page.setViewportSize({ width: 360, height: shown ? 430 : 740 })
  const reply = page.getByRole('textbox', { name: '比如：我已经起来了别催' })
  const city = page.getByRole('textbox', { name: '比如：北京' })
  await keyboard(false)
  await journey.open({ path: `/?link=${encodeURIComponent('lanhe://doujuan/morning')}` })
  await button(page, '打字').last().tap()
  await button(page, '打字').first().tap()
  await expect(reply).toBeFocused()
  await keyboard(true)
  // The bars look where they stand a moment after the keyboard.
  await page.waitForTimeout(400)
  await reply.fill('起来了')
  await button(page, '好').first().tap()
  await expect(page.getByRole('status')).toHaveText('好，那我不催了。')

  // The keyboard stays up for the next field.
  await city.tap()
  await page.waitForTimeout(400)
  await expect(city).toBeInViewport({ ratio: 1 })
  await city.fill('上海')
  await button(page, '好').last().tap()
  await expect(shown(page, /^上海 · /)).toBeVisible()
})
