import { AUTO_NEXT_DEFAULT, READER_HOST_KEY, READER_RATES, type ReaderHost, readerHostFrom } from '@/constants/reading'
import { createChain } from '@/lib/chain'
import { createStore } from '@/lib/store'
import type { KeyValueStore } from '@/platform/contract'
import type { SleepTimer } from '@/services/navigation'
import { piecesFrom } from '@/services/writing/ttsPieces'
import { createLiveRun, type LiveReadState, type LiveRun } from './liveRun'
import { createNightMusic } from './nightMusic'
import { createRecording, type Recording, type RecordingState } from './recording'
import { ASK_AGAIN_MS, askUntilFinal, type ServerAudio } from './serverAudio'
import { createSleepTimer } from './sleepTimer'
import { OWNER, type SoundEffects, type Surroundings } from './voice'

/** What the reader says, and may say anew at any time. */
export interface Given {
  post: { id: string; title: string; body: string; author: { name: string } }
  /** Plays as soon as the audio is ready. */
  autoStart?: boolean
  /** When the listener asked for it, or the letter before ended, in ms. The post may have come much later. */
  wantedAt: number
  /** The reader's bedtime mode. */
  night?: boolean
  /** The timer that came along from the letter before. Read when the bar is shown. */
  sleep?: SleepTimer
  /** Opens the next post, whose bar is to get `autoStart` and this timer. */
  onNext?: (sleep?: SleepTimer) => void
  /** The post that `onNext` opens. */
  nextId?: string
  /** While true, `onNext` is held back. It follows later, unless the sleep timer fired or the listener played on. */
  nextWaits?: boolean
}

export interface Effects extends SoundEffects {
  askAudio(postId: string, host: ReaderHost, poll: boolean): Promise<unknown>
  storage: Pick<KeyValueStore, 'get' | 'set'>
  holdBackground(): () => void
}

export interface ReadAloudState {
  /** null until it is read from storage. */
  host: ReaderHost | null
  audio: ServerAudio
  /** At most one of the two is there. */
  recording: RecordingState | null
  live: LiveReadState | null
  playing: boolean
  rate: number
  /** 0 for off. */
  sleepMinutes: number
  autoNext: boolean
  nightMusic: boolean
}

export type ReadAloud = ReturnType<typeof createReadAloud>

const MINUTE = 60_000
/** What could begin only later waits for a tap: a locked phone may have stood still all night. */
const BEGINS_WITHIN_MS = 5 * MINUTE

/** Ends what the letter before has kept. */
let freeBefore = () => {}

/**
 * A letter keeps its player until the next is heard: Android may not give the lock screen back to an app in the
 * background, nor an iPhone the speaker. The timer is for a next one that never sounds.
 */
function keepUntilNext(free: () => void) {
  const timer = setTimeout(() => freeBefore(), MINUTE)
  freeBefore = () => {
    clearTimeout(timer)
    freeBefore = () => {}
    free()
  }
}

