import type { Page } from '@playwright/test'
import { expect } from './app'

// Sound does not follow the page's clock. Here it crawls, so that no letter ends before a journey winds it on.

/** The slowest that a browser plays. */
const SLOWER = 16

type Watched = { started: HTMLAudioElement[] }

/** Before the page is opened. The page itself reads and sets speeds as ever. */
export const watchSound = (page: Page) =>
  page.addInitScript((slower) => {
    const started: HTMLAudioElement[] = []
    class Crawling extends Audio {
      constructor() {
        super()
        this.defaultPlaybackRate = this.playbackRate = 1
      }
      override play() {
        started.push(this)
        return super.play()
      }
    }
    for (const rate of ['playbackRate', 'defaultPlaybackRate']) {
      Object.defineProperty(Crawling.prototype, rate, {
        get() {
          return Reflect.get(HTMLMediaElement.prototype, rate, this) * slower
        },
        set(wanted: number) {
          Reflect.set(HTMLMediaElement.prototype, rate, wanted / slower, this)
        },
      })
    }
    Object.assign(window, { started, Audio: Crawling })
  }, SLOWER)

/** What the page plays right now, voices first. */
export const sounding = (page: Page) =>
  page.evaluate(() =>
    [...new Set((window as unknown as Watched).started)]
      .filter(({ paused }) => !paused)
      .sort((one, other) => Number(one.loop) - Number(other.loop))
      .map(({ src, currentTime, playbackRate, preservesPitch, loop, volume }) => ({
        src: decodeURIComponent(src),
        ...{ currentTime, playbackRate, preservesPitch, loop, volume },
      })),
  )

/** The night music loops, and is no voice. */
export const voices = async (page: Page) => (await sounding(page)).filter(({ loop }) => !loop)

/** How often a voice was started. */
export const starts = (page: Page) =>
  page.evaluate(() => (window as unknown as Watched).started.filter(({ loop }) => !loop).length)

/** One voice is under way, from that address. The server may have to make it first. */
export const speaks = (page: Page, address: RegExp) =>
  expect
    .poll(async () => (await voices(page)).map(({ src, currentTime }) => currentTime > 0 && src), { timeout: 40_000 })
    .toEqual([expect.stringMatching(address)])

/** Winds the voice that speaks to the end of its part. */
export const hearOut = (page: Page) =>
  page.evaluate((slower) => {
    const voice = (window as unknown as Watched).started.findLast(({ loop }) => !loop)!
    voice.currentTime = voice.duration - 0.1
    voice.playbackRate *= slower
    return new Promise((resolve) => voice.addEventListener('ended', () => resolve(null)))
  }, SLOWER)
