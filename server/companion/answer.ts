import { answerDanger } from './danger'
import { type Answer, type Asked, type Intent, say } from './reply'
import { askPrices, BASKET } from './themes/basket'
import { BODY } from './themes/body'
import { errandAndOrder } from './themes/errandAndOrder'
import { ERRANDS } from './themes/errands'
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

// The companion's answer to a sentence. It tells only what the server did; the phone tells what the phone did.

/** The first that answers counts. Errands go before the basket: 提醒我买牛奶 orders no milk. */
const INTENTS: Intent[] = [
  ({ text }) => !text.trim() && say('unheard', ['没听清，再说一遍？']),
  answerDanger,
  addressSettled,
  lesson,
  ...ABOUT_ME,
  ...OTHER_APPS,
  errandAndOrder,
  keepLiking,
  ...ERRANDS,
  ...MANNERS,
  ...BODY,
  ...PRE_ORDERS,
  ...MEMBERSHIP,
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

export async function answer(asked: Asked): Promise<Answer> {
  for (const intent of INTENTS) {
    const found = await intent(asked)
    if (found) return found
  }
  return smallTalk(asked)
}
