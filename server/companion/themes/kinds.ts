import { menuOf } from '../../ordering/menu'
import type { Dish } from '../../seed/menu'
import { COUNT, isCalled } from '../formula'
import { type Asked, type Intent, say } from '../reply'
import { choicesCard, isDrink, isMeal, offerDishes, pickDishes } from './menu'

// Dishes by what someone wants or won't eat: 有素菜吗, 不吃羊肉, 我想吃面.

type Kind = [words: RegExp, line: string, fits: (dish: Dish) => boolean]

const offersHeat = ({ options = [] }: Dish) => options.some(({ choices }) => choices.some((one) => /[^不]辣/.test(one)))

/** The first that fits counts. */
const KINDS: Kind[] = [
  [
    /素[食菜的]|吃素|不[吃要带含]肉|没有?肉|vegetarian|vegan/i,
    '这几样没有肉，有的带奶或蛋。',
    (dish) => isMeal(dish) && !dish.contains.some((part) => part.endsWith('肉')),
  ],
  [/不.{0,2}辣|怕辣|清淡|not spicy/i, '这几样不辣。', (dish) => isMeal(dish) && !offersHeat(dish)],
  [/[有吃来要]点?辣|辣的/, '这几样能做成辣的。', (dish) => isMeal(dish) && offersHeat(dish)],
  [/喝的|喝[点什啥]|饮料|渴(?!望)|[来要]一?[杯瓶]|drink/i, '喝的有这些，要哪样？', isDrink],
  [/(?<!是)甜[品点的]|零食/, '甜的有这些。', (dish) => dish.category.endsWith('甜品') && !isDrink(dish)],
]

/** The part of some dish that someone does without: 羊肉 for 有不带羊肉的吗, and for 不吃羊. */
const refusedPart = (text: string, dishes: Dish[]) =>
  dishes
    .flatMap(({ contains }) => contains)
    .find((part) => new RegExp(`(?:不.?吃|不[要带含放]|(?<!有)没有?|除了)${part.replace(/肉$/, '')}`).test(text))

const WANTED = new RegExp(
  `(?:有没有|有什么|有啥|有哪些|有|[想要]吃|来|要|(?<![早晚])点)(?:${COUNT}?[份碗个盘张串]|点儿?|些)?([^有来要点吃餐菜单]{1,4}?)条?(?:[吗呢吧的。！!？?]|$)`,
)
const WANTS_TO_EAT = /[想要]吃|来一?[份碗盘张串]/

const show = (asked: Asked, line: string, dishes: Dish[]) => {
  const found = pickDishes(asked, dishes)
  return found.length > 0 && say('recommend', [line], { actions: [choicesCard(asked, '看看这几样', found)] })
}

export const offerKind: Intent = (asked) => {
  const { text, world } = asked
  const { dishes } = menuOf(world)
  const without = refusedPart(text, dishes)
  if (without) {
    const fit = dishes.filter((dish) => isMeal(dish) && !dish.contains.includes(without))
    return show(asked, `这几样没有${without}。`, fit)
  }
  const [, line = '', fits] = KINDS.find(([words]) => words.test(text)) ?? []
  if (fits) return show(asked, line, dishes.filter(fits))

  const wanted = WANTED.exec(text)?.[1]
  const hasWord = ({ category, contains }: Dish) => [category, ...contains].some((each) => each.endsWith(wanted ?? ''))
  const called = wanted ? dishes.filter((dish) => isCalled(dish, wanted) || hasWord(dish)) : []
  return called.length > 0 && show(asked, '有，看看这几样。', called)
}

/** Someone wants a dish that the menu doesn't know. */
export const offerOthers: Intent = (asked) => {
  if (!WANTS_TO_EAT.test(asked.text)) return null
  const offer = offerDishes(asked, menuOf(asked.world).dishes.filter(isMeal))
  // 想吃点热乎的 names no dish.
  if (/[的点吃][。！!]?$/.test(asked.text)) return offer
  return say('recommend', ['菜单上没找着你说的，看看这些？'], { actions: offer.actions })
}
