/*
 * Estimates the calories and protein of a meal from one table of servings. The picker passes ids,
 * which are looked up and summed. A spoken text first loses what was not eaten; then each food is
 * searched for in turn, the count is read from just before it, and its words are blanked out
 * before the next search. Both ways end in the same sum, and a text without a known food gives
 * null.
 */
import { cnCount } from '@/companion/language/numerals'
import type { MealEstimate } from './record'
import { round1 } from './units'

/** One serving. */
export interface Food {
  /**
   * The code refers to `noodle`, `beef` and `jiaozi` by id, so these can't be renamed in the table
   * alone.
   */
  id: string
  name: string
  kcal: number
  protein: number
  /** What finds it in a text. */
  words: RegExp
}

/** In the order of the picker. */
export const FOODS: readonly Food[] = [
  { id: 'rice', name: '米饭一碗', kcal: 230, protein: 4, words: /[米白盖炒焖拌泡肉]饭/ },
  {
    id: 'noodle',
    name: '一碗面',
    kcal: 450,
    protein: 14,
    // 里面, 对面 and 面包 are none.
    words: /(?:[牛羊]肉|炸酱|刀削|[拉汤拌焖炒])?(?<![里外前后上下对见方表全])面(?![包粉对前试膜子])条?/,
  },
  { id: 'mantou', name: '馒头一个', kcal: 220, protein: 7, words: /馒头|花卷/ },
  { id: 'baozi', name: '肉包子一个', kcal: 230, protein: 8, words: /包子/ },
  { id: 'jiaozi', name: '饺子十个', kcal: 450, protein: 18, words: /饺子|水饺|蒸饺/ },
  { id: 'egg', name: '鸡蛋一个', kcal: 75, protein: 7, words: /鸡蛋|煮蛋|荷包蛋|蛋/ },
  { id: 'milk', name: '牛奶一杯', kcal: 150, protein: 8, words: /牛奶/ },
  { id: 'chicken', name: '鸡胸肉一块', kcal: 165, protein: 31, words: /鸡胸|鸡肉/ },
  { id: 'beef', name: '牛肉一份', kcal: 250, protein: 26, words: /牛肉|牛排/ },
  { id: 'lamb', name: '手把肉一份', kcal: 400, protein: 30, words: /手把肉|羊肉|羊排|涮肉/ },
  { id: 'fish', name: '鱼一份', kcal: 200, protein: 25, words: /鱼/ },
  { id: 'tofu', name: '豆腐一份', kcal: 150, protein: 14, words: /豆腐/ },
  { id: 'veg', name: '炒青菜一盘', kcal: 120, protein: 3, words: /青菜|蔬菜|炒菜/ },
  { id: 'salad', name: '沙拉一份', kcal: 150, protein: 4, words: /沙拉/ },
  { id: 'fruit', name: '水果一个', kcal: 80, protein: 1, words: /苹果|香蕉|橙子|水果|梨/ },
  { id: 'burger', name: '汉堡一个', kcal: 550, protein: 28, words: /汉堡/ },
  { id: 'fries', name: '薯条一份', kcal: 350, protein: 4, words: /薯条/ },
  { id: 'pizza', name: '披萨两块', kcal: 560, protein: 24, words: /披萨/ },
  { id: 'milktea', name: '奶茶一杯', kcal: 350, protein: 2, words: /奶茶/ },
  { id: 'coke', name: '可乐一罐', kcal: 140, protein: 0, words: /可乐|雪碧|饮料/ },
  { id: 'beer', name: '啤酒一瓶', kcal: 220, protein: 2, words: /啤酒/ },
  { id: 'baijiu', name: '白酒二两', kcal: 300, protein: 0, words: /白酒/ },
  { id: 'nuts', name: '坚果一把', kcal: 180, protein: 5, words: /坚果|花生|瓜子/ },
  { id: 'yogurt', name: '酸奶一杯', kcal: 140, protein: 6, words: /酸奶/ },
]

/**
 * Keeps order and repeats; an unknown id is dropped.
 */
const foodsOf = (ids: readonly string[]) => ids.flatMap((id) => FOODS.find((food) => food.id === id) ?? [])

/** Noodles go first, so that 牛肉面 is taken whole. */
const MATCHING_ORDER = [...foodsOf(['noodle']), ...FOODS.filter(({ id }) => id !== 'noodle')]

type Servings = [food: Food, count: number][]

/**
 * Rounds only the sum, so fractions of several foods add up first: half an egg alone is 37.5 kcal
 * and gives 38.
 */
function nutrients(servings: Servings) {
  const total = (part: 'kcal' | 'protein') =>
    Math.round(servings.reduce((sum, [food, count]) => sum + food[part] * count, 0))
  return { kcal: total('kcal'), protein: total('protein') }
}

