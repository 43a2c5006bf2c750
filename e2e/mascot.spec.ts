/*
 * Watches the mascot's face, mouth and lean while the coach's screen thinks, speaks and takes
 * weigh-ins. One page function names the faces shown at a moment; observers and timers inside the
 * page call it, and the tests read the lists they fill. Sounds and held answers are set up before
 * the action that asks for them, so each state lasts long enough to be seen.
 */
import type { Page } from '@playwright/test'
import { wav } from '../server/media/voice'
import { expect, type Journey, test } from './app'
import { button, holdBack, openCoach } from './steps'

// The live mascot, as the coach's screen draws it.

/** The faces that are shown right now, by the names of their pictures. Runs in the page. */
function shownFaces() {
  const pictures = [...document.querySelectorAll<HTMLImageElement>('img[src*="/doujuan/live/"]')]
  // The opacity must be exactly 1, so a picture whose parent is half faded counts as not shown.
  const shown = pictures.filter(({ parentElement }) => parentElement && getComputedStyle(parentElement).opacity === '1')
  // No face gives an empty string and two give "idle and think". Neither is a single word, which
  // is how the first test finds gaps and overlaps.
  return shown.map(({ src }) => /live\/(\w+)/.exec(src)?.[1]).join(' and ')
}

const face = (page: Page) => page.evaluate(shownFaces)

/**
 * A function can not be passed into the page as an argument, so its source is evaluated there and
 * a handle to the result is passed instead. This works only as long as shownFaces uses nothing
 * from outside its own body.
 */
const shownFacesIn = (page: Page) => page.evaluateHandle<() => string>(`(() => ${shownFaces})()`)

/** Every face since now. The page notes each itself, so none is missed. */
async function recordFaces(page: Page): Promise<() => Promise<string[]>> {
  // Starting from a known face keeps what happened while the screen opened out of the record.
  await expect.poll(() => face(page)).toBe('idle')
  const seen = await page.evaluateHandle(
    (faceNow) => {
      const seen: string[] = []
      new MutationObserver(() => {
        const name = faceNow()
        // Many mutations leave the face as it was, so a name is added only when it differs from
        // the last one.
        if (seen.at(-1) !== name) seen.push(name)
      }).observe(document.body, { subtree: true, childList: true, attributes: true })
      return seen
    },
    await shownFacesIn(page),
  )
  // Copies the page's list as it is at each call; the observer goes on filling it.
  return () => seen.jsonValue()
}

/** 豆卷 has something to say to each weigh-in. */
async function weighIn(page: Page, weight: string) {
  await button(page, '手动记').click()
  await button(page, '打字').click()
  await page.getByLabel('98.5 公斤 / 197 斤').fill(weight)
  await button(page, '好').click()
}

/** Gives 豆卷 a meal's photo to think about; the returned function lets the answer come. */
async function showPhoto({ page }: Journey) {
  const letCome = await holdBack(page, '**/meal-check')
  // The wait for the chooser starts along with the click, or the event could pass before anyone
  // listens.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), button(page, '拍这顿饭').click()])
  await chooser.setFiles('assets/dishes/lamb_rib.jpg')
  return letCome
}

/** Whatever 豆卷 says there sounds like this. */
async function openWithVoice(journey: Journey, sound: Buffer) {
  await journey.page.route('**/api/tts*', (route) => route.fulfill({ contentType: 'audio/wav', body: sound }))
  await openCoach(journey)
}

const RATE = 8000

/** A tone that is loud, silent and loud again. */
function voice(secondsEach: number): Buffer {
  // Samples in one third: 2 seconds at 8000 a second make 16,000. All three thirds take 96,000
  // bytes, at two bytes a sample.
  const length = RATE * secondsEach
  const samples = Buffer.alloc(3 * length * 2)
  for (let at = 0; at < 3 * length; at++) {
    // Dividing by the length gives 0, 1 or 2. The middle third is skipped and stays silent,
    // because Buffer.alloc fills with zeros.
    const loud = Math.floor(at / length) !== 1
    if (loud) samples.writeInt16LE(Math.round(12_000 * Math.sin((2 * Math.PI * 300 * at) / RATE)), at * 2)
  }
  return wav(samples, RATE)
}

