import { CLAUSE_MARKS, trimMarksEnd } from '@/companion/language/clauses'
import { letterKeepOf } from '@/companion/language/letterKeep'
import { dangerReply } from '@/companion/safety/distress'
import { answerDanger } from './danger'
import { type Answer, type Asked, EXEC, type Intent, joined, say, when } from './reply'
import { askPrices, BASKET, changeBasket } from './themes/basket'
import { BODY, partWeight } from './themes/body'
import { cancelBooking } from './themes/cancelBooking'
import { callOff, ERRANDS } from './themes/errands'
import { react } from './themes/habits'
import { offerKind, offerOthers } from './themes/kinds'
import { keepLiking } from './themes/likings'
import { MANNERS } from './themes/manners'
import { MEMBERSHIP } from './themes/membership'
import { recommend } from './themes/menu'
import { OTHER_APPS } from './themes/otherApps'
import { FACE_ONLY, lesson, openMenu, PAGES } from './themes/pages'
import { ABOUT_STORE, addressSettled, PLACES } from './themes/places'
import { bookAhead, PRE_ORDERS } from './themes/preOrders'
import { ABOUT_ME, openEditor, smallTalk, TALK } from './themes/talk'
import { WEATHER } from './themes/weather'
import { hearWishes } from './wishes'

// The companion's answer to a sentence. It tells only what the server did; the phone tells what the phone did.

/** They go before the basket: 提醒我买牛奶 orders no milk. */
const BEFORE_BASKET: Intent[] = [keepLiking, ...ERRANDS, ...MANNERS, ...BODY, ...PRE_ORDERS, ...MEMBERSHIP]

/** 来两份手把肉，跳个舞 */
const BESIDE_ORDER: Intent[] = [
  ...FACE_ONLY,
  openEditor,
  // 看了菜单 and 能点菜吗 need none.
  when(/^(?!.*[了过完]).*菜[单谱]/, openMenu),
  ({ text }) => (letterKeepOf(text) || /提醒我|叫我/.test(text)) && say('unclear', [`「${text}」我没听准，先没办。`]),
]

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
  // 提醒我六点，来两份手把肉 is to remind of the order.
  const whole = heard.rest ? await firstOf(BEFORE_BASKET, asked) : null
  if (whole?.actions?.some(({ type }) => type === EXEC)) return whole
  const text = trimMarksEnd(heard.rest, CLAUSE_MARKS)
  const other = text ? await firstOf(BESIDE_ORDER, { ...asked, text }) : null
  const order = changeBasket(asked, heard)
  return other && order ? joined(order, other) : order
}

/** 我今天130斤，对牛奶过敏: what stands beside a weight is answered as if it were said alone. */
const besideWeight: Intent = async (asked) => {
  const parts = partWeight(asked.text)
  if (!parts) return null
  const other = await answer({ ...asked, text: parts.beside })
  const weighed = parts.weight && (await firstOf(BODY, { ...asked, text: parts.weight }))
  return weighed ? joined(weighed, other) : other
}

const answerPart: Intent = (asked) => firstOf(INTENTS, asked)
const ORDERS: Intent[] = [cancelBooking(answerPart), bookAhead(answerPart), orderAndErrand]

/** Nobody says so much to order something, and the rules for that would keep everybody else waiting. */
const LONGEST = 1000

/** The first that answers counts. */
const INTENTS: Intent[] = [
  ({ text }) => !text.trim() && say('unheard', ['没听清，再说一遍？']),
  ({ text }) => text.length > LONGEST && say('long', [dangerReply(text) || '这段太长了，我记不住。分几句说给我听？']),
  answerDanger((asked) => firstOf(INTENTS, asked)),
  callOff,
  besideWeight,
  addressSettled,
  lesson,
  ...ABOUT_ME,
  ...OTHER_APPS,
  ...ORDERS,
  ...BEFORE_BASKET,
  ...BASKET,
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

async function firstOf(intents: Intent[], asked: Asked): Promise<Answer | null> {
  for (const intent of intents) {
    const found = await intent(asked)
    if (found) return found
  }
  return null
}

export const answer = async (asked: Asked): Promise<Answer> => (await firstOf(INTENTS, asked)) ?? smallTalk(asked)
