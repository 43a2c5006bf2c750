import type { Locator, Page, Route } from '@playwright/test'
import type { Entry } from '../src/platform/browser/notificationPanel.web'
import { expect, type Journey } from './app'

// What a person does in many journeys, and what the phone keeps meanwhile.

export const PHONE = '13800138000'

/** Stored by someone who has allowed notifications. */
export const MAY_NOTIFY = { 'browser.notifications.permission': 'granted' }

/** Covered screens have no buttons that count. */
export const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })

export const basket = (page: Page) => button(page, /^豆卷拎的篮子/)

/** A link arrives while the app runs. */
export const follow = (page: Page, link: string) =>
  page.evaluate(
    (hash) => {
      location.hash = hash
    },
    `link=${encodeURIComponent(link)}`,
  )

/**
 * For a button on a sheet that has just opened. Under a journey's own clock a sheet rises in jerks: it can stand still
 * for a frame, take the press for one on a button at rest, and be gone from under it.
 */
export async function clickRisen(view: Locator, how?: Parameters<Locator['click']>[0]) {
  await view.waitFor()
  await view.page().clock.runFor(300)
  await view.click(how)
}

/**
 * What a person needs to see that another button stands where they have just pressed. The app takes an earlier press
 * for a second one of the first button.
 */
export const lookAgain = (page: Page) => page.waitForTimeout(500)

const raiseKeyboard = (page: Page, keyboard: number) =>
  page.evaluate((keyboard) => {
    const view = window.visualViewport
    if (!view) return
    // An iPhone's browser moves what is in sight down to the field, and counts `scrollY` from there.
    const down = 50
    Object.defineProperty(view, 'height', { configurable: true, get: () => window.innerHeight - keyboard - down })
    Object.defineProperty(view, 'offsetTop', { configurable: true, get: () => down })
    Object.defineProperty(window, 'scrollY', { configurable: true, get: () => down })
    view.dispatchEvent(new Event('resize'))
  }, keyboard)

/** Brings up a keyboard that takes the place of the field, and sees that the page follows. */
export async function expectPageFollows(page: Page, field: Locator, keyboard: number) {
  await expect(field).toBeFocused()
  await raiseKeyboard(page, keyboard)
  // Until the page has made room, the field is still in sight.
  await page.waitForTimeout(500)
  await expect(field).toBeInViewport({ ratio: 0.95 })
}

/** Brings up a keyboard, and sees that the field stands just above it. */
export async function expectAboveKeyboard(page: Page, field: Locator, keyboard: number) {
  await expect(field).toBeFocused()
  await raiseKeyboard(page, keyboard)
  const keyboardTop = (page.viewportSize()?.height ?? 0) - keyboard
  await expect(async () => {
    const box = await field.boundingBox()
    const gap = box ? keyboardTop - box.y - box.height : Number.NaN
    expect(gap).toBeGreaterThan(0)
    expect(gap).toBeLessThan(40)
  }).toPass({ timeout: 10_000 })
}

/** Opens the chat's drawer and taps one of its entries. */
export async function fromDrawer({ page }: Journey, entry: string) {
  await button(page, '菜单').tap()
  await button(page, entry).tap()
  await lookAgain(page)
}

/** Types a sentence into the chat and sends it. */
export async function tell({ page }: Journey, text: string) {
  const field = page.getByRole('textbox', { name: '发消息' })
  const keys = button(page, '切到打字')
  await field.or(keys).waitFor()
  if (await keys.isVisible()) await keys.tap()
  await field.fill(text)
  await button(page, '发送').tap()
}

/** The companion answers by opening a screen. */
export async function beLedTo(journey: Journey, route: string, params?: object) {
  const events = [
    { type: 'delta', text: '走。' },
    { type: 'end', nav: { route, params } },
  ]
  await journey.plan({ path: '/api/chat-stream', body: events.map((event) => `${JSON.stringify(event)}\n`).join('') })
  await tell(journey, '带我去看看')
  // 整理并发布 lies where 发送 was.
  await lookAgain(journey.page)
}

/** Requests to an address wait until the returned function is called; later ones pass. */
export async function holdBack(page: Page, address: string | RegExp) {
  let letThrough = () => {}
  const open = new Promise<void>((resolve) => {
    letThrough = resolve
  })
  await page.route(address, (route) => open.then(() => route.continue()))
  return letThrough
}

/** The server makes its next answer at once, and the page gets it when the returned function is called. */
export async function holdAnswer(page: Page, address: string) {
  let letThrough = () => {}
  const open = new Promise<void>((resolve) => {
    letThrough = resolve
  })
  const late = async (route: Route) => {
    const response = await route.fetch()
    await open
    await route.fulfill({ response })
  }
  await page.route(address, late, { times: 1 })
  return async () => {
    letThrough()
    await lookAgain(page)
  }
}

/**
 * For a text that shows only for a moment: the page itself notes it, so no look can come too late.
 * The returned function waits until it has shown.
 */
