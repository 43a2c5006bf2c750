import { AppState, NativeModules } from 'react-native'
import { GRANTED, REFUSED } from './modules'
import { moveApp } from './system'

// Android's questions for a permission. The activity shows one at a time, over the app, and tells an answer only to
// whoever asked last: to Expo's service or to React Native's module, of which neither knows the other's questions.

/** Gives whether it waits for no more answers. */
type Listener = (code: string, granted: boolean) => boolean

const BACK_IN_FRONT_AFTER_MS = 100

/** What the user was not asked yet. All else is granted. */
export const unasked = new Set<string>()
/** The system asks once more, and wants the app to explain why. */
const refusedOnce = new Set<string>()
/** The system refuses by itself, after it has covered the app for a moment. */
const refused = new Set<string>()
/** What Expo's service takes for refused, since no explanation was wanted after the last question. */
const blocked = new Set<string>()

/** The question on the screen. Whoever goes back from it gives null, and may be asked again. */
export let question: { about: string; answer(granted: boolean | null): void } | null = null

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
      if (granted !== null) {
        unasked.delete(about)
        const again = refusedOnce.delete(about)
        if (!granted) (again ? refused : refusedOnce).add(about)
      }
      // The app hears a moment later that it is in front again.
      setTimeout(() => {
        moveApp('active')
        if (question) moveApp('background')
        else covered = false
      }, BACK_IN_FRONT_AFTER_MS)
      tell(granted === true)
    },
  }
  moveApp('background')
  if (refused.has(about)) question.answer(null)
}

const isGranted = (about: string) => ![unasked, refusedOnce, refused].some((those) => those.has(about))

export const permission = async (about: string) =>
  isGranted(about) ? GRANTED : { ...REFUSED, canAskAgain: !blocked.has(about) }

/** Those that ask Expo's service, the first of which has its question on the screen. */
const queue: { about: string; done(): void }[] = []

function askNext() {
  const next = queue[0]
  if (!next) return
  ask(next.about, 'expo', (code) => {
    if (code !== 'expo') return false
    if (isGranted(next.about) || refusedOnce.has(next.about)) blocked.delete(next.about)
    else blocked.add(next.about)
    next.done()
    queue.shift()
    askNext()
    return queue.length === 0
  })
}

export async function requestPermission(about: string) {
  if (!isGranted(about)) {
    await new Promise<void>((done) => {
      if (queue.push({ about, done }) === 1) askNext()
    })
  }
  return permission(about)
}

NativeModules.PermissionsAndroid = {
  shouldShowRequestPermissionRationale: async (about: string) => refusedOnce.has(about),
  requestPermission: async (about: string) =>
    isGranted(about)
      ? 'granted'
      : new Promise((resolve) =>
          ask(about, about, (code, granted) => {
            if (code !== about) return false
            resolve(granted ? 'granted' : refusedOnce.has(about) ? 'denied' : 'never_ask_again')
            return true
          }),
        ),
}
