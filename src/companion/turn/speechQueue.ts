import type { MediaSource } from '@/platform/contract'
import { onLateReturn } from '@/services/speaking/lateReturn'
import { type SpokenLine, sayLine } from '@/services/speaking/sayLine'
import { speech } from '@/services/speaking/speech'

// A player that never reports its end must not hold up the lines behind it.
const WATCHDOG_MS = 2500
const QUEUED_MS_PER_CHARACTER = 250
const ALONE_MS_PER_CHARACTER = 200

/** One turn's right to speak. It lasts until the next turn takes the floor or the speech is stopped. */
export interface Floor {
  /** The speech was stopped. A turn that has only lost the floor to the next one is still shown to its end. */
  interrupted(): boolean
  /** What the turn says now is spoken, and not only shown. */
  isHeard(): boolean
  /** Speaks the line after those that wait. */
  say(line: string): void
  /** Speaks the line in place of those that wait; the one that sounds is spoken to its end. */
  sayInstead(line: string): void
  /** Speaks the line at once, in place of everything else. */
  sayAlone(line: string): void
  /** Lines that came while the user was speaking go ahead of this turn's own. */
  takeParked(): void
  /** The turn has nothing more to say, and nothing of it is still at work. */
  finish(): void
}

export interface SpeechQueue {
  takeFloor(): Floor
  /** One line alone, after stopping all other speech of this queue. */
  speak(line: string): void
  /** A line that arrived after its turn. */
  speakLate(line: string): void
  stop(): void
  /** Ends the speech of the turn that has the floor. The turn keeps the floor, and its other work goes on. */
  hush(): void
  /** Drops the lines that came while the user was speaking: their conversation is gone. */
  dropParked(): void
}

interface Surroundings {
  /** Who speaks, for the speech arbiter. */
  owner: string
  /** The recording of this line, if the app comes with one. */
  clipOf?(line: string): MediaSource | undefined
  /** Lines are dropped instead of spoken. */
  muted(): boolean
  /** The microphone is open: a line now would be recorded as the user's words. */
  userOwnsTurn?(): boolean
  onLine?(): void
  /** The turn is finished and nothing plays or waits. Not after `stop`. */
  onQuiet(): void
}

interface Waiting {
  text: string
  msPerCharacter: number
}

interface Holder {
  queue: Waiting[]
  finished: boolean
  stopped: boolean
  /** The user typed or was long away, or another voice of the app broke in: the rest of this turn is only shown. */
  hushed: boolean
}

const queued = (text: string): Waiting => ({ text, msPerCharacter: QUEUED_MS_PER_CHARACTER })

/** What a screen says, one line at a time. */
export function createSpeechQueue(surroundings: Surroundings): SpeechQueue {
  const { owner, clipOf, muted, userOwnsTurn, onLine, onQuiet } = surroundings
  let holder: Holder | null = null
  let playing: SpokenLine | null = null
  let stopFollowing = () => {}
  const parkedLines: string[] = []

  // When another voice breaks in, the speech arbiter ends only the line that sounds. This second claim learns of it
  // too: else the next line would cut into "your meal is ready", or into the microphone that was just opened.
  const restOfTurn = {
    pause() {
      if (holder) holder.hushed = true
    },
  }

  function cutOff() {
    const line = playing
    playing = null
    line?.stop()
    speech.release(restOfTurn)
  }

  function playNextSay() {
    if (!holder || playing) return
    if (holder.hushed || muted()) holder.queue = []
    const next = holder.queue.shift()
    if (!next) {
      speech.release(restOfTurn)
      if (holder.finished) onQuiet()
      return
    }
    onLine?.()
    speech.claim(restOfTurn, owner, { ambient: true })
    const limit = WATCHDOG_MS + next.text.length * next.msPerCharacter
    const line = sayLine(next.text, { owner, source: clipOf?.(next.text), beginWithinMs: limit, endWithinMs: limit })
    playing = line
    void line.done.then(() => {
      if (playing !== line) return
      playing = null
      playNextSay()
    })
  }

  function leaveFloor() {
    stopFollowing()
    holder = null
    cutOff()
  }

  function stop() {
    if (holder) holder.stopped = true
    leaveFloor()
  }

  function hush() {
    restOfTurn.pause()
    cutOff()
    playNextSay()
  }

  function takeFloor(): Floor {
    leaveFloor()
    const mine: Holder = { queue: [], finished: false, stopped: false, hushed: false }
    holder = mine
    // The user may come back between two lines. One that sounds ends by itself.
    stopFollowing = onLateReturn(restOfTurn.pause)
    const whileMine =
      <Given extends unknown[]>(step: (...given: Given) => void) =>
      (...given: Given) => {
        if (holder !== mine) return
        step(...given)
        playNextSay()
      }
    return {
      interrupted: () => mine.stopped,
      isHeard: () => holder === mine && !mine.hushed,
      say: whileMine((line) => {
        if (line) mine.queue.push(queued(line))
      }),
      sayInstead: whileMine((line) => {
        mine.queue = line ? [queued(line)] : []
      }),
      sayAlone: whileMine((text) => {
        cutOff()
        mine.queue = text ? [{ text, msPerCharacter: ALONE_MS_PER_CHARACTER }] : []
      }),
      takeParked() {
        // Nothing is spoken yet. These lines sound with the turn's first own line, since a typed turn stays silent.
        mine.queue.push(...parkedLines.splice(0).map(queued))
      },
      finish: whileMine(() => {
        mine.finished = true
        if (!playing) mine.queue = []
      }),
    }
  }

  function speak(line: string) {
    const floor = takeFloor()
    floor.sayAlone(line)
    floor.finish()
  }

  function speakLate(line: string) {
    if (userOwnsTurn?.()) parkedLines.push(line)
    else if (!holder) speak(line)
    else {
      holder.queue.push(queued(line))
      playNextSay()
    }
  }

  return { takeFloor, speak, speakLate, stop, hush, dropParked: () => void parkedLines.splice(0) }
}
