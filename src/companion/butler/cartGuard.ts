import { clausesOf, clausesWithMarks } from '@/companion/language/clauses'
import { cnCount, NUMERAL } from '@/companion/language/numerals'
import { isCartClear, STARTS_WITH_YES } from '@/companion/language/orderTalk'
import { everyOf } from '@/companion/language/patterns'
import { coverQuoted } from '@/companion/language/quotes'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { isReported, NEGATION, negatedIn, negatedOrQuoted, SHORT_QUOTES } from '@/companion/language/stance'
import { type Fields, fieldsOf, listOf, numberOf, textOf } from '@/lib/shape'

// A model that mishears can change the basket. What it changed is held against what the user said.

export interface CartChange {
  id: string
  from: number
  to: number
}

export interface CartDiff {
  removed: CartChange[]
  added: CartChange[]
  changed: boolean
}

const REFUSALS = {
  retract: '好，先不加。篮子按原来的。',
  unauthorized_add: '篮子我没动——你没说要加东西。',
  negated: '篮子我没动——听着像是「别动/他说的」。要改就直接跟我说。',
  unauthorized_swap: '篮子我没动——你没说要换东西。要换就跟我说「换成××」。',
  unauthorized_remove: '篮子我没动——你没说要去掉什么。',
  confirm: '要把篮子清空吗？说「确认清空」我就清。',
}
type Reason = keyof typeof REFUSALS

export type CartGuardVerdict = { apply: true } | { apply: false; reason: Reason; line: string; diff: CartDiff }

// ---- What changed. A cart is a list of lines or the server's `{ items }`, and may be of any shape.

function linesOf(cart: unknown): Fields[] {
  const { items, lines } = fieldsOf(cart)
  return listOf(items ?? lines ?? cart).map(fieldsOf)
}

const keyOf = (line: Fields) => textOf(line.id) || textOf(line.item) || textOf(line.name)

function quantitiesOf(cart: unknown): Map<string, number> {
  const quantities = new Map<string, number>()
  for (const line of linesOf(cart)) {
    const key = keyOf(line)
    if (key) quantities.set(key, (quantities.get(key) ?? 0) + (numberOf(line.qty ?? line.quantity ?? 1) ?? 0))
  }
  return quantities
}

const totalOf = (cart: unknown) => [...quantitiesOf(cart).values()].reduce((sum, qty) => sum + qty, 0)

export function cartDiff(before: unknown, after: unknown): CartDiff {
  const had = quantitiesOf(before)
  const has = quantitiesOf(after)
  const changeOf = (id: string) => ({ id, from: had.get(id) ?? 0, to: has.get(id) ?? 0 })
  const removed = [...had.keys()].map(changeOf).filter(({ from, to }) => to < from)
  const added = [...has.keys()].map(changeOf).filter(({ from, to }) => to > from)
  return { removed, added, changed: removed.length + added.length > 0 }
}

/** 羊排（大份）·辣 is 羊排. */
const spokenName = (name: string) => (name.replace(/[（(][^（()）]*[）)]/g, '').split('·')[0] ?? '').trim()

function namesOf(changes: CartChange[], cart: unknown): string[] {
  const names = new Map(linesOf(cart).map((line) => [keyOf(line), textOf(line.name)]))
  return changes.map(({ id }) => spokenName(names.get(id) ?? ''))
}

// ---- What was said

export const RETRACT_RE =
  /先别加|别加了|先不加|先不要|不用了|不要了|等一下别|等等别|别下|先别下|算了不要|不加了|取消刚才|刚才的不要/
const RETRACTIONS = new RegExp(RETRACT_RE, 'g')

const CART_VERBS = /清|删|去掉|取消|少|倒掉|拿掉|撤|换/
const ADD_WORDS =
  /[来要加再点买换多整拿份杯碗串]|(?<!不)想[吃喝]|给我|[一每]人[一两]|上一?个|用.{0,4}(?:券|饼|红包)|[一1]元饼|饼券/
