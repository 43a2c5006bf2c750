import { quietNudges } from '@/companion/alarms/stories'
import { undoneLine } from '@/companion/butler/butlerVoice/butlerVoice'
import { doNotDisturb, resumeFromDnd, unrestoredLine } from '@/companion/coach/doNotDisturb'
import { spokenMeal } from '@/companion/coach/rules/spokenMeal'
import { type Besides, besidesWish, isAlone } from '@/companion/language/besides'
import { withoutPunctuation } from '@/companion/language/orderTalk'
import { beforeWriting, writeIntentOf } from '@/companion/language/writeIntent'
import { getActivity, petText, quietFor24h, setActivityLevel } from '@/companion/mascot/activity'
import {
  ACTIVITY_DEFAULT,
  beginsQuiet,
  DND_REPLY,
  DND_REQUEST,
  isDndRequest,
  isQuietRequest,
  isResumeRequest,
  QUIET_REPLY,
  QUIET_REQUEST,
  RESUME_REPLY,
  RESUME_REQUEST,
} from '@/companion/mascot/mascotRules'
import { fixedLine } from '@/lib/fixedLine'
import type { Someone } from '@/services/account/identity'
import { END_PHRASE, QUIET_SESSION_RE, quietSessionIntent, quietSessionOn, setQuietSession } from './quietSession'

// How 豆卷 is to behave. The phone sees to that at once, whatever else is asked for: someone may be asleep beside it.

interface Wish {
  words: RegExp
  isWished(text: string): boolean
  /** Gives the line that tells of it. */
  begin(user: Someone): string | Promise<string>
  /** The answer to whatever else was asked for shows it. */
  isSeen?: true
}

const isHushed = () => quietSessionOn() || getActivity() === 'quiet'

const MANNERS = {
  silent: {
    words: QUIET_SESSION_RE,
    isWished: (text) => quietSessionIntent(text) === 'start',
    begin() {
      setQuietSession(true)
      return fixedLine('好，这次我安静陪着你，只用字。')
    },
    isSeen: true,
  },
  aloud: {
    words: END_PHRASE,
    isWished: (text) => isHushed() && quietSessionIntent(text) === 'end',
    async begin(user) {
      setQuietSession(false)
      const unrestored = unrestoredLine(await resumeFromDnd(user))
      if (isHushed()) setActivityLevel(ACTIVITY_DEFAULT)
      return fixedLine('好，我可以出声了。') + unrestored
    },
  },
  away: {
    words: DND_REQUEST,
    isWished: isDndRequest,
    begin: async (user) => ((await doNotDisturb(user)).quiet ? fixedLine(DND_REPLY) : fixedLine('好，我先不找你。')),
  },
  back: {
    words: RESUME_REQUEST,
    isWished: isResumeRequest,
    async begin(user) {
      const unrestored = unrestoredLine(await resumeFromDnd(user))
      return fixedLine(RESUME_REPLY) + unrestored
    },
    isSeen: true,
  },
  quiet: {
    words: QUIET_REQUEST,
    isWished: (text) => isQuietRequest(text) || beginsQuiet(text),
    begin() {
      quietFor24h()
      void quietNudges()
      return fixedLine(QUIET_REPLY)
    },
  },
} satisfies Record<string, Wish>

export type Manner = keyof typeof MANNERS

/** Does what is wished, and gives the line that tells of it; empty where the answer to `asked` shows it. */
export async function behave(manner: Manner, user: Someone, { asked, undone }: Besides): Promise<string> {
  const { begin, isSeen }: Wish = MANNERS[manner]
  const line = await begin(user)
  return (asked && isSeen ? '' : petText(line)) + (undone.length > 0 ? undoneLine(undone) : '')
}

/** 帮我写篇日记，今天孩子太吵了: what is to be written wishes for no quiet. */
const BEFORE_PIECE = /^(.*?)((?:请|你|[帮给替]我|我?[想要])*)$/s

/** What else is asked for beside such a wish, and any weight or meal that is told. null: the text holds none. */
export function besidesManner(manner: Manner, told: string): Besides | null {
  const { words, isWished } = MANNERS[manner]
  const [, said = ''] = (writeIntentOf(told) && BEFORE_PIECE.exec(beforeWriting(told))) || [undefined, told]
  if (!isWished(said)) return null
  // Speech may pause inside the words: 让我 安静
  const joined = withoutPunctuation(said)
  const text = !words.test(said) && words.test(joined) ? joined : said
  const beside = besidesWish(text, words)
  const eaten = spokenMeal(said)?.words
  const asked = [!beside?.asked.includes(eaten ?? '') && eaten, beside?.asked, told.trim().slice(said.length)]
    .filter(Boolean)
    .join('，')
  return beside && { ...beside, asked }
}

/** 安静点，来两份手把肉 */
export const hasManner = (text: string): boolean => Object.values(MANNERS).some(({ isWished }) => isWished(text))

/** Said alone, they are left to the server in the home chat; but someone who asks for quiet gets it. */
const BESIDE_REQUESTS: Manner[] = ['aloud', 'away', 'back', 'quiet']

/** A wish that the phone sees to in every talk, as in 安静点，明早七点叫我. */
export function mannerBeside(text: string): { manner: Manner; beside: Besides } | null {
  for (const manner of BESIDE_REQUESTS) {
    const beside = besidesManner(manner, text)
    if (beside && (!isAlone(beside) || (manner === 'quiet' && beginsQuiet(text)))) return { manner, beside }
  }
  return null
}
