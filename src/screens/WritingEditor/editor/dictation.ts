import { errorText } from '@/lib/errorText'
import { textOf } from '@/lib/shape'
import { createStore } from '@/lib/store'
import { afterMicReady, mayStartRecording, type PressState, TAP_MS } from '@/services/listening/recQueue'
import { FLUSH_TEXT, type OutboxEvent, type OutboxSnapshot } from '@/services/writing/outbox/outbox'
import type { Desk, Sheet } from './desk'
import type { Effects } from './effects'
import { mayTalk } from './rules'
import type { Saving } from './saving'

// Talking into the draft: held, or locked on by a tap. A recording is cut into segments, and each goes to
// the outbox as a file, so it becomes text whenever there is a network.

export interface DictationState {
  recMode: 'idle' | 'hold' | 'locked'
  /** Since the recording began, across its cuts. */
  seconds: number
  /** How loud the writer is, from 0 to 1. */
  level: number
}

const IDLE: DictationState = { recMode: 'idle', seconds: 0, level: 0 }
const SEGMENT_MS = 50_000
const TICK_MS = 150

const WAITS_OFFLINE = '这段录音存在手机里了，联网后自动转成字接上。'
const WAITS_FOR_CONSENT = '这段录音存在手机里了，你同意交给 AI 处理后，自动转成字接上。'
const WAITING = [WAITS_OFFLINE, WAITS_FOR_CONSENT, FLUSH_TEXT.NEED_LOGIN]

const levelOf = (decibels: number | null) => (decibels === null ? 0 : Math.min(1, Math.max(0, (decibels + 55) / 50)))
const reasonOf = (error: unknown) => errorText(error, '录音出错了')

export type Dictation = ReturnType<typeof createDictation>

