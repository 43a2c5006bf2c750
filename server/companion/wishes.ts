import { cnCount } from '@/companion/language/numerals'
import { menuOf } from '../ordering/menu'
import type { Dish } from '../seed/menu'
import type { World } from '../world'

// Reads which dishes a sentence names and what is wished of each: "来两份手把肉，薯条不要了".

export interface Wish {
  dish: Dish
  /** "ask" and "name" change nothing: a question about the dish, or its bare name. */
  kind: 'add' | 'less' | 'set' | 'remove' | 'ask' | 'name'
  count: number
}

interface Mention {
  dish: Dish
  from: number
  to: number
}

const DIGITS = '零一二三四五六七八九'
const COUNT = '(?:\\d{1,2}|[一二两俩三四五六七八九]?十[一二三四五六七八九]?|[一二两俩三四五六七八九])'
const MEASURE = '[份个串杯碗张瓶盘块锅只套根条]?'
const AMOUNT = `(${COUNT})${MEASURE}`
const CHANGE = `[那就请帮我各都再多了只要是来个上点加给留减少去拿退掉删取消]*${AMOUNT}`
const COUNT_END = new RegExp(`(?:${COUNT}|[几百每])$`)
const AMOUNT_BEFORE = new RegExp(`${AMOUNT}儿?的?$`)
const AMOUNT_AFTER = new RegExp(`^${CHANGE}`)
/** Such a clause names no dish, and means the last one: 去掉一份, 两串就够了, 不要了. */
const NAMELESS = new RegExp(`^(?:${CHANGE}|都?不要)[了吧呗就行好够]*$`)

/** Takes back what was said just before it. 还是 and its like do so only with an amount: 还是三份吧. */
const CORRECTION = `不对|[说讲点]?错了|[改换变][成为]|[改换变](?=${COUNT})|(?:还是|要不(?!要)|算了)(?=[是要来]?${COUNT})`
/** 不是三串是五串 and 要五串，不是三串 mean 改成五串. */
const DENIED = `(?<!是)不是[要来点]?${COUNT}${MEASURE}`
const DENIED_FIRST = new RegExp(`${DENIED}([^，,是]{0,8}?)[，,]?[而就我要的]{0,4}[是要](?=${COUNT})`, 'g')
const DENIED_LAST = new RegExp(`[我是的只要来]{0,6}(${COUNT}${MEASURE})[，,]?${DENIED}`, 'g')
/** 不是手把肉是薯条 means 把手把肉换成薯条. */
const OTHER_DISH = /(?<!是)不是([^，,是]{1,8})[，,]?[而就我要的]{0,4}是/g

/** 太多了，八串 means 改成八串, while 多了两串 takes two out. */
const WRONG_AMOUNT = new RegExp(`太?[多少]了[，,]+(?=${COUNT})`, 'g')

export const withPlainCorrections = (text: string): string =>
  text
    .replace(DENIED_FIRST, '$1改成')
    .replace(DENIED_LAST, '改成$1')
    .replace(OTHER_DISH, '$1换成')
    .replace(WRONG_AMOUNT, '改成')

const CORRECTS = new RegExp(`^(?:${CORRECTION}|(?:不|不是|还是|算了)(?![^，,])|是(?=${COUNT}))[，,]?`)
/** A correction begins a clause of its own, also where nobody paused. */
const CLAUSE_END = new RegExp(`[，。；！？,;!?\\n]|(?=${CORRECTION})`)

const REMOVE = /不要(?![这那]么多)|别[要上加来点]|不用|不[来点上加]|去掉|拿掉|拿走|退(?![款钱])|取消|删/
const LESS = new RegExp(`少[来要点拿]?|减|多了${COUNT}`)
const SET = new RegExp(`只要|留${COUNT}|就够|(?<!不)够了|${AMOUNT}就[行好]`)
const MORE = /再|多[来要加]/
const ASK = /吗|多久|怎么订|呢|多少钱|怎么卖|什么价|几块|有没有|是什么|是啥|怎么样|好吃不|辣不|够不够/
const ADD = /来|(?<!不)要|加|点(?!多)|上(?![次回])|给我|再|整|想吃|想喝|尝/

export const countText = (count: number): string =>
  count === 2 ? '两' : count < 10 ? (DIGITS[count] ?? '') : String(count)

/** `last` is the dish that the clauses before this one named last. */
function findMentions(clause: string, dishes: Dish[], last?: Dish): Mention[] {
  const names = dishes
    .flatMap((dish) => [dish.name.replace(/（.*）$/, ''), ...dish.aliases].map((name) => ({ name, dish })))
    .sort((one, other) => other.name.length - one.name.length)
  const nameAt = (at: number) => names.find(({ name }) => clause.startsWith(name, at))

  const mentions: Mention[] = []
  for (let at = 0; at < clause.length; at++) {
    const found = nameAt(at)
    if (!found) continue
    const to = at + found.name.length
    // "两串羊肉串", "羊肉串来五串": the lone 串 counts, it is no dish.
    const counts = mentions.length > 0 || last?.name.endsWith(found.name) || nameAt(to)
    if (found.name.length === 1 && counts && COUNT_END.test(clause.slice(0, at))) continue
    mentions.push({ dish: found.dish, from: at, to })
    at = to - 1
  }
  return mentions
}

