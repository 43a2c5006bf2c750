import { CLAUSE_MARKS, clausesWithMarks } from '@/companion/language/clauses'
import { isAssent, placesOrder } from '@/companion/language/placesOrder'
import { type TimePhrase, withoutSpans } from '@/companion/language/times/findTimeWords'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import type { Cart } from '../ordering/carts'
import { menuOf, priceFor } from '../ordering/menu'
import { type Dish, DRINKS } from '../seed/menu'
import type { World } from '../world'
import { withoutAddress } from './address'
import { IS_OF_MODE, PART_OF_MEAL, wishesIn } from './clauseWishes'
import {
  AMOUNT as A,
  type Amount,
  COUNT,
  countOf,
  DISH as D,
  formulas,
  KINDS,
  MODE,
  modeOf,
  PEOPLE,
  PORTIONS as PORTIONS_SAID,
  TABLEWARE,
} from './formula'
import { DISHES, ITEM, inOrder, NEVER_MIND } from './grammar'
import type { Asked } from './reply'

// Tells what a guest wishes of the basket from all their other words. Nothing is changed here.

/** 两份手把肉打包下单: before the order stands nothing but dishes and the way of dining. */
const ORDERED = new RegExp(`^[+&,]*(?:${MODE}|${A}?${D}[+&,]*)+$`)
const BARE = new RegExp(`^;*,?(?:${D},?)+$`)
const MODES = new RegExp(MODE, 'g')
const PORTIONS = new RegExp(`[-+&]|${A}${D}|${D}°*${A}`)

/** 都要热的 and 都要打包 order no dish. */
const IS_OF_TASTE = new RegExp(`^(?!.*(?:${D}|-|[+&]${A})).*°`)
/** 两杯奶茶一杯淡的, 奶茶两杯我一杯他一杯 and 两碗汤一碗不要葱再来个馅饼 are two. */
const PORTION_OF = new RegExp(
  `(?<=${A}${D}.*)(?<!(?<!${A})(?:${D}[+&]*${A})*${D}[+&]*)${A}(?:[°&]|${MODE})+(?=${A}|,|=*$)|(?<=${D}[+&]*${A}(?:(?!${D})[^-+&~=])*)${A}(?!${D})`,
  'g',
)
/**
 * In 一份羊排四套餐具 the four are of the unknown word that follows, since the dish has its amount before it. In
 * 羊排一份薯条两份我赶时间 they are of the dish.
 */
const OF_UNKNOWN = new RegExp(`(?<=(?<!${D}[+&]*)(?:${A}${D})+[+&,]*)${A}\\+?$`)
/** In 米饭四碗手把肉一份 the four are of the unknown word before, since the dish has its amount behind it. */
const OF_UNKNOWN_BEFORE = new RegExp(`^\\+?${A}(?=[+&]${A}|(?:${D}\\+?${A})+(?:[+&]|$))`)
/** It wishes something, where no word is left without a sign. */
const WISHES = new RegExp(`${D}|${A}|${MODE}|%-|\\^|•`)

/**
 * Dictated text has blanks for pauses. One behind a number only sets off its unit. Where there is none, 这会儿先给我来碗 begins
 * a clause.
 */
const PAUSE = new RegExp(
  `(?=[^\\s…])(?<=[^\\s\\d一二两三四五六七八九十]\\s+|…)|(?=(?:这会儿|顺便|对了|另外|悄悄)(?:现在|先|再)?[给帮]我.上?${PORTIONS_SAID})`,
)

export const clausesIn = (text: string) => clausesWithMarks(text).flatMap((clause) => clause.split(PAUSE))

/** 早上喝了奶茶，两杯 tells how many they were. */
const BARE_AMOUNT = new RegExp(`^${A}$`)
const CALLS_OFF = new RegExp(`^,*${NEVER_MIND}$`)
/** So short a word is something to eat or drink only beside an amount or another dish. */
const SHORT = `[${KINDS.join('')}水蛋]`
/** 可乐两杯 and 水要三瓶 */
const COUNTED = new RegExp(`^([^只\\P{L}]{2,4}|${SHORT}\\+?)(${A})$`, 'u')
/** What stands before a dish and its amount: nothing, a verb or other dishes. In 其中一碗加个蛋 the egg is no dish. */
const BEFORE_DISH = `(?:^|(?<!(?<!${A})${D}|^${A})[+&]|(?<!${D})(?:${A}${D})+)(?:${A}\\p{L}{1,6})*`
/** 一杯可乐 and 两碗面, but not 两个小时. */
const MISSING = new RegExp(
  `(?!.?\\p{L}{0,2}(?:${TABLEWARE}))(?:(?<=${BEFORE_DISH})${A}|(?<=,)${A}?)((?!小时|钟头|星期|月)[^只不没多几吃喝够用切来去在是有叫给里岁会\\P{L}]{2,6}|${SHORT})(?![\\p{L}\\p{N}]|${D})`,
  'gu',
)
/** 来四杯喝的，两杯奶茶两杯酸奶 tells which. */
const ANY_DRINK = new RegExp(`(?<=[杯瓶壶])喝的(?!\\P{L}*${COUNT}[杯瓶壶])`, 'gu')
const NAMED_BY =
  /第([一二三四])[个种样]|(?:[前后]面|最后)[那一]个|最便宜的(?:那一?个)?|(吃的|喝的|饮料)(?=[都就]?(?:不要|留|取消|去掉|能?[换改]))/g