/** With a dish they order it: 奶茶送到公司, 奶茶打包. 奶茶送到公司了 tells. */
const WAY_WORDS = /送(?![^，,]*(?<![行好])了)|外[卖带]|寄|快递|打包|带走|拿走|店里吃|堂食/
const SWAP_WORDS = /换|改[成为]|不要.{0,6}要/
const REMOVE_WORDS = /少|去掉|删|不要|取消|倒掉|拿掉|清|撤/
const LESS_WORDS = /改成|[只光就]要|减(?![肥脂])|退(?![款出])|移除/
// Like `SWAP_WORDS`, but 不要辣不要葱 wishes for nothing: its second 要 belongs to 不要.
const WISH_WORDS = new RegExp(`改成|不要.{0,6}(?<!不)要|${ADD_WORDS.source}`)
// How people take up what the companion itself has offered.
const TAKES_AN_OFFER = /老样子|[跟和]上[次回]一样|照旧|第.{1,3}个|^(?:对+的?|是的?|没错|就(?:它|[这那]个)[了吧]?)$/

const AMOUNT = new RegExp(`(${NUMERAL})\\s*[个份杯碗串瓶盘壶块张根盒袋罐听扎]`, 'g')
const besideAmounts = withoutSmallWords(
  '还是|其实|算了|不对|一共|总共|每样|[改变减]?[成到]|[我们给来点留剩只光还改就够足行好说错多各都吃喝是]',
)
const ASKS = /多少|几|吗|什么|哪|怎|有没有|(?<!不)对不对|对吧|(?<!吧)[？?]/
/** The amount comes on top of what is there. */
const ADDS = /再|加|(?<!只|还是)[来点](?!多|.*[就够行])/
const CORRECTS = /不对|错|(?<!不)是(?!不)/

/** These words hold 少, 清, 别 or 不要, but say nothing about the basket. */
const LOOK_ALIKES = /多少|听不?清|清楚|特别|别的|不要(?:[辣糖冰葱]|香菜)/g
const WONT_HAVE = /不想要|不想?[吃喝]|不要/g
/** Said behind a dish. Not 不要了: see `swapsAfterRetraction`. */
const NO_MORE_OF = /(?:先|就)?(?:算了|免了|(?:别[要点]|不(?:用|想?[吃喝]|点))了?)/g
/** In 薯条不要了去掉吧 the 不要了 is the reason for the request, not its negation. */
const GIVEN_AS_REASON = /不要了(?=去掉|删)/g
const DECLINES = /^我?(?:别|不要|不用)(?:再|给我|帮我)*(?:加|加?(.{2,12}?))了?$/
/** All that is said right behind a dish, to take it back. */
const NEVER_MIND = /^[那还是先就]*(?:算了|不用(?!谢$)了?|不了)+[吧啊呀]?(?:谢+你?)?$/
const PAY_QUESTION = '确认买单吗？'
const BARE_DISH = /^(?:那就|还有|[一两三]个)?(.{2,12}?)吧?$/

const lettersOf = (text: string) => text.replace(/[^\u4e00-\u9fa5A-Za-z0-9]/g, '')

const saysUnnegated = (text: string, words: RegExp) =>
  clausesOf(text).some((clause) => words.test(clause) && !negatedIn(clause, words))

/** Three characters in a row are enough: nobody says a dish's whole name. */
function namesDish(letters: string, dish: string): boolean {
  const name = lettersOf(dish)
  const run = Math.min(3, name.length)
  return [...name].some((_, at) => at + run <= name.length && letters.includes(name.slice(at, at + run)))
}

/** A dish is called by the end of its name: 咸奶茶 is 奶茶. */
const isShortFor = (words: string | undefined, dishes: string[]) =>
  !!words && words.length > 1 && dishes.some((dish) => dish.endsWith(words))

const callsOne = (said: string, dishes: string[]) => dishes.some((dish) => dish && said.includes(dish.slice(-2)))

