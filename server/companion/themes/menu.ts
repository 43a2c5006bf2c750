import { toTheCent } from '@/lib/money'
import { memberPriceYuan } from '@/services/ordering/pricing'
import { likedDishes } from '../../memory'
import { menuOf } from '../../ordering/menu'
import { type Dish, DRINKS, MEMBER_RATE } from '../../seed/menu'
import { type Action, type Answer, type Asked, action, aside, type Intent, say } from '../reply'
import { dishesIn } from '../wishes'

// What there is to eat.

const HUNGRY = /推荐|好吃|[吃喝]点?(啥|什么)|饿|还没吃|招牌|有(啥|什么)|几?个人.{0,3}[吃点]/
export const NO_MILK = /(奶|乳).{0,4}(过敏|不耐)|过敏.{0,6}(奶|乳)/
/** Who says one of these is offered no beer. */
const NO_ALCOHOL = /孩|娃|宝宝|开车|怀孕|酒精/
const OFFERED = 4

/** The 大葱 of 大葱馅饼 and the 冰 of 冰牛奶 belong to a dish. */
const PART =
  '(?:辣椒?|香菜|盐|[大洋]?葱花?(?![炒馅])|[姜蒜醋糖]|孜然|胡椒粉?|花椒|芝麻|味精|蜂蜜|芝士|奶酪|番茄酱?|西红柿|[酸青]?黄瓜|生菜|豆角|沙拉酱|酱料?(?!牛)|油|冰(?!牛?奶|鲜))'
/** How someone wants it cooked. 哪些菜不辣 asks for dishes instead. */
export const TASTE = new RegExp(
  [
    `(?:不要|不用|别|少|多|去掉?|不(?=[放加]))[太多放加要那么]*一?点?${PART}(?:[和跟、]${PART})*了?`,
    // Whatever is put in is no dish. 别放在门口 and 不放心 put nothing in.
    '(?:不要|不用|别|少|多|不)[太多]*放(?![在到门心着])一?点?[^，,。！!？?的]{1,3}',
    `${PART}[都就]?(?:不要|别[放加要]|不[放加]|去掉)了?`,
  ].join('|'),
  'g',
)
/** The basket on the phone keeps the note, and this server can't write it. */
export const TASTE_LINE = '口味得你自己写：篮子里有「备注」，厨房看得到。'

export const isDrink = ({ id }: Dish) => DRINKS.includes(id)
export const isMeal = (dish: Dish) => !isDrink(dish) && !dish.modes?.includes('shipping')

export const yuan = (amount: number) => `${toTheCent(amount)} 块`

export const priceFor = ({ member }: Asked, id: string, price: number) =>
  memberPriceYuan(price, member && MEMBER_RATE, id)

export const choicesCard = (asked: Asked, title: string, dishes: Dish[], more: object = {}): Action =>
  action(asked, 'catalog.show_choices', {
    title,
    items: dishes.map(({ id, name, emoji, price, story, images, contains }) => ({
      id,
      name,
      emoji,
      price,
      description: story,
      image: images?.[0],
      // The phone reads these to hide dairy from someone who is allergic to it.
      ingredients: contains,
    })),
    ...more,
  })

export const tellOfDishes: Intent = (asked) => {
  const dishes = dishesIn(asked.world, asked.text)
  // 我对牛奶过敏 does not ask about the milk.
  if (!dishes.length || NO_MILK.test(asked.text)) return null
  const lines = dishes.flatMap((dish) => [
    dish.price === null
      ? `${dish.name}的价钱要问店里。`
      : `${dish.name}，${asked.member ? '会员价 ' : ''}${yuan(priceFor(asked, dish.id, dish.price))}。`,
    dish.available === false ? `现在点不了：${dish.unavailable_text ?? '卖完了'}。` : aside(asked, dish.story),
  ])
  if (asked.text.search(TASTE) >= 0) lines.push(TASTE_LINE)
  const onSale = dishes.filter((dish) => dish.available !== false)
  return say('dish', lines, { actions: onSale.length ? [choicesCard(asked, '来一份？', onSale)] : [] })
}

/** A few of these dishes that the guest can have: first what a member likes, then some that change every hour. */
export function pickDishes({ world, text, cart, member, phone }: Asked, dishes: Dish[]): Dish[] {
  const avoided = [...cart.avoids]
  if (NO_MILK.test(text)) avoided.push('奶')
  if (phone.minor || NO_ALCOHOL.test(text)) avoided.push('酒')
  const fit = dishes.filter(
    (dish) => dish.available !== false && dish.price !== null && !dish.contains.some((part) => avoided.includes(part)),
  )
  const start = Math.floor(world.now() / 3_600_000) % Math.max(1, fit.length - OFFERED + 1)
  const liked = fit.filter(({ name }) => likedDishes(member).includes(name))
  return [...new Set([...liked, ...fit.slice(start)])].slice(0, OFFERED)
}

export function offerDishes(asked: Asked, dishes: Dish[]): Answer {
  const noMilk = NO_MILK.test(asked.text)
  const found = pickDishes(asked, dishes)
  const [first] = found
  if (!first) return say('recommend', ['今天都卖完了。'])
  const lines = [
    { text: '我翻翻今天的菜单。', filler: true },
    noMilk && '这几样都没有奶。',
    `${first.name}不错。`,
    aside(asked, first.story),
  ]
  return say('recommend', lines, {
    actions: [choicesCard(asked, '今天吃这个', found, noMilk ? { allergyGuard: 'dairy' } : {})],
  })
}

export const recommend: Intent = (asked) =>
  (NO_MILK.test(asked.text) || HUNGRY.test(asked.text)) && offerDishes(asked, menuOf(asked.world).dishes.filter(isMeal))