export function createDictation(desk: Desk, saving: Saving, { outbox, mic, hush }: Effects) {
  const state = createStore(IDLE)
  const recMode = () => state.getSnapshot().recMode
  /** The touch on the talk button. */
  let press = { down: false, pressAt: 0, releasedAt: 0 }
  /** Counts presses and stops: a start that finds it moved on is no longer wanted. */
  let sess = 0
  let active = true
  let recStart = 0
  /** Infinite during a cut, so that no second one begins. */
  let segStart = 0
  let ticker: ReturnType<typeof setTimeout> | undefined
  /** The newest segment's way into the outbox. */
  let queueing: Promise<void> = Promise.resolve()
  /** Recordings that have ended and are not in the outbox yet. */
  let ending = 0
  /** Ids of ops that are over: a quick server may answer before the outbox has given the op's id. */
  const settled = new Set<string>()

  const mayStart = (mine: number, as: string) =>
    // While the microphone was being readied, a draft may have opened that takes no words.
    mayTalk(desk.get()) &&
    mayStartRecording({
      sess: mine,
      curSess: sess,
      mounted: !desk.isClosed(),
      active,
      mode: desk.get().mode,
      recMode: as,
    })

  async function queue(sheet: Sheet, uri: string) {
    const id = await outbox.addAudio({ ...(await saving.placeOn(sheet)), uri })
    if (sheet === desk.sheet() && !settled.has(id)) desk.set({ pendingAudio: [...desk.get().pendingAudio, id] })
  }

  /** The recorder is free again before the file is queued, so that a cut loses as little speech as can be. */
  function finishSegment(release: boolean): Promise<void> {
    const sheet = desk.sheet()
    const handOver = (uri: string) => {
      queueing = queue(sheet, uri)
    }
    return mic.finish(handOver, { release })
  }

  /** Nothing will become text for now, so nothing waits for it. */
  function stall({ needLogin, needConsent, status }: OutboxSnapshot) {
    const { pendingAudio, busy } = desk.get()
    if (!pendingAudio.length || !(needLogin || status === 'offline')) return
    const info = needLogin ? FLUSH_TEXT.NEED_LOGIN : needConsent ? WAITS_FOR_CONSENT : WAITS_OFFLINE
    desk.set({ busy: busy === 'asr' ? '' : busy, info })
  }

  function halt() {
    sess++
    press = { down: false, pressAt: 0, releasedAt: 0 }
    clearTimeout(ticker)
    state.set(IDLE)
  }

  /** Ends any recording, also one that is still starting. Resolves when all that was said is in the outbox. */
  async function end(failed: (reason: string) => string) {
    const same = desk.mark()
    const wasRecording = recMode() !== 'idle' || mic.owned
    halt()
    if (wasRecording) ending++
    try {
      await finishSegment(true)
      await queueing
    } catch (error) {
      queueing = Promise.resolve()
      if (same()) desk.set({ hint: failed(reasonOf(error)) })
    }
    if (wasRecording) ending--
    if (!same() || !wasRecording) return
    const { pendingAudio, busy } = desk.get()
    if (pendingAudio.length && !busy) desk.set({ busy: 'asr' })
    stall(outbox.snapshot())
  }

  const stop = () => end((reason) => `这段没存上（${reason}）。`)

  async function start(check: () => PressState): Promise<PressState> {
    const answer = await mic.start(check)
    if (answer === 'denied') desk.set({ hint: '麦克风没授权，那就打字吧。' })
    return answer === 'denied' ? 'cancel' : answer
  }

  async function cut() {
    const mine = sess
    segStart = Number.POSITIVE_INFINITY
    try {
      await finishSegment(false)
      if ((await start(() => (mayStart(mine, recMode()) ? 'record' : 'cancel'))) === 'record') {
        if (mine === sess) segStart = Date.now()
        return
      }
    } catch (error) {
      desk.set({ hint: `切段时麦克风出错了（${reasonOf(error)}），前面说的都存着。` })
    }
    // Nothing records any more, and a clock that ran on would let the writer talk into the void.
    if (mine === sess) await stop()
  }

  function tick() {
    const now = Date.now()
    // A phone call has paused an iPhone's recorder. The writer would talk into the void.
    if (Number.isFinite(segStart) && !mic.isRecording()) return void stop()
    state.update((was) => ({ ...was, seconds: Math.floor((now - recStart) / 1000), level: levelOf(mic.level()) }))
    if (now - segStart >= SEGMENT_MS) void cut()
    ticker = setTimeout(tick, TICK_MS)
  }

  function settle(opId: string) {
    settled.add(opId)
    const { pendingAudio, busy, info } = desk.get()
    const left = pendingAudio.filter((id) => id !== opId)
    desk.set({ pendingAudio: left })
    if (left.length) return
    desk.set({ busy: busy === 'asr' ? '' : busy, info: WAITING.includes(info) ? '' : info })
  }

  return {
    getSnapshot: state.getSnapshot,
    subscribe: state.subscribe,
    stop,

    /** Something was said that is not text yet. */
    hasWords: () => recMode() !== 'idle' || ending > 0 || desk.get().pendingAudio.length > 0,

    async pressIn() {
      if (recMode() !== 'idle' || press.down || !mayTalk(desk.get())) return
      const touch = { down: true, pressAt: Date.now(), releasedAt: 0 }
      press = touch
      const mine = ++sess
      // What still speaks would be recorded too.
      hush()
      try {
        const answer = await start(() =>
          mayStart(mine, 'hold') ? afterMicReady({ ...touch, released: !touch.down }) : 'cancel',
        )
        if (answer !== 'record') touch.down = false
        if (answer === 'cancel' || mine !== sess) return
        recStart = Date.now()
        segStart = recStart
        state.set({ ...IDLE, recMode: answer === 'locked' ? 'locked' : 'hold' })
        desk.set({ hint: '', info: '' })
        ticker = setTimeout(tick, TICK_MS)
      } catch {
        touch.down = false
        desk.set({ hint: '麦克风起不来，先打字吧。' })
      }
    },

    async pressOut() {
      if (press.down) Object.assign(press, { down: false, releasedAt: Date.now() })
      // The microphone is not ready yet: the start decides what becomes of this touch.
      if (recMode() === 'idle') return
      const isTap = recMode() === 'hold' && Date.now() - press.pressAt < TAP_MS
      if (isTap) state.update((was) => ({ ...was, recMode: 'locked' }))
      else await end((reason) => `没录成（${reason}），再试一次，或者打字。`)
    },

    /** Whether the app is in front with this screen on top. */
    setActive(now: boolean) {
      active = now
      if (!now) void stop()
    },

    /** Stops without keeping what is being recorded. */
    abort() {
      halt()
      void mic.abort()
    },

    /** `mine`: the event is about the open draft. Any draft's op that is stuck holds up this one's recordings. */
    hear(snapshot: OutboxSnapshot, event: OutboxEvent | null, mine: boolean) {
      if (event?.kind === 'offline' || event?.kind === 'need_login') return stall(snapshot)
      if (!mine || event?.op?.type !== 'audio' || event.kind === 'token_changed' || event.kind === 'moved') return
      settle(event.op.op_id)
      if (event.kind === 'done' && !event.result.duplicate && !textOf(event.result.asr)) {
        desk.set({ hint: '豆卷没听清，再说一遍？' })
      }
    },
  }
}
