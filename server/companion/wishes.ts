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
const COUNT_AFTER = new RegExp(`^(?:[再要来上点加给我]|改成|换成|减|少)*${COUNT}${MEASURE}`)

const REMOVE = /不要|别要|不用|不来|不点|去掉|拿掉|拿走|退掉|取消|删/
const LESS = /少[来要点拿]?|减/
const SET = /改成|换成|只要|变成/
const ASK = /吗|怎么订|呢|多少钱|怎么卖|什么价|几块|有没有|是什么|是啥|怎么样|好吃不|辣不/
const ADD = /来|要|加|点|上|给我|再|整|想吃|想喝|尝/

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
    const sameClause = last && !CLAUSE_END.test(text.slice(last.to, at))
    if (found.name.length === 1 && counted && (sameClause || nameAt(to))) continue
    mentions.push({ dish: found.dish, from: at, to })
    at = to - 1
  }
  return mentions
}

const kindOf = (words: string): Wish['kind'] | null => {
  if (REMOVE.test(words)) return 'remove'
  if (SET.test(words)) return 'set'
  if (LESS.test(words)) return 'less'
  return ADD.test(words) ? 'add' : null
}

export const dishesIn = (world: World, text: string): Dish[] =>
  findMentions(text, kitchenOf(world).dishes).map(({ dish }) => dish)

export function readWishes(text: string, dishes: Dish[]): Wish[] {
  const mentions = findMentions(text, dishes)
  const wishes: Wish[] = []
  let taken = 0
  mentions.forEach(({ dish, from, to }, index) => {
    const [before = '', newClause] = text.slice(taken, from).split(CLAUSE_END).reverse()
    const next = text.slice(to, mentions[index + 1]?.from)
    const [after = ''] = next.split(CLAUSE_END, 1)

    const countBefore = before.match(COUNT_BEFORE)
    const countAfter = countBefore ? null : after.match(COUNT_AFTER)
    taken = to + (countAfter?.[0].length ?? 0)
    const counted = (countBefore ?? countAfter)?.[1]

    // Words after a dish are about it, unless another dish follows them in the same clause.
    const about = countAfter || after !== next || index === mentions.length - 1 ? after : ''
    const said = ASK.test(about) || /有$|有没有/.test(before) ? 'ask' : (kindOf(about) ?? kindOf(before))
    const previous = wishes[wishes.length - 1]
    const carried = newClause === undefined && previous?.kind !== 'name' ? previous?.kind : undefined
    let kind = said ?? carried ?? (counted ? 'add' : 'name')
    if (kind === 'set' && !counted) kind = 'add'
    // "薯条换成沙拉" takes one away; "奶茶和薯条都来一份" means both.
    if (previous?.kind === 'name' && newClause === undefined) {
      if (SET.test(before)) previous.kind = 'remove'
      else if (/^[和跟、]|^还有/.test(before)) previous.kind = kind
    }
    wishes.push({ dish, kind, count: counted ? cnCount(counted.replace('俩', '两')) : 1 })
  })
  return wishes
}
