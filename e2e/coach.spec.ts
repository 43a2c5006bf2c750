/*
 * Checks the companion for weight, meals and workouts, from its cards in the chat to its own
 * screen. The page's clock is fixed to a Monday and the record is put into local storage before
 * the app opens, so figures for days and weeks come out the same on each run. Replies of the chat
 * and of the photo check are planned just before the step that asks for them. Afterwards the tests
 * compare what is shown with the record that was written back.
 */
import type { Page } from '@playwright/test'
import { expect, type Journey, test } from './app'
import { clickRisen, hear, holdUntil, MAY_NOTIFY, spokenLines, talkAWhile, tell } from './steps'

/** A day for strength. */
const MONDAY = Date.parse('2026-05-25T08:00:00+08:00')
const DAY_MS = 86_400_000
const KEY = 'lanhe_slim_v1:guest'
/**
 * The same person that `setUp` enters when it is given the age '34', so the saved profile can be
 * compared with it.
 */
const ADULT = { goal: 'cut', sex: 'm', heightCm: 178, age: 34 }

/** Up to yesterday. */
const THREE_WEEKS = [
  88.6, 88.4, 88.7, 88.2, 88, 88.1, 87.8, 87.9, 87.5, 87.6, 87.2, 87.4, 87, 86.8, 86.9, 86.5, 86.6, 86.3, 86.4, 86.1,
  86,
].map((v, day) => ({ t: MONDAY - (21 - day) * DAY_MS, v }))

/**
 * The chat and the screen can carry buttons of the same name, and the last one is taken. `exact`
 * has no effect when the name is a pattern.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).last()
const bubble = (page: Page) => page.getByRole('status').last()
/**
 * A missing record becomes an empty text, which `JSON.parse` refuses, so the test fails here
 * instead of comparing with nothing.
 */
const stored = (page: Page) => page.evaluate((key) => JSON.parse(localStorage.getItem(key) ?? ''), KEY)

/** Asks the companion something, and has it answer with these actions. */
async function getCards(journey: Journey, ...actions: object[]) {
  // The reply is a stream with one JSON object to a line. The actions come with the closing event
  // and are numbered a0, a1 and so on, so that each card has its own id.
  const events = [
    { type: 'delta', text: '主人看看。' },
    { type: 'end', actions: actions.map((one, id) => ({ protocol: 'lanhe.actions.v1', action_id: `a${id}`, ...one })) },
  ]
  await journey.plan({ path: '/api/chat-stream', body: events.map((event) => `${JSON.stringify(event)}\n`).join('') })
  await tell(journey, '最近怎么样')
}

/**
 * A text is stored as it stands, which allows a broken record. An object is turned into JSON
 * first. The clock is set before the app opens, because its first look at the date must already
 * give the Monday.
 */
async function openOnMonday(journey: Journey, record: object | string, storage = {}) {
  await journey.page.clock.install({ time: MONDAY })
  await journey.open({ storage: { [KEY]: typeof record === 'string' ? record : JSON.stringify(record), ...storage } })
  await getCards(journey, { type: 'body.week' })
  await button(journey.page, '看详细').click()
}

async function setUp(page: Page, age: string) {
  // Checked while the form is still empty: the start must not be possible before the answers are
  // given.
  await expect(button(page, '好了，开始')).toBeDisabled()
  await page.getByRole('radio', { name: '男生' }).click()
  await page.getByLabel('身高（厘米）').first().fill('178')
  await page.getByLabel('年龄').first().fill(age)
  await page.getByRole('radio', { name: /先把体重降下来/ }).click()
  await button(page, '好了，开始').click()
}

async function givePhoto(page: Page, from: string) {
  // Waiting and clicking start together, since the file chooser may open before the click has
  // returned.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, from).click()])
  await chooser.setFiles('assets/dishes/lamb_rib.jpg')
}

