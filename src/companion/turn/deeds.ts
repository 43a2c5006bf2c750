import type { ActionEnvelope } from '@/api/companion'
import { runCompanionActions } from '@/companion/actions/executor/executor'
import { noteReceipts } from '@/companion/actions/recentActions'
import { isServerV3 } from '@/companion/actions/serverCaps'
import { callOffNotes } from '@/companion/actions/tools/notes'
import { nextNumber, settle, wasSettledMeanwhile } from '@/companion/alarms/messageNumbers'
import { alarmsIn, turnAlarmOff } from '@/companion/butler/butlerVoice/alarmErrands'
import { cartGuardFromTranscript } from '@/companion/butler/cartGuard'
import { routeButler } from '@/companion/butler/routeButler'
import { bindSentences } from '@/companion/honesty/binding'
import {
  NOT_CALLED_LINE,
  noReceiptLine,
  phoneReceiptLines,
  staysOffLine,
  TURN_FAIL_LINE,
} from '@/companion/honesty/lines'
import { BASKET, type ExecReceipt } from '@/companion/honesty/receipts'
import { asksWhatRings, ringsFor, standingClaims, tellsWhatRings } from '@/companion/honesty/standing'
import { askedIn } from '@/companion/language/asking'
import { clausesOf } from '@/companion/language/clauses'
import { asksToRing } from '@/companion/language/wakePlan/wakePlan'
import { petText } from '@/companion/mascot/activity'
import { appStates } from '@/platform/appStates'
import { cart } from '@/services/ordering/cart'
import { canonItems } from '@/services/ordering/cartItems'
import { hearDelivery } from '@/services/ordering/hearDelivery'
import { orderWatch } from '@/services/ordering/orderWatch'
import { silencedLine } from '@/services/reminders/byKind'
import type { Speaker } from './bodyProfile'
import { createCartVersions, undoServerChange } from './cartReadback'
import type { GatedReply } from './gatedReply'
import type { TurnEnd } from './replyShape'
import { type BasketBefore, basketKnown, readBasket } from './requestsUnderWay'
import { standingNow } from './standingNow'

// The end of a turn, the same on every screen that holds a conversation: what the phone does, and the
// words that it has for that afterwards. Showing and speaking them is the screen's matter.

const CONFIRM_CLEAR = '确认清空'

/** What came of a turn's cart. */
export interface Applied {
  refusal: CartRefusal | null
  /** One for a changed basket. */
  receipts: ExecReceipt[]
}

export interface CartRefusal {
  /** Why the basket stays as it is; to be told at once. */
  line: string
  /** What came of putting the server's cart back; empty when there is nothing to tell. Never rejects. */
  report: Promise<string>
}

/** A screen's dealings with the basket; it keeps one for its life. */
export interface BasketKeeper {
  /**
   * Takes over a turn's cart, dining mode and order. With `heard`, words that may have been misheard,
   * the cart changes only as far as they ask for it; unless others were said meanwhile, which may have asked for it.
   * `answers`: what 豆卷 said before them.
   */
  apply(end: TurnEnd, before: BasketBefore, heard?: string, answers?: string): Applied
  /** The user was asked whether to clear the basket. */
  armClear(): void
  /** Clears the basket when this text is the yes to that question. Any text uses the question up. */
  confirmClear(text: string): { hadLines: boolean } | null
}

export function createBasketKeeper(): BasketKeeper {
  const versions = createCartVersions()
  let clearArmed = false

  function takeCart(
    { cart: lines, order }: TurnEnd,
    { alone, knewTaps }: BasketBefore,
    heard: string,
    answers?: string,
  ): CartRefusal | null {
    if (!lines) return null
    if (!alone || !knewTaps()) {
      void readBasket()
      return null
    }
    // An order empties the basket although nobody asked for that, so the user's words are not checked then.
    const asked = { v3: isServerV3(), answers }
    const verdict = cartGuardFromTranscript(order ? '' : heard, cart.getSnapshot().lines, lines, asked)
    if (verdict.apply) {
      cart.replace(lines)
      versions.bump()
      return null
    }
    if (verdict.reason === 'confirm') clearArmed = true
    return { line: petText(verdict.line), report: undoServerChange(versions, lines).then(petText) }
  }

  return {
    apply(end, before, heard = '', answers) {
      basketKnown(before)
      const refusal = takeCart(end, before, heard, answers)
      const { dineMode } = cart.getSnapshot()
      if (end.mode) cart.setDineMode(end.mode)
      if (end.order) {
        orderWatch.watch(end.order)
        cart.forgetSaidDelivery()
      }
      void hearDelivery(end.delivery)
      // Not held against the basket of this moment: it may have been read while the answer was on its way.
      const now = refusal ? before.lines : (end.cart ?? before.lines)
      const dishes = [...before.lines, ...now].map(({ name }) => name.replace(/（.*/, ''))
      const changed = canonItems(now) !== canonItems(before.lines) || cart.getSnapshot().dineMode !== dineMode
      return { refusal, receipts: changed ? [{ tool: BASKET, ok: true, receipt: { dishes } }] : [] }
    },

    armClear() {
      clearArmed = true
    },

    confirmClear(text) {
      const confirmed = clearArmed && text === CONFIRM_CLEAR
      clearArmed = false
      if (!confirmed) return null
      const hadLines = cart.getSnapshot().lines.length > 0
      cart.clear()
      versions.bump()
      return { hadLines }
    },
  }
}

