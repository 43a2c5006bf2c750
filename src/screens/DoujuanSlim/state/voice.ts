import { voiceSafe } from '@/companion/coach/rules/lines'
import { petText } from '@/companion/mascot/activity'
import { createStore } from '@/lib/store'
import { type SpokenLine, sayLine } from '@/services/speaking/sayLine'

type Mood = 'idle' | 'talking' | 'happy' | 'thinking'

interface Said {
  line: string
  /** Counts the lines, so that the same words said again are news too. */
  count: number
  mood: Mood
}

/** The mouth stops after this, also when no sound ever came. */
const TALKS_FOR_MS = 8000

export type Voice = ReturnType<typeof createVoice>

/** The bubble and the mascot's mood. A line is shown whole, and spoken without its numbers. */
export function createVoice() {
  const said = createStore<Said>({ line: '', count: 0, mood: 'idle' })
  let spoken: SpokenLine | null = null
  let mouth: ReturnType<typeof setTimeout> | undefined
  let inFront = false

  const setMood = (mood: Mood) => said.update((now) => ({ ...now, mood }))
  const calm = (from: Mood) => said.getSnapshot().mood === from && setMood('idle')
  const show = (line: string) => said.update((now) => ({ ...now, line: petText(line), count: now.count + 1 }))

  function hush() {
    clearTimeout(mouth)
    spoken?.stop()
    spoken = null
  }

  function coachSay(line: string, mood: Mood = 'talking') {
    show(line)
    // A save may end after the user has left.
    if (!inFront) return
    hush()
    setMood(mood)
    const mine = sayLine(voiceSafe(said.getSnapshot().line), { owner: 'slim' })
    spoken = mine
    void mine.done.then((heard) => heard && spoken === mine && calm(mood))
    mouth = setTimeout(() => calm('talking'), TALKS_FOR_MS)
  }

  return {
    getSnapshot: said.getSnapshot,
    subscribe: said.subscribe,
    show,
    setMood,
    coachSay,
    focus() {
      inFront = true
    },
    blur() {
      inFront = false
      hush()
      setMood('idle')
    },
  }
}
