import { toTheCent } from '@/lib/money'
import { memberPriceYuan } from '@/services/ordering/pricing'
import { likedDishes } from '../../memory'
import { kitchenOf } from '../../ordering/kitchen'
import { type Dish, MEMBER_RATE } from '../../seed/menu'
import { type Action, type Answer, type Asked, action, aside, type Intent, say } from '../reply'
import { dishesIn } from '../wishes'

// What there is to eat.

const HUNGRY = /推荐|好吃|[吃喝]点?(啥|什么)|饿|还没吃|招牌|有(啥|什么)/
const NO_MILK = /(奶|乳).{0,4}(过敏|不耐)|过敏.{0,6}(奶|乳)/
const OFFERED = 4

export const yuan = (amount: number) => `${toTheCent(amount)} 块`

export const priceFor = ({ member }: Asked, id: string, price: number) =>
  memberPriceYuan(price, member && MEMBER_RATE, id)

const choicesCard = (asked: Asked, title: string, dishes: Dish[], more: object = {}): Action =>
  action(asked, 'catalog.show_choices', {
    title,
    items: dishes.map(({ id, name, emoji, price, story, images, contains }) => ({
      id,
      name,
      emoji,
      price,
      description: story,
      image: images?.[0],
      // By these the phone keeps dairy from someone who is allergic to it.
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
  const onSale = dishes.filter((dish) => dish.available !== false)
  return say('dish', lines, { actions: onSale.length ? [choicesCard(asked, '来一份？', onSale)] : [] })
}

/** A few dishes of the menu: what a member likes, and others every hour. */
export function offerDishes(asked: Asked, dishes: Dish[]): Answer {
  const { world, text, cart } = asked
  const noMilk = NO_MILK.test(text)
  const avoided = noMilk ? ['奶', ...cart.avoids] : cart.avoids
  const fit = dishes.filter(
    (dish) => dish.available !== false && dish.price !== null && !dish.contains.some((part) => avoided.includes(part)),
  )
  const start = Math.floor(world.now() / 3_600_000) % Math.max(1, fit.length - OFFERED + 1)
  const liked = fit.filter(({ name }) => likedDishes(asked.member).includes(name))
  const found = [...new Set([...liked, ...fit.slice(start)])].slice(0, OFFERED)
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
  (NO_MILK.test(asked.text) || HUNGRY.test(asked.text)) && offerDishes(asked, kitchenOf(asked.world).dishes)
