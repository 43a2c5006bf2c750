import { cnCount } from '@/companion/language/numerals'
import { kitchenOf } from '../ordering/kitchen'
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
const COUNT = '(\\d{1,2}|[一二两俩三四五六七八九]?十[一二三四五六七八九]?|[一二两俩三四五六七八九])'
const MEASURE = '[份个串杯碗张瓶盘块锅只套根条]?'

const CLAUSE_END = /[，。；！？,;!?\n]/
const COUNT_END = new RegExp(`${COUNT}$`)
const COUNT_BEFORE = new RegExp(`${COUNT}${MEASURE}儿?的?$`)

const CHANGE = '(?:再[来要加上]?|[改换变]成|只要|留|[减去拿退删]掉|[减少退删]|取消)'
/** 来手把肉，三份 gives the count behind a pause. */
const COUNT_AFTER = new RegExp(
  `^(?:(?:[要来上点加给我]|不要|${CHANGE})*${COUNT}${MEASURE}|[，,]${COUNT}${MEASURE}(?=${CLAUSE_END.source}|$))`,
)
const NEW_AMOUNT = `[那就请给帮我]*${CHANGE}+${COUNT}${MEASURE}`
const END = `(?=[了吧呗就行好]*(?:${CLAUSE_END.source}|$))`
/** Such a clause names no dish, and means the one before it: 去掉一份, 改成三份吧, 不要了. */
const CHANGE_ALONE = new RegExp(`(?<=^|${CLAUSE_END.source})(?:${NEW_AMOUNT}|(?:改成|算了)?不要)${END}`, 'g')
const ONLY_NEW_AMOUNT = new RegExp(`^，*${NEW_AMOUNT}${END}`)
const MISTAKE = '不对|[说讲点]错了'
const SECOND_THOUGHT = '还是|要不(?!要)|算了|不是|不(?=[，,])|是'
/** Without another count behind it, only a plain 不对 corrects what was said before it: 来份薯条，不对，沙拉. */
const CORRECTION = new RegExp(
  `(?:(?<!^)(?:${MISTAKE})|(?:${MISTAKE}|(?<!^)(?:${SECOND_THOUGHT}))(?=[，,]?[是要来]?${COUNT}))[，,]?[是要来]?`,
  'g',
)
const ENOUGH = new RegExp(`(${COUNT}${MEASURE})(?:就?够|就[行好])`, 'g')

const REMOVE = /不要(?![这那]么多)|别要|不用|不来|不点|去掉|拿掉|拿走|退(?![款钱])|取消|删/
const LESS = /少[来要点拿]?|减|多了[\d一二两三四五六七八九十]/
const CORRECT = /[改换变]成/
const SET = /[改换变]成|只要|留[\d一二两三四五六七八九十]/
const ASK = /吗|多久|怎么订|呢|多少钱|怎么卖|什么价|几块|有没有|是什么|是啥|怎么样|好吃不|辣不/
const ADD = /来|(?<!不)要|加|点(?!多)|上|给我|再|整|想吃|想喝|尝/

/** 不对，三份 and 还是三份 say 改成三份 in other words, and 三份就够 is 只要三份. */
const inPlainWords = (text: string) => text.replace(CORRECTION, '，改成').replace(ENOUGH, '只要$1')

export const countText = (count: number): string =>
  count === 2 ? '两' : count < 10 ? (DIGITS[count] ?? '') : String(count)

function findMentions(text: string, dishes: Dish[]): Mention[] {
  const names = dishes
    .flatMap((dish) => [dish.name.replace(/（.*）$/, ''), ...dish.aliases].map((name) => ({ name, dish })))
    .sort((one, other) => other.name.length - one.name.length)
  const nameAt = (at: number) => names.find(({ name }) => text.startsWith(name, at))

  const mentions: Mention[] = []
  for (let at = 0; at < text.length; at++) {
    const found = nameAt(at)
    if (!found) continue
    const to = at + found.name.length
    // "两串羊肉串", "羊肉串来五串": the lone 串 counts, it is no dish.
    const counted = COUNT_END.test(text.slice(0, at))
    const last = mentions[mentions.length - 1]
    const counts = last && (!CLAUSE_END.test(text.slice(last.to, at)) || last.dish.name.endsWith(found.name))
    if (found.name.length === 1 && counted && (counts || nameAt(to))) continue
    mentions.push({ dish: found.dish, from: at, to })
    at = to - 1
  }
  return mentions
}

