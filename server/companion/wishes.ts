import type { DineMode } from '@/constants/dineMode'
import { Refusal } from '../http'
import { checkMore, clashLine } from '../ordering/carts'
import { NOT_SERVED, servedIn } from '../ordering/menu'
import type { Dish } from '../seed/menu'
import { PART_OF_MEAL } from './clauseWishes'
import { AMOUNT, type Amount, DISH, HALF, isCalled, KINDS } from './formula'
import { CALLED_OFF, DISHES, ITEM, ordered, WISH } from './grammar'
import { dishesOf, type Item, readWishes, type Saying } from './reading'

export { dishesIn } from './reading'

// Tries on a copy of the basket what a guest wishes of it.

const DIGITS = '零一二三四五六七八九'
export const countText = (count: number): string =>
  count === 2 ? '两' : count < 10 ? (DIGITS[count] ?? '') : String(count)

/** 面 and 饮料 are on the menu, in several kinds. */
const isKind = (word: string) => [...KINDS, PART_OF_MEAL].includes(word)

/** 别的不要了, and 来瓶啤酒，算了 */
const CHANGES_NOTHING = new RegExp(`\\^%*[-_]|${CALLED_OFF}`)
/** In 还是一份羊排换成手把肉吧 the dish is swapped in turn. */
const COUNTED_ANEW = new RegExp(`^~[~+&%,;]*${AMOUNT}(${DISH})(?!%*~)`)

function portionsOf({ name, portion }: Dish, had: number, { count, measure }: Amount = { count: 1 }): number {
  // 来个羊肉串 wants a portion, and 来十个羊肉串 no ten of them.
  if (!measure || (measure === '个' && (count === 1 || portion?.measure !== '串'))) return count
  // A skewer is a 串 or a 根.
  const isPiece = portion && (measure === '斤') === (portion.measure === '斤')
  const portions = measure === HALF ? had / 2 : isPiece ? count / portion.count : 0.5
  if (portions && portions % 1 === 0) return portions
  const sold = portion ? `一份有${countText(portion.count)}${portion.measure}` : '论份点'
  throw new Refusal(409, `${name}${sold}，你要几份？`)
}

/** A copy of the basket. It takes no more of a dish than the guest can have. */
function copyBasket({ world, cart }: Saying, mode: DineMode) {
  const basket = new Map(cart.quantities)
  const qtyOf = ({ id }: Dish) => basket.get(id) ?? 0
  /** How many are wanted of a dish that doesn't go this way. */
  const refused = new Map<Dish, number>()

  function put(dish: Dish, qty: number) {
    if (qty > qtyOf(dish)) {
      checkMore(world, cart, dish.id, qty)
      const clash = clashLine(dish, cart)
      if (clash) throw new Refusal(409, clash)
      if (!servedIn(dish, mode)) {
        refused.set(dish, qty)
        throw new Refusal(409, dish.name + NOT_SERVED[mode])
      }
    }
    if (qty > 0) basket.set(dish.id, qty)
    else basket.delete(dish.id)
  }

  function change(verb: string, { dish, amount }: Item) {
    const had = qtyOf(dish)
    const count = portionsOf(dish, had, amount)
    // After 来份薯条, both 两份薯条 and 来两份 mean two in all. 再来两份 means two more, and 来一份 another.
    const isTotal = cart.quantities.has(dish.id) && (!verb || (verb === '+' && count > had))
    if (verb === '-' && count > had) throw new Refusal(409, `篮子里${had ? '没这么多' : '没有'}${dish.name}`)
    if (verb === '-') put(dish, amount ? had - count : 0)
    else if (verb === '=' || isTotal) put(dish, amount ? count : had || (cart.quantities.get(dish.id) ?? 1))
    else put(dish, had + count)
  }

  /** What can't be put in takes nothing out: 换成烤全羊. */
  function swap(verb: string, old: Item, fresh: Item[]) {
    const had = qtyOf(old.dish)
    const add = fresh.some(({ dish }) => dish === old.dish) ? '=' : '+'
    const count = old.amount ? portionsOf(old.dish, had, old.amount) : had || 1
    for (const { dish, amount } of fresh) change(add, { dish, amount: amount ?? { count: fresh[1] ? 1 : count } })
    // 来两份薯条，不对，沙拉 never put fries in.
    if (had && verb !== '+' && add === '+') put(old.dish, had - count)
  }

  return { basket, refused, change, swap }
}

