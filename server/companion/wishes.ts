import { clausesWithMarks } from '@/companion/language/clauses'
import type { DineMode } from '@/constants/dineMode'
import { memberPriceYuan } from '@/services/ordering/pricing'
import { Refusal } from '../http'
import { clashIn } from '../ordering/avoided'
import { checkMore } from '../ordering/carts'
import { menuOf, servedIn } from '../ordering/menu'
import { type Dish, DRINKS, MEMBER_RATE } from '../seed/menu'
import type { World } from '../world'
import {
  AMOUNT as A,
  type Amount,
  countOf,
  DISH as D,
  formulas,
  HALF,
  isCalled,
  KINDS,
  MODE,
  modeOf,
  PEOPLE,
} from './formula'
import type { Asked } from './reply'

// Applies what a guest wishes to a copy of the basket.

const DIGITS = '零一二三四五六七八九'
export const countText = (count: number): string =>
  count === 2 ? '两' : count < 10 ? (DIGITS[count] ?? '') : String(count)

/** • is the dish that was spoken of last, and * all of them; before a minus, all in the basket. */
const ANY = D.replace(']', '•*]')
/** Dishes, each with its amount before it. A semicolon ends a clause, a bar all that was wished before it. */
const LIST = `(?:${A}?${ANY}[,;]*)+`
const NAMELESS = `(?<!${ANY}[-,;]*)`

/** Of several verbs between a dish and its amount, the one that counts. */
const settled = (verbs: string) => (/[~=]/.test(verbs) ? '=' : (verbs.match(/[-+&]/g)?.at(-1) ?? ''))

/** Bring a formula into one order: a verb, and behind it its dishes. The verb # keeps these alone. */
const ORDER: [found: string, order: string | ((...found: string[]) => string)][] = [
  // 沙拉算了
  [`(?<=(?:^|;)${D})~_`, '-'],
  // 奶茶不喝了 takes it out. 不喝了 and 取消 alone may be of anything.
  [`_(?=,*${A}?${D})|(?<=${D}%*|%)_`, '-'],
  ['_', ''],
  // 不对，还是
  ['~[~,;]*(?=~)', ''],
  // 还是要吧, 还是留着吧
  ['~[+=]+(?=[,;]*$)', '=•'],
  // 羊肉串，不，牛肉串，还是羊肉串
  [`(~[~+%,;]*)${A}?${D}[,;]+(?=~[~+%,;]*${A}?${D})`, ''],
  // 就这个，来两碗
  [`=•;+(?=[+&]*${A}(?!${ANY}))`, ''],
  // 只要馅饼，别的不要了; 除了薯条都不要了
  [`[=#\\\\],*(${LIST})(?:\\^%*|%+)-`, '#$1'],
  ['\\^%*-', ''],
  // 奶茶换成牛奶，薯条换成沙拉
  [`;(?=${A}?${D}%*~)`, '|'],
  [`((?:${D},*)+)%+~(?=${A}?${D})`, (_, list = '') => (list.match(DISHES)?.[1] ? `-${list};+` : `${list}~`)],
  // 奶茶、薯条，各来一份
  [
    `(?<!${A})((?:${D}[,;]*)+)%+([-+&~=]+)?(${A}?)`,
    (_, list = '', verbs = '', amount = '') => settled(verbs) + list.replace(/[^,;]/g, `${amount}$&`),
  ],
  // 把馅饼加上
  [`(?<!${A})(${D})[+&]{2}(?=[,;]*$)`, '+$1'],
  // 两瓶不要了
  [`(${A})-(?!${A}?${D})`, '-$1'],
  // 奶茶减掉两杯; 手把肉两份薯条一份; 来手把肉，三份
  [
    `(?<!${A})(?:${D}[-+&~=,;]*${A}=*[,;]*)+(?!${D})`,
    (run = '') =>
      run.replace(
        /([^,;])([-+&~=,;]*)([^,;])(=*)/g,
        (_, dish, verbs, amount, end) => (settled(verbs + end) || '=') + amount + dish,
      ),
  ],
  // 妈妈那份不要了 is of no dish that could be known.
  [`(?<!${D}),%*[-+&]?-(?!${A}?${D})`, ','],
  // 薯条和奶茶不要了
  [`((?:${A}?${D},+)*${A}?${D})%*-(?!${A}?${D})`, '-$1'],
  // 都不要了, 都来一份, 不要了, 再来一份
  [`%([-+&]${A}?|${A})(?!${A}?${D})`, '$1*'],
  [`${A}(?!${ANY})`, '$&•'],
  [`-(?!${A}?${ANY})`, '-•'],
  // 两杯就够了, 还是两份吧, 两份
  [`[+&%]*(${A}${ANY})=+|[~=][~=+%,;]*(${A}•)(?!~)|(?<![-+&=])(${A}•)(?!~)`, '=$1$2$3'],
  // 换成薯条
  [`${NAMELESS}~(?=[~+%,;]*${LIST})`, '•~'],
  // 薯条不要了，就沙拉
  [
    `(-${A}?${ANY}(?:,*${A}?${ANY})*),*;+(?=(${A})?${ANY})`,
    (_, taken = '', amount = '') => `${taken};${amount ? '+' : '='}`,
  ],
  // 薯条，沙拉，再来个奶皮堡
  [`^,*(?:${D}[,;]+)+(?=[+&]${A}?${D})`, '+$&'],
]
const ORDERINGS = ORDER.map(([found, order]) => [new RegExp(found, 'g'), order] as const)
const inOrder = (formula: string) =>
  ORDERINGS.reduce((now, [found, order]) => now.replace(found, order as string), formula)