test('from the setup to the weekly report, and no number is ever spoken', async ({ journey }) => {
  const { page } = journey
  const spoken = spokenLines(page)
  await openOnMonday(journey, { weights: THREE_WEEKS })
  await setUp(page, '34')
  await expect(bubble(page)).toHaveText('好！一起慢慢瘦下来，豆卷不催你，只陪你。')

  await button(page, '手动记').click()
  await button(page, '打字').click()
  // 171.2 斤 are 85.6 kilograms. Yesterday's last weight was 86, or 172 斤, which gives the 0.8 斤 in
  // the bubble. The 21 stored days and today make the 22 days in a row.
  await page.getByLabel('98.5 公斤 / 197 斤').fill('171.2 斤')
  await button(page, '好').click()
  await expect(bubble(page)).toContainText('0.8 斤')
  await expect(page.getByText('85.6 公斤 · 今天')).toBeVisible()
  await expect(page.getByText('连着称了 22 天 · 了不起')).toBeVisible()
  await expect(page.getByRole('img', { name: '最近体重走势' }).locator('div')).toHaveCount(22)

  const check = page.waitForRequest('**/meal-check')
  await givePhoto(page, '拍这顿饭')
  // The photo is sent alone, with nothing of the profile or the weights beside it.
  expect(Object.keys((await check).postDataJSON())).toEqual(['image'])
  await clickRisen(button(page, '记下这顿'))
  await expect(bubble(page)).toContainText(/今天还能吃约 \d+ 大卡/)

  await button(page, '点一下吃了啥').click()
  await expect(button(page, '记下这顿')).toBeDisabled()
  // Three quick clicks add three portions, and a long press takes one away again. Two bowls of
  // rice and an egg are left for the total below.
  await clickRisen(button(page, '米饭一碗'), { clickCount: 3 })
  await holdUntil(button(page, '米饭一碗 ×3'), button(page, '米饭一碗 ×2'))
  await button(page, '鸡蛋一个').click()
  await expect(page.getByText('合计约 535 大卡 · 蛋白质 15 克（长按减一份）')).toBeVisible()
  await button(page, '记下这顿').click()
  await expect(page.getByText(/米饭一碗、米饭一碗、鸡蛋一个 · 535 大卡/)).toBeVisible()
  // The bubble is far above by now.
  await button(page, /^今天还能吃约/).click()

  await button(page, '跟着豆卷练').click()
  await clickRisen(button(page, '做完这组'))
  await expect(page.getByRole('timer')).toHaveText(/歇一会儿 (60|5\d) 秒/)
  // The phone was locked, and nothing ticked.
  await page.clock.fastForward(61_000)
  // One set is done already and this loop does 13 more, so the next is the fifteenth and last,
  // where the button changes its name. Each rest is skipped, or its timer would stand in the way.
  for (let sets = 1; sets < 14; sets++) {
    await button(page, '做完这组').click()
    await button(page, '不歇了').click()
  }
  await expect(page.getByText('第 3 / 3 组 · 30–45 秒')).toBeVisible()
  await button(page, '全部做完！').click()
  await expect(page.getByText('今天练力量（长肌肉） · 已完成 ✓')).toBeVisible()

  // The last seven days, today included, average about 86.21 kilograms, and the seven before them
  // 87.2. The difference of 0.99 is 1.97 斤, shown as 2.
  await expect(page.getByText('这周平均比上周轻了 2 斤，稳稳的。')).toBeVisible()
  // Meals are counted by days here: two were recorded, but both today, so the figure is 1 while
  // the stored list has two.
  for (const figure of ['称了几天 7', '练了几次 1', '记饭几天 1']) await expect(page.getByLabel(figure)).toBeVisible()
  expect(await stored(page)).toMatchObject({ profile: ADULT, meals: { length: 2 }, workouts: [{ kind: 'strength' }] })
  // At least four different lines must have been spoken first. Without that, the check for digits
  // would also pass in complete silence.
  await expect.poll(() => new Set(spoken).size).toBeGreaterThanOrEqual(4)
  expect(spoken.join()).not.toMatch(/\d/)
})

