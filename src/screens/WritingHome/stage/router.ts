import { aiAllowed } from '@/api/consent'
import { getToken } from '@/api/server'
import { isServerV3, serverKnown } from '@/companion/actions/serverCaps'
import { quietNudges } from '@/companion/alarms/stories'
import { doNotDisturb, resumeFromDnd, unrestoredLine } from '@/companion/coach/doNotDisturb'
import { isAlone } from '@/companion/language/besides'
import { legacyHeardRoute } from '@/companion/language/homeRoute'
import { isOrderTalk } from '@/companion/language/orderTalk'
import { anyOf } from '@/companion/language/patterns'
import { heardRoute } from '@/companion/language/quietWish'
import { petText, quietFor24h } from '@/companion/mascot/activity'
import { DND_REPLY, QUIET_REPLY, RESUME_REPLY } from '@/companion/mascot/mascotRules'
import { askedBeside } from '@/companion/notes/privacy'
import type { Speaker } from '@/companion/turn/bodyProfile'
import { mayBeCry, unheardLine } from '@/companion/turn/leftToModel'
import { safetyGateFor } from '@/companion/turn/localAnswers'
import { mannerIn } from '@/companion/turn/manners'
import { privateAnswer } from '@/companion/turn/privateAnswer'
import type { Target } from '@/companion/turn/target'
import { writeWishIn } from '@/companion/turn/writeWish'
import { stillSame } from '@/lib/stillSame'
import type { Lines } from './lines'

// What becomes of the user's words: a few are answered in the bubble, all others go on to the screen that can answer.

const NOT_ORDERING = /不饿|别提吃|不想吃|减肥|写|信|叫我|提醒|闹钟/
const FOOD_WORDS = anyOf(
  '饿|想吃',
  '吃[点些]?(?:啥|什么|东西|的)',
  '点个?餐|点[一几]?[份个单]',
  '下单|菜单|外卖|打包|汉堡|拉丝饼|薯条|奶茶|早餐|午饭|晚饭|夜宵',
)

const REPLY_MS = { safety: 12_000, private: 8000, dnd: 6000, short: 4000 }
/** Longer notes are read on the face screen. */
const LONGEST_NOTE = 80

const wantsToOrder = (text: string) => !NOT_ORDERING.test(text) && (FOOD_WORDS.test(text) || isOrderTalk(text))

function handOver(say: string, at: number, voice: boolean): Target {
  const toFace: Target = { route: 'DoujuanFace', params: { say, at } }
  if (serverKnown() && !isServerV3()) {
    return legacyHeardRoute(say) === 'letter' ? { route: 'WritingEditor', params: { seed: say, at } } : toFace
  }
  const intent = writeWishIn(say)
  if (intent) return { route: 'WritingEditor', params: { ...intent, at } }
  // Only the face hears the first half of 安静点，来两份手把肉.
  return wantsToOrder(say) && !mannerIn(say) ? { route: 'Home', params: { say, at, voice } } : toFace
}

interface Effects {
  speaker(): Speaker
  open(target: Target): void
  dismissHint(): void
}

/** Gives the function that takes an utterance. Of several that wait for the user's age, only the newest acts. */
export function createRouter(lines: Lines, { speaker, open, dismissHint }: Effects) {
  let newest = 0

  return async function onHeard(text: string, { voice = false } = {}): Promise<void> {
    lines.change({ interacted: true })
    const route = heardRoute(text)
    if (!route) return
    dismissHint()
    lines.clear()

    const at = Date.now()
    const who = speaker()
    newest++
    const same = stillSame(getToken, () => newest)
    const gate = await safetyGateFor(who)
    if (!same() || !lines.facts().shown) return

    const verdict = gate('home.text', text)
    if (verdict) return lines.reply(verdict.shown, REPLY_MS.safety, { safety: true })
    // Only the face also orders the tea of 别告诉别人，我考砸了，来碗奶茶. What was done here would be done there again.
    const isForFace = askedBeside(text).length > 0
    const kept = isForFace ? null : await privateAnswer(who, text, { drawsCards: false })
    if (!same() || !lines.facts().shown) return

    const heard = mannerIn(text)
    // The face answers both halves of 安静点，来两份手把肉.
    const wish = heard && isAlone(heard) && !heard.isOfMorning ? heard.wish : null
    // The face answers both halves of 身体数据别上传，明早七点叫我.
    if (isForFace || kept?.beside || (kept?.recalls && kept.shown.length > LONGEST_NOTE)) {
      open({ route: 'DoujuanFace', params: { say: text.trim(), at } })
    } else if (kept) {
      lines.reply(kept.shown, kept.warns ? REPLY_MS.safety : REPLY_MS.private, { safety: kept.warns })
    } else if (mayBeCry(text) || (!aiAllowed() && unheardLine(text, ''))) {
      open({ route: 'DoujuanFace', params: { say: text.trim(), at } })
    } else if (route === 'stop') {
      // The bubble is empty, and that is all.
    } else if (wish === 'away') {
      lines.reply(petText(DND_REPLY), REPLY_MS.dnd)
      const { loss } = await doNotDisturb(who.user)
      if (loss && same()) lines.reply(loss, REPLY_MS.private)
    } else if (wish === 'back') {
      lines.reply(petText(RESUME_REPLY), REPLY_MS.short)
      const unrestored = unrestoredLine(await resumeFromDnd(who.user))
      if (unrestored && same()) lines.reply(unrestored, REPLY_MS.private)
    } else if (route === 'quiet') {
      quietFor24h()
      void quietNudges()
      lines.reply(petText(QUIET_REPLY), REPLY_MS.short)
    } else {
      open(handOver(text.trim(), at, voice))
    }
  }
}