/** What was said, with no word left that only looks like a negation: 不要薯条换奶茶 is 去掉薯条换奶茶. */
function inPlainWords(said: string, removed: string[]): string {
  const startsWithDish = (words: string) => [...words].some((_, last) => isShortFor(words.slice(0, last + 1), removed))
  const endsWithDish = (words: string) => [...words].some((_, first) => isShortFor(words.slice(first), removed))
  return said
    .replace(NO_MORE_OF, (words, at) => (endsWithDish(said.slice(Math.max(0, at - 8), at)) ? '去掉' : words))
    .replace(WONT_HAVE, (words, at, all) =>
      startsWithDish(all.slice(at + words.length, at + words.length + 8)) ? '去掉' : words,
    )
    .replace(GIVEN_AS_REASON, '去掉')
    .replace(LOOK_ALIKES, '□')
}

/** The whole answer is 不用加 or 不要奶茶. Its 加 and 要 ask for nothing. */
function declines(said: string, dishes: string[]): boolean {
  const refusal = DECLINES.exec(lettersOf(said))
  return !!refusal && (!refusal[1] || isShortFor(refusal[1], dishes))
}

function asksToAdd(said: string, dishes: string[]): boolean {
  const letters = lettersOf(said)
  return (
    ADD_WORDS.test(said) ||
    STARTS_WITH_YES.test(said) ||
    TAKES_AN_OFFER.test(letters) ||
    isShortFor(BARE_DISH.exec(letters)?.[1], dishes) ||
    dishes.some((dish) => namesDish(letters, dish)) ||
    (saysUnnegated(said, WAY_WORDS) && !ASKS.test(said) && callsOne(said, dishes))
  )
}

/** 薯条不要了，换成奶茶: the retraction is the first half of a swap. */
function swapsAfterRetraction(said: string): boolean {
  const last = [...said.matchAll(RETRACTIONS)].at(-1)
  if (!last || isReported(said)) return false

  // A negation before the last retraction still counts, and so does the 别 that ends 等等别. A retraction is no negation.
  const ownWords = coverQuoted(said, SHORT_QUOTES)
  const lead = clausesOf(`${ownWords.slice(0, last.index).replace(RETRACTIONS, '□')}□`).at(-1) ?? ''
  const negated = last[0].endsWith('别') || NEGATION.test(lead)
  return saysUnnegated((negated ? '别' : '') + ownWords.slice(last.index + last[0].length), WISH_WORDS)
}

/** 去掉薯条，加杯奶茶 is a swap without a word for it. */
const asksForBoth = (said: string, added: string[]) =>
  REMOVE_WORDS.test(said) && saysUnnegated(said, ADD_WORDS) && callsOne(said, added)

/** To 确认买单吗？ a mere 不用了 only declines the bill. */
const takesBack = (said: string, answers: string) =>
  NEVER_MIND.test(lettersOf(said)) && (said.includes('算了') || !answers.includes(PAY_QUESTION))

const forbidsChange = (said: string) =>
  clausesOf(said).some((clause) => negatedIn(clause, CART_VERBS)) || negatedOrQuoted(said, CART_VERBS)

/** 两杯就够了: a clause that says nothing but an amount, and maybe of which dish, names what is to be left of it. */
function namesAmounts(said: string, changes: CartChange[], dishes: string[]): boolean {
  if (ADDS.test(said)) return false
  const amounts = clausesWithMarks(said.replace(/俩/g, '两个').replace(/仨/g, '三个'))
    .filter((clause) => !ASKS.test(clause))
    .filter((clause) => dishes.some((dish) => dish.endsWith(besideAmounts(clause.replace(AMOUNT, '')))))
    .flatMap((clause) => [...clause.matchAll(AMOUNT)].map(([, numeral = '']) => cnCount(numeral)))
  return changes.every(({ to }) => amounts.includes(to))
}