export interface Item {
  dish: Dish
  amount?: Amount
}

/** The dishes that a text names, each with its amount, whatever it says of them. */
export function dishesIn(world: World, text: string): Item[] {
  const { rewrite, nameOf, amountOf } = formulas(menuOf(world).dishes)
  return [...inOrder(rewrite(text)).matchAll(ITEM)].flatMap(([, amount = '', sign = '']) => {
    const name = nameOf(sign)
    return name ? { dish: name.dish, amount: amountOf(amount) } : []
  })
}

export type Saying = Pick<Asked, 'world' | 'cart' | 'text' | 'member' | 'spokenOf'>

/** What is wished in one breath, and the dishes that the words behind it speak of. */
interface Breath {
  formula: string
  spoken?: string[]
}

/** Formulas and dishes are given as signs, and `signsFor` knows what these stand for. */
export interface Reading {
  signsFor: ReturnType<typeof formulas>
  breaths: Breath[]
  /** Words for dishes that the menu doesn't know. */
  missing: string[]
  mode?: ReturnType<typeof modeOf>
  address: Cart['address']
  asksSum: boolean
  /** A clause places the order. That counts only where nothing beside it is unclear. */
  orders: boolean
  isUnclear: boolean
  hasTaste: boolean
  /** It is of the dishes of before: 都要热的. */
  isOfTaste: boolean
  /** What was said beside the wishes, and the dishes that this names. */
  rest: string
  skipped: string[]
}

export const dishesOf = (world: World, ids: Iterable<string>) =>
  [...ids].flatMap((id) => menuOf(world).dishes.find((dish) => dish.id === id) ?? [])

/** 第二个, 后面那个 and 最便宜的 are of the dishes that were shown or spoken of, and 喝的不要了 of those in the basket. */
function withNames(saying: Saying, clause: string): string {
  const { world, cart, spokenOf } = saying
  const priceOf = ({ id, price }: Dish) => priceFor(saying, id, price ?? 0)
  return clause.replace(NAMED_BY, (found, which = '一', kind) => {
    const held = dishesOf(world, cart.quantities.keys()).filter(({ id }) => DRINKS.includes(id) === (kind !== '吃的'))
    const shown = dishesOf(world, spokenOf)
    if (found.startsWith('最便')) shown.sort((one, other) => priceOf(one) - priceOf(other))
    const meant = kind ? held : shown.slice(found.includes('后') ? -1 : '一二三四'.indexOf(which)).slice(0, 1)
    return meant.map(({ aliases: [name] }) => name).join('、') || (kind ? PART_OF_MEAL : found)
  })
}

/** 昨天点了两份手把肉 and 等会儿再来两份 would sound like a wish for now without their time. 晚上要看球来两份手把肉 is one. */
const canGo = ({ days, minutesLater }: TimePhrase) => (days ?? 0) >= 0 && minutesLater !== null

/** The words that have no sign: 给我来份薯条家里着火了 leaves 家里着火了. */
const besideDishes = ({ dish, rewrite }: Reading['signsFor'], clause: string) =>
  clause
    .split(new RegExp(dish))
    .filter((words) => /[\p{L}\p{N}]/u.test(rewrite(words)))
    .join('，')