export interface Outcome {
  /** The claims that receipts prove, and what went wrong; may be empty. */
  followUp: string
  /** The phone had something of its own to say, such as why it could not do a thing. */
  explained: boolean
  /** The cards that the tools made. */
  cards: ActionEnvelope[]
  receipts: ExecReceipt[]
}

/** Every failure is explained when it happens, and a new form of address is confirmed in words of its own. */
const hasOwnLine = ({ tool, ok, replay, superseded }: ExecReceipt) =>
  !replay && !superseded && (!ok || tool === 'set_call')

/** Without a word of what was 关掉了 or 定好了, it was most likely the alarm. */
const OF_ALARMS = /[关停]|(?<!搞)[定设]/

/** Whether a reply says anything of a call or an entry, or asks for its time. */
const OF_CALLS = /闹[钟铃]|提醒|本子|几点|时候|[叫喊]你|叫醒|记/

/** The server knows of a missing permission, and may have told of it. */
const SAYS_SILENCED = /通知.{0,4}没.?开/

/** Runs a turn's actions and binds the reply's withheld claims to their receipts. `others` are those of earlier deeds. */
export async function carryOut(
  actions: ActionEnvelope[],
  reply: Pick<GatedReply, 'said' | 'shown' | 'claims'>,
  { user, identity, number = nextNumber() }: Speaker & { number?: number },
  others: readonly ExecReceipt[] = [],
): Promise<Outcome> {
  const said = reply.said()
  const claims = reply.claims()
  const facts = { number, user, identity, text: said, inBackground: () => appStates.current() === 'background' }
  const { cards, lines, receipts } = await runCompanionActions(actions, facts)
  // The server may not know of a call that was on its way, and have nothing to cancel.
  const route = routeButler(said)
  if (route.kind === 'wake_off') {
    const kinds = alarmsIn(route)
    if (wasSettledMeanwhile(number, kinds)) {
      const { line, mood } = await turnAlarmOff(route, { text: said, identity, number })
      if (mood === 'thinking') lines.push(line)
    } else settle(number, kinds)
  }
  await callOffNotes(said, identity, number).catch(() => lines.push(petText(TURN_FAIL_LINE)))
  noteReceipts(identity, actions, receipts)
  const done = [...receipts, ...others]
  const worded = receipts.filter(hasOwnLine).map(({ tool }) => tool)
  // 闹钟定好了吗 is answered by what the phone keeps, and not by a deed.
  const readStanding = () => standingNow({ user, identity }).catch(() => null)
  const standing = claims.length && !done.length ? await readStanding() : null
  const held = standing
    ? standingClaims(claims, said, standing, !actions.length)
    : { told: [], dropped: [], rest: claims }
  const bound = bindSentences(held.rest, done, worded, said)
  const dropped = [...held.dropped, ...bound.dropped]
  // Who asks about a call, or is told of one, relies on it, and may have silenced it. Whoever has just set it was told so.
  const isDone = receipts.some(({ tool }) => /alarm|note/.test(tool))
  const asks = !isDone && (asksToRing(said) || asksWhatRings(said))
  const answer = claims.join('') + (askedIn(said).length > 0 ? reply.shown() : '')
  const ofCalls = isDone ? [] : [...(asks ? [said] : []), ...clausesOf(answer).filter(tellsWhatRings)]
  const phone = ofCalls.length > 0 ? (standing ?? (await readStanding())) : null
  const rings = new Set(ofCalls.flatMap((words) => ringsFor(words, phone)))
  const silenced = SAYS_SILENCED.test(reply.shown()) ? '' : await silencedLine(...rings)
  // What is set and can't ring was claimed in vain, but not for want of a deed.
  const isSilenced = silenced !== '' && standing?.mayRing === false
  const denied = dropped.filter((drop) => !(isSilenced && drop.why === 'no_receipt' && drop.topic === '闹钟'))

  const outcomes = [...lines, ...phoneReceiptLines(receipts), ...held.told, ...bound.speak]
  const told = [...outcomes, staysOffLine(receipts, said), noReceiptLine(denied)].join('')
  // 搞定啦 names nothing that could be checked. Where all was done, and nothing else tells of it, it is true.
  const allDone = done.length > 0 && done.every(({ ok, superseded }) => ok || superseded)
  const vague = allDone ? dropped.flatMap(({ why, text }) => (why === 'no_topic' ? text : [])) : []
  const mayBeTold = vague.every((text) => !OF_ALARMS.test(text) || bindSentences([`闹钟${text}`], receipts).speak[0])
  const followUp = told || (mayBeTold ? vague.join('') : '')
  // Whoever asked for a call goes to sleep on 我在呢, too, and on a story.
  const isPassedOver =
    asks && !ringsFor(said, phone).length && asksToRing(said) && !OF_CALLS.test(reply.shown() + followUp)
  const explained = lines.length > 0 || isPassedOver || silenced !== ''
  return { followUp: (isPassedOver ? NOT_CALLED_LINE : '') + followUp + silenced, explained, cards, receipts }
}
