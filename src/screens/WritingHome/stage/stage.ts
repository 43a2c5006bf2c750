import { probeServerCaps } from '@/companion/actions/serverCaps'
import { petText } from '@/companion/mascot/activity'
import { shakeLine } from '@/companion/mascot/shake'
import { readBodyProfile, type Speaker } from '@/companion/turn/bodyProfile'
import { moodAt } from '@/companion/turn/mood'
import type { TalkBarState } from '@/companion/turn/talkStates'
import type { Target } from '@/companion/turn/target'
import { listOf, parseJson, textOf } from '@/lib/shape'
import { createStore } from '@/lib/store'
import { lastRows } from '../rows'
import { createFeed, type FlowingPostItem } from './feed'
import { createFlights } from './flights'
import { greetingFor } from './greetings'
import { createLines } from './lines'
import { FIRST_MEET_KEY, HINT_SEEN_KEY, LAST_GREETING_KEY, mark, notYet, readMark, TIPS_USED_KEY } from './marks'
import { createRouter } from './router'
import { welcome } from './welcome'

// The writing home without its views: what happens on the stage, and what each touch does.

export { between, type Flight, type Sky } from './flights'
export { FIRST_MEET_CHIPS } from './lines'

const SHAKE_LINE_MS = 5000
const THE_USUAL = '老样子'

export interface StageEffects {
  speaker(): Speaker
  open(target: Target): void
  /** Aloud. */
  say(line: string): { stop(): void }
}

export function createStage({ speaker, open, say }: StageEffects) {
  const lines = createLines(moodAt(new Date()).state)
  const feed = createFeed(() => speaker().user?.id)
  const gaze = createStore<{ x: number } | undefined>(undefined)
  let prepared: Promise<unknown> = Promise.resolve()
  let hintPending = false
  let shaken: { line: string; stop(): void } | undefined

  async function prepare() {
    const [tips, hint, unmet] = await Promise.all([
      readMark(TIPS_USED_KEY),
      notYet(HINT_SEEN_KEY),
      notYet(FIRST_MEET_KEY),
    ])
    hintPending = hint
    lines.change({ usedTips: listOf(parseJson(tips)).map(textOf), meeting: unmet && !lines.facts().interacted })
    if (unmet) mark(FIRST_MEET_KEY)
  }

  function dismissHint() {
    if (hintPending) mark(HINT_SEEN_KEY)
    hintPending = false
  }

  const onHeard = createRouter(lines, { speaker, open, dismissHint })

  function sendTip(sentence: string) {
    const usedTips = [...lines.facts().usedTips, sentence]
    lines.change({ usedTips })
    mark(TIPS_USED_KEY, JSON.stringify(usedTips))
    void onHeard(sentence)
  }

  function tapMascot() {
    dismissHint()
    open({ route: 'DoujuanFace' })
  }

  return {
    lines,
    gaze,
    flights: createFlights(() => feed.getSnapshot().titles),
    /** How loud the user speaks, 0 to 1. */
    level: createStore(0),
    onHeard,
    tapMascot,

    /** This, `show`, `greet` and `welcome` each give the function that ends what they began. */
    open() {
      prepared = prepare()
      return lines.close
    },

    /** While no other screen covers the stage. */
    show() {
      lines.change({ shown: true })
      return () => {
        lines.change({ shown: false })
        shaken?.stop()
      }
    },

    /** For each visit, and again for a new user. */
    greet() {
      const who = speaker()
      let over = false
      void feed.load()
      void probeServerCaps()
      // This also tells the safety gate the user's age.
      void readBodyProfile(who)
      void greetingFor(who.user).then((greeting) => {
        if (over) return
        lines.change({ greeting })
        mark(LAST_GREETING_KEY, greeting)
      })
      return () => {
        over = true
      }
    },

    /** For each visit, and again for a new city. Its line must not come before the first meeting has had its turn. */
    welcome: () => welcome(lines, prepared, () => speaker().identity),

    setTalk(talk: TalkBarState) {
      lines.change(talk === 'idle' ? { talk } : { talk, meeting: false, interacted: true })
      if (talk === 'rec') gaze.set({ x: 0 })
    },

    /** The user's own words, so far. They may stay when nothing comes of them, so they leave the sky to the titles. */
    hearPartial(text: string) {
      if (text) lines.put({ text: lastRows(text) })
    },

    shake() {
      const line = shakeLine(shaken?.line)
      const text = petText(line)
      lines.remark(text, SHAKE_LINE_MS)
      lines.change({ wobble: lines.facts().wobble + 1 })
      shaken = { line, stop: say(text).stop }
    },

    tapChip(sentence: string) {
      lines.change({ meeting: false })
      void onHeard(sentence)
    },

    tapBubble() {
      const offered = lines.getSnapshot().say
      if (offered) return sendTip(offered)
      const { line } = lines.facts()
      if (hintPending || !line) return tapMascot()
      lines.withdraw(line)
      if (line.text.includes(THE_USUAL)) open({ route: 'DoujuanFace', params: { say: THE_USUAL, at: Date.now() } })
      else if (line.text.includes('城市')) open({ route: 'DoujuanButler' })
    },

    holdMascot() {
      dismissHint()
      open({ route: 'Home' })
    },

    read: ({ id }: FlowingPostItem) => open({ route: 'WritingPost', params: { id, queue: feed.getSnapshot().queue } }),
  }
}

export type Stage = ReturnType<typeof createStage>