/** 不对，是羊肉堡 */
function corrects(said: string, added: string[]): boolean {
  if (!CORRECTS.test(said) || ASKS.test(said)) return false
  const leads = clausesOf(said.replace(/不对/g, '，')).flatMap((clause) =>
    added.filter(Boolean).flatMap((dish) => clause.split(dish.slice(-2)).slice(0, -1)),
  )
  return leads.some((lead) => !/[不没别]/.test(lead))
}

/** `added` and `removed`: the names of the dishes. */
function reasonToRefuse(said: string, added: string[], removed: string[], isAsSaid: boolean): Reason | null {
  const plain = inPlainWords(said, removed)
  if (added.length && removed.length && swapsAfterRetraction(plain)) return null
  if (added.length && (RETRACT_RE.test(said) || declines(said, added))) return 'retract'
  if (!removed.length) return isAsSaid || asksToAdd(said, added) ? null : 'unauthorized_add'
  if (forbidsChange(plain)) return 'negated'
  if (isAsSaid) return null
  if (added.length) {
    const asksToSwap = SWAP_WORDS.test(plain) || asksForBoth(plain, added) || corrects(said, added)
    return asksToSwap ? null : 'unauthorized_swap'
  }
  return REMOVE_WORDS.test(plain) || saysUnnegated(plain, LESS_WORDS) ? null : 'unauthorized_remove'
}

/**
 * Not for a cart that comes with an order: that one is empty because it was ordered. `answers`: the line that was said
 * before.
 */
export function cartGuardFromTranscript(
  transcript: string,
  before: unknown,
  after: unknown,
  { v3 = true, answers = '' }: { v3?: boolean; answers?: string } = {},
): CartGuardVerdict {
  const said = transcript.trim()
  const diff = cartDiff(before, after)
  if (!said || !diff.changed || (!diff.added.length && takesBack(said, answers))) return { apply: true }

  // Only the older server empties a basket without asking first, so the question is asked here.
  const unconfirmed = !v3 && totalOf(after) === 0 && isCartClear(said)
  const added = namesOf(diff.added, after)
  const removed = namesOf(diff.removed, before)
  const isAsSaid = namesAmounts(said, [...diff.added, ...diff.removed], [...added, ...removed])
  const reason = reasonToRefuse(said, added, removed, isAsSaid) ?? (unconfirmed ? 'confirm' : null)
  return reason ? { apply: false, reason, line: REFUSALS[reason], diff } : { apply: true }
}

// ---- Around the basket

/** The line that tells of new dishes in the basket; the empty text when it has not grown. */
export function basketGot(before: unknown, after: unknown): string {
  if (totalOf(after) <= totalOf(before)) return ''
  const [first = '', second] = namesOf(cartDiff(before, after).added, after).filter(Boolean)
  return `好嘞，${first}${second ? '这几样' : ''}我帮你拿到篮子里了，${PAY_QUESTION}`
}

const TAKEOUT_WORDS = /打包|带走|外带|拿走/
const DINE_IN_WORDS = /在?店里吃|在店里|堂食|在这儿?吃|坐着吃/
/** 不用打包带走 refuses both of its words. */
const REFUSED_MODE = everyOf(`(?:不[用要想是]?|不需要|别)(?:(?:${TAKEOUT_WORDS.source})+|${DINE_IN_WORDS.source})`)

export function dineModeFrom(text: string): 'takeout' | 'dine_in' | null {
  const wished = text.replace(REFUSED_MODE, '，')
  if (TAKEOUT_WORDS.test(wished)) return 'takeout'
  return DINE_IN_WORDS.test(wished) ? 'dine_in' : null
}

const PROMO_TYPES: unknown[] = ['promo.inbox', 'promo.claimed', 'promo.reminder', 'points.summary']

export function withoutPromoActions<Action>(actions: readonly Action[] | null | undefined): NonNullable<Action>[] {
  if (!Array.isArray(actions)) return []
  return actions.filter((action) => action && !PROMO_TYPES.includes(fieldsOf(action).type))
}
