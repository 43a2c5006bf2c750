import { quietNudges } from '@/companion/alarms/stories'
import { unchangedLine } from '@/companion/alarms/unchanged'
import { undoneLine } from '@/companion/butler/butlerVoice/butlerVoice'
import { dndActive, doNotDisturb, resumeFromDnd, unrestoredLine } from '@/companion/coach/doNotDisturb'
import { type QuietWish, quietWishIn, type WishAndMore } from '@/companion/language/quietWish'
import { getActivity, petText, quietFor24h, setActivityLevel } from '@/companion/mascot/activity'
import { ACTIVITY_DEFAULT, DND_REPLY, QUIET_REPLY, RESUME_REPLY } from '@/companion/mascot/mascotRules'
import { fixedLine } from '@/lib/fixedLine'
import type { Someone } from '@/services/account/identity'
import { quietSessionOn, setQuietSession } from './quietSession'

// How loud 豆卷 is to be. The phone sees to that at once, whatever else is asked for: someone may be asleep beside it.

const isHushed = () => quietSessionOn() || getActivity() === 'quiet'

/** The sound alone comes back: 豆卷 still doesn't reach out by itself. */
export const staysAway = ({ isOfSound }: WishAndMore) => isOfSound && dndActive()

/** Each does what is wished, and gives the line that tells of it. */
const MANNERS: Record<QuietWish, (user: Someone, heard: WishAndMore) => string | Promise<string>> = {
  silent() {
    setQuietSession(true)
    return fixedLine('好，这次我安静陪着你，只用字。')
  },
  async aloud(user, heard) {
    setQuietSession(false)
    if (staysAway(heard)) return fixedLine('好，我可以出声了。')
    const unrestored = unrestoredLine(await resumeFromDnd(user))
    if (isHushed()) setActivityLevel(ACTIVITY_DEFAULT)
    return fixedLine('好，我可以出声了。') + unrestored
  },
  async away(user) {
    const { quiet, loss } = await doNotDisturb(user)
    return (quiet ? fixedLine(DND_REPLY) : fixedLine('好，我先不找你。')) + loss
  },
  back: async (user) => fixedLine(RESUME_REPLY) + unrestoredLine(await resumeFromDnd(user)),
  quiet() {
    quietFor24h()
    void quietNudges()
    return fixedLine(QUIET_REPLY)
  },
}

/** Names what the phone leaves as it is, though the words may have meant it. */
export const leftAloneLine = async ({ asked, undone, isOfMorning }: WishAndMore): Promise<string> =>
  (undone.length > 0 ? undoneLine(undone) : '') + (isOfMorning && !asked ? await unchangedLine() : '')

/** Gives the line that tells of it; none for those that the answer to whatever else was `asked` shows. */
export async function behave(heard: WishAndMore, user: Someone, shown: QuietWish[] = ['back']): Promise<string> {
  const line = await MANNERS[heard.wish](user, heard)
  return (heard.asked && shown.includes(heard.wish) ? '' : petText(line)) + (await leftAloneLine(heard))
}

/** The wish that the phone sees to. Where 豆卷 is neither quiet nor `muted`, nobody has to let it speak. */
export function mannerIn(text: string, { muted = false } = {}): WishAndMore | null {
  const heard = quietWishIn(text)
  return heard?.wish === 'aloud' && !isHushed() && !muted ? null : heard
}
