import { answerDanger } from './danger'
import { type Answer, type Asked, EXEC, type Intent, joined, say } from './reply'
import { askPrices, BASKET, changeBasket } from './themes/basket'
import { BODY, partWeight } from './themes/body'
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
import { PRE_ORDERS } from './themes/preOrders'
import { ABOUT_ME, smallTalk, TALK } from './themes/talk'
import { WEATHER } from './themes/weather'
import { hearWishes } from './wishes'

// The companion's answer to a sentence. It tells only what the server did; the phone tells what the phone did.

/** They go before the basket: 提醒我买牛奶 orders no milk. */
const BEFORE_BASKET: Intent[] = [keepLiking, ...ERRANDS, ...MANNERS, ...BODY, ...PRE_ORDERS, ...MEMBERSHIP]

/** 明早七点叫我，来两份手把肉 wants both: the clauses that wish nothing of the basket may be an errand. */
const orderAndErrand: Intent = async (asked) => {
  const heard = hearWishes(asked)
  if (!heard) return null
  const errand = heard.rest ? await firstOf(BEFORE_BASKET, { ...asked, text: heard.rest }) : null
  // 太好吃了 asks for no meal to be logged.
  if (errand?.actions?.some(({ type }) => type !== 'body.meal') || errand?.path === 'liking')
    return joined(errand, changeBasket(asked, { ...heard, skipped: [] }))
  // 提醒我六点，来两份手把肉 is to remind of the order.
  const whole = heard.rest ? await firstOf(BEFORE_BASKET, asked) : null
  return whole?.actions?.some(({ type }) => type === EXEC) ? whole : changeBasket(asked, heard)
}

/** 我今天130斤，对牛奶过敏: what stands beside a weight is answered as if it were said alone. */
const besideWeight: Intent = async (asked) => {
  const parts = partWeight(asked.text)
  if (!parts) return null
  const other = await answer({ ...asked, text: parts.beside })
  const weighed = parts.weight && (await firstOf(BODY, { ...asked, text: parts.weight }))
  return weighed ? joined(weighed, other) : other
}

/** The first that answers counts. */
const INTENTS: Intent[] = [
  ({ text }) => !text.trim() && say('unheard', ['没听清，再说一遍？']),
  answerDanger,
  callOff,
  besideWeight,
  addressSettled,
  lesson,
  ...ABOUT_ME,
  ...OTHER_APPS,
  orderAndErrand,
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