export function readWishes(saying: Saying): Reading {
  const { world, cart, spokenOf } = saying
  const people = /我[和跟].{1,4}[一每]人/.test(saying.text) ? 2 : countOf(PEOPLE.exec(saying.text)?.[0] ?? '1')
  const inText = dishesIn(world, saying.text).map(({ dish }) => dish.id)
  const known = dishesOf(world, new Set([...cart.quantities.keys(), ...spokenOf, ...inText]))
  const signsFor = formulas(menuOf(world).dishes, known)
  // 给他送碗羊汤去
  const bringsDish = new RegExp(`(?<=给[^${CLAUSE_MARKS}]{1,4}|了)(?=送${signsFor.dish})`, 'g')
  // In 来两份 羊排 the amount is of the dish behind it, since none stands before.
  const pause = new RegExp(
    `(?<=^(?:(?!${signsFor.dish}).)*${PORTIONS_SAID})[\\s…，,]+(?=${signsFor.dish}吧?(?:$|[${CLAUSE_MARKS}\\s…]))`,
  )
  const said = saying.text.replace(bringsDish, '，').replace(pause, '').replace(ANY_DRINK, PART_OF_MEAL)
  const { text, address } = withoutAddress(said, signsFor.dish)
  const reading: Reading = {
    signsFor,
    breaths: [],
    missing: [],
    address,
    asksSum: false,
    orders: false,
    isUnclear: false,
    hasTaste: false,
    isOfTaste: false,
    rest: '',
    skipped: [],
  }
  /** Of the breath that isn't over yet. */
  let formula = ''
  /** The clause before, where no word of it is known. */
  let unknown = ''

  function signsOf(clause: string): string {
    const signs = signsFor.rewrite(withNames(saying, clause)).replace(COUNTED, '$2$1')
    return signs
      .replace(MISSING, (found, word, at) => {
        // 我朋友海鲜过敏 names no dish, as 一份薯条和米饭 does.
        if (word === found && !PORTIONS.test(formula + signs.slice(0, at))) return found
        reading.missing.push(word)
        return ''
      })
      .replaceAll('/', ',')
  }

  /** Takes from a wish what it says beside its dishes. */
  function withoutAsides(signs: string): string {
    const said = signs.match(MODES)?.at(-1)
    if (said) reading.mode = modeOf(said)
    reading.asksSum ||= signs.includes('$')
    // 一杯不加糖 is of what was ordered before.
    if (IS_OF_TASTE.test(signs) || IS_OF_MODE.test(signs)) return ''
    const left = signs
      .replace(PORTION_OF, '')
      .replace(MODES, '')
      .replace(said ? /[~$°]/g : /[$°]/g, '')
    return left.includes('@') ? left.replace('@', '+').repeat(people) : left
  }

  /** Speech has few marks. */
  function withOrderApart(clause: string): string[] {
    const at = [...clause].findIndex((_, at) => at > 0 && placesOrder(clause.slice(at)))
    const before = clause.slice(0, at)
    return at > 0 && ORDERED.test(signsFor.rewrite(before)) ? [before, clause.slice(at)] : [clause]
  }

  for (const clause of clausesIn(text).flatMap(withOrderApart)) {
    if (placesOrder(clause)) {
      reading.orders = true
      continue
    }
    // 有牛肉串就来一份，没有就来羊肉串
    if (/^没有(?:的话|就)/.test(clause) && formula.match(DISHES)) continue
    // Which words are a time is the same at any hour.
    const signs = signsOf(withoutSpans(clause, timePhrasesOf(clause, new Date(0)).filter(canGo)))
    if (isAssent(clause) && !signs.includes('$')) continue

    // 宫保鸡丁，再来一份羊肉汤
    const isFirst = !formula && !reading.breaths.some((breath) => breath.formula) && !cart.quantities.size
    if (/^,*&/.test(signs) && isFirst && unknown && !reading.breaths.some(({ spoken }) => spoken?.length))
      reading.missing.push(unknown)
    const words = clause.replace(/\P{L}/gu, '')
    unknown = /^[\p{L},]+$/u.test(signs) && signs.length === words.length ? words : ''

    const isTold = !formula && !!reading.breaths.at(-1)?.spoken?.length && BARE_AMOUNT.test(signs)
    // As it was said, it has no sign and wishes nothing.
    const { wishes, isWhole, skipped } = wishesIn(clause, isTold ? clause : signs, PORTIONS.test(formula))
    reading.hasTaste ||= signs.includes('°')
    // 想喝点热的 asks for a dish.
    reading.isOfTaste ||= isWhole && IS_OF_TASTE.test(signs) && !/[吃喝]/.test(clause)
    reading.skipped.push(...skipped)
    // 想喝奶茶，又怕睡不着，算了
    if (!formula && CALLS_OFF.test(signs)) formula = reading.breaths.pop()?.formula ?? ''
    if (wishes.length) {
      const beside = isWhole ? '' : besideDishes(signsFor, clause)
      reading.rest += beside && `${beside}，`
      reading.isUnclear ||= !beside && !(isWhole && WISHES.test(signs)) && !isAssent(clause)
      // 酸奶吧, 就酸奶 and 酸奶也行 choose, where no verb came before.
      const chooses = /吧|^那?就|也[好行]/.test(clause) && BARE.test(formula + signs)
      const ofUnknown = (wish: string) => (signs.endsWith(wish) ? OF_UNKNOWN_BEFORE : OF_UNKNOWN)
      const wished = isWhole ? wishes : wishes.map((wish) => wish.replace(ofUnknown(wish), ''))
      formula = `${chooses ? '=' : ''}${formula}${wished.map(withoutAsides).join(';')};`
    } else {
      reading.rest += clause
      // 两份羊排，还没上 and 今天的羊肉汤吧，有点咸 only tell.
      const isAwaited = /没[上送做好出]/.test(clause) && !/[-+&~=]/.test(formula)
      if (isAwaited || (formula.startsWith('=') && BARE.test(formula.slice(1, -1)))) formula = ''
      // After 点心不要了, 换成奶茶 is of no dish that was spoken of before.
      reading.breaths.push({ formula, spoken: signs.match(DISHES) ?? (signs.includes('-') ? [] : undefined) })
      formula = ''
    }
  }
  reading.breaths.push({ formula })
  return reading
}

const WISHED = new RegExp(`${D}|${A}`)
/** Whether the text wishes a dish, and doesn't only speak of it. */
export const wishesDish = (saying: Saying, text: string) =>
  readWishes({ ...saying, text }).breaths.some(({ formula }) => WISHED.test(formula))
