import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { wav } from '../server/media/voice'
import { expect, type Journey, test } from './app'
import { basket, button, hear, MAY_NOTIFY, spokenLines, tell, watchFor } from './steps'

const RATE = 16_000

/** A voice that rises and falls: the browser would filter a steady tone out as noise. */
function voice(seconds: number): Buffer {
  const samples = Buffer.alloc(Math.round(seconds * RATE) * 2)
  let angle = 0
  for (let at = 0; at < samples.length / 2; at++) {
    angle += (2 * Math.PI * (200 + 60 * Math.sin((at / RATE) * 17))) / RATE
    const wave = [1, 2, 3, 4, 5].reduce((sum, overtone) => sum + Math.sin(angle * overtone) / overtone, 0)
    samples.writeInt16LE(Math.round(wave * 9000), at * 2)
  }
  return samples
}

const silence = (seconds: number) => Buffer.alloc(seconds * RATE * 2)

/** Each time that the microphone opens, someone coughs, waits, and says a sentence. */
const COUGH_AND_SENTENCE = wav(Buffer.concat([silence(1), voice(0.2), silence(2), voice(1.5), silence(1)]), RATE)

test.use({
  launchOptions: [
    async ({ launchOptions }, use) => {
      const folder = mkdtempSync(join(tmpdir(), 'lanhe-call-'))
      const file = join(folder, 'microphone.wav')
      writeFileSync(file, COUGH_AND_SENTENCE)
      const args = [...(launchOptions.args ?? []), `--use-file-for-fake-audio-capture=${file}%noloop`]
      await use({ ...launchOptions, args })
      rmSync(folder, { recursive: true })
    },
    { scope: 'worker' },
  ],
})

/** Runs in the page: notes the cues that were shown, the soft sounds that were played and the recordings that exist. */
const WATCH = `
  const call = (window.call = { cues: [], softSounds: 0, recordings: [] })
  new MutationObserver(() => {
    const cue = document.body?.textContent.match(/你可以说话了|正在听…|正在想…|岚禾正在说/)?.[0]
    if (cue && cue !== call.cues.at(-1)) call.cues.push(cue)
  }).observe(document, { childList: true, subtree: true, characterData: true })
  const { play } = HTMLMediaElement.prototype
  HTMLMediaElement.prototype.play = function () {
    if (this.volume < 1) call.softSounds++
    return play.call(this)
  }
  const { createObjectURL, revokeObjectURL } = URL
  URL.createObjectURL = (blob) => {
    const uri = createObjectURL(blob)
    if (blob.type.startsWith('audio/')) call.recordings.push(uri)
    return uri
  }
  URL.revokeObjectURL = (uri) => {
    call.recordings = call.recordings.filter((other) => other !== uri)
    revokeObjectURL(uri)
  }
`

/** Runs in the page: the journeys' browser has allowed the microphone beforehand. */
const NEVER_ASKED = `
  const query = navigator.permissions.query.bind(navigator.permissions)
  navigator.permissions.query = async () => ({ state: 'prompt' })
  const open = navigator.mediaDevices?.getUserMedia.bind(navigator.mediaDevices)
  if (open) navigator.mediaDevices.getUserMedia = (wanted) => {
    navigator.permissions.query = query
    return open(wanted)
  }
`

const watched = (page: Page) => page.evaluate<{ cues: string[]; softSounds: number; recordings: string[] }>('call')

/** A round lasts as long as its sounds do. */
const ROUND = { timeout: 40_000 }

/**
 * The caller says the sentences that are put into the returned list, one each time that the microphone opens,
 * and else is silent. So the call waits for the journey, and the journey need not keep up with the call.
 */
