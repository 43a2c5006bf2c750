/*
 * Opens the app in a small phone-sized window and checks the mascot's stage, which comes up by
 * itself when the app starts at half past ten in the evening, together with the ways that lead
 * from it and back to it. Nearly all tests go through openAtNight, which sets the time before the
 * page loads and returns once the mascot can be seen. The storage handed to it decides whether the
 * first meeting is still to come. Replies that the stage needs at its start have to be planned
 * before that call.
 */
import type { Page } from '@playwright/test'
import { expect, type Journey, test } from './app'
import {
  beLedTo,
  button,
  dragByMouse,
  hear,
  lookAgain,
  MAY_NOTIFY,
  pressTalk,
  scheduled,
  talkAWhile,
  tell,
} from './steps'

test.use({ viewport: { width: 360, height: 740 } })

/**
 * Marks the first meeting as over. Tests that leave it out get the greeting and its three chips.
 */
const MET = { lanhe_first_meet: '1' }

const mascot = (page: Page) => button(page, '豆卷：点我面对面说话')
/**
 * Anchored at the start only, so the locator matches the whole set of chips, and their number and
 * order can be checked.
 */
const chips = (page: Page) => button(page, /^跟豆卷说：/)

async function openAtNight(journey: Journey, storage = {}) {
  // Has to come before the page opens, since the app chooses its first screen by the time. The
  // offset fixes one instant whatever the zone of the machine that runs the test, and from there
  // the time runs on.
  await journey.page.clock.install({ time: new Date('2026-05-03T22:30:00+08:00') })
  await journey.open({ signedIn: true, storage })
  await beLedTo(journey, 'WritingHome')
  await expect(mascot(journey.page)).toBeVisible()
}

async function typeToStage(page: Page, text: string) {
  await page.getByRole('textbox', { name: '跟豆卷说点什么…' }).fill(text)
  await button(page, '好').tap()
}

test('a fresh install has the first meeting, whose chip orders food; a later start has none', async ({ journey }) => {
  const { page } = journey
  await openAtNight(journey)
  await expect(button(page, '你好呀，我是豆卷～点一句试试 👇')).toBeVisible()
  await expect(chips(page)).toHaveText(['「我饿了，推荐点吃的」', '「帮我把心里话写成一篇」', '「明早7点叫我」'])
  await chips(page).first().tap()
  // The chip has the same words inside 「」, so only an exact match proves that they were said in
  // the chat.
  await expect(page.getByText('我饿了，推荐点吃的', { exact: true })).toBeVisible()
  await expect(mascot(page)).toBeHidden()

  // A reload keeps the browser's storage, so this second start can know that the meeting has taken
  // place.
  await page.reload()
  await beLedTo(journey, 'WritingHome')
  await expect(button(page, /跟我说： /)).toBeVisible({ timeout: 30_000 })
  await expect(chips(page)).toHaveCount(0)
})

test('the bedtime reminder, the nudge about stories and a card each lead to the stage', async ({ journey }) => {
  const { page } = journey
  const kinds = ['bedtime', 'stories']
  // Notifications that count as shown already. The title repeats the kind because the list below
  // is searched by title, while data.kind is what a real one carries.
  const rung = kinds.map((kind) => ({
    id: kind,
    content: { title: kind, body: '', data: { kind } },
    trigger: { type: 'now' },
    at: Date.now(),
    shown: true,
  }))
  // The clock is not set in this test: the stage has to be reached by the card and the
  // notifications, not by the hour.
  await journey.open({ signedIn: true, storage: { ...MET, 'browser.notifications': JSON.stringify(rung) } })
  // Ends only when the chat's menu button is back, because the next round starts from there.
  async function thereAndBack() {
    await expect(mascot(page)).toBeVisible()
    await lookAgain(page)
    await button(page, '返回').tap()
    await expect(button(page, '菜单')).toBeVisible()
  }

  const card = {
    protocol: 'lanhe.actions.v1',
    action_id: 'a',
    type: 'navigation.open',
    payload: { route: 'WritingHome' },
  }
  // The whole reply is one line of JSON that ends the answer and carries the card. It must be
  // planned before the question is asked.
  await journey.plan({ path: '/api/chat-stream', body: `${JSON.stringify({ type: 'end', actions: [card] })}\n` })
  await tell(journey, '有什么好看的')
  await button(page, /打开写作广场/).tap()
  await thereAndBack()
  for (const kind of kinds) {
    await button(page, '通知').tap()
    await button(page, `通知：${kind}`).tap()
    await thereAndBack()
  }
})

test('at night the clock is light on the dark stage, and dark on the light chat', async ({ journey }) => {
  const { page } = journey
  // The installed time goes on from 22:30, so the pattern accepts each minute up to 22:39 and a
  // slow run does not fail.
  const clock = page.locator('body > div > span').filter({ hasText: /^22:3\d$/ })
  await openAtNight(journey, MET)
  await expect(clock).toHaveCSS('color', 'rgb(255, 255, 255)')
  await button(page, '返回').tap()
  await expect(clock).toHaveCSS('color', 'rgb(27, 36, 30)')
})

