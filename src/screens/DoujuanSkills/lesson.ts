import { type SkillRecipe, skillsFlags } from '@/api/skills'
import { hasBodyNumbers, scrubBodyText } from '@/companion/language/bodyNumbers/bodyNumbers'
import { petText } from '@/companion/mascot/activity'
import { mustStay } from '@/companion/notes/privacy'
import { gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import { askRecipe, CANNOT_LEARN_NOW, keepTaught } from '@/companion/skills/learn'
import { unheardLine } from '@/companion/turn/leftToModel'
import { fieldsOf } from '@/lib/shape'
import { createStore } from '@/lib/store'
import type { Timers } from '@/lib/useTimers'
import type { Identity } from '@/services/account/identity'

// The upper half of the page: what 豆卷 says and how it looks, and the lesson that it is being given.

type Mood = 'idle' | 'thinking' | 'listening' | 'happy'

const CHEER_MS = 1800
const MOOD_OF_BAR = { idle: 'idle', rec: 'listening', asr: 'thinking' } as const

export interface LessonState {
  /** The server's two switches. */
  teachOn: boolean
  squareOn: boolean
  busy: boolean
  /** Waits for the user's yes or no. */
  pending: SkillRecipe | null
  /** null until 豆卷 has something to answer. */
  line: string | null
  mood: Mood
}

export interface LessonEffects {
  identity(): Identity
  /** Whether body numbers may leave the phone. */
  bodyConsent(): Promise<boolean>
  after: Timers['after']
  /** 豆卷 has said something, perhaps far above what is on the screen. */
  onLine(): void
}

export type Lesson = ReturnType<typeof createLesson>

export function createLesson({ identity, bodyConsent, after, onLine }: LessonEffects) {
  const state = createStore<LessonState>({
    teachOn: true,
    squareOn: false,
    busy: false,
    pending: null,
    line: null,
    mood: 'idle',
  })
  const change = (part: Partial<LessonState>) => state.update((now) => ({ ...now, ...part }))

  let keepMood = () => {}
  function feel(mood: Mood) {
    keepMood()
    change({ mood })
  }

  function say(text: string, mood: Mood) {
    feel(mood)
    change({ line: petText(text) })
    onLine()
  }

  /** The line stays, the mood passes. */
  function cheer(text: string, mood: Mood = 'happy') {
    say(text, mood)
    keepMood = after(CHEER_MS, () => change({ mood: 'idle' }))
  }

  async function open() {
    const { skills, square } = fieldsOf(await skillsFlags().catch(() => null))
    change({ teachOn: skills === true, squareOn: square === true })
  }

  /** Resolves to false when nobody has heard the lesson. */
  async function teach(said: string) {
    const text = said.trim()
    if (!text || state.getSnapshot().busy) return false
    // Whatever is answered takes the place of the question that the two buttons belong to.
    change({ pending: null })
    const verdict = gateEntry('chat.text', text, { identity: identity() })
    if (verdict?.kind === 'crisis' || verdict?.kind === 'acute') return say(verdict.reply, 'listening')

    // A lesson is understood by the server.
    if (mustStay(text)) return cheer('那这句我不往外发，也就学不了。换一句教我吧。', 'thinking')

    feel('thinking')
    change({ busy: true })
    try {
      const sent = hasBodyNumbers(text) && !(await bodyConsent()) ? scrubBodyText(text) : text
      const { recipe, line } = await askRecipe(sent.includes('我说') ? sent : `以后我说${sent}`)
      change({ pending: recipe })
      if (recipe) say(unheardLine(text, line), 'listening')
      else cheer(unheardLine(text, line), 'thinking')
    } catch (error) {
      const why = fieldsOf(error).code === 'FEATURE_OFF' ? '这个本事还没开放，过阵子再教我。' : CANNOT_LEARN_NOW
      cheer(unheardLine(text, why), 'thinking')
      return false
    } finally {
      change({ busy: false })
    }
  }

  async function confirm(yes: boolean) {
    const { pending } = state.getSnapshot()
    if (!pending) return
    change({ pending: null })
    if (!yes) return cheer('那主人再教我一遍，说清楚一点。', 'thinking')
    const { kept, line } = await keepTaught(pending, identity())
    cheer(line, kept ? 'happy' : 'thinking')
  }

  /** The talk bar falls idle just after it has handed its text over. */
  function followBar(bar: keyof typeof MOOD_OF_BAR) {
    if (!state.getSnapshot().busy) feel(MOOD_OF_BAR[bar])
  }

  return { getSnapshot: state.getSnapshot, subscribe: state.subscribe, open, cheer, teach, confirm, followBar }
}
