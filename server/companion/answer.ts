import { spokenMeal } from '@/companion/coach/rules/spokenMeal'
import { askedIn } from '@/companion/language/asking'
import { quietWishIn } from '@/companion/language/quietWish'
import { dangerReply } from '@/companion/safety/distress'
import { withoutCourtesy } from '@/lib/courtesy'
import { asksForTuning } from '../tuning/tuning'
import { answerByWords, answerOthers, wantedIn } from './byWords'
import { answerDanger } from './danger'
import { type Answer, type Asked, EXEC, firstOf, type Intent, joined, say } from './reply'
import { asLastTime, BASKET, changeBasket, takeOffer } from './themes/basket'
import { BODY, consentAnswer, OF_WEIGHT, partWeight } from './themes/body'
import { cancelBooking } from './themes/cancelBooking'
import { callOff, correct, ERRANDS, otherTime, withoutAskingForYes } from './themes/errands'
import { keepLiking } from './themes/likings'
import { keepStyle, learnName, MANNERS, partName, partStyle } from './themes/manners'
import { MEMBERSHIP } from './themes/membership'
import { OTHER_APPS, sendMessage } from './themes/otherApps'
import { keepQuiet, lesson } from './themes/pages'
import { addressSettled, correctAddress } from './themes/places'
import { bookAhead, PRE_ORDERS } from './themes/preOrders'
import { isSmallTalk } from './themes/smallTalk'
import { ABOUT_ME, partPiece, smallTalk, write } from './themes/talk'
import { dishesIn, hearWishes } from './wishes'

// The companion's answer to a sentence. It tells only what the server did; the phone tells what the phone did.

const OF_PHONE: Intent[] = [keepLiking, ...ERRANDS, ...MANNERS]
/** They go before the basket: 提醒我买牛奶 orders no milk. */
const BEFORE_BASKET: Intent[] = [...OF_PHONE, ...BODY, ...PRE_ORDERS, ...MEMBERSHIP]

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
  return order && joined(order, await answerOthers({ ...asked, text: heard.rest }))
}

/** What an answer takes of a message, and what else was said. */
type Share = [told: Answer | null, beside: string, spokenOf?: string[]]
type Heard = Share | null | undefined | false
type ShareOf = (asked: Asked) => Heard | Promise<Heard>

/** Beside a meal or a name 真香 needs no answer. A pain does, and so does what is asked, also in words that nobody understands. */
async function answerRest(asked: Asked): Promise<Answer | null> {
  const isWanted = askedIn(asked.text).length > 0 || isSmallTalk(asked.text)
  return (await firstOf(CALM, asked)) ?? (isWanted ? smallTalk(asked) : null)
}

const beside =
  (shareOf: ShareOf, answerOther = answerRest): Intent =>
  async (asked) => {
    const [told, text = '', spokenOf = asked.spokenOf] = (await shareOf(asked)) || []
    if (!text.trim()) return told
    const rest = { ...asked, text, spokenOf }
    const other = await answerOther(rest)
    if (!told) return other ?? smallTalk(rest)
    // A question stands last: 要来一份吗？
    return other && told.asks ? joined(other, told) : joined(told, other)
  }

const lengthOf = (text: string): number => text.replace(/[^\p{L}\p{N}]/gu, '').length

/**
 * 腿酸，给我唱个歌: an intent takes only the clauses that it would answer alone. It is asked more than once for that, so it
 * must be one that does nothing twice.
 */
const ownClauses =
  (intent: Intent): ShareOf =>
  async (asked) => {
    const told = await intent(asked)
    const others: string[] = []
    for (const wish of told ? wantedIn(asked.text) : []) {
      if (wish !== asked.text && !(await intent({ ...asked, text: wish }))) others.push(wish)
    }
    const rest = others.join('，')
    // Whoever would answer none of them alone has mixed up two: 130斤胖吗，给我推荐一个. The next intents take a clause each.
    return told && (!rest || lengthOf(rest) < lengthOf(asked.text)) && [told, rest]
  }
const goOn = (intent: Intent) => beside(ownClauses(intent))

/** Without its 不对 a correction would be one more meal: 不对，我只吃了一个鸡蛋. 不对，我还吃了两个包子 does tell of one. */
const CORRECTS_MEAL = /^[哎呀哦啊嗯刚才我你]*(?:不对|[说搞记弄]错了)[\p{P}\s]+(?!我?(?:[还又也]|刚(?!才)))/u

