import { jest } from '@jest/globals'
// biome-ignore lint/correctness/useReactNativePlatformComponents: an iPhone's app never asks in this way
import { AppState, PermissionsAndroid } from 'react-native'
import { GRANTED, REFUSED } from './modules'
import { moveApp } from './system'

// Android's questions for a permission. The activity shows one at a time, over the app, and tells an answer only to
// whoever asked last: to Expo's service or to React Native's module, of which neither knows the other's questions.

/** Gives whether it waits for no more answers. */
type Listener = (code: string, granted: boolean) => boolean

const BACK_IN_FRONT_AFTER_MS = 100

/** What the user was not asked yet. All else is granted. */
export const unasked = new Set<string>()
const refused = new Set<string>()

/** The question on the screen. */
export let question: { about: string; answer(granted: boolean): void } | null = null

let listener: Listener | null = null
/** The app is in the background because of a question, and not because the user has left. */
let covered = false

function ask(about: string, code: string, whoAsks: Listener) {
  const tell = (granted: boolean) => {
    if (listener?.(code, granted)) listener = null
  }
  listener = whoAsks
  // A second question is not shown, and counts as refused. Its answer waits behind the first one's, which replaces it.
  if (question) return
  // No window opens over whatever the user does now. The app hears of a refusal when it is back.
  if (AppState.currentState === 'background' && !covered) {
    const back = AppState.addEventListener('change', () => {
      back.remove()
      tell(false)
    })
    return
  }
  covered = true
  question = {
    about,
    answer(granted) {
      question = null
      unasked.delete(about)
      if (!granted) refused.add(about)
      // The app hears a moment later that it is in front again.
      setTimeout(() => {
        moveApp('active')
        if (question) moveApp('background')
        else covered = false
      }, BACK_IN_FRONT_AFTER_MS)
      tell(granted)
    },
  }
  moveApp('background')
}

export const permission = async (about: string) =>
  unasked.has(about)
    ? { ...REFUSED, status: 'undetermined', canAskAgain: true }
    : refused.has(about)
      ? REFUSED
      : GRANTED

/** Those that ask Expo's service, the first of which has its question on the screen. */
const queue: { about: string; done(): void }[] = []

function askNext() {
  const next = queue[0]
  if (!next) return
  ask(next.about, 'expo', (code) => {
    if (code !== 'expo') return false
    next.done()
    queue.shift()
    askNext()
    return queue.length === 0
  })
}

export async function requestPermission(about: string) {
  if (unasked.has(about)) {
    await new Promise<void>((done) => {
      if (queue.push({ about, done }) === 1) askNext()
    })
  }
  return permission(about)
}

jest.spyOn(PermissionsAndroid, 'request').mockImplementation(async (about) => {
  if (!unasked.has(about)) return refused.has(about) ? 'never_ask_again' : 'granted'
  return new Promise((resolve) =>
    ask(about, about, (code, granted) => {
      if (code !== about) return false
      resolve(granted ? 'granted' : 'denied')
      return true
    }),
  )
})