export async function watchFor(page: Page, text: string, within = 'body') {
  const watch = await page.evaluateHandle(
    ({ text, within }) => {
      const shows = () =>
        [...document.querySelectorAll<HTMLElement>(within)].some(
          // biome-ignore lint/performance/useDomNodeTextContent: the text of a covered screen does not count
          (view) => view.textContent.includes(text) && view.checkVisibility() && view.innerText.includes(text),
        )
      if (shows()) throw new Error(`${text} shows already`)
      const watch = { seen: false }
      new MutationObserver((_changes, observer) => {
        watch.seen = shows()
        if (watch.seen) observer.disconnect()
      }).observe(document.body, { subtree: true, childList: true, characterData: true })
      return watch
    },
    { text, within },
  )
  return (patience?: { timeout: number }) =>
    expect.poll(() => watch.jsonValue(), { message: `${text} has shown`, ...patience }).toEqual({ seen: true })
}

/** Keeps a view pressed until that has brought up something. */
export async function holdUntil(view: Locator, comes: Locator) {
  const { mouse } = view.page()
  await view.hover()
  await mouse.down()
  await expect(comes).toBeVisible()
  await mouse.up()
}

/** The app takes a moment to return to its entry of the history; a second "back" before that would leave the site. */
export async function backAgain(page: Page) {
  await expect.poll(() => page.evaluate(() => history.state)).toBe('in app')
  await page.goBack()
}

/** What the server will make of any speech; see `server/hearing.ts`. */
export const hear = ({ page, url }: Journey, heard: { text?: string; finalAfterMs?: number }) =>
  page.request.post(`${url}/control/hear`, { data: heard })

/** Puts a finger on the chat's talk button; the returned function lifts it. */
export async function pressTalk(page: Page, { breathes = false, name = '按住说话' as string | RegExp } = {}) {
  // A finger must not land on what still covers it. A button that breathes never stands still for this test.
  await button(page, name).tap({ trial: true, force: breathes })
  const box = await button(page, name).boundingBox()
  if (!box) throw new Error('no talk button')
  const touch = await page.context().newCDPSession(page)
  const point = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] })
  return () => touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

/** How long a person talks, counted from the moment when the microphone is open. */
export const SENTENCE_MS = 900

/** With the finger down. An open microphone is not enough: a stream that starts late is turned into a file. */
export async function talkAWhile({ page, openMicrophones, takesSound }: Journey) {
  await expect.poll(async () => [await openMicrophones(), await takesSound()]).toEqual([1, true])
  await page.waitForTimeout(SENTENCE_MS)
}

/** Says a sentence into the chat. Only what was spoken is answered aloud. */
export async function speak(journey: Journey, text: string) {
  const { page } = journey
  await hear(journey, { text })
  const lift = await pressTalk(page)
  await talkAWhile(journey)
  await lift()
  await expect(page.getByText(text, { exact: true }).first()).toBeVisible()
}

/** On the sign-in screen, once the code is on its way. */
export async function enterCode({ page, url }: Journey, phone = PHONE) {
  await expect(page.getByText(`验证码已发到 ${phone.slice(0, 3)}****${phone.slice(-4)}`)).toBeVisible()
  const { code } = await (await page.request.get(`${url}/control/sms/${phone}`)).json()
  await page.getByLabel('短信验证码').fill(code)
  await button(page, '确认').tap()
}

/** On the sign-in screen, which then closes by itself. */
export async function signInByKeys(journey: Journey, phone = PHONE) {
  const { page } = journey
  await button(page, '打字输入').tap()
  await page.getByLabel('手机号', { exact: true }).fill(phone)
  await button(page, '发送').tap()
  await enterCode(journey, phone)
  await expect(page.getByText('岚禾 · 帮你办会员')).toBeHidden()
}

/** Through the splash and the privacy notice. The questions after a sign-in have journeys of their own. */
export async function startFirstTime({ page, open }: Journey) {
  await open({ fresh: true, storage: { lanhe_push_asked_v1: '1', lanhe_age_skip_until: '9999999999999' } })
  await page.getByText('跳过', { exact: true }).tap()
  await page.getByText('同意并继续').tap()
}

/** The coach's screen, by the card of a meal. */
export async function openCoach(journey: Journey, record: object = {}) {
  const profile = { goal: 'cut', sex: 'm', heightCm: 178, age: 34 }
  await journey.open({ storage: { 'lanhe_slim_v1:guest': JSON.stringify({ profile, ...record }) } })
  await tell(journey, '我吃了一碗米饭')
  await expect(journey.page.getByText('这顿饭记上了。')).toBeVisible()
  await button(journey.page, '看详细').tap()
  await expect(button(journey.page, '手动记')).toBeVisible()
}

/** The notifications of one kind in the phone's own list. */
export async function scheduled(page: Page, kind: string): Promise<Entry[]> {
  const list: Entry[] = JSON.parse(await page.evaluate(() => localStorage.getItem('browser.notifications') ?? '[]'))
  return list.filter(({ content, shown }) => !shown && content.data?.kind === kind)
}

/** Every line whose sound the phone asks for from now on. */
export function spokenLines(page: Page): string[] {
  const lines: string[] = []
  page.on('request', (request) => {
    const { pathname, searchParams } = new URL(request.url())
    if (pathname === '/api/tts') lines.push(searchParams.get('text') ?? '')
  })
  return lines
}

/** The look that the phone holds for the signed-in member. */
export const storedLook = ({ page }: Journey) =>
  page.evaluate(() => JSON.parse(localStorage.getItem('lanhe_ui_spec_v15:u:1') ?? 'null'))

/** A mouse pushes what lies under it, as a finger would. */
export async function dragByMouse(page: Page, { x, y }: { x: number; y: number }, by: number) {
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x + by, y, { steps: 8 })
  await page.mouse.up()
}