test('at the first meeting the answer to a crisis shows whole, clear of the ticker', async ({ journey }) => {
  const { page } = journey
  await openAtNight(journey)
  await expect(chips(page)).toHaveCount(3)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await typeToStage(page, '不想活了')
  const answer = button(page, /心理援助热线 12356/)
  await expect(answer).toBeInViewport({ ratio: 1 })
  // The ticker is measured once, while the answer is polled because it may still be on its way.
  // Since y grows downwards, a ticker at 60 with a height of 40 needs an answer that starts at 100
  // or lower.
  const ticker = (await button(page, '正在吵').boundingBox())!
  await expect.poll(async () => (await answer.boundingBox())?.y).toBeGreaterThanOrEqual(ticker.y + ticker.height)
  await expect(chips(page)).toHaveCount(0)
})

test('a floating title opens its letter; covered, the stage stands still, and then goes on', async ({ journey }) => {
  const { page } = journey
  // The letter exists only in the planned feed. Asking the server for it ends in a 404, and that
  // message in the console is allowed for this reason.
  const posts = [{ id: 'unknown', title: '那年的雪', author: { name: '阿禾' } }]
  journey.allowConsole(/404/)
  await journey.plan({ path: '/api/writing/feed', body: { posts } })
  await openAtNight(journey, { ...MET, ...MAY_NOTIFY })
  await expect
    .poll(() => scheduled(page, 'stories'))
    .toMatchObject([{ content: { body: expect.stringContaining('1个新故事') } }])

  // Counts the running animations of the whole document. It reaches 0 only when nothing on the
  // covered stage moves any more, and has to rise again once the letter is closed.
  const moving = () => page.evaluate(() => document.getAnimations().filter((one) => one.playState === 'running').length)
  await expect.poll(moving).toBeGreaterThan(33)
  // The wait begins before the tap and is awaited after it, or a quick request could be missed.
  const asked = page.waitForRequest(/\/api\/writing\/posts\/unknown\?/)
  // What floats never stands still for this test.
  await button(page, '阿禾：那年的雪').tap({ force: true })
  await asked
  await expect.poll(moving).toBe(0)
  await page.keyboard.press('Escape')
  await expect.poll(moving).toBeGreaterThan(33)
})

test('the bar keeps its mode; a spoken wish to write is listened to and opens the editor', async ({ journey }) => {
  const { page } = journey
  await openAtNight(journey, MET)
  await button(page, '说话').tap()
  await button(page, '返回').tap()
  // The stage is left and entered again without another tap on 说话, so the talk button pressed
  // below is there only if the mode was kept.
  await beLedTo(journey, 'WritingHome')

  await hear(journey, { text: '我想写篇文章' })
  // The press lasts until lift is called, so the listening line is checked while the finger is
  // still down.
  const lift = await pressTalk(page)
  await expect(button(page, '我在听，慢慢说。')).toBeVisible()
  await talkAWhile(journey)
  await lift()
  await expect(page.getByRole('heading', { name: /说给豆卷听|做一个你/ }).first()).toBeVisible()
})

test('the ticker turns and opens the topic that it shows; a tile and a chip lead on', async ({ journey }) => {
  const { page } = journey
  // The ticker names the larger side: 50 to 50 reads as 50 in favour, 40 to 60 as 60 against.
  // Votes by people are added only where there are some. Both items share an id, so the tap below
  // opens the same topic whichever one is showing.
  const items = [
    { id: 't1', text: '咸奶茶', ai_for: 50, ai_against: 50 },
    { id: 't1', text: '甜奶茶', ai_for: 40, ai_against: 60, human_votes: 3 },
  ]
  await journey.plan({ path: '/api/jury/hot', body: { items } })
  await openAtNight(journey, MET)
  const ticker = button(page, '正在吵')
  await expect(ticker).toContainText('「咸奶茶」100 个 AI 里 50 个赞成›')
  await expect(ticker).toContainText('「甜奶茶」100 个 AI 里 60 个反对 · 3 人投了票')

  const ways = {
    '正在吵': () => page.frameLocator('iframe').getByText('奶茶该是咸的还是甜的？'),
    '大家在写，你也写一篇': () => page.getByRole('heading', { name: '做一个你' }),
    '点外卖': () => page.getByRole('heading', { name: '看图点餐' }),
  }
  // Each way is closed with Escape before the next one is tried, as all three start from the
  // stage.
  for (const [name, sign] of Object.entries(ways)) {
    await button(page, name).tap()
    await expect(sign().first()).toBeVisible()
    await page.keyboard.press('Escape')
  }
})

test('a mouse drags the row of chips without pressing one, and its wheel moves the row too', async ({ journey }) => {
  const { page } = journey
  await openAtNight(journey, MET)
  const place = async () => (await button(page, '点外卖').boundingBox())!
  const start = await place()
  // The pointer goes 150 to the left, and the chip has to follow by more than 100, which leaves
  // room for a drag that starts with a delay.
  await dragByMouse(page, { x: 300, y: start.y + start.height / 2 }, -150)
  await expect.poll(async () => (await place()).x).toBeLessThan(start.x - 100)
  // The pointer still rests on the row. The turn is far longer than the way back, so the row has
  // to stop exactly where it began.
  await page.mouse.wheel(0, -900)
  await expect.poll(async () => (await place()).x).toBe(start.x)
  // Had the drag pressed a chip, the stage would have given way to another screen.
  await expect(mascot(page)).toBeVisible()
})
