import { clausesOf } from '@/companion/language/clauses'
import { cleanUtterance } from '@/companion/language/orderTalk'
import { type MemoryItem, remember } from '../../memory'
import { type Intent, say, signInFirst } from '../reply'
import { alsoOrder } from './basket'

// Tastes that a member wants the companion to keep: 以后记住我少辣.

const LIKINGS: [RegExp, MemoryItem['kind']][] = [
  [/记住我对?(.{1,8})过敏$/, 'allergy'],
  [/(?:记住|^)我不吃(?![了啦饭早午晚东])(.{1,8})$/, 'dietary_restriction'],
  [/记住我(?:爱|喜欢)吃(.{1,12})$/, 'favorite_product'],
  [/记住我要?([少多微不]要?[辣盐油糖甜])$/, 'taste'],
]

export const keepLiking: Intent = (asked) => {
  const { world, member, text } = asked
  const clauses = clausesOf(text)
  for (const [words, kind] of LIKINGS) {
    const at = clauses.findIndex((clause) => words.test(cleanUtterance(clause)))
    const key = words.exec(cleanUtterance(clauses[at] ?? ''))?.[1]
    if (!key) continue
    // A guest who says 我不吃羊肉 wants to see dishes; only 记住 asks for an account.
    if (!member && !text.includes('记住')) return null
    if (!member) return signInFirst(asked, '口味跟着账号走，先登录一下？')
    remember(world, member, { kind, key })
    // 记住我不吃香菜，来碗羊肉焖面 wants both.
    return alsoOrder(asked, say('liking', ['好，我心里有数了。']), clauses.toSpliced(at, 1).join('，'))
  }
  return null
}