test('豆卷 rests, thinks, speaks and is glad; no face is loaded late', async ({ journey }) => {
  const { page } = journey
  const picture = (name: string) => page.screenshot({ path: test.info().outputPath(`${name}.png`) })
  // One earlier weight, two days old, gives the weigh-ins something to be compared with: 141 斤 is
  // 70.5 kilos, just above 70, and 138 斤 is 69, below it.
  await openCoach(journey, { weights: [{ t: Date.now() - 2 * 86_400_000, v: 70 }] })
  const faces = await recordFaces(page)
  await picture('idle')
  const late: string[] = []
  // Listens only once the mascot is at rest, so any face requested from here on was not loaded in
  // advance.
  page.on('request', (request) => request.url().includes('/doujuan/live/') && late.push(request.url()))

  const letAnswerCome = await showPhoto(journey)
  await expect.poll(() => face(page)).toBe('think')
  await picture('thinking')
  letAnswerCome()
  await button(page, '记下这顿').click()
  await expect(page.getByRole('status').last()).toContainText('大卡')
  for (const [weight, answer] of Object.entries({ '141 斤': 'talk_', '138 斤': 'happy' })) {
    // Faces noted before this weigh-in are cut off, so an earlier talking face can not pass for
    // this answer.
    const before = (await faces()).length
    await weighIn(page, weight)
    await expect.poll(async () => (await faces()).slice(before).join()).toContain(answer)
    await picture(answer)
  }

  // Always exactly one face: no gap and no two at once.
  expect((await faces()).filter((name) => !/^\w+$/.test(name))).toEqual([])
  expect(late).toEqual([])
})

test('the mouth follows what is heard', async ({ journey }) => {
  const { page } = journey
  await openWithVoice(journey, voice(2))
  // By the sound's own time: a page that stalls for a moment takes fewer looks, not wrong ones.
  const looks = await page.evaluateHandle(
    (faceNow) => {
      const looks = { thirds: [[], [], []] as string[][], ended: false }
      // The original play sits on HTMLMediaElement.prototype and stays reachable there. This has
      // to be a plain function, since `this` is the audio element.
      HTMLAudioElement.prototype.play = function () {
        setInterval(() => {
          // At 2.5 of 6 seconds the index is floor(1.25), the second third. At the very end it is
          // 3, where there is no list, and the look is dropped.
          if (!this.paused) looks.thirds[Math.floor((3 * this.currentTime) / this.duration)]?.push(faceNow())
        }, 50)
        this.addEventListener('ended', () => (looks.ended = true))
        return HTMLMediaElement.prototype.play.call(this)
      }
      return looks
    },
    await shownFacesIn(page),
  )
  await weighIn(page, '130 斤')
  await expect.poll(async () => (await looks.jsonValue()).ended, { timeout: 30_000 }).toBe(true)

  // Gives the mouth seen in more than half of the talking looks, or undefined if none is. A few
  // looks on the edge of a third so change nothing.
  const mostly = (faces: string[]) => {
    const mouths = faces.filter((name) => name.startsWith('talk_'))
    return mouths.find((name) => mouths.filter((other) => other === name).length > mouths.length / 2)
  }
  expect((await looks.jsonValue()).thirds.map(mostly)).toEqual(['talk_open', 'talk_closed', 'talk_open'])
  await expect.poll(() => face(page)).toBe('idle')
})

test('the mouth moves by itself where the sound can not be measured', async ({ journey }) => {
  const { page } = journey
  // Has to be added before the coach's page is opened, as an init script runs only in documents
  // loaded after it.
  await page.addInitScript(() => Object.defineProperty(Navigator.prototype, 'userActivation', { value: undefined }))
  await openWithVoice(journey, voice(2))
  const faces = await recordFaces(page)
  await weighIn(page, '130 斤')
  // Three rounds, where this sound would give one.
  await expect.poll(async () => (await faces()).join(' ')).toMatch(/(talk_open talk_half talk_closed talk_half .*){3}/)
  await expect.poll(() => face(page), { timeout: 30_000 }).toBe('idle')
})

test('asked for less motion, it stands straight at once', async ({ journey }) => {
  const { page } = journey
  await openCoach(journey)
  await showPhoto(journey)
  await expect.poll(() => face(page)).toBe('think')
  const leans = await page.evaluateHandle(() => {
    const body = document.querySelector('img[src*="/doujuan/live/"]')?.parentElement?.parentElement?.parentElement
    if (!body) throw new Error('no mascot')
    const leans: number[] = []
    // For a plain rotation, b is the sine of the angle, so 0.05 is nearly 3 degrees. The absolute
    // value treats both sides alike.
    const note = () => leans.push(Math.abs(new DOMMatrix(getComputedStyle(body).transform).b))
    new MutationObserver(note).observe(body, { attributes: true })
    return leans
  })
  const lastLeans = async (count: number) => (await leans.jsonValue()).slice(-count)
  // Needs twenty notes in a row above 0.05, so the lean is well under way before the setting
  // changes.
  await expect.poll(async () => (await lastLeans(20)).filter((lean) => lean > 0.05)).toHaveLength(20)
  const before = (await leans.jsonValue()).length
  await page.emulateMedia({ reducedMotion: 'reduce' })
  await expect.poll(() => lastLeans(1)).toEqual([0])
  // Swinging back would pass through the angles between.
  expect((await leans.jsonValue()).slice(before).filter((lean) => lean > 0 && lean < 0.03)).toEqual([])
  // The photo's answer is still held back, so only the motion may stop, not the thinking.
  await expect.poll(() => face(page)).toBe('think')
})
