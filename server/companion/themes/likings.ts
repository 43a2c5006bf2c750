import { clausesOf } from '@/companion/language/clauses'
import { cleanUtterance } from '@/companion/language/orderTalk'
import { changeAvoided, type MemoryItem, remember } from '../../memory'
import { type Avoided, allowedIn, avoidedIn, clashIn, FOOD } from '../../ordering/avoided'
import type { Cart } from '../../ordering/carts'
import { menuOf } from '../../ordering/menu'
import { type Asked, type Intent, say, signInFirst } from '../reply'

// Tastes that a member wants the companion to keep: 以后记住我少辣.

const LIKINGS: [RegExp, MemoryItem['kind']][] = [
  [/记住我对?(.{1,8})过敏$/, 'allergy'],
  [new RegExp(`(?:记住|^)我不吃(?![了啦饭早午晚东])${FOOD}`), 'dietary_restriction'],
  [/记住我(?:爱|喜欢)吃(.{1,12})$/, 'favorite_product'],
  [/记住我要?([少多微不]要?[辣盐油糖甜])$/, 'taste'],
]

/** The basket and all that is offered keep to it from this turn on; a guest's goes along with the sign-in. */
export function noteAvoided({ world, cart, member, text }: Asked, guest: Cart): void {
  const before = guest.avoids.map((food): Avoided => ({ kind: 'allergy', food, own: true }))
  for (const { kind, food, own } of [...(member ? before : []), ...avoidedIn(text)]) {
    if (!menuOf(world).dishes.some((dish) => clashIn(dish, [food]))) continue
    if (!own) cart.othersAvoid.push(food)
    else if (member) remember(world, member, { kind, key: food })
    else cart.avoids.push(food)
  }
  if (member) guest.avoids = []
  const allowed = allowedIn(text, cart.avoids)
  if (!allowed.length) return
  const parts = new Set(menuOf(world).dishes.flatMap(({ contains }) => contains))
  /** Of 牛羊肉 the beef stays, behind 我能吃羊肉. */
  function leftOf(words: string): string {
    const meant = [...parts].filter((part) => clashIn({ contains: [part] }, [words]))
    const left = meant.filter((part) => !clashIn({ contains: [part] }, allowed))
    return left.length < meant.length ? left.join('、') : words
  }
  if (member) changeAvoided(world, member, leftOf)
  else cart.avoids = cart.avoids.map(leftOf).filter(Boolean)
}

export const keepLiking: Intent = (asked) => {
  const { world, cart, member, text } = asked
  const allowed = allowedIn(text)
  // 我对牛奶大概不过敏了 has changed nothing.
  const isRefused = cart.avoids.some((words) => allowed.some((food) => words.includes(food) || food.includes(words)))
  if (allowed.length && !isRefused) return say('liking', ['好，知道了。'])
  const clauses = clausesOf(text)
  for (const [words, kind] of LIKINGS) {
    const key = clauses.flatMap((clause) => words.exec(cleanUtterance(clause))?.[1] ?? [])[0]
    if (!key) continue
    // A guest who says 我不吃羊肉 wants to see dishes; only 记住 asks for an account.
    if (!member && !text.includes('记住')) return null
    if (!member) return signInFirst(asked, '口味跟着账号走，先登录一下？')
    remember(world, member, { kind, key })
    return say('liking', ['好，我心里有数了。'])
  }
  return null
}
