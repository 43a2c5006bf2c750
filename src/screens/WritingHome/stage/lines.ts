import type { MascotState } from '@/companion/mascot/mascotRules'
import type { TalkBarState } from '@/companion/turn/talkStates'
import { GREETING, GREETING_SUB } from '@/constants/reading'
import { createStore } from '@/lib/store'
import { createTimers } from '@/lib/timers'
import { isLong } from '../rows'

// What the mascot says and how it looks. The rest of the stage changes the facts; what shows follows from them.

export const HOME_TIPS = [
  { lead: '饿了吗？跟我说：', say: '我饿了，推荐点吃的' },
  { lead: '明早要早起？跟我说：', say: '明早7点叫我' },
  { lead: '心里有事？跟我说：', say: '帮我把心里话写成一篇' },
  { lead: '听腻我的声音了？跟我说：', say: '换个声音' },
] as const

export const FIRST_MEET_CHIPS = ['我饿了，推荐点吃的', '帮我把心里话写成一篇', '明早7点叫我'] as const

const FIRST_MEET_LINE = '你好呀，我是豆卷～点一句试试 👇'
const WHILE_BUSY = {
  rec: { text: '我在听，慢慢说。', state: 'listening' },
  asr: { text: '嗯……我想想。', state: 'thinking' },
} as const

const FIRST_TIP_MS = 4500
const NEXT_TIP_MS = 11_000
/** The mouth moves while the bubble is on its way. */
const MOUTH_MS = { from: 1500, to: 3800 }
/** A line that stays no longer than this would be gone by the time its bubble has landed. */
const BRIEF_MS = 4000

/** A passing line. A safety reply outlasts the timers of all lines before it. */
export interface Line {
  text: string
  /** How long it stays, when that is known. */
  ms?: number
  safety?: boolean
}

interface Facts {
  /** No other screen covers the stage. */
  shown: boolean
  talk: TalkBarState
  line: Line | null
  greeting: string
  mood: MascotState
  /** Shown instead of the mood. */
  face: MascotState | null
  meeting: boolean
  /** The user has spoken or typed, or a line was shown: too late for a first meeting. */
  interacted: boolean
  usedTips: readonly string[]
  /** Counts through the unsent tips; -1: none. */
  tip: number
  talking: boolean
  wobble: number
}

export interface StageView extends Pick<Facts, 'talk' | 'meeting' | 'wobble'> {
  text: string
  /** The sentence that a tap on the bubble sends. */
  say: string
  state: MascotState
  /** Rises with each new line: the bubble flies out anew. */
  pop: number
  /** The bubble takes off at once, without the mascot's moment of thought. */
  hurried: boolean
  /** No titles float: they would cover its words, or be out of place beside them. */
  needsSky: boolean
}

const unsentTips = ({ usedTips }: Facts) => HOME_TIPS.filter(({ say }) => !usedTips.includes(say))

/** The tips that take turns now: none unless the stage is quiet. */
const offeredTips = (facts: Facts) =>
  facts.shown && facts.talk === 'idle' && !facts.meeting && !facts.line ? unsentTips(facts) : []

function wordsOf(facts: Facts): { text: string; say: string } {
  if (facts.talk !== 'idle') return { text: WHILE_BUSY[facts.talk].text, say: '' }
  if (facts.meeting) return { text: FIRST_MEET_LINE, say: '' }
  const tips = offeredTips(facts)
  const tip = facts.tip < 0 ? undefined : tips[facts.tip % tips.length]
  if (tip) return { text: tip.lead, say: tip.say }
  return { text: facts.line?.text || facts.greeting || GREETING + GREETING_SUB, say: '' }
}

function viewOf(facts: Facts, pop: number): StageView {
  const { talk, meeting, wobble, talking, face, mood, line } = facts
  const state = talk !== 'idle' ? WHILE_BUSY[talk].state : talking ? 'talking' : (face ?? mood)
  const words = wordsOf(facts)
  const { ms = Number.POSITIVE_INFINITY, safety = false } = line?.text === words.text ? line : {}
  const needsSky = meeting || talk === 'rec' || safety || isLong(words.text)
  return { ...words, state, pop, talk, meeting, wobble, hurried: safety || ms <= BRIEF_MS, needsSky }
}

/** Empty while the mascot listens, thinks or is not seen; else it differs for each thing that it says. */
const speechOf = (facts: Facts) => (facts.shown && facts.talk === 'idle' ? JSON.stringify(wordsOf(facts)) : '')

export function createLines(mood: MascotState) {
  let facts: Facts = {
    shown: false,
    talk: 'idle',
    line: null,
    greeting: '',
    mood,
    face: null,
    meeting: false,
    interacted: false,
    usedTips: [],
    tip: -1,
    talking: false,
    wobble: 0,
  }
  let pop = 0
  const view = createStore(viewOf(facts, pop))
  const [tipTimers, mouthTimers, lineTimers] = [createTimers(), createTimers(), createTimers()]

  const nextTip = () => change({ tip: facts.tip + 1 })
  function rotateTips() {
    tipTimers.after(NEXT_TIP_MS, () => {
      rotateTips()
      nextTip()
    })
  }

  function restartTips() {
    tipTimers.clear()
    facts = { ...facts, tip: -1 }
    if (offeredTips(facts).length === 0) return
    tipTimers.after(FIRST_TIP_MS, nextTip)
    rotateTips()
  }

  function restartMouth() {
    mouthTimers.clear()
    facts = { ...facts, talking: false }
    if (!speechOf(facts)) return
    pop++
    mouthTimers.after(MOUTH_MS.from, () => change({ talking: true }))
    mouthTimers.after(MOUTH_MS.to, () => change({ talking: false }))
  }

  function change(changed: Partial<Facts>) {
    const before = facts
    facts = { ...facts, ...changed }
    if (offeredTips(facts).length !== offeredTips(before).length) restartTips()
    if (speechOf(facts) !== speechOf(before)) restartMouth()
    view.set(viewOf(facts, pop))
  }

  /** Only the answer to the user's next words takes the place of a safety reply. */
  const isKept = () => facts.line?.safety === true

  function put(line: Line): Line {
    if (!isKept()) change({ line, interacted: true })
    return line
  }

  /** Ends a line if it still shows. */
  function withdraw(line: Line | null) {
    if (line && facts.line === line) change({ line: null })
  }

  /** A line's time is up: the bubble is emptied, also of a later line. */
  function expire(line: Line) {
    if (facts.line === line || !facts.line?.safety) change({ line: null })
  }

  return {
    getSnapshot: view.getSnapshot,
    subscribe: view.subscribe,
    facts: () => facts,
    change,
    put,
    /** The user has spoken: what was said before no longer matters. */
    clear: () => isKept() || change({ line: null }),
    withdraw,
    expire,
    /** An answer to the user. It ends the first meeting, whose line would hide it. */
    reply(text: string, ms: number, { safety = false } = {}) {
      const line = { text, ms, safety }
      change({ line, meeting: false })
      lineTimers.after(ms, () => expire(line))
    },
    /** A line of the mascot's own accord, which takes no other with it when it goes. */
    remark(text: string, ms: number) {
      const line = put({ text, ms })
      lineTimers.after(ms, () => withdraw(line))
    },
    close() {
      change({ shown: false })
      lineTimers.clear()
    },
  }
}

export type Lines = ReturnType<typeof createLines>