/** Null when nothing is wished. */
export function hearWishes(saying: Saying) {
  const { world, cart, spokenOf } = saying
  const reading = readWishes(saying)
  const { breaths, missing, address, asksSum, orders, isUnclear, hasTaste, rest } = reading
  let { mode } = reading
  const { nameOf, amountOf, signOf } = reading.signsFor
  const idsOf = (signs: string[]) => signs.flatMap((sign) => nameOf(sign)?.dish.id ?? [])
  const signsOf = (ids: Iterable<string>) => dishesOf(world, ids).map(signOf)

  const wantedMode = mode?.mode ?? cart.mode
  const { basket, refused, change, swap } = copyBasket(saying, wantedMode)
  const isHeld = (sign: string) => basket.has(nameOf(sign)?.dish.id ?? '')
  /** What can't be done, isn't on the menu, or could mean several dishes. */
  const problems: string[] = []
  let spoken = signsOf(spokenOf.length || basket.size !== 1 ? spokenOf : basket.keys())
  let isWish = breaths.some(({ formula }) => CHANGES_NOTHING.test(formula))

  function attempt(wish: () => void) {
    isWish = true
    try {
      wish()
    } catch (error) {
      if (!(error instanceof Refusal)) throw error
      problems.push(error.message)
    }
  }

  function askWhich(): [] {
    isWish = true
    problems.push('哪样？连着菜名说一遍')
    return []
  }

  /** 牛奶 may mean the 冰牛奶 in the basket, where that is to be changed. */
  function itemsIn(list: string, changes: boolean, counted?: Set<unknown>): Item[] {
    const had = new Set(counted)
    /** 来三个汉堡，一个奶皮的，两个牛肉的 are three, and so are 三碗面，两碗羊肉面一碗莜面. */
    let whole: { word: string; amount: Amount } | undefined
    return [...list.matchAll(ITEM)].flatMap(([, amount = '', sign = '']) => {
      const name = nameOf(sign)
      // 薯条！薯条薯条！ and 来碗汤，羊肉汤 mean one.
      if (!name || (!amount && had.has(name.dish))) return []
      // 今天想吃面，来碗羊肉焖面
      if (!amount && !changes && KINDS.includes(name.word)) return []
      had.add(name.dish)
      const held = changes ? dishesOf(world, basket.keys()).filter((dish) => isCalled(dish, name.word)) : []
      if (held[1] && KINDS.includes(name.word)) return askWhich()
      const dish = basket.has(name.dish.id) ? name.dish : (held[0] ?? name.dish)
      const said = amountOf(amount)
      const own = said && { ...said }
      const mayBePart = name.word.endsWith('的') || KINDS.includes(whole?.word ?? '')
      const isPart = mayBePart && isCalled(name.dish, whole?.word ?? name.word)
      if (own && whole && isPart && own.count <= whole.amount.count) whole.amount.count -= own.count
      else whole = own && { word: name.word, amount: own }
      return { dish, amount: own }
    })
  }

  /** Puts dishes in place of • and *. */
  function thatDish(_: string, amount: string, which: string, at: number, whole: string): string {
    const before = whole.slice(0, at)
    if (which === '*')
      return (before.endsWith('-') ? signsOf(basket.keys()) : spoken).map((sign) => amount + sign).join('')
    const behind = whole.slice(at + amount.length + 1)
    // 算了，一份羊排 is of the 羊排 in the basket.
    const [, counted = ''] = COUNTED_ANEW.exec(behind) ?? []
    if (isHeld(counted)) return amount + counted
    // Only what is in the basket can be taken out or changed.
    const isSwap = behind.startsWith('~')
    let held = isSwap || /[-=]$/.test(before) ? spoken.filter(isHeld) : []
    // 看见人家吃手把肉馋了，换成手把肉 is of the dish in the basket.
    if (isSwap && spoken.length && !held.length && basket.size === 1) held = signsOf(basket.keys())
    const [sign = '', other] = before.match(DISHES)?.slice(-1) ?? (held[0] || isSwap ? held : spoken)
    if (other) askWhich()
    // 我减了十斤 is of no dish.
    const measures = [undefined, '个', HALF, nameOf(sign)?.dish.portion?.measure]
    return other || !measures.includes(amountOf(amount)?.measure) ? '' : sign && amount + sign
  }

  function grant(formula: string) {
    const wishes = ordered(formula, thatDish)
    const counted = new Set([...wishes.matchAll(ITEM)].map(([, amount, sign = '']) => amount && nameOf(sign)?.dish))
    for (const [, verbs = '', list = '', fresh = ''] of wishes.matchAll(WISH)) {
      const verb = verbs.at(-1) ?? ''
      const changes = !!fresh || /[-=#&]/.test(verb)
      const items = itemsIn(list, changes, changes ? undefined : counted)
      const old = fresh ? items.pop() : undefined
      if (verb === '#') for (const id of basket.keys()) if (!items.some(({ dish }) => dish.id === id)) basket.delete(id)
      // 手把肉打包 orders one, unless it lies in the basket. 除了奶茶都打包 doesn't.
      const isOrdered = !!reading.mode && !/[\\^]/.test(formula)
      const isWished = ({ dish, amount }: Item) => verb || amount || (isOrdered && !basket.has(dish.id))
      for (const item of items) if (isWished(item)) attempt(() => change(verb === '#' ? '=' : verb, item))
      // 来两个奶皮堡，一个换成牛肉堡
      const isPart = items.some(({ dish }) => dish === old?.dish)
      if (old) attempt(() => swap(isPart ? '' : verb, old, itemsIn(fresh, false)))
    }
    spoken = wishes.match(DISHES)?.slice(-1) ?? spoken
  }

  for (const breath of breaths) {
    grant(breath.formula)
    spoken = breath.spoken ?? spoken
  }
  const asksBill = asksSum || orders
  if (!isWish && !mode && !asksBill && !(reading.isOfTaste && cart.quantities.size)) return null
  if (isWish || asksBill || mode)
    problems.push(...missing.map((word) => (isKind(word) ? `要哪样${word}？` : `菜单上没有${word}`)))
  const notServed = NOT_SERVED[wantedMode]
  const unserved = dishesOf(world, basket.keys()).filter((dish) => (mode || asksBill) && !servedIn(dish, wantedMode))
  problems.push(...unserved.map(({ name }) => name + notServed))
  // 外送一个铜锅奶茶 leaves nothing to deliver.
  if (!basket.size && problems.some((problem) => problem.endsWith(notServed))) mode = undefined
  return {
    basket,
    problems: [...new Set(problems)],
    refused,
    mode,
    address,
    asksBill,
    /** Nothing but `rest` keeps the order from being placed. */
    orders: orders && !isUnclear && !problems.length && !hasTaste,
    hasTaste,
    rest,
    skipped: idsOf(reading.skipped),
    spokenOf: idsOf(spoken),
  }
}
