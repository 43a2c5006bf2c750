import { setIsAudioActiveAsync } from 'expo-audio'
import { pause } from '@/lib/pause'
import { createStore } from '@/lib/store'
import type { Unsubscribe } from '../contract'
import { device } from '../device'

// All sound of an app on an iPhone shares one audio session. While it is on, the music of other apps may have to
// wait; when it goes off, it silences whatever still plays or records. So it is switched off here and nowhere else,
// once nobody has held it for a moment. On Android the same call would end all sound for good.

const apple = device.os === 'ios'

/** Between two sentences it stays on. */
const LINGER_MS = 1000
/** How long the library of films may take to follow a film that has stopped. */
const FILMS_SETTLE_MS = 100

const holds = new Set<object>()
const recordings = new Set<object>()
let films = 0
let timer: ReturnType<typeof setTimeout> | undefined
let goingOff: Promise<void> | null = null
let leaveRecordingMode: Unsubscribe = () => {}

/** While true, no film may start or end: the library of films would turn the session to playing only. */
const filmsRest = createStore(false)

function switchOff() {
  goingOff = setIsAudioActiveAsync(false)
    .catch(() => {})
    .finally(() => {
      goingOff = null
    })
}

/** Keeps the session on until the returned function is called. */
function hold(): Unsubscribe {
  if (!apple) return () => {}
  const mine = {}
  holds.add(mine)
  clearTimeout(timer)
  return () => {
    if (holds.delete(mine) && !holds.size) timer = setTimeout(switchOff, LINGER_MS)
  }
}

/** The same for whoever is about to record. */
function record(): Unsubscribe {
  if (!apple) return () => {}
  const letGo = hold()
  recordings.add(letGo)
  filmsRest.set(true)
  return () => {
    letGo()
    recordings.delete(letGo)
    filmsRest.set(recordings.size > 0)
  }
}

export const session = {
  hold,
  record,
  filmsRest,

  /** Runs at once, unless the session is just going off and would take the new sound with it. */
  whenSteady(start: () => void): void {
    if (goingOff) void goingOff.then(start)
    else start()
  },

  playFilm(): Unsubscribe {
    const letGo = hold()
    films++
    return () => {
      films--
      letGo()
    }
  },

  /** Runs `apply`, which puts the phone in its mode for recording, or back. */
  async changeMode(recording: boolean, apply: () => Promise<void>): Promise<void> {
    if (!apple) return apply()
    const filmsPlay = films > 0
    const leave = leaveRecordingMode
    leaveRecordingMode = recording ? record() : hold()
    leave()
    if (!recording) leaveRecordingMode()
    else if (filmsPlay) await pause(FILMS_SETTLE_MS)
    await apply()
    // A recorder that was made ready before the session went off would stay without sound.
    if (recordings.size) await setIsAudioActiveAsync(true).catch(() => {})
  },
}
