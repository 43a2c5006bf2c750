import type { Page } from '@playwright/test'
import { expect, type Journey, test } from './app'

const talkButton = (page: Page) => page.getByRole('button', { name: '按住说话' })

const hear = ({ page, url }: Journey, heard: { text?: string; finalAfterMs?: number }) =>
  page.request.post(`${url}/control/hear`, { data: heard })

/** Puts a finger on the talk button; the returned function lifts it. */
async function press(page: Page) {
  const box = await talkButton(page).boundingBox()
  if (!box) throw new Error('no talk button')
  const touch = await page.context().newCDPSession(page)
  const point = { x: box.x + box.width / 2, y: box.y + box.height / 2 }
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [point] })
  return () => touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}

/** How many microphones the page has open right now. */
async function watchMicrophone(page: Page) {
  await page.addInitScript(() => {
    const tracks: MediaStreamTrack[] = []
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const stream = await open(wanted)
      tracks.push(...stream.getTracks())
      return stream
    }
    Object.assign(window, { openMicrophones: () => tracks.filter((track) => track.readyState === 'live').length })
  })
  return () => page.evaluate(() => (window as unknown as { openMicrophones(): number }).openMicrophones())
}

const uploadsOf = (page: Page) => {
  const formats: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/api/transcribe')) formats.push(request.postDataJSON().format)
  })
  return formats
}

test('speech is understood while it is spoken, and the microphone is off as soon as the finger is', async ({
  journey,
}) => {
  const { page } = journey
  const openMicrophones = await watchMicrophone(page)
  const uploads = uploadsOf(page)
  await journey.open()
  await hear(journey, { text: '来一份羊肉焖面' })
  await expect(talkButton(page)).toBeVisible()
  expect(await openMicrophones()).toBe(0)

  const lift = await press(page)
  await expect(page.getByText('在听…说完松开')).toBeVisible()
  await expect.poll(openMicrophones).toBe(1)
  await page.waitForTimeout(900)
  await lift()
  await expect.poll(openMicrophones).toBe(0)
  await expect(page.getByText('来一份羊肉焖面', { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: '豆卷拎的篮子，1 件' })).toBeVisible()
  expect(uploads).toEqual([])

  // A tap is no speech; on a slow machine it may last long enough to be listened to.
  await (await press(page))()
  await expect(page.getByText(/^(按住久一点说哦|没听清，再说一遍？)$/)).toBeVisible()
  expect(await openMicrophones()).toBe(0)
})

test('a raw microphone that gives nothing: the same press is recorded to a file', async ({ journey }) => {
  const { page } = journey
  const openMicrophones = await watchMicrophone(page)
  const uploads = uploadsOf(page)
  await page.addInitScript(() => {
    AudioContext.prototype.resume = async () => {}
    const { createMediaStreamSource } = AudioContext.prototype
    AudioContext.prototype.createMediaStreamSource = function (stream) {
      void this.suspend()
      return createMediaStreamSource.call(this, stream)
    }
  })
  await journey.open()
  await hear(journey, { text: '今天有什么好吃的？' })
  const lift = await press(page)
  await page.waitForTimeout(1800)
  await lift()
  await expect(page.getByText('今天有什么好吃的？')).toBeVisible()
  expect(uploads).toEqual(['m4a'])
  expect(await openMicrophones()).toBe(0)
})

test('no final text in time: the same audio is uploaded, and the first answer wins', async ({ journey }) => {
  const { page } = journey
  const uploads = uploadsOf(page)
  await journey.open()
  await hear(journey, { text: '帮我看看购物车', finalAfterMs: 60_000 })
  await talkButton(page).hover()
  await page.mouse.down()
  await page.waitForTimeout(900)
  await page.mouse.up()
  await expect(page.getByText('豆卷在听写…')).toBeVisible()
  await expect(page.getByText('帮我看看购物车')).toBeVisible()
  expect(uploads).toEqual(['pcm'])
})

test('by typing alone, above the keyboard', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  await page.getByRole('button', { name: '打字' }).click()
  const field = page.getByPlaceholder('打字也行')
  await expect(field).toBeFocused()

  await page.evaluate(() => {
    const view = window.visualViewport
    if (!view) return
    Object.defineProperty(view, 'height', { configurable: true, get: () => window.innerHeight - 300 })
    view.dispatchEvent(new Event('resize'))
  })
  const keyboardTop = (page.viewportSize()?.height ?? 0) - 300
  const gap = async () => {
    const box = await field.boundingBox()
    return box ? keyboardTop - box.y - box.height : Number.NaN
  }
  await expect.poll(gap).toBeGreaterThan(0)
  expect(await gap()).toBeLessThan(40)

  await field.fill('   ')
  await field.press('Enter')
  await expect(field).toHaveValue('   ')
  await field.fill(' 来一份羊肉焖面 ')
  await page.getByRole('button', { name: '好', exact: true }).click()
  await expect(field).toHaveValue('')
  await expect(page.getByText('来一份羊肉焖面', { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: '豆卷拎的篮子，1 件' })).toBeVisible()
})
