import type { ActionEnvelope } from '@/api/companion'
import { withoutPromoActions } from '@/companion/butler/cartGuard'
import { isExecAction } from '@/companion/honesty/receipts'
import { rewriteActionOf, showChatRewrite } from '@/companion/look/cocreate'
import { applyRewriteResult } from '@/companion/look/lookStore'
import { petText } from '@/companion/mascot/activity'
import { levelUpLine } from '@/companion/skills/growth'
import { awardXp } from '@/companion/skills/skillsStore'
import { textOf } from '@/lib/shape'
import { identityNow } from '@/services/account/auth'
import type { RouteName } from '@/services/navigation'
import { CHAT_ROUTES } from '../chatRoutes'
import type { Outcome } from '../deeds'
import { cardsOf, consentCard } from '../replyCards'
import type { TurnEnd } from '../replyShape'
import { targetOf } from '../target'
import type { Scene, Talk, Turn } from './scene'

/** The screens that a reply or a card may open from the face screen. */
export const FACE_ROUTES: readonly RouteName[] = [
  ...CHAT_ROUTES,
  'Home',
  'DoujuanAlarm',
  'DoujuanButler',
  'DoujuanMorning',
  'DoujuanRewrite',
  'DoujuanSkills',
  'DoujuanSlim',
  'DoujuanVersions',
  'WritingMe',
  'WritingRead',
]

const MOST_SEEN = 200
const LEVEL_UP_AFTER_MS = 2500
const REACTION_MS = 1200
const CHEERFUL = /哈|开心|好嘞|嘿嘿/

/**
 * The actions without the cards that an earlier reply has brought. A repeated deed stays in: the executor does not run
 * it again, but gives its receipt, without which the reply would say that it was not done.
 */
export function unseen({ seenActionIds }: Talk, actions: ActionEnvelope[]): ActionEnvelope[] {
  return actions.filter((action) => {
    const id = textOf(action.action_id)
    if (!id || isExecAction(action)) return true
    if (seenActionIds.has(id)) return false
    seenActionIds.add(id)
    const [oldest = ''] = seenActionIds
    if (seenActionIds.size > MOST_SEEN) seenActionIds.delete(oldest)
    return true
  })
}

/** The phone's own cards come first, and take the place of the server's cards of their type. */
export function cardsToShow(actions: ActionEnvelope[], outcome: Outcome | null, consentNeeded: boolean) {
  const own: ActionEnvelope[] = [...(consentNeeded ? [consentCard()] : []), ...(outcome?.cards ?? [])]
  const sent = withoutPromoActions(cardsOf(actions, outcome?.receipts))
  return [...own, ...sent.filter((card) => !own.some(({ type }) => type === card.type))]
}

/** For a reply that was cut off. The server has changed the look all the same, so it is put on, but not played. */
export function afterCutReply(turn: Turn, actions: ActionEnvelope[], onLine: (line: string) => void): void {
  const rewrite = rewriteActionOf(actions)
  if (!rewrite || turn.identity !== identityNow()) return
  applyRewriteResult(turn.user, rewrite).then(
    ({ line }) => onLine(petText(line)),
    () => {},
  )
}

/** A reply has been spoken to its end. `pleased`: the server asks for a happy face, and the user does not mind. */
export function afterReply(
  { state, voice, tell, talk, go }: Scene,
  turn: Turn,
  end: TurnEnd,
  { shown, pleased }: { shown: string; pleased: boolean },
): void {
  const { user, identity } = turn
  showChatRewrite(rewriteActionOf(end.actions), { user, identity, onLine: (line) => tell.aside(turn, petText(line)) })

  awardXp('chat', identity).then(
    ({ leveledUp, level, unlocked }) => {
      if (leveledUp && !tell.keepsText())
        tell.aside(turn, petText(levelUpLine(level, unlocked)), 'happy', LEVEL_UP_AFTER_MS)
    },
    () => {},
  )

  const target = targetOf(end.nav, FACE_ROUTES)
  const basketLine = talk.pendingBasketLine
  talk.pendingBasketLine = ''
  // No screen covers the numbers to call.
  if (target && !tell.keepsText()) go(target)
  else if (basketLine && !tell.keepsText()) tell.sayLocal({ shown: basketLine })
  else {
    if (pleased || end.order || CHEERFUL.test(shown)) voice.holdFace('happy', REACTION_MS)
    else state.pose({ face: 'idle' })
    voice.listenAfterGuard()
  }
}