export const dishesIn = (world: World, text: string): Dish[] =>
  text.split(CLAUSE_END).flatMap((clause) => findMentions(clause, menuOf(world).dishes).map(({ dish }) => dish))

function kindOf(words: string): Wish['kind'] | null {
  if (REMOVE.test(words)) return 'remove'
  if (SET.test(words)) return 'set'
  if (LESS.test(words)) return 'less'
  return ADD.test(words) ? 'add' : null
}

/** The text changes an amount and names no dish. 来两份 may be of a dish that was just talked about. */
export function leavesDishOut(said: string): boolean {
  const text = withPlainCorrections(said)
  const words = text.replace(CORRECTS, '')
  const changes = words !== text || MORE.test(words) || !['add', null].includes(kindOf(words))
  return changes && NAMELESS.test(words) && !/不/.test(words)
}

/** What one clause says of its dishes. Where it gives no amount, the count is 0. */
function readClause(clause: string, mentions: Mention[]): Wish[] {
  const heard: Wish[] = []
  let taken = 0
  mentions.forEach(({ dish, from, to }, index) => {
    const next = mentions[index + 1]
    const before = clause.slice(taken, from)
    const after = clause.slice(to, next?.from)
    const amountBefore = before.match(AMOUNT_BEFORE)
    const amountAfter = amountBefore ? null : after.match(AMOUNT_AFTER)
    const amount = (amountBefore ?? amountAfter)?.[1]
    const count = amount ? cnCount(amount.replace('俩', '两')) : 0
    taken = to + (amountAfter?.[0].length ?? 0)

    // Words after a dish are about it, unless another dish follows them.
    const about = amountAfter || !next ? after : ''
    const said = ASK.test(about) || /有$|有没有/.test(before) ? 'ask' : (kindOf(about) ?? kindOf(before))
    let kind = said ?? heard.at(-1)?.kind ?? 'name'
    if (kind === 'set' && !count) kind = 'add'
    if (kind === 'remove' && count && !/都/.test(about)) kind = 'less'
    // 奶茶和薯条各来两份 means both, and so does a question.
    const each = /^[各都]/.test(after)
    for (const other of heard) {
      if (other.kind !== 'name' || (other.count && !each && kind !== 'ask')) continue
      other.kind = kind
      if (each) other.count = count
    }
    heard.push({ dish, kind, count })
  })
  return heard
}

export function readWishes(text: string, dishes: Dish[]): Wish[] {
  const wishes: Wish[] = []
  let correction = ''
  let ofEach = false
  for (const clause of withPlainCorrections(text).split(CLAUSE_END)) {
    const [corrects = ''] = clause.match(CORRECTS) ?? []
    correction ||= corrects
    const words = clause.slice(corrects.length)
    if (!words) continue
    const last = wishes.at(-1)
    const named = findMentions(words, dishes, last?.dish)
    const nameless = last && !named.length && NAMELESS.test(words)
    const renews = (correction || nameless) && !MORE.test(words)
    const swaps = /[成为]/.test(correction)

    // 薯条和奶茶都改成一份 means both, else the last dish is meant.
    const meant = ofEach ? wishes.filter(({ kind, count }) => kind === 'name' && !count) : wishes.slice(-1)
    ofEach = /[都各]$/.test(words)
    const heard = nameless
      ? meant.flatMap(({ dish }) => readClause(words, [{ dish, from: 0, to: 0 }]))
      : readClause(words, named)
    for (const wish of heard) {
      const same = wishes.findLast(({ dish }) => dish === wish.dish)
      // 改成两份手把肉 is of the basket.
      if (correction && !last && wish.count && renews && /add|name/.test(wish.kind)) wish.kind = 'set'
      if (correction && wish.kind === 'name') wish.kind = swaps ? 'add' : (last?.kind ?? 'name')
      if (same?.kind === 'add' && wish.kind === 'remove') {
        // 来两份手把肉，算了，不要了
        wishes.splice(wishes.indexOf(same), 1)
      } else if (same && renews && wish.count && wish.kind !== 'less') {
        // 手把肉改成三份 and 不要两份，要三份 are of the basket, while 来两份手把肉，改成三份 never wanted two.
        const inBasket = correction ? same.kind === 'name' && !same.count : /less|remove/.test(same.kind)
        if (inBasket) same.kind = 'set'
        else if (same.kind !== 'add' && wish.kind !== 'name') same.kind = wish.kind
        same.count = wish.count
      } else if (swaps && last?.kind === 'name') {
        // 把薯条换成沙拉
        last.kind = last.count ? 'less' : 'remove'
        wishes.push(wish)
      } else if (correction && renews && wish.kind === last?.kind && last === wishes.at(-1)) {
        // 来两份薯条，不对，沙拉
        wishes.splice(-1, 1, { ...last, dish: wish.dish, count: wish.count || last.count })
      } else wishes.push(wish)
    }
    correction = ''
  }
  return wishes.map(({ dish, kind, count }) => ({
    dish,
    kind: kind === 'name' && count ? 'add' : kind,
    count: count || 1,
  }))
}