/** Reads one post aloud, from `start` until `stop`: the server's recording, or live after a change of voice. */
export function createReadAloud(given: Given, effects: Effects) {
  const state = createStore<ReadAloudState>({
    host: null,
    audio: { status: 'asking' },
    recording: null,
    live: null,
    playing: false,
    rate: READER_RATES[0],
    sleepMinutes: 0,
    autoNext: AUTO_NEXT_DEFAULT,
    nightMusic: true,
  })
  const now = state.getSnapshot
  const music = createNightMusic(effects)
  const sleep = createSleepTimer(fallSilent)
  const writes = createChain()
  let recording: Recording | undefined
  let live: LiveRun | undefined
  /** Until when the recording begins, once it is there, and the next letter opens, once it may; 0 for neither. */
  let playUntil = given.autoStart ? given.wantedAt + BEGINS_WITHIN_MS : 0
  let nextUntil = 0
  let movedOn = false
  let askNextAt = 0
  let stopped = false
  let stopAsking = () => {}
  let releaseBackground = () => {}

  const around: Surroundings = {
    ...effects,
    lockScreenLine: () => ({
      title: given.post.title,
      artist: `${given.post.author.name} · 岚禾 · AI 朗读`,
      album: '岚禾 · 写下来的心里话',
    }),
    rate: () => now().rate,
    onReport() {
      sleep.check()
      prepareNext()
    },
    onChange: () => show(),
    onEnd(goOn) {
      nextUntil = goOn && now().autoNext && given.onNext ? Date.now() + BEGINS_WITHIN_MS : 0
      show()
      if (moveOn()) return
      live?.stop()
      live = undefined
      show()
      offerRecording()
    },
  }

  function show(change?: Partial<ReadAloudState>) {
    const sounds = { recording: recording?.state() ?? null, live: live?.state() ?? null }
    const phase = (sounds.live ?? sounds.recording)?.phase ?? 'paused'
    const playing = phase !== 'paused'
    if (playing) nextUntil = 0
    if (phase === 'sounding') freeBefore()
    state.set({ ...now(), ...change, ...sounds, playing, sleepMinutes: sleep.get()?.minutes ?? 0 })
    music.set(Boolean(given.night) && now().nightMusic && playing)
  }

  function fallSilent() {
    playUntil = nextUntil = 0
    ;(live ?? recording)?.pause()
    show()
  }

  function moveOn(): boolean {
    sleep.check()
    if (Date.now() > nextUntil || given.nextWaits) return false
    nextUntil = 0
    movedOn = true
    given.onNext?.(sleep.get())
    return true
  }

  /**
   * Has the server make the next letter's audio while this one is heard. On a locked phone timers stand still, so the
   * next one could ask only once. Repeated now and then, because from some hour on the night's voice reads.
   */
  function prepareNext() {
    const { host, autoNext, playing } = now()
    if (!given.nextId || !host || !autoNext || !playing || Date.now() < askNextAt) return
    askNextAt = Date.now() + MINUTE
    effects.askAudio(given.nextId, host, false).catch(() => {
      askNextAt = Date.now() + ASK_AGAIN_MS
    })
  }

  function offerRecording() {
    const { audio } = now()
    if (audio.status !== 'ready' || live || recording) return
    try {
      recording = createRecording(audio.parts, around)
    } catch {
      // The play button tries again.
      return
    }
    sleep.check()
    if (Date.now() <= playUntil) recording.play()
    playUntil = 0
    show()
  }

  function ask(host: ReaderHost) {
    stopAsking()
    askNextAt = 0
    show({ host, audio: { status: 'asking' } })
    stopAsking = askUntilFinal(
      (poll) => effects.askAudio(given.post.id, host, poll),
      (audio) => {
        show({ audio })
        offerRecording()
      },
    )
  }

  function dropSounds() {
    recording?.stop()
    live?.stop()
    recording = live = undefined
    playUntil = nextUntil = 0
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,

    async start() {
      releaseBackground = effects.holdBackground()
      sleep.set(given.sleep)
      show()
      const stored = await effects.storage.get(READER_HOST_KEY).catch(() => null)
      if (!stopped && !now().host) ask(readerHostFrom(stored))
    },

    stop() {
      stopped = true
      stopAsking()
      sleep.set()
      freeBefore()
      const free = () => {
        dropSounds()
        music.stop()
        releaseBackground()
      }
      if (movedOn) keepUntilNext(free)
      else free()
    },

    /** Never touches the sound: after a like or a comment the same post comes again as a new object. */
    follow(anew: Given) {
      const { night } = given
      given = anew
      if (anew.night !== night) show()
      moveOn()
    },

    toggle() {
      const sound = live ?? recording
      if (!sound) {
        playUntil = Date.now() + BEGINS_WITHIN_MS
        offerRecording()
      } else if (now().playing) sound.pause()
      else sound.play()
    },

    seek(fraction: number) {
      nextUntil = 0
      recording?.seek(fraction)
    },

    /** Does not wait for the server's recording in the other voice: what was playing goes on live. */
    toggleGender() {
      const before = now()
      const host = before.host === 'pro' ? 'doujuan' : 'pro'
      const { position = 0, duration = 0 } = before.recording ?? {}
      dropSounds()
      effects.speech.stop(OWNER)
      writes(() => effects.storage.set(READER_HOST_KEY, host)).catch(() => {})
      ask(host)
      if (!before.playing && !before.live) return
      live = createLiveRun(piecesFrom(given.post.title, given.post.body, duration && position / duration), host, around)
      live.play()
    },

    /** A live piece keeps the speed at which it began. */
    cycleRate() {
      show({ rate: READER_RATES.find((rate) => rate > now().rate) ?? READER_RATES[0] })
      recording?.applyRate()
    },

    cycleSleep() {
      sleep.cycle()
      show()
    },

    toggleAutoNext() {
      nextUntil = 0
      show({ autoNext: !now().autoNext })
    },

    toggleNightMusic: () => show({ nightMusic: !now().nightMusic }),
  }
}