/** The picker's meal: an id stands in the list once for each portion. */
export function sumFoods(ids: readonly string[]): MealEstimate {
  // Two portions of rice appear twice in the name and give 460 kcal. An empty list gives an empty
  // name and zeros.
  const foods = foodsOf(ids)
  return { what: foods.map(({ name }) => name).join('、'), ...nutrients(foods.map((food) => [food, 1])) }
}

/**
 * Also true for food that was not eaten: 没吃米饭 names rice, though `parseMealText` gives null for
 * it. `words` must stay without the `g` flag, or `test` and `exec` would start from where the last
 * match ended.
 */
export const namesFood = (text: string) => FOODS.some(({ words }) => words.test(text))

/**
 * Reaches to the next comma or stop, so 没吃米饭，吃了两个鸡蛋 leaves two eggs, 150 kcal. A 、 doesn't end it:
 * what is listed after it counts as not eaten, too.
 */
const NOT_EATEN = /(?:没有?|不是)[吃喝][^，。,；;！!]*/g
const NUMBER = '(\\d+(?:\\.\\d+)?|[一两二三四五六七八九十半]+)'
const MEASURE = '[个碗盘杯份块根片瓶罐串]'
/**
 * Tied to the end, so that the number belongs to the food that follows; the measure word may be
 * missing.
 */
const COUNT = new RegExp(`${NUMBER}(?:\\s*${MEASURE})?$`)
const COUNT_AND_A_HALF = new RegExp(`${NUMBER}\\s*${MEASURE}半$`)

/** The count right before a food: 2 for the 吃了两碗 of 吃了两碗米饭. */
function countAtEnd(before: string): number {
  // Goes first, because `COUNT` would find only the 半 in 两碗半 and give 0.5 instead of 2.5.
  const whole = COUNT_AND_A_HALF.exec(before)?.[1]
  if (whole) return cnCount(whole) + 0.5
  const said = COUNT.exec(before)?.[1]
  // A food without a number is one serving.
  if (!said) return 1
  if (said === '半' || said === '一半') return 0.5
  return cnCount(said) + (said.endsWith('半') ? 0.5 : 0)
}

function servingsIn(text: string): Servings {
  const servings: Servings = []
  let rest = text
  for (const food of MATCHING_ORDER) {
    const match = food.words.exec(rest)
    if (!match) continue
    const { index, 0: words } = match
    // Only the four characters before the food are looked at, which keeps out numbers said further
    // ahead.
    const count = countAtEnd(rest.slice(Math.max(0, index - 4), index))
    // A serving is ten dumplings: five or more are pieces, fewer are servings.
    servings.push([food, food.id === 'jiaozi' && count >= 5 ? count / 10 : count])
    // Blanks of the same length keep the food's words from matching again, as the 牛肉 of 牛肉面 would.
    // They also part a used count from the next food: in 两碗牛肉面鸡蛋 the egg counts once, not twice.
    rest = rest.slice(0, index) + ' '.repeat(words.length) + rest.slice(index + words.length)
  }
  // In matching order, not in that of the text: noodles, if found, come first, and `parseMealText`
  // reads the bowls there.
  return servings
}

const times = (count: number) => (count === 1 ? '' : count === 0.5 ? '半份' : `×${round1(count)}`)

/**
 * Drops the single portion, since `times` tells the count: 米饭一碗 twice becomes 米饭×2. 饺子十个 keeps its
 * ten, because eight pieces are ×0.8 of that.
 */
const plainName = ({ name }: Food) => name.replace(/一[个碗杯份块盘罐瓶把]$/, '')

/** What a text says was eaten, or null when it names no food of the table. */
export function parseMealText(text: string): MealEstimate | null {
  const eaten = text.replace(NOT_EATEN, ' ')
  const servings = servingsIn(eaten)
  if (!servings[0]) return null
  if (!eaten.includes('牛肉面')) {
    return { what: servings.map(([food, count]) => plainName(food) + times(count)).join('、'), ...nutrients(servings) }
  }
  // Each bowl of beef noodles counts as noodles plus beef.
  const [, bowls] = servings[0]
  // The noodle pattern took the 牛肉 along, so beef is added here, once a bowl: 两碗牛肉面 gives 2 × (450
  // + 250) = 1400 kcal and 80 of protein.
  const all: Servings = [
    ...servings.filter(([{ id }]) => id !== 'beef'),
    ...foodsOf(['beef']).map((beef): Servings[number] => [beef, bowls]),
  ]
  // Noodles and beef are already two entries, so 等 appears only when a further food was named.
  return { what: `牛肉面${times(bowls)}${all.length > 2 ? '等' : ''}`, ...nutrients(all) }
}