test('a minor gets no goal, no workout and no less to eat', async ({ journey }) => {
  const { page } = journey
  await openOnMonday(journey, { weights: THREE_WEEKS })
  await setUp(page, '15')
  await expect(bubble(page)).toContainText('主人还在长身体')
  // The comparison is exact, so a goal left in the profile would fail it, although `setUp` did
  // choose one.
  expect((await stored(page)).profile).toEqual({ sex: 'm', heightCm: 178, age: 15, ageAsked: true, paused: true })
  await expect(button(page, '跟着豆卷练')).toBeHidden()
  await expect(page.getByText(/吃够就行，不用少吃/)).toBeVisible()
})

test('the reminder moves with a tap on another time, and goes with a tap on its own', async ({ journey }) => {
  const { page } = journey
  const time = (name: string) => page.getByRole('switch', { name })
  const scheduled = page.getByRole('button', { name: '通知：豆卷陪你瘦', includeHidden: true })
  await openOnMonday(journey, { profile: ADULT }, MAY_NOTIFY)
  await time('7:30').click()
  await expect(time('7:30')).toBeChecked()
  await time('6:30').click()
  await expect(time('6:30')).toBeChecked()
  // A list with one pattern demands exactly one notification, so the one for 7:30 must be gone and
  // not merely joined by another.
  await expect(scheduled).toHaveText([/06:30/])
  await time('6:30').click()
  await expect(page.getByRole('switch', { checked: true })).toHaveCount(0)
  await expect(scheduled).toHaveCount(0)
})

test('an unreadable record is not written over, and the picked meal waits', async ({ journey }) => {
  const { page, plan } = journey
  await openOnMonday(journey, '{"profile":')
  await plan({ path: '/api/doujuan/meal-check', body: { ok: false } })
  await givePhoto(page, '从相册选')
  await expect(page.getByText('豆卷这会儿没看清，主人点一下吃了啥？')).toBeVisible()
  await clickRisen(button(page, '鱼一份'))
  await button(page, '记下这顿').click()
  await expect(page.getByRole('dialog', { name: '没存上' })).toContainText('这次一笔没动')
  await button(page, '好').click()
  await expect(page.getByText(/^合计约 200 大卡/)).toBeVisible()
  // The raw text is read, as `stored` would fail on it. It must be the same broken piece as at the
  // start, since writing a fresh record would destroy what might still be saved.
  expect(await page.evaluate((key) => localStorage.getItem(key), KEY)).toBe('{"profile":')
})

test('cards follow the look, say a photographed meal and lead into the workout', async ({ journey }) => {
  const { page, plan } = journey
  // One card gets another name and one is hidden. The weight card is still sent below, so the chat
  // has to explain why it does not appear.
  const look = { cards: { labels: { 'body.plan': '今日任务' }, hidden: ['body.weight'] } }
  const record = { profile: { ...ADULT, cloudBodyConsent: true } }
  await page.clock.install({ time: MONDAY })
  await journey.open({ storage: { [KEY]: JSON.stringify(record), 'lanhe_ui_spec_v15:guest': JSON.stringify(look) } })
  await getCards(
    journey,
    { type: 'body.weight', payload: { jin: 171.2 } },
    { type: 'body.meal', payload: { ask: true } },
    { type: 'body.plan', payload: { kind: 'strength', title: '今天练力量', moves: ['平板支撑 3×30–45 秒'] } },
  )
  await expect(page.getByText('称重卡先收起来了 · 说「把称重卡放出来」就回来')).toBeVisible()
  await expect(page.getByText('今日任务')).toBeVisible()

  await plan({ path: '/api/doujuan/meal-check', body: { ok: false } })
  await givePhoto(page, '拍一张')
  await expect(page.getByText('豆卷没看清，直接说「我吃了……」也行。')).toBeVisible()
  // The figures are rounded for the sentence: 612.5 becomes 613 and 30.2 becomes 30.
  await plan({ path: '/api/doujuan/meal-check', body: { ok: true, what: '', kcal: 612.5, protein: 30.2 } })
  const check = page.waitForRequest('**/meal-check')
  await givePhoto(page, '拍一张')
  expect(Object.keys((await check).postDataJSON())).toEqual(['image'])
  await expect(page.getByText('我吃了一顿饭，大概613大卡蛋白质30克', { exact: true })).toBeVisible()

  await button(page, '跟我练').click()
  await expect(page.getByText('第 1 / 5 个动作')).toBeVisible()
  // Stopping early closes the workout and leaves the guest on the screen where it can be started
  // again.
  await clickRisen(button(page, '今天先到这'))
  await expect(button(page, '今天先到这')).toBeHidden()
  await expect(button(page, '跟着豆卷练')).toBeVisible()
})

