import { withoutSmallWords } from '@/companion/language/smallWords'
import { type TimePhrase, withoutSpans } from '@/companion/language/times/findTimeWords'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { dayAt, mayBeToday } from '@/companion/language/times/moment'
import { fmtWhen, parseWhen } from '@/companion/language/times/when'
import type { Cart } from '../../ordering/carts'
import { dishOf } from '../../seed/menu'
import { keptFor } from '../../world'
import { BREAKFAST, SEAT, splitAhead, withAmountsApart, withHousesCovered } from '../ahead'
import { type Answer, type Asked, action, type Intent, joined, say, when } from '../reply'
import { countText, dishesIn, hearWishes } from '../wishes'
import { changeBasket } from './basket'

// A meal booked ahead. The phone reminds of it when it is due; this kitchen cooks only what was paid for.

const MINUTE_MS = 60_000
const USUAL = '一份咸奶茶、一份黄油果条'

const ASKS = /(有|看|查|我的)[^，,]{0,4}(预约|预订)|约了(什么|啥)/

export interface Booking {
  at: Date
  schedule: { id: string; deliver_at: string; fulfillment: 'delivery' | 'pickup' }
  title: string
  dishes: string
}

/** The bookings belong to whoever owns the basket. */
export const bookingsOf = keptFor<Cart, Set<Booking>>(() => new Set())

export const comingFor = ({ cart, phone: { now } }: Pick<Asked, 'cart' | 'phone'>) =>
  [...bookingsOf(cart)].filter(({ at }) => at > now)

export const tellOf = ({ title, dishes }: Booking) => `${title}：${dishes}。`

/** What is to be asked about the time, if anything. */
function openIn(time: TimePhrase | undefined, at: Date | null, now: Date): string {
  if (!at || !(time?.clock || time?.minutesLater)) return '约哪天几点？'
  return mayBeToday(time, now) ? `明天是指${now.getDate()}号，还是${dayAt(now, 1).getDate()}号？` : ''
}

const saidIn = withoutSmallWords('预?约|送|取')
const WANTS_NOW = /^就?(?:(?:现在|这会儿|马上)就?[要吃做上]?|今天就[要吃])[吧啊呀\P{L}]*$/u

/** 明早八点, 13号, 约吧 or 现在, to the question about the time */
const answerTime: Intent = (asked) => {
  const { question, text, phone } = asked
  if (question?.about !== 'meal') return null
  const { said } = question
  if (WANTS_NOW.test(text)) {
    const wished = withoutSpans(said, timePhrasesOf(said, phone.now)).replace(BOOKING_WORDS, '来')
    return changeBasket({ ...asked, text: wished })
  }
  const [time] = timePhrasesOf(text, phone.now)
  if (saidIn(withoutSpans(text, time ? [time] : []))) return null
  if (!time) return text.includes('约') ? book(asked, said) : null
  const end = timePhrasesOf(said, phone.now)[0]?.end ?? 0
  return book(asked, said.slice(0, end) + (end ? '，不对，' : '') + text.slice(time.start, time.end) + said.slice(end))
}

/** Their words say nothing of the dishes. */
const BOOKING_WORDS = /(?:(?:预|提前)[约订定]|[约订留](?=[一个份\d两三四五六七八九十]))(?:一下)?/g
const FETCHING = /(?:[自过][己来])?[来去]?[取拿](?=$|[，,。！!]|[\d一二两三四五六七八九十])/g

/** What a guest wishes to have then, in a basket of its own. */
function hearMeal(asked: Asked, text: string) {
  const cart: Cart = { ...asked.cart, quantities: new Map(), mode: 'takeout' }
  const hear = (words: string) => hearWishes({ ...asked, cart, text: words })
  const heard = hear(text.replace(BOOKING_WORDS, '来').replace(FETCHING, '').trim())
  if (heard?.basket.size || heard?.problems.length) return heard
  const named = dishesIn(asked.world, text).map(
    ({ dish, amount }) => `${amount?.count ?? 1}${amount?.measure ?? '份'}${dish.name}`,
  )
  return hear(named.join('，'))
}

/** 明天两份羊排，晚上七点来取 names one time. */
function withTimeFirst(text: string, now: Date): string {
  const times = timePhrasesOf(text, now)
  if (!times[1]) return text
  return `${times.map(({ start, end }) => text.slice(start, end)).join('')}，${withoutSpans(text, times)}`
}

function book(asked: Asked, said: string): Answer {
  const { world, cart, phone } = asked
  const text = withTimeFirst(withAmountsApart(withHousesCovered(said)), phone.now)
  // 八点 is in the morning for breakfast.
  const { at, rest } = parseWhen(text.replace(/(?=早[点餐饭])/, '吃'), phone.now)
  const heard = hearMeal(asked, rest)
  const dishes = [...(heard?.basket ?? [])].map(([id, qty]) => `${countText(qty)}份${dishOf(id)?.name}`).join('、')
  const problems = (heard?.problems ?? []).map((problem) => `${problem}。`)
  if (SEAT.test(rest)) problems.unshift('座位我这儿订不了，得问店里的人。')
  if (!dishes && !BREAKFAST.test(text)) {
    return say(
      'pre-order',
      problems.length ? problems : ['我这儿只能约吃的，别的订不了。', '连着菜名和时间一起说就行。'],
    )
  }
  const question = openIn(timePhrasesOf(text, phone.now)[0], at, phone.now)
  if (!at || question) return say('pre-order', [question], { asks: { about: 'meal', said: text } })
  if (at.getTime() - phone.now.getTime() <= MINUTE_MS) return say('pre-order', ['这个点来不及了，说个晚一点的？'])

  const fulfillment = heard?.mode?.mode === 'delivery' || text.includes('送') ? 'delivery' : 'pickup'
  const booking: Booking = {
    at,
    schedule: { id: world.newId('pre-'), deliver_at: phone.isoOf(at), fulfillment },
    title: `${fmtWhen(at, phone.now)} ${fulfillment === 'delivery' ? '送到' : '到店取'}`,
    dishes: dishes || USUAL,
  }
  bookingsOf(cart).add(booking)
  const { schedule, title } = booking
  const message = `${booking.dishes}。试用的预约，不收钱，也不真做。`
  return say('pre-order', [`约上了，${title}，${booking.dishes}。`, ...problems], {
    actions: [action(asked, 'notice', { event: 'schedule.created', schedule, title, message })],
    react: 'happy',
  })
}

/** 明天公司聚餐要十份羊肉饭 */
function askWhether({ phone }: Asked, said: string): Answer {
  const day = timePhrasesOf(said, phone.now).find(({ days }) => days !== 0)
  return say('pre-order', [`是现在就要，还是约${said.slice(day?.start, day?.end)}？`], {
    asks: { about: 'meal', said },
  })
}

/** Each part of what was said has its own answer: 来份沙拉，再预约明早八点的早餐. `answerNow` hears what is for now. */
export const bookAhead =
  (answerNow: Intent): Intent =>
  async (asked) => {
    const answered = await answerTime(asked)
    if (answered) return answered
    const { ahead, now, isOpen } = splitAhead(asked)
    if (!ahead || ASKS.test(asked.text)) return null
    const forNow = now && (await answerNow({ ...asked, text: now }))
    const later = isOpen ? askWhether(asked, ahead) : book(asked, ahead)
    return forNow ? joined(forNow, later) : later
  }

const list: Intent = (asked) => {
  const lines = comingFor(asked).map(tellOf)
  return say('pre-order', lines.length ? lines : ['你现在没有预约。'])
}

export const PRE_ORDERS: Intent[] = [when(ASKS, list)]
