/*
 * Speaks and types into the app and checks which way the words take to the server. Speech normally
 * goes out as a stream over a websocket; if that gives nothing or its final text is late, the
 * audio is uploaded to `/api/transcribe`, and the uploads noted by `uploadsOf` tell the cases
 * apart. The listeners have to be attached, and a controlled clock installed, before
 * `journey.open`. `hear` then sets what the server will understand, before the finger goes down.
 */
import type { Page } from '@playwright/test'
import { expect, type Journey, test } from './app'
import { button, expectAboveKeyboard, hear, openCoach, pressTalk, SENTENCE_MS, talkAWhile } from './steps'

/**
 * The returned array goes on filling: empty means that the stream was enough, 'm4a' a recorded
 * file, 'pcm' the audio of the stream sent again.
 */
const uploadsOf = (page: Page) => {
  const formats: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/api/transcribe')) formats.push(request.postDataJSON().format)
  })
  return formats
}

/** What the server sends to the app while it listens. */
const heardFrom = (page: Page) => {
  const received: string[] = []
  // The event comes once, when the socket is made, so a listener added after the app has connected
  // would hear nothing.
  page.on('websocket', (socket) => socket.on('framereceived', ({ payload }) => received.push(String(payload))))
  return received
}

/**
 * The app gives up on a stream that starts or answers late. With its clock stopped, no busy machine can be late.
 * Before the server is ready to listen, it must run: an app that has no stream yet records a file.
 */
async function pressWithClockStopped({ page }: Journey, received: string[]) {
  await expect.poll(() => received.join()).toContain('"ready"')
  // The clock can only be paused at a time ahead of it; five minutes leave room for however long
  // the app took to get ready.
  await page.clock.pauseAt(Date.now() + 5 * 60_000)
  return pressTalk(page)
}

test('speech is understood while it is spoken, and the microphone is off as soon as the finger is', async ({
  journey,
}) => {
  const { page, openMicrophones } = journey
  const uploads = uploadsOf(page)
  const received = heardFrom(page)
  await page.clock.install()
  await journey.open()
  await hear(journey, { text: '来一份羊肉焖面' })
  await expect(button(page, '按住说话')).toBeVisible()
  expect(await openMicrophones()).toBe(0)

  const lift = await pressWithClockStopped(journey, received)
  await talkAWhile(journey)
  // `talkAWhile` waits in real time, which the stopped clock of the page doesn't notice, so the
  // app is given the same 900 ms here.
  await page.clock.runFor(SENTENCE_MS)
  await expect(page.getByText('在听…说完松开').first()).toBeVisible()
  await lift()
  // Checked while the clock still stands: the microphone must go off by the lifting itself and not
  // by some later timer.
  await expect.poll(openMicrophones).toBe(0)
  await expect.poll(() => received.join()).toMatch(/"final".*来一份羊肉焖面/)
  await page.clock.resume()
  await expect(page.getByText('来一份羊肉焖面', { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: '豆卷拎的篮子，1 件' })).toBeVisible()
  expect(uploads).toEqual([])

  // A tap is no speech; on a slow machine it may last long enough to be listened to.
  await hear(journey, { text: '' })
  // Presses and lifts at once: `pressTalk` gives back the function that lifts the finger.
  await (await pressTalk(page))()
  await expect(page.getByText(/^(按住久一点说哦|没听清，再说一遍？)$/)).toBeVisible()
  await expect.poll(openMicrophones).toBe(0)
})

test('a raw microphone that gives nothing: the same press is recorded to a file', async ({ journey }) => {
  const { page, openMicrophones } = journey
  const uploads = uploadsOf(page)
  // Runs before the app's own scripts. The context is suspended as soon as a microphone is
  // connected, and `resume` does nothing, so no sound ever reaches the stream.
  await page.addInitScript(() => {
    AudioContext.prototype.resume = async () => {}
    const { createMediaStreamSource } = AudioContext.prototype
    // A `function` and not an arrow, because `this` has to be the context that is being used.
    AudioContext.prototype.createMediaStreamSource = function (stream) {
      void this.suspend()
      return createMediaStreamSource.call(this, stream)
    }
  })
  await journey.open()
  await hear(journey, { text: '今天有什么好吃的？' })
  const lift = await pressTalk(page)
  await talkAWhile(journey)
  await lift()
  await expect(page.getByText('今天有什么好吃的？')).toBeVisible()
  expect(uploads).toEqual(['m4a'])
  expect(await openMicrophones()).toBe(0)
})

test('no final text in time: the same audio is uploaded, and the first answer wins', async ({ journey }) => {
  const { page } = journey
  const uploads = uploadsOf(page)
  const received = heardFrom(page)
  await page.clock.install()
  await journey.open()
  // The final text would come a minute after the speech, longer than the app is willing to wait.
  await hear(journey, { text: '帮我看看购物车', finalAfterMs: 60_000 })
  const lift = await pressWithClockStopped(journey, received)
  await talkAWhile(journey)
  await page.clock.runFor(SENTENCE_MS)
  await lift()
  await expect(page.getByText('豆卷在听写…')).toBeVisible()
  // With the clock stopped the app's patience can't run out, so there is no upload before
  // `resume`.
  expect(uploads).toEqual([])
  await page.clock.resume()
  await expect(page.getByText('帮我看看购物车')).toBeVisible()
  expect(uploads).toEqual(['pcm'])
})

test('by typing alone, above the keyboard', async ({ journey }) => {
  const { page } = journey
  await journey.open()
  await button(page, '切到打字').click()
  const field = page.getByLabel('发消息')
  await expectAboveKeyboard(page, field, 300)

  await field.fill('   ')
  await expect(button(page, '发送')).toBeHidden()
  // Spaces alone are no message: the button is gone, and Enter neither sends nor clears them.
  await field.press('Enter')
  await expect(field).toHaveValue('   ')
  await field.fill(' 来一份羊肉焖面 ')
  await button(page, '发送').click()
  await expect(field).toHaveValue('')
  await expect(page.getByText('来一份羊肉焖面', { exact: true })).toBeVisible()
  await expect(page.getByRole('button', { name: '豆卷拎的篮子，1 件' })).toBeVisible()
})

test('a talk bar in the middle of a page brings its field above a high keyboard', async ({ journey }) => {
  const { page } = journey
  await openCoach(journey)
  await button(page, '手动记').click()
  await button(page, '打字').click()
  const field = page.getByLabel('98.5 公斤 / 197 斤')
  // A keyboard of 400 pixels reaches well up the page, and the field must still end less than 40
  // above it.
  await expectAboveKeyboard(page, field, 400)

  await field.fill('   ')
  await field.press('Enter')
  await expect(field).toHaveValue('   ')
  await field.fill(' 130 斤 ')
  await button(page, '好').click()
  // Two 斤 make one 公斤, so 130 斤 is shown as 65 公斤.
  await expect(page.getByText('65 公斤 · 今天')).toBeVisible()
})
