import { spokenMeal } from '@/companion/coach/rules/spokenMeal'
import { askedIn } from '@/companion/language/asking'
import { clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { quietWishIn } from '@/companion/language/quietWish'
import { dangerReply } from '@/companion/safety/distress'
import { asksForTuning } from '../tuning/tuning'
import { answerOthers } from './besideOrder'
import { answerDanger } from './danger'
import { type Answer, type Asked, EXEC, firstOf, type Intent, joined, say } from './reply'
import { askPrices, BASKET, changeBasket, takeOffer } from './themes/basket'
import { askWhetherWeight, BODY, consentAnswer, OF_WEIGHT, partWeight } from './themes/body'
import { cancelBooking } from './themes/cancelBooking'
import { callOff, ERRANDS, otherTime } from './themes/errands'
import { react } from './themes/habits'
import { offerKind, offerOthers } from './themes/kinds'
import { keepLiking } from './themes/likings'
import { keepStyle, learnName, MANNERS, partName, partStyle } from './themes/manners'
import { MEMBERSHIP } from './themes/membership'
import { recommend } from './themes/menu'
import { OTHER_APPS } from './themes/otherApps'
import { FACE_ONLY, keepQuiet, lesson, openMenu, PAGES } from './themes/pages'
import { ABOUT_STORE, addressSettled, PLACES } from './themes/places'
import { bookAhead, PRE_ORDERS } from './themes/preOrders'
import { ABOUT_ME, isSmallTalk, smallTalk, TALK } from './themes/talk'
import { WEATHER } from './themes/weather'
import { dishesIn, hearWishes } from './wishes'

// The companion's answer to a sentence. It tells only what the server did; the phone tells what the phone did.

/** They go before the basket: 提醒我买牛奶 orders no milk. */
const BEFORE_BASKET: Intent[] = [keepLiking, ...ERRANDS, ...MANNERS, ...BODY, ...PRE_ORDERS, ...MEMBERSHIP]

/** 明早七点叫我，来两份手把肉 wants both: what was said beside the wishes may be an errand. */
const orderAndErrand: Intent = async (asked) => {
  const heard = hearWishes(asked)
  if (!heard) return null
  const errand = heard.rest ? await firstOf(BEFORE_BASKET, { ...asked, text: heard.rest }) : null
  // 太好吃了 asks for no meal to be logged.
  const isDone = errand?.actions?.some(({ type }) => type !== 'body.meal') || errand?.path === 'liking'
  const isOpen = errand?.path === 'unclear' || (!isDone && !!errand?.asks)
  if (errand && (isDone || isOpen)) {
    // 下单，用优惠券 isn't settled by showing the coupon: an order now would go without it.
    const isSettled = !isOpen && (errand.path === 'liking' || errand.actions?.some(({ type }) => type === EXEC))
    const rest = isSettled ? '' : heard.rest
    // Behind both, 不用了 is of the errand.
    return { ...joined(errand, changeBasket(asked, { ...heard, skipped: [], rest })), asks: errand.asks }
  }
  // 提醒我六点，来两份手把肉 is to remind of the order. After 吃了两天泡面，手把肉两份 nobody has eaten these.
  const whole = heard.rest ? await firstOf(BEFORE_BASKET, asked) : null
  const logsMeal = whole?.actions?.some(({ type }) => type === 'body.meal')
  if (!logsMeal && whole?.actions?.some(({ type }) => type === EXEC)) return whole
  const order = changeBasket(asked, heard)
  return order && joined(order, await answerOthers(asked, heard.rest))
}

/** 我今天130斤，对牛奶过敏: what stands beside a weight is answered as if it were said alone. */
const besideWeight: Intent = async (asked) => {
  const parts = partWeight(asked)
  if (!parts) return null
  const { weight, perhaps, beside } = parts
  const other = beside ? await answer({ ...asked, text: beside }) : null
  if (!perhaps && other?.path === 'talk' && OF_WEIGHT.test(beside)) return null
  const weighed = perhaps ? askWhetherWeight(perhaps) : weight && (await firstOf(BODY, { ...asked, text: weight }))
  return weighed ? joined(weighed, other) : other
}

/** Beside a meal or a name 真香 needs no answer. A pain does, and so does what is asked, also in words that nobody understands. */
const HURTS = /[疼痛胀晕堵]/
const answerRest = async (rest: Asked): Promise<Answer | null> =>
  (await firstOf(CALM, rest)) ??
  (HURTS.test(rest.text) || askedIn(rest.text).length > 0 || isSmallTalk(rest.text) ? smallTalk(rest) : null)

/** 羊肉饭我刚吃光了，再打包一份: what was eaten goes into the record, and of the rest 一份 is of the same dish. */
const besideMeal: Intent = async (asked) => {
  const told = spokenMeal(asked.text)
  const logged = told && !told.isPast && (await firstOf(BODY, { ...asked, text: told.words }))
  if (!logged || !told.beside.trim()) return logged || null
  const eaten = dishesIn(asked.world, told.words).map(({ dish }) => dish.id)
  const spokenOf = eaten.length ? eaten : asked.spokenOf
  return joined(logged, await answerRest({ ...asked, text: told.beside, spokenOf }))
}

/** 叫我老板，来份手把肉 */
const besideName: Intent = async (asked) => {
  const parts = partName(asked.text)
  // 说话温柔点，以后叫我老板 rewrites 豆卷, and takes the name with it.
  const isRewrite = parts?.beside && asksForTuning(asked.text) && askedIn(parts.beside).length === 0
  if (!parts || isRewrite) return null
  const named = learnName(asked, parts.call)
  return parts.beside ? joined(named, await answerRest({ ...asked, text: parts.beside })) : named
}

/** 别烦我，明早六点叫我: a wish for quiet takes only its own words. */
const besideQuiet: Intent = async (asked) => {
  const heard = quietWishIn(asked.text)
  if (!heard || heard.undone.length > 0) return null
  const quiet = keepQuiet(asked, heard.wish)
  return heard.asked ? joined(quiet, await answer({ ...asked, text: heard.asked })) : quiet
}

/** 说话慢点，来碗羊肉面 */
const besideStyle: Intent = async (asked) => {
  const parts = partStyle(asked.text)
  if (!parts || asksForTuning(asked.text)) return null
  const styled = (await firstOf(MANNERS, { ...asked, text: parts.style })) ?? keepStyle(parts.style)
  return joined(styled, parts.beside ? await answerRest({ ...asked, text: parts.beside }) : null)
}

const answerPart: Intent = (asked) => firstOf(INTENTS, asked)
const ORDERS: Intent[] = [cancelBooking(answerPart), bookAhead(answerPart), orderAndErrand]

/** 奶茶甜不甜，给我唱个歌: an offer of dishes takes only its own clauses. */
const besideOffer =
  (intent: Intent): Intent =>
  async (asked) => {
    const told = await firstOf([intent], asked)
    if (told?.asks?.about !== 'offer') return told
    const beside = clausesWithMarks(withPausesMarked(asked.text)).filter(
      (clause) => !dishesIn(asked.world, clause).length,
    )
    const others = await answerOthers(asked, beside.join(''))
    return others ? joined(others, told) : told
  }

/** Nobody says so much to order something, and the rules for that would keep everybody else waiting. */
const LONGEST = 1000

/** Of what is no cry. A part of it may sound like one: 你说慢点，奶奶跟不上. */
const CALM: Intent[] = [
  consentAnswer,
  otherTime,
  callOff,
  takeOffer,
  besideWeight,
  besideMeal,
  besideName,
  lesson,
  besideQuiet,
  besideStyle,
  addressSettled,
  ...ABOUT_ME,
  ...OTHER_APPS,
  ...ORDERS,
  ...BEFORE_BASKET,
  ...BASKET.map(besideOffer),
  ...WEATHER,
  ...PLACES,
  ...PAGES,
  react,
  ...FACE_ONLY,
  offerKind,
  askPrices,
  recommend,
  offerOthers,
  ...TALK,
  ...ABOUT_STORE,
  openMenu,
]

/** The first that answers counts. */
const INTENTS: Intent[] = [
  ({ text }) => !text.trim() && say('unheard', ['没听清，再说一遍？']),
  ({ text }) => text.length > LONGEST && say('long', [dangerReply(text) || '这段太长了，我记不住。分几句说给我听？']),
  answerDanger(answerPart),
  ...CALM,
]

export const answer = async (asked: Asked): Promise<Answer> => (await firstOf(INTENTS, asked)) ?? smallTalk(asked)
