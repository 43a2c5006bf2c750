import { test as base, expect, type Page } from '@playwright/test'
import { createApp } from '../server/app'
import type { World } from '../server/world'

// Each journey has a server and data of its own, so journeys run side by side in any order.

export interface Journey {
  page: Page
  /** Address of this journey's own server. */
  url: string
  /** What that server knows; a journey may look into it and change it. */
  world: World
  /**
   * Opens the app as someone who has used it before: splash seen, privacy accepted.
   * `fresh` opens it as on the first day; `signedIn` as a member.
   */
  open(options?: {
    path?: string
    fresh?: boolean
    signedIn?: boolean
    storage?: Record<string, string>
  }): Promise<void>
  /** Plans the server's next reply to a path; see `server/control.ts`. */
  plan(reply: Record<string, unknown>): Promise<void>
  /** How many microphones the page has open right now. */
  openMicrophones(): Promise<number>
  /** Whether the sound of the microphone that was opened last reaches the app, as a stream or into a file. */
  takesSound(): Promise<boolean>
  /** Lines that the journey expects in the browser's console; any other line fails it. */
  allowConsole(line: RegExp): void
}

const SEEN = {
  lanhe_opening_seen: '1',
  lanhe_privacy_ok: '1',
  lanhe_push_asked_v1: '1',
  lanhe_age_skip_until: '9999999999999',
}

async function watchMicrophone(page: Page) {
  await page.addInitScript(() => {
    // A blank page has none.
    if (!navigator.mediaDevices) return
    const tracks: MediaStreamTrack[] = []
    let taking = false
    const open = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      taking = false
      const stream = await open(wanted)
      tracks.push(...stream.getTracks())
      return stream
    }
    const { start } = MediaRecorder.prototype
    MediaRecorder.prototype.start = function (...given) {
      start.apply(this, given)
      taking = true
    }
    window.AudioWorkletNode = class extends AudioWorkletNode {
      constructor(...given: ConstructorParameters<typeof AudioWorkletNode>) {
        super(...given)
        this.port.addEventListener('message', () => (taking = true), { once: true })
      }
    }
    Object.assign(window, {
      openMicrophones: () => tracks.filter((track) => track.readyState === 'live').length,
      takesSound: () => taking,
    })
  })
  return {
    openMicrophones: () => page.evaluate<number>('openMicrophones()'),
    takesSound: () => page.evaluate<boolean>('takesSound()'),
  }
}

export const test = base.extend<{ journey: Journey }>({
  journey: async ({ page }, use) => {
    const { app, world } = await createApp({ webDir: process.env.WEB_DIR || 'dist' })
    const url = await app.listen({ port: 0, host: '127.0.0.1' })
    const allowed: RegExp[] = []
    const lines: string[] = []
    page.on('console', (message) => {
      if (['error', 'warning'].includes(message.type())) lines.push(`${message.type()}: ${message.text()}`)
    })
    page.on('pageerror', (error) => lines.push(`exception: ${error.stack ?? error.message}`))

    await use({
      page,
      url,
      world,
      open: async ({ path = '/', fresh = false, signedIn = false, storage = {} } = {}) => {
        const values: Record<string, string> = { ...(fresh ? {} : SEEN), ...storage }
        if (signedIn) {
          world.members.set('1', { id: '1', name: '牧民8000', phone: '13800138000', points: 20, extra: {} })
          world.sessions.set('journey-token', '1')
          values.lanhe_token = 'journey-token'
        }
        await page.addInitScript(
          ({ origin, given }) => {
            // It runs in every frame: also in other sites', and in the browser's error page, which has no storage.
            if (location.origin !== origin || localStorage.getItem('journey')) return
            localStorage.setItem('journey', '1')
            for (const [key, value] of Object.entries(given)) localStorage.setItem(key, value)
          },
          { origin: url, given: values },
        )
        await page.goto(url + path)
      },
      plan: async (reply) => {
        await page.request.post(`${url}/control/reply`, { data: reply })
      },
      ...(await watchMicrophone(page)),
      allowConsole: (line) => void allowed.push(line),
    })

    await page.close()
    await app.close()
    expect(lines.filter((line) => !allowed.some((pattern) => pattern.test(line)))).toEqual([])
  },
})

export { expect }