/** A verb with its dishes, and what is to take the place of the last of them. */
const WISH = new RegExp(`([-+&=#]*)[,;]*(${LIST})(?:~[~+&%,;]*(${LIST}))?`, 'g')
const ITEM = new RegExp(`(${A}?)(${D})`, 'g')
const BARE = new RegExp(`^;*,?(?:${D},?)+$`)
const DISHES = new RegExp(D, 'g')
const MODES = new RegExp(MODE, 'g')
const THAT = new RegExp(`(${A}?)([•*])`, 'g')
/** Where nothing was spoken of before, 换成奶茶 only adds tea. */
const NO_OTHER = new RegExp(`${NAMELESS}~`, 'g')
const PORTIONS = new RegExp(`[-+&]|${A}${D}|${D}°*${A}`)

/** Dictated text has blanks for pauses. One behind a number only sets off its unit. */
const PAUSE = /(?=[^\s…])(?<=[^\s\d一二两三四五六七八九十]\s+|…)/

/** A wish that says enough to stand among unknown words: 今天太累了来两份手把肉我赶时间. */
const STANDS = new RegExp(`[+&],*${MODE}?${A}${D}|${D}[+&]+${A}|${D}%*-|${D}~.*${D}|^~+${A}?${D}`)
/** 一份拉丝饼切成四块 */
const STARTS = new RegExp(`^${A}${D}`)
/** Before a wish these words refuse it, tell of it, or put it off. */
const NOT_WISHED =
  /[不没别甭非][太大很是够想要用能敢让爱再]*$|说|问|提醒|记|[昨明]|[前后几]天|周末|[上下][次回周]|以前|平时|本|经常|总|每次|等|如果|要是|么|谁|隔壁|别人|推荐|[来到完]$/
/** Behind a wish these ask about it. */
const ASKS = /^不$|^一?[些点部]|么|提醒|记|吗|呢|多[少久大长重高]|几|啥|哪|够|时候|问题|[对是]吧|(.)[不没]\1/
/** 可乐两杯 */
const COUNTED = new RegExp(`^([^只\\P{L}]{2,4})(${A})$`, 'u')
/** 一杯可乐, but not 两个小时. */
const MISSING = new RegExp(
  `(?:(?<=^|(?<!(?<!${A})${D})[+&]|${D})${A}|(?<=,)${A}?)((?!小时|钟头|星期|月)[^不多几吃喝够用来去在是有叫给\\P{L}]{2,8})(?![\\p{L}\\p{N}]|${D})`,
  'gu',
)
const NAMED_BY =
  /第([一二三四])[个种样]|(?:[前后]面|最后)[那一]个|最便宜的(?:那一?个)?|([吃喝])的(?=[都就]?(?:不要|留|取消|去掉))/g

const NOT_SERVED: Record<DineMode, string> = {
  dine_in: '店里没有',
  takeout: '打包不了，只能在店里吃',
  delivery: '送不了',
  shipping: '寄不了',
}

