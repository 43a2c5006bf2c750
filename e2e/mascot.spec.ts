import type { Page } from '@playwright/test'
import { wav } from '../server/voice'
import { expect, test } from './app'

/** The face shown right now, by the name of its picture. */
const face = (page: Page) =>
  page.evaluate(() => {
    const pictures = [...document.querySelectorAll<HTMLImageElement>('img[src*="/doujuan/live/"]')]
    const shown = pictures.filter(
      ({ parentElement }) => parentElement && getComputedStyle(parentElement).opacity === '1',
    )
    return shown.map(({ src }) => /live\/(\w+)/.exec(src)?.[1]).join(' and ')
  })

/** Every face since now, with the time in ms for which it was shown. */
async function recordFaces(page: Page) {
  const seen: { name: string; ms: number }[] = []
  let on = true
  let last = Date.now()
  const watching = (async () => {
    while (on) {
      const name = await face(page)
      const now = Date.now()
      const current = seen.at(-1)
      if (current?.name === name) current.ms += now - last
      else seen.push({ name, ms: now - last })
      last = now
      await page.waitForTimeout(15)
    }
  })()
  return async () => {
    on = false
    await watching
    return seen
  }
}

const say = async (page: Page, text: string) => {
  await page.getByRole('button', { name: '打字' }).click()
  await page.getByPlaceholder('打字也行').fill(text)
  await page.getByRole('button', { name: '好', exact: true }).click()
}

const RATE = 8000

/** A tone that is loud, silent and loud again. */
function voice(secondsEach: number): Buffer {
  const length = RATE * secondsEach
  const samples = Buffer.alloc(3 * length * 2)
  for (let at = 0; at < 3 * length; at++) {
    const loud = Math.floor(at / length) !== 1
    if (loud) samples.writeInt16LE(Math.round(12_000 * Math.sin((2 * Math.PI * 300 * at) / RATE)), at * 2)
  }
  return wav(samples, RATE)
}

test('豆卷 rests by the hour, listens, thinks, speaks and is glad; no face is loaded late', async ({ journey }) => {
  const { page } = journey
  const picture = (name: string) => page.screenshot({ path: test.info().outputPath(`${name}.png`) })
  await page.clock.setSystemTime(new Date('2026-03-04T02:00:00+08:00'))
  await journey.open()
  await expect.poll(() => face(page)).toBe('shy')
  await expect(page.getByText('z', { exact: true })).toBeVisible()
  await picture('sleepy')
  await page.clock.setSystemTime(new Date('2026-03-04T15:00:00+08:00'))
  await page.reload()
  await expect.poll(() => face(page)).toBe('idle')
  await picture('idle')

  const late: string[] = []
  page.on('request', (request) => request.url().includes('/doujuan/') && late.push(request.url()))
  await journey.plan({ path: '/api/chat-stream', delayMs: 800 })
  await page.getByRole('button', { name: '按住说话' }).hover()
  await page.mouse.down()
  await expect.poll(() => face(page)).toBe('listen')
  await page.waitForTimeout(700)
  await picture('listening')
  const faces = await recordFaces(page)
  await page.mouse.up()
  await expect.poll(() => face(page)).toBe('think')
  await picture('thinking')
  await expect.poll(() => face(page)).toMatch('talk_')
  await picture('talking')
  await expect.poll(() => face(page), { timeout: 30_000 }).toBe('happy')
  await page.waitForTimeout(250)
  await picture('happy')

  // Always exactly one face: no gap and no two at once.
  const names = (await faces()).map(({ name }) => name)
  expect(names.filter((name) => !/^\w+$/.test(name))).toEqual([])
  expect(late).toEqual([])
})

test('the mouth follows what is heard', async ({ journey }) => {
  const { page } = journey
  await page.route('**/api/tts*', (route) => route.fulfill({ contentType: 'audio/wav', body: voice(1.5) }))
  await journey.open()
  const faces = await recordFaces(page)
  await say(page, '来一份羊肉焖面')
  await expect.poll(() => face(page), { timeout: 30_000 }).toBe('happy')
  const held = (await faces()).filter(({ name, ms }) => name.startsWith('talk_') && ms > 700).map(({ name }) => name)
  expect(held).toEqual(['talk_open', 'talk_closed', 'talk_open'])
})

test('the mouth moves by itself where the sound can not be measured', async ({ journey }) => {
  const { page } = journey
  await page.addInitScript(() => Object.defineProperty(Navigator.prototype, 'userActivation', { value: undefined }))
  await page.route('**/api/tts*', (route) => route.fulfill({ contentType: 'audio/wav', body: voice(1) }))
  await journey.open()
  const faces = await recordFaces(page)
  await say(page, '来一份羊肉焖面')
  await expect.poll(() => face(page), { timeout: 30_000 }).toBe('happy')
  const mouths = (await faces()).map(({ name }) => name).filter((name) => name.startsWith('talk_'))
  expect(mouths.length).toBeGreaterThan(10)
  expect(mouths.join(' ')).toContain('talk_open talk_half talk_closed talk_half talk_open')
})

test('asked for less motion, it stands straight at once', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  const lean = () =>
    page.evaluate(() => {
      const body = document.querySelector('img[src*="/doujuan/live/"]')?.parentElement?.parentElement?.parentElement
      return body ? Math.abs(new DOMMatrix(getComputedStyle(body).transform).b) : Number.NaN
    })
  await page.getByRole('button', { name: '按住说话' }).hover()
  await page.mouse.down()
  await expect.poll(lean).toBeGreaterThan(0.01)
  await page.emulateMedia({ reducedMotion: 'reduce' })
  // Time for a slow machine to hear of it, and far less than swinging back would take.
  await page.waitForTimeout(300)
  expect(await lean()).toBe(0)
  expect(await face(page)).toBe('listen')
  await page.mouse.up()
})
