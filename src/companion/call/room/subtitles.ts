import { type Fields, numberOf, textOf } from '@/lib/shape'

// The room reports what is said as growing pieces, which may overtake each other. These rules make
// one line of them for each side.

interface Segment {
  text: string
  progress: number
}

/** One side's sentences of its latest round, by their sequence number. */
interface Side {
  roundId: number | null
  segments: Map<number, Segment>
}

type Role = 'user' | 'assistant'

export type RtcSubtitleState = Record<Role, Side>

export interface RtcSubtitle {
  role: Role
  /** All that this side's line shows now. */
  text: string
  /** The sentence is complete. */
  definite: boolean
}

// biome-ignore lint/suspicious/noControlCharactersInRegex: they are what is to be removed
const UNPRINTABLE = /[\ufeff\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/g
const TAG = /<\|[^>\r\n]{1,80}\|>/g

export const cleanRtcSubtitleText = (value: unknown): string =>
  textOf(value)
    .replace(UNPRINTABLE, '')
    .replace(TAG, '')
    .replace(/\s{2,}|[\r\n]/g, ' ')
    .trim()

export const createRtcSubtitleState = (): RtcSubtitleState => ({
  user: { roundId: null, segments: new Map() },
  assistant: { roundId: null, segments: new Map() },
})

const LATIN = /[A-Za-z0-9]/

function joinSegments(segments: Side['segments']): string {
  let joined = ''
  for (const [, { text }] of [...segments].sort(([one], [other]) => one - other)) {
    const betweenWords = LATIN.test(joined.slice(-1)) && LATIN.test(text.charAt(0))
    joined += betweenWords ? ` ${text}` : text
  }
  return cleanRtcSubtitleText(joined)
}

const whole = (value: unknown, otherwise: number) => Math.trunc(numberOf(value) ?? otherwise)

/** Takes one event into `state`. null when it changes nothing: it is empty, or a newer one came before it. */
export function mergeRtcSubtitle(state: RtcSubtitleState, event: Fields, agentUserId: string): RtcSubtitle | null {
  const text = cleanRtcSubtitleText(event.text)
  const speaker = textOf(event.userId) || textOf(event.senderUserId)
  if (!text || !speaker || !agentUserId) return null
  const role = speaker === agentUserId ? 'assistant' : 'user'
  const roundId = whole(event.roundId, 0)
  const sequence = Math.max(0, whole(event.sequence, 0))
  const { lastCharPos } = event
  const progress = lastCharPos === null || lastCharPos === '' ? 0 : whole(lastCharPos, text.length)

  if (roundId < (state[role].roundId ?? roundId)) return null
  if (roundId !== state[role].roundId) state[role] = { roundId, segments: new Map() }
  const { segments } = state[role]
  const known = segments.get(sequence)
  if (known && progress < known.progress && event.definite !== true) return null

  // The companion's line is its whole answer; the user's is only their latest sentence.
  if (role === 'user') {
    if ([...segments.keys()].some((shown) => shown > sequence)) return null
    segments.clear()
  }
  segments.set(sequence, { text, progress })
  return { role, text: joinSegments(segments), definite: event.definite === true }
}

const MOST_HELD = 32

/** A call's subtitles. Whose words they are can't be told before the agent is known, so they wait for that. */
export function createSubtitles(show: (subtitle: RtcSubtitle) => void) {
  const state = createRtcSubtitleState()
  let pendingSubtitles: Fields[] = []
  let agentUserId = ''

  function apply(event: Fields) {
    if (!agentUserId) pendingSubtitles = [...pendingSubtitles, event].slice(-MOST_HELD)
    const subtitle = mergeRtcSubtitle(state, event, agentUserId)
    if (subtitle?.text) show(subtitle)
  }

  function meetAgent(id: string) {
    agentUserId = id
    for (const event of pendingSubtitles.splice(0)) apply(event)
  }

  return { apply, meetAgent }
}