test('from the chat to the screen: consent, a typed weight, and a spoken one that replaces it', async ({ journey }) => {
  const { page } = journey
  await journey.open({ storage: { [KEY]: JSON.stringify({ profile: ADULT }) } })
  await tell(journey, '我今天170斤')
  await button(page, '好，发吧').click()
  await expect(page.getByText(/刚才那句再说一遍吧/)).toBeVisible()
  // Agreeing does not send the earlier words after all, so the weight has to be told a second time
  // before it is recorded.
  await tell(journey, '我今天170斤')
  await expect(page.getByText('体重记下了。')).toBeVisible()
  await button(page, '看详细').click()
  // 170 斤 are 85 kilograms. The spoken 171 below makes it 85.5.
  await expect(page.getByText('85 公斤 · 今天')).toBeVisible()

  await hear(journey, { text: '今天一百七十一斤' })
  await button(page, '手动记').click()
  await button(page, /^按住说/).hover()
  // The button listens for as long as it is held, so the mouse is pressed and let go in separate
  // steps with the talking in between.
  await page.mouse.down()
  await talkAWhile(journey)
  await page.mouse.up()
  await expect(page.getByText('85.5 公斤 · 今天')).toBeVisible()
  // Both weights belong to the same day, so the second takes the place of the first and the list
  // does not grow.
  expect((await stored(page)).weights).toHaveLength(1)
})

test('the keyboard covers no form, and the open form does not undo the setup', async ({ journey }) => {
  const { page } = journey
  // The keyboard is played by a lower window: 430 of 740 pixels remain, and the form has to fit
  // above the missing 310.
  const keyboard = (shown: boolean) => page.setViewportSize({ width: 360, height: shown ? 430 : 740 })
  await keyboard(false)
  await openOnMonday(journey, {})
  await page.getByLabel('年龄').click()
  await keyboard(true)
  await expect(page.getByLabel('年龄')).toBeInViewport({ ratio: 1 })
  await keyboard(false)

  await button(page, '手动记').click()
  await expect(button(page, '打字')).toBeInViewport({ ratio: 1 })
  await button(page, '打字').click()
  await keyboard(true)
  await expect(button(page, '好')).toBeInViewport({ ratio: 1 })
  await expect(button(page, '手动记')).toBeInViewport({ ratio: 1 })
  await keyboard(false)

  await button(page, /^我的身体/).click()
  await expect(button(page, '存好')).toBeInViewport({ ratio: 1 })
  // The setup is completed while the other form, opened before there was a profile, is still on
  // the screen. Saving that form later must not put its older state over the new answers.
  await setUp(page, '34')
  await expect(button(page, '好了，开始')).toBeHidden()
  await page.getByLabel('年龄').click()
  await keyboard(true)
  await expect(button(page, '存好')).toBeInViewport({ ratio: 1 })
  await button(page, '存好').click()
  await expect(button(page, '存好')).toBeHidden()
  expect((await stored(page)).profile).toEqual(ADULT)
})
