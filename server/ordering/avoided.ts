import { isOrder, isQuestion, spokenClauses } from '@/companion/language/asking'
import { clausesOf } from '@/companion/language/clauses'
import { ORDERS_DISHES } from '@/companion/language/placesOrder'
import { RELATIVE } from '@/companion/language/relatives'
import type { Dish } from '../seed/menu'

// What people say they can't eat, and whether a dish has it.

/** Other words that mean a part of a dish. Its own name always does: 牛奶 means 奶. */
const ALSO = new Map([
  ['奶', /乳/],
  ['麦', /麸|面粉/],
  ['莜麦', /麦|麸/],
  ['鸡蛋', /蛋/],
  ['羊肉', /羊(?!毛)|(?<![牛鸡猪鱼])肉/],
  ['牛肉', /牛(?!奶)|(?<![羊鸡猪鱼])肉/],
])

/** The first part of a dish that is meant by what was said. */
export const clashIn = ({ contains }: Pick<Dish, 'contains'>, avoided: string[]): string | undefined =>
  contains.find((part) => avoided.some((words) => words.includes(part) || ALSO.get(part)?.test(words)))

const ALLERGY = /^(?!.*[不没]对)(?:.*[对我])?([^我]{1,8}?)[会也都]?(?<![不没])(?:过敏(?![吗源性])|不耐)/
/** Speech has few marks: the food of 我不能吃辣来两份羊肉串 ends where an order begins. */
export const FOOD = `(辣|.{1,8}?(?=了?$|要|${ORDERS_DISHES.source}))`
const CANT_EAT = new RegExp(`(?:(?:不能|不可以|没法|不敢)[吃喝碰](?!完)|[吃喝碰]不了(?![这那]么))${FOOD}`)
/** 小时候牛奶过敏，现在早好了. Without its end it may last. */
const IS_OVER =
  /(?:小时候|以前|原来)[^，,。；;\s]{1,12}过敏[，,\s]*(?:现在|后来|长大)[^没不。；;]{0,4}(?:好了|没事了|不过敏)/g
const SOMEONE = new RegExp(`${RELATIVE}|[他她]们?|朋友|同[事学]|客人|老人`, 'g')

export interface Avoided {
  kind: 'allergy' | 'dietary_restriction'
  food: string
  /** The speaker's own, not that of someone who eats with them. */
  own: boolean
}

/** What the text tells of food that someone can't eat. */
export const avoidedIn = (text: string): Avoided[] =>
  clausesOf(text.replace(IS_OVER, '')).flatMap((clause) => {
    const plain = clause.replace(SOMEONE, '')
    const allergy = ALLERGY.exec(plain)?.[1]
    const food = allergy ?? CANT_EAT.exec(plain)?.[1]
    return food ? { kind: allergy ? 'allergy' : 'dietary_restriction', food, own: plain === clause } : []
  })

const CAN_EAT = /^我(?:现在|其实|又|是|都)*(?:能|可以)[吃喝碰]([^就话\d一二两三四五六七八九十半几]{1,8}?)[了的啊呀]*$/

/** 我对牛奶不过敏了 and 我不过敏了 */
const IS_CURED = /^我(?:现在|已经|早就?|都|也)*(?:对(.{1,8}?)(?:现在|已经|早就?|都|也)*)?不再?过敏了[啊呀]*$/

/** 不要糖, 打包 and 谢谢 belong to an order. */
const OF_ORDER = /^(?:不要|[多少]放?|加)[^了好来]{1,2}$|^打包$|^谢谢你?$/

/**
 * The food that the speaker can eat after all: 我能吃羊肉了. Nothing behind a question is news. An allergy ends only where
 * nothing but an order stands beside that, and where it is of the `avoids` that were told: 我对牛奶大概不过敏了 and
 * 我对酸奶不过敏了 leave the milk, and 我不过敏了 may mean one of several.
 */
export function allowedIn(text: string, avoids?: string[]): string[] {
  const clauses = spokenClauses(text)
  const asked = clauses.findIndex(isQuestion)
  const told = asked < 0 ? clauses : clauses.slice(0, asked)
  const canEat = told.flatMap((clause) => CAN_EAT.exec(clause)?.[1] ?? [])
  const [cured, food = ''] = told.flatMap((clause) => IS_CURED.exec(clause) ?? [])
  const isMeant = !avoids || (food ? avoids.some((words) => words.includes(food)) : new Set(avoids).size === 1)
  const isAlone = clauses.every((clause) => clause === cured || isOrder(clause) || OF_ORDER.test(clause))
  return cured && isMeant && isAlone && !text.includes('过敏了再') ? [...canEat, food || avoids?.[0] || ''] : canEat
}