/** The text changes an amount and names no dish. */
export const leavesDishOut = (text: string): boolean => ONLY_NEW_AMOUNT.test(inPlainWords(`，${text}`))

/** The dishes that a text names, and again those that it then changes without their names. */
function findTopics(text: string, dishes: Dish[]): Mention[] {
  const named = findMentions(text, dishes)
  const meant = [...text.matchAll(CHANGE_ALONE)].flatMap((change) => {
    const end = change.index + change[0].length
    const dish = named.findLast(({ to }) => to <= change.index)?.dish
    return dish ? { dish, from: end, to: end } : []
  })
  return [...named, ...meant].sort((one, other) => one.from - other.from)
}

const kindOf = (words: string): Wish['kind'] | null => {
  if (REMOVE.test(words)) return 'remove'
  if (SET.test(words)) return 'set'
  if (LESS.test(words)) return 'less'
  return ADD.test(words) ? 'add' : null
}

export const dishesIn = (world: World, text: string): Dish[] =>
  findMentions(text, kitchenOf(world).dishes).map(({ dish }) => dish)

export function readWishes(sentence: string, dishes: Dish[]): Wish[] {
  const text = inPlainWords(sentence)
  const mentions = findTopics(text, dishes)
  const wishes: Wish[] = []
  let taken = 0
  mentions.forEach(({ dish, from, to }, index) => {
    const [before = '', newClause] = text.slice(taken, from).split(CLAUSE_END).reverse()
    const next = text.slice(to, mentions[index + 1]?.from)
    const [after = ''] = next.split(CLAUSE_END, 1)

    const countBefore = before.match(COUNT_BEFORE)
    const amount = countBefore ? null : text.slice(to).match(COUNT_AFTER)
    // The count of 薯条换成两杯奶茶 is the tea's.
    const isNext = amount && CORRECT.test(amount[0]) && mentions[index + 1]?.from === to + amount[0].length
    const countAfter = isNext ? null : amount
    taken = to + (countAfter?.[0].length ?? 0)
    const counted = (countBefore ?? countAfter)?.slice(1).find(Boolean)

    // Words after a dish are about it, unless another dish follows them in the same clause.
    const about = countAfter || after !== next || index === mentions.length - 1 ? after : ''
    const said = ASK.test(about) || /有$|有没有/.test(before) ? 'ask' : (kindOf(about) ?? kindOf(before))
    const previous = wishes[wishes.length - 1]
    const carried = newClause === undefined && previous?.kind !== 'name' ? previous?.kind : undefined
    let kind = said ?? carried ?? (counted ? 'add' : 'name')
    let count = counted ? cnCount(counted.replace('俩', '两')) : 1
    if (kind === 'set' && !counted) kind = 'add'
    if (kind === 'remove' && counted && !/都/.test(about)) kind = 'less'
    if (kind === 'remove' && previous?.kind === 'add' && previous.dish === dish) {
      // 来两份手把肉，算了，不要了
      wishes.pop()
      return
    }

    if (previous && CORRECT.test(before)) {
      const corrected = wishes.find((wish) => wish.dish === dish && ['add', 'less', 'set'].includes(wish.kind))
      if (corrected && counted) {
        corrected.count = count
        return
      }
      if (previous.dish !== dish) kind = 'add'
      // 薯条换成沙拉 gives the first back; 来两份薯条，改成沙拉 never wanted it.
      if (newClause === undefined) {
        if (previous.kind === 'name') previous.kind = 'remove'
        else if (previous.kind === 'add') previous.kind = 'less'
      } else if (previous.kind === 'add') {
        wishes.pop()
        if (!counted) count = previous.count
      }
    } else if (previous?.kind === 'name' && newClause === undefined && /^[和跟、]|^还有/.test(before)) {
      // 奶茶和薯条都来一份 means both.
      previous.kind = kind
    }
    wishes.push({ dish, kind, count })
  })
  return wishes
}