async function caller(journey: Journey) {
  const { page } = journey
  const sentences: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/api/chat-stream') && request.postDataJSON().audio) sentences.shift()
  })
  await page.exposeFunction('callerSpeaks', async () => {
    const [text] = sentences
    if (text) await hear(journey, { text })
    return text !== undefined
  })
  await page.addInitScript(`{
    const open = navigator.mediaDevices?.getUserMedia.bind(navigator.mediaDevices)
    if (open) navigator.mediaDevices.getUserMedia = async (wanted) => {
      const speaks = await callerSpeaks()
      const stream = await open(wanted)
      for (const track of stream.getTracks()) track.enabled = speaks
      return stream
    }
  }`)
  return sentences
}

async function openChat(journey: Journey) {
  await journey.page.request.post(`${journey.url}/control/companion`, { data: { pace: 0 } })
  await journey.open({ signedIn: true, storage: MAY_NOTIFY })
}

test('three turns without a touch; a cough sends nothing, and hanging up leaves nothing', async ({ journey }) => {
  test.slow()
  const { page, openMicrophones } = journey
  const spoken = spokenLines(page)
  const uploads: string[] = []
  page.on('request', (request) => {
    if (request.url().endsWith('/api/chat-stream')) uploads.push(request.postDataJSON().audio)
  })
  await page.addInitScript(WATCH)
  const orders = ['来一份羊肉焖面', '再来一份手把肉', '再来一份牛肉堡']
  const toSay = await caller(journey)
  await openChat(journey)
  const signs = orders.flatMap((text) => [`你：${text}`, `${text.slice(-3)} ×1`])
  const watches = await Promise.all(signs.map((sign) => watchFor(page, sign)))
  toSay.push(...orders)
  await tell(journey, '语音通话')
  await page.getByRole('switch', { name: '字幕' }).tap()

  for (const hasShown of watches) await hasShown(ROUND)
  await expect.poll(openMicrophones, ROUND).toBe(1)
  await expect(page.getByText(/^AI 视频点餐 · \d\d:(?!00)\d\d$/)).toBeVisible()
  await button(page, '挂断').tap()

  await expect(basket(page)).toHaveAccessibleName('豆卷拎的篮子，3 件')
  await expect(button(page, '按住说话')).toBeVisible()
  await expect.poll(openMicrophones).toBe(0)
  await expect.poll(async () => (await watched(page)).recordings).toEqual([])
  const { cues, softSounds } = await watched(page)
  expect(cues.join(' ')).toContain('正在听… 你可以说话了 正在听… 正在想… 岚禾正在说 你可以说话了')
  expect([uploads.map((audio) => audio.length > 1000), softSounds]).toEqual([[true, true, true], 4])
  expect(spoken[0]).toBe('我是豆卷，草原来的。说吧，想吃啥？')
  expect(spoken.join('')).toMatch(/焖面.*手把肉.*牛肉堡/)
})

test('the first call asks for the microphone and goes on; its order leads to the pickup screen', async ({
  journey,
}) => {
  test.slow()
  const { page, openMicrophones } = journey
  await page.addInitScript(NEVER_ASKED)
  const toSay = await caller(journey)
  await openChat(journey)
  await tell(journey, '语音通话')
  await expect(page.getByText(/^开语音通话时，豆卷要用麦克风听你说话。/)).toBeVisible()
  await button(page, '好').tap()
  await expect(page.getByText('你可以说话了')).toBeVisible(ROUND)
  await expect.poll(openMicrophones).toBe(1)

  await button(page, '静音').tap()
  await expect(page.getByText('麦克风已静音')).toBeVisible()
  await expect.poll(openMicrophones).toBe(0)
  const ordered = await watchFor(page, '羊肉焖面 ×1')
  toSay.push('来一份羊肉焖面', '确认下单')
  await button(page, '取消静音').tap()
  await ordered(ROUND)
  await button(page, /^取餐号.*点我看进度/).tap(ROUND)
  await expect(button(page, '挂断')).toBeHidden()
  await expect(button(page, /付款|支付/).first()).toBeVisible()
  await expect.poll(openMicrophones).toBe(0)
})
