import type { Page } from '@playwright/test'
import type { Mishaps } from '../server/companion/turns'
import { expect, type Journey, test } from './app'
import { slowStream } from './slowStream'
import { basket, button, MAY_NOTIFY, scheduled, speak, spokenLines, tell } from './steps'

// 豆卷 says that a thing is done only when the phone has done it, and the phone does it once.

const WAKE_ME = '每天早上七点叫我'
const DONE = '闹钟定好了。每天 07:00 叫你。'
const AT_WORK = '（正在办…）'
const AT_SEVEN = [{ trigger: { type: 'daily', hour: 7, minute: 0 } }]

const wakeCalls = (page: Page) => scheduled(page, 'wake')

const befall = ({ page, url }: Journey, mishaps: Mishaps) =>
  page.request.post(`${url}/control/companion`, { data: mishaps })

/** Tells whether the claim has stood on the screen, for however short, while the phone's list held no wake call. */
async function watchClaim(page: Page) {
  const watch = await page.evaluateHandle(() => {
    const watch = { early: false }
    new MutationObserver(() => {
      const held = localStorage.getItem('browser.notifications')?.includes('"kind":"wake"')
      if (!held && document.body.textContent.includes('定好了')) watch.early = true
    }).observe(document.body, { subtree: true, childList: true, characterData: true })
    return watch
  })
  return async () => (await watch.jsonValue()).early
}

test('a wake call is told of only once the phone holds it, and the alarm screen shows it', async ({ journey }) => {
  const { page } = journey
  const spoken = spokenLines(page)
  await journey.open()
  const shownEarly = await watchClaim(page)
  await speak(journey, WAKE_ME)
  await expect(button(page, '允许')).toBeVisible()
  await expect(page.getByText(AT_WORK)).toBeVisible()
  await expect.poll(() => spoken).toEqual(['好嘞。'])

  // Whoever is typing when the question comes has not answered it.
  await page.keyboard.press('Enter')
  await button(page, '允许').tap()
  await expect(page.getByText(DONE, { exact: true })).toBeVisible()
  await expect(page.getByText(AT_WORK)).toBeHidden()
  await expect.poll(() => spoken).toEqual(['好嘞。', DONE])
  expect(await wakeCalls(page)).toMatchObject(AT_SEVEN)
  expect(await shownEarly()).toBe(false)

  await page.goto(`${journey.url}/?link=${encodeURIComponent('lanhe://doujuan/alarm')}`)
  await expect(page.getByRole('group', { name: '起床时间' })).toContainText('07:00')
  await expect(page.getByRole('switch', { name: '起床时间' })).toBeChecked()
})

const NOT_DONE: [string, (journey: Journey) => Promise<unknown>, string][] = [
  [
    'with notifications refused',
    async (journey) => {
      await speak(journey, WAKE_ME)
      await button(journey.page, '不允许').tap()
    },
    '叫醒没定上——手机没给岚禾通知权限',
  ],
  [
    'where the server claims it and sends no action',
    async (journey) => {
      await befall(journey, { claimOnly: true })
      await speak(journey, WAKE_ME)
    },
    '手机这边没收到要办的单子',
  ],
]

for (const [when, ask, line] of NOT_DONE) {
  test(`${when}, the user reads and hears that there is no wake call`, async ({ journey }) => {
    const { page } = journey
    const spoken = spokenLines(page)
    await journey.open()
    const shownEarly = await watchClaim(page)
    await ask(journey)
    await expect(page.getByText(line)).toBeVisible()
    await expect(page.getByText(AT_WORK)).toBeHidden()
    await expect.poll(() => spoken).toEqual(['好嘞。', expect.stringContaining(line)])
    expect(spoken.join()).not.toContain('定好了')
    expect(await wakeCalls(page)).toEqual([])
    expect(await shownEarly()).toBe(false)
  })
}

test('a stream that is cut is asked for again in one piece, and carried out once', async ({ journey }) => {
  const { page } = journey
  const asked: string[] = []
  page.on('request', (request) => void asked.push(...(/\/api\/chat.*/.exec(request.url()) ?? [])))
  await journey.open({ storage: MAY_NOTIFY })
  const shownEarly = await watchClaim(page)

  await befall(journey, { cut: true })
  await tell(journey, '来两份手把肉')
  await expect(button(page, '看看豆卷拎的篮子')).toHaveCount(1)
  await expect(basket(page)).toHaveAccessibleName('豆卷拎的篮子，2 件')

  await befall(journey, { cut: true })
  await tell(journey, WAKE_ME)
  await expect(page.getByText(DONE)).toHaveCount(1)
  await expect(page.getByText(AT_WORK)).toBeHidden()
  await expect(page.getByText('没办成')).toBeHidden()
  expect(await wakeCalls(page)).toMatchObject(AT_SEVEN)
  expect(await shownEarly()).toBe(false)
  expect(asked).toEqual(['/api/chat-stream', '/api/chat', '/api/chat-stream', '/api/chat'])
})

test('a keystroke in the middle of a turn keeps its deed, which is then told without a sound', async ({ journey }) => {
  const { page } = journey
  const spoken = spokenLines(page)
  await journey.open({ storage: MAY_NOTIFY })
  const reply = await slowStream(journey)
  await speak(journey, WAKE_ME)
  await reply.upTo('定好了')
  await expect(page.getByText(AT_WORK)).toBeVisible()
  await expect.poll(() => spoken).toEqual(['好嘞。'])
  await button(page, '切到打字').tap()
  await page.getByLabel('发消息').pressSequentially('还')
  await expect(page.getByLabel('发消息')).toHaveValue('还')

  await reply.toTheEnd()
  await expect(page.getByText(DONE, { exact: true })).toBeVisible()
  await expect(page.getByText(AT_WORK)).toBeHidden()
  await expect(page.getByLabel('发消息')).toHaveValue('还')
  expect(await wakeCalls(page)).toMatchObject(AT_SEVEN)

  // The next thing that is heard belongs to the next turn.
  await button(page, '切回按住说话').tap()
  await speak(journey, '谢谢')
  await expect.poll(() => spoken.slice(0, 2)).toEqual(['好嘞。', '客气啥。'])
})