const TAKE_THEIR_OWN = [
  // 还是六点半吧，我睡了. The old time is told no more.
  beside(correct, (rest) => answerRest({ ...rest, question: undefined, phone: { ...rest.phone, wake: '' } })),
  // 帮我写个周报，再来碗羊汤: what is to be written about is nothing that is asked for.
  beside((asked) => {
    const parts = partPiece(asked.text)
    return parts && [write({ ...asked, text: parts.piece }), parts.beside]
  }),
  // 我今天130斤，对牛奶过敏. Where the phone has kept the weight to itself, 算胖吗 still asks about it.
  beside(async (asked) => {
    const parts = partWeight(asked)
    if (!parts) return null
    if (parts.weight) return [await firstOf(BODY, { ...asked, text: parts.weight }), parts.beside]
    return !OF_WEIGHT.test(parts.beside) && [null, parts.beside]
  }),
  // 羊肉饭我刚吃光了，再打包一份: what was eaten goes into the record, and of the rest 一份 is of the same dish.
  beside(async (asked) => {
    const told = spokenMeal(asked.text)
    const [correction = ''] = CORRECTS_MEAL.exec(asked.text) ?? []
    const logged = told && !told.isPast && (await firstOf(BODY, { ...asked, text: correction + told.words }))
    if (!logged) return null
    const eaten = dishesIn(asked.world, told.words).map(({ dish }) => dish.id)
    return [logged, told.beside.replace(correction, ''), eaten.length ? eaten : undefined]
  }),
  // 叫我老板，来份手把肉
  beside((asked) => {
    const parts = partName(asked.text)
    // 睡前讲个小故事，以后叫我老板 rewrites 豆卷, and takes the name with it.
    return !!parts && !asksForTuning(parts.beside) && [learnName(asked, parts.call), parts.beside]
  }),
  // 别烦我，明早六点叫我
  beside((asked) => {
    const heard = quietWishIn(asked.text)
    return !!heard && heard.undone.length === 0 && [keepQuiet(asked, heard.wish), heard.asked]
  }),
  // 说话慢点，来碗羊肉面
  beside(async (asked) => {
    const parts = partStyle(asked.text)
    if (!parts || asksForTuning(asked.text)) return null
    return [(await firstOf(MANNERS, { ...asked, text: parts.style })) ?? keepStyle(parts.style), parts.beside]
  }),
]

/** 外卖, to 店里吃还是外卖？ */
const takeWay: Intent = (asked) => {
  const { question, text, world } = asked
  if (question?.about !== 'way' || !hearWishes(asked)?.mode) return null
  const counted = dishesIn(world, text).flatMap(({ dish, amount }) => (amount ? dish.id : []))
  // 来三份手把肉外卖 says anew how many.
  if (dishesIn(world, question.said).some(({ dish }) => counted.includes(dish.id))) return null
  return orderAndErrand({ ...asked, text: `${question.said}，${text}`, question: undefined })
}

/** The words that the coupon's card teaches; the price comes off at the checkout. */
const COUPON = /^用[一1] ?元薯条/
const takeCoupon = beside(
  (asked) =>
    COUPON.test(asked.text) && [changeBasket({ ...asked, text: '来一份薯条' }), asked.text.replace(COUPON, '')],
  answerOthers,
)

const answerPart: Intent = (asked) => firstOf(INTENTS, asked)
const ORDERS: Intent[] = [cancelBooking(answerPart), bookAhead(answerPart), orderAndErrand]

/** Nobody says so much to order something, and the rules for that would keep everybody else waiting. */
const LONGEST = 1000

/** Of what is no cry. A part of it may sound like one: 你说慢点，奶奶跟不上. */
const CALM: Intent[] = [
  consentAnswer,
  otherTime,
  callOff,
  takeOffer,
  takeWay,
  lesson,
  ...TAKE_THEIR_OWN,
  addressSettled,
  correctAddress,
  ...ABOUT_ME.map(goOn),
  sendMessage,
  ...[...OTHER_APPS, asLastTime].map((intent) =>
    beside(ownClauses(intent), (asked) => firstOf([...ORDERS, ...OF_PHONE], asked)),
  ),
  ...ORDERS,
  // 我不吃辣，记一下买牛奶
  beside(ownClauses(keepLiking), (rest) => firstOf(OF_PHONE, rest)),
  ...OF_PHONE,
  ...BODY.map(goOn),
  ...PRE_ORDERS,
  ...MEMBERSHIP.map(goOn),
  takeCoupon,
  ...BASKET.map((intent) => beside(ownClauses(intent), answerOthers)),
  answerByWords,
]

/** The first that answers counts. */
const INTENTS: Intent[] = [
  ({ text }) => !text.trim() && say('unheard', ['没听清，再说一遍？']),
  ({ text }) => text.length > LONGEST && say('long', [dangerReply(text) || '这段太长了，我记不住。分几句说给我听？']),
  answerDanger(answerPart),
  (asked) => firstOf(CALM, { ...asked, text: withoutAskingForYes(withoutCourtesy(asked.text), asked.phone) }),
]

export const answer = async (asked: Asked): Promise<Answer> => (await firstOf(INTENTS, asked)) ?? smallTalk(asked)
