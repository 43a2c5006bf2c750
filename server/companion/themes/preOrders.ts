import { withoutSmallWords } from '@/companion/language/smallWords'
import type { TimePhrase } from '@/companion/language/times/findTimeWords'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { mayBeToday } from '@/companion/language/times/moment'
import { fmtWhen, parseWhen } from '@/companion/language/times/when'
import type { Cart } from '../../ordering/carts'
import { keptFor } from '../../world'
import { type Answer, type Asked, action, type Intent, say, when } from '../reply'
import { countText, dishesIn } from '../wishes'

// A meal booked ahead. The phone reminds of it when it is due; this kitchen cooks only what was paid for.

const MINUTE_MS = 60_000
const USUAL = '一份咸奶茶、一份黄油果条'

const BOOKS = /预约|预订|[约订]一?[个份]?早[点餐饭]|(明[天早晚]|后天|分钟后|小时后).{0,24}(送|来取|去取|自取)/
const CANCELS = /(取消|不要|退).{0,8}(预约|预订|约的)|(预约|预订|约的).{0,8}(取消|不要|退)/
const ASKS = /(有|看|查|我的).{0,4}(预约|预订)|约了(什么|啥)/

interface Booking {
  schedule: { id: string; deliver_at: string; fulfillment: 'delivery' | 'pickup' }
  title: string
  dishes: string
}

/** The bookings belong to whoever owns the basket. */
const bookingsOf = keptFor<Cart, Set<Booking>>(() => new Set())

const coming = (cart: Cart, nowIso: string) =>
  [...bookingsOf(cart)].filter(({ schedule }) => schedule.deliver_at > nowIso)

/** What is to be asked about the time, if anything. */
function openIn(time: TimePhrase | undefined, at: Date | null, now: Date): string {
  if (!at || !(time?.clock || time?.minutesLater)) return '约哪天几点？'
  const today = now.getDate()
  const next = new Date(now.getFullYear(), now.getMonth(), today + 1).getDate()
  return mayBeToday(time, now) ? `明天是指${today}号，还是${next}号？` : ''
}

const saidIn = withoutSmallWords('预?约|送|取')

/** 明早八点, or 13号, to the question about the time */
const answerTime: Intent = (asked) => {
  const { question, text, phone } = asked
  const [time] = timePhrasesOf(text, phone.now)
  if (question?.about !== 'meal' || !time || saidIn(text.slice(0, time.start) + text.slice(time.end))) return null
  const { said } = question
  const end = timePhrasesOf(said, phone.now)[0]?.end ?? 0
  return book(asked, said.slice(0, end) + (end ? '，不对，' : '') + text.slice(time.start, time.end) + said.slice(end))
}

function book(asked: Asked, text = asked.text): Answer | null {
  const { world, cart, phone } = asked
  // 八点 is in the morning for breakfast.
  const { at, rest } = parseWhen(text.replace(/(?=早[点餐饭])/, '吃'), phone.now)
  const wishes = dishesIn(world, rest)
  if (wishes.length ? /有|吗|多少/.test(rest) : !/[约订]|早[点餐饭]/.test(text)) return null
  const soldOut = wishes.find(({ dish }) => dish.available === false)
  if (soldOut) return say('pre-order', [`${soldOut.dish.name}现在约不了。`])
  const question = openIn(timePhrasesOf(text, phone.now)[0], at, phone.now)
  if (!at || question) return say('pre-order', [question], { asks: { about: 'meal', said: text } })
  if (at.getTime() - phone.now.getTime() <= MINUTE_MS) return say('pre-order', ['这个点来不及了，说个晚一点的？'])

  const fulfillment = text.includes('送') ? 'delivery' : 'pickup'
  const booking: Booking = {
    schedule: { id: world.newId('pre-'), deliver_at: phone.isoOf(at), fulfillment },
    title: `${fmtWhen(at, phone.now)} ${fulfillment === 'delivery' ? '送到' : '到店取'}`,
    dishes: wishes.map(({ dish, amount }) => `${countText(amount?.count ?? 1)}份${dish.name}`).join('、') || USUAL,
  }
  bookingsOf(cart).add(booking)
  const { schedule, title, dishes } = booking
  const notice = { event: 'schedule.created', schedule, title, message: `${dishes}。试用的预约，不收钱，也不真做。` }
  return say('pre-order', [`约上了，${title}。`], {
    actions: [action(asked, 'notice', notice)],
    react: 'happy',
  })
}

/** Cancels the meal that was booked last. */
const cancel: Intent = (asked) => {
  const { cart, phone, text } = asked
  if (/(别|不要|不用)取消/.test(text)) return say('pre-order', ['好，我不动它。'])
  const booking = coming(cart, phone.isoOf(phone.now)).at(-1)
  if (!booking) return say('pre-order', ['你现在没有预约。'])
  bookingsOf(cart).delete(booking)
  const { schedule, title, dishes } = booking
  return say('pre-order', ['好，这份不要了。'], {
    actions: [action(asked, 'notice', { event: 'schedule.cancelled', schedule, title, message: dishes })],
  })
}

const list: Intent = ({ cart, phone }) => {
  const lines = coming(cart, phone.isoOf(phone.now)).map(({ title, dishes }) => `${title}：${dishes}。`)
  return say('pre-order', lines.length ? lines : ['你现在没有预约。'])
}

export const PRE_ORDERS: Intent[] = [
  when(CANCELS, cancel),
  when(ASKS, list),
  answerTime,
  when(BOOKS, (asked) => book(asked)),
]