interface Item {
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

function portionsOf({ name, portion }: Dish, had: number, { count, measure }: Amount = { count: 1 }): number {
  if (!measure) return count
  const portions = measure === HALF ? had / 2 : measure === portion?.measure ? count / portion.count : 0.5
  if (portions && portions % 1 === 0) return portions
  const sold = portion ? `一份有${countText(portion.count)}${portion.measure}` : '论份点'
  throw new Refusal(409, `${name}${sold}，你要几份？`)
}

type Saying = Pick<Asked, 'world' | 'cart' | 'text' | 'member' | 'spokenOf'>

/** Null when nothing is wished. */
export function hearWishes({ world, cart, text, member, spokenOf }: Saying) {
  const { dishes } = menuOf(world)
  const priceOf = ({ id, price }: Dish) => memberPriceYuan(price ?? 0, member && MEMBER_RATE, id)
  const dishesOf = (ids: Iterable<string>) => [...ids].flatMap((id) => dishes.find((dish) => dish.id === id) ?? [])
  /** 第二个, 后面那个 and 最便宜的 are of the dishes that were shown or spoken of, and 喝的不要了 of those in the basket. */
  const named = (words: string) =>
    words.replace(NAMED_BY, (found, which = '一', verb) => {
      const held = dishesOf(cart.quantities.keys()).filter(({ id }) => DRINKS.includes(id) === (verb === '喝'))
      const shown = dishesOf(spokenOf)
      if (found.startsWith('最便')) shown.sort((one, other) => priceOf(one) - priceOf(other))
      const meant = verb ? held : shown.slice(found.includes('后') ? -1 : '一二三四'.indexOf(which)).slice(0, 1)
      return meant.map(({ aliases: [name] }) => name).join('、') || found
    })
  const people = /我[和跟].{1,4}[一每]人/.test(text) ? 2 : countOf(PEOPLE.exec(text)?.[0] ?? '1')
  const inText = dishesIn(world, text).map(({ dish }) => dish.id)
  const known = dishesOf(new Set([...cart.quantities.keys(), ...spokenOf, ...inText]))
  const { rewrite, nameOf, amountOf, signOf } = formulas(dishes, known)
  const idsOf = (signs: string[]) => signs.flatMap((sign) => nameOf(sign)?.dish.id ?? [])
  const signsOf = (ids: Iterable<string>) => dishesOf(ids).map(signOf)

  const basket = new Map(cart.quantities)
  /** What can't be done, isn't on the menu, or could mean several dishes. */
  const problems: string[] = []
  /** Words for dishes that the menu doesn't know. */
  const missing: string[] = []
  /** The clause before, where no word of it is known. */
  let unknown = ''
  let mode: ReturnType<typeof modeOf> | undefined
  /** ! to place the order, $ to tell its sum. */
  let pays = ''
  /** The clauses without a wish, and the dishes that they name. */
  let rest = ''
  const skipped: string[] = []
  let spoken = signsOf(spokenOf.length || basket.size !== 1 ? spokenOf : basket.keys())
  /** Of the clauses whose wishes are not granted yet. */
  let formula = ''
  let isWish = false
  let hasTaste = false

  const wantedMode = () => mode?.mode ?? cart.mode
  const qtyOf = ({ id }: Dish) => basket.get(id) ?? 0
  const isHeld = (sign: string) => basket.has(nameOf(sign)?.dish.id ?? '')

  function put(dish: Dish, qty: number) {
    if (qty > qtyOf(dish)) {
      checkMore(world, cart, dish.id, qty)
      // Whoever can eat it may still add it on the menu.
      const clash = clashIn(dish, cart.othersAvoid)
      if (clash) throw new Refusal(409, `${dish.name}里有${clash}，你说过有人不能吃`)
      if (!servedIn(dish, wantedMode())) throw new Refusal(409, dish.name + NOT_SERVED[wantedMode()])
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
    return [...list.matchAll(ITEM)].flatMap(([, amount = '', sign = '']) => {
      const name = nameOf(sign)
      // 薯条！薯条薯条！ and 来碗汤，羊肉汤 mean one.
      if (!name || (!amount && had.has(name.dish))) return []
      // 今天想吃面，来碗羊肉焖面
      if (!amount && !changes && KINDS.includes(name.word)) return []
      had.add(name.dish)
      const held = changes ? dishesOf(basket.keys()).filter((dish) => isCalled(dish, name.word)) : []
      if (held[1] && KINDS.includes(name.word)) return askWhich()
      const dish = basket.has(name.dish.id) ? name.dish : (held[0] ?? name.dish)
      return { dish, amount: amountOf(amount) }
    })
  }

  /** Puts dishes in place of • and *. */
  function thatDish(_: string, amount: string, which: string, at: number, whole: string): string {
    const before = whole.slice(0, at)
    if (which === '*')
      return (before.endsWith('-') ? signsOf(basket.keys()) : spoken).map((sign) => amount + sign).join('')
    // Only what is in the basket can be taken out or changed.
    const isSwap = whole.charAt(at + amount.length + 1) === '~'
    const held = isSwap || /[-=]$/.test(before) ? spoken.filter(isHeld) : []
    const [sign = '', other] = before.match(DISHES)?.slice(-1) ?? (held[0] || isSwap ? held : spoken)
    if (other) askWhich()
    // 我减了十斤 is of no dish.
    const measures = [undefined, HALF, nameOf(sign)?.dish.portion?.measure]
    return other || !measures.includes(amountOf(amount)?.measure) ? '' : sign && amount + sign
  }

  function grant() {
    const ordered = inOrder(formula).replace(THAT, thatDish).replace(NO_OTHER, '+')
    const counted = new Set([...ordered.matchAll(ITEM)].map(([, amount, sign = '']) => amount && nameOf(sign)?.dish))
    for (const [, verbs = '', list = '', fresh = ''] of ordered.matchAll(WISH)) {
      const verb = verbs.at(-1) ?? ''
      const changes = !!fresh || /[-=#&]/.test(verb)
      const items = itemsIn(list, changes, changes ? undefined : counted)
      const old = fresh ? items.pop() : undefined
      if (verb === '#') for (const id of basket.keys()) if (!items.some(({ dish }) => dish.id === id)) basket.delete(id)
      for (const item of items) if (verb || item.amount) attempt(() => change(verb === '#' ? '=' : verb, item))
      // 来两个奶皮堡，一个换成牛肉堡
      const isPart = items.some(({ dish }) => dish === old?.dish)
      if (old) attempt(() => swap(isPart ? '' : verb, old, itemsIn(fresh, false)))
    }
    spoken = ordered.match(DISHES)?.slice(-1) ?? spoken
    formula = ''
  }

  /** Takes from a clause what it says beside its dishes. */
  function withoutAsides(signs: string): string {
    const said = signs.match(MODES)?.at(-1)
    if (said) mode = modeOf(said)
    pays = /(?<!,)[!$]/.exec(signs)?.[0] ?? pays
    // 一杯不加糖 is of what was ordered before.
    if (signs.includes('°') && !PORTIONS.test(signs)) return ''
    const left = signs.replace(MODES, '').replace(said ? /[~!$°]/g : /[!$°]/g, '')
    return left.includes('@') ? left.replace('@', '+').repeat(people) : left
  }

  for (const clause of clausesWithMarks(text).flatMap((one) => one.split(PAUSE))) {
    const signs = rewrite(named(clause))
      .replace(COUNTED, '$2$1')
      .replace(MISSING, (found, word, at, whole) => {
        // 我朋友海鲜过敏 names no dish, as 一份薯条和米饭 does.
        if (word === found && !PORTIONS.test(formula + whole.slice(0, at))) return found
        missing.push(word)
        return ''
      })
    // 宫保鸡丁，再来一份羊肉汤
    if (/^,*&/.test(signs) && !formula && !basket.size && unknown) missing.push(unknown)
    const words = clause.replace(/\P{L}/gu, '')
    unknown = /^[\p{L},]+$/u.test(signs) && signs.length === words.length ? words : ''
    hasTaste ||= signs.includes('°')
    /** Signs and unknown words by turns. */
    const parts = signs.split(/([\p{L}\p{N}]+)/u)
    const mayBeWish = (_: string, at: number) =>
      !NOT_WISHED.test(parts.slice(0, at).join('')) && !ASKS.test(parts.slice(at + 1).join(''))
    const stands = (part: string, at: number) =>
      STANDS.test(part) || (!at && STARTS.test(part) && !/[太不没了贵只?？]/.test(clause))
    // 酸奶吧 and 酸奶也行 choose, where no verb came before.
    const chooses = /吧|也[好行]/.test(clause) && BARE.test(formula + signs)
    // 两份手把肉？ only asks.
    const isEcho = /[?？]/.test(clause) && !/[-+&~=!%]/.test(signs)
    const known = parts[1] || isEcho ? parts.filter((part, at) => stands(part, at) && mayBeWish(part, at)) : parts
    if (known.length) {
      formula = `${chooses ? '=' : ''}${formula}${known.map(withoutAsides).join(';')};`
    } else {
      // 今天的羊肉汤吧，有点咸
      if (formula.startsWith('=') && BARE.test(formula.slice(1, -1))) formula = ''
      grant()
      rest += clause
      skipped.push(...idsOf(parts.filter(mayBeWish).join('').match(DISHES) ?? []))
      // 下单，哎等等
      if (/别(?!忘)|先不|[等想]/.test(clause)) pays = ''
      // After 点心不要了, 换成奶茶 is of no dish that was spoken of before.
      spoken = signs.match(DISHES) ?? (signs.includes('-') ? [] : spoken)
    }
  }
  grant()
  if (!isWish && !mode && !pays) return null
  if (isWish) problems.push(...missing.map((word) => `菜单上没有${word}`))
  const notServed = NOT_SERVED[wantedMode()]
  const unserved = dishesOf(basket.keys()).filter((dish) => (mode || pays) && !servedIn(dish, wantedMode()))
  problems.push(...unserved.map(({ name }) => name + notServed))
  // 外送一个铜锅奶茶 leaves nothing to deliver.
  if (!basket.size && problems.some((problem) => problem.endsWith(notServed))) mode = undefined
  return { basket, problems: [...new Set(problems)], mode, pays, hasTaste, rest, skipped, spokenOf: idsOf(spoken) }
}
