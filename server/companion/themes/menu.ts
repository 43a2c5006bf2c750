import { askedIn, isQuestion } from '@/companion/language/asking'
import { clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { toTheCent } from '@/lib/money'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { likedDishes } from '../../memory'
import { avoidedIn, clashIn } from '../../ordering/avoided'
import { menuOf, priceFor } from '../../ordering/menu'
import { type Dish, DRINKS } from '../../seed/menu'
import { FOR_KITCHEN, plainName, TASTE } from '../formula'
import { type Action, type Answer, type Asked, action, aside, type Intent, say } from '../reply'
import { dishesIn } from '../wishes'
import { isComplaint } from './smallTalk'

// What there is to eat.

const HUNGRY =
  /推荐|好吃|[吃喝]点?(啥|什么)|饿|还没吃|招牌|特色|有(?:啥|什么)(?:.{0,6}(?:[吃喝菜汤餐面肉品]|的))?[吗呢呀啊嘛没]*[？?。！!]*$|有没有.{1,9}吃的|几?个人.{0,3}[吃点]|看着.{0,3}[上来点配]|配一下|整点/
/** 推荐部电影, and 小孩积食了吃点什么好: no dish answers that. */
const NO_FOOD = /电影|玩|[剧书歌药]|故事|游戏|积食|消化|生病|发烧|拉肚子/
/** Who says one of these is offered no beer. */
const NO_ALCOHOL = /孩|小朋友|娃|宝宝|开车|怀孕|酒精/
const OFFERED = 4

/** The basket on the phone keeps the note, and this server can't write it. */
export const TASTE_LINE = '口味得你自己写：篮子里有「备注」，厨房看得到。'

export const isDrink = ({ id }: Dish) => DRINKS.includes(id)
export const isMeal = (dish: Dish) => !isDrink(dish) && !dish.modes?.includes('shipping')

export const yuan = (amount: number) => `${toTheCent(amount)} 块`

/** The phone hides dairy from then on. It keeps that for its owner alone. */
const mayHaveNoMilk = ({ text }: Asked) =>
  avoidedIn(text).some(({ food, own }) => own && clashIn({ contains: ['奶'] }, [food]))

export const choicesCard = (asked: Asked, title: string, dishes: Dish[]): Action =>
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
    ...(mayHaveNoMilk(asked) && { allergyGuard: 'dairy' }),
  })

/** Ids of the dishes that these cards show. */
export function shownIn(actions: Action[] = []): string[] | undefined {
  const card = actions.find(({ type }) => type === 'catalog.show_choices')
  return card && listOf(fieldsOf(card.payload).items).map((item) => textOf(fieldsOf(item).id))
}

/** The price and the story answer these. */
const IS_TOLD = /多少钱|价|贵|什么|啥|怎么样|好[吃喝]|^.{0,4}有(?!没?有?不).{0,8}$/

/** 奶茶换成白开水: nothing of it was understood, else it would be done. */
const CHANGES = /[换改减加]成|取消|退掉/
const OF_WORD = /(?:怎么|咋|[用拿].{1,3}[文语]).{0,2}[念读写说拼]|念[啥什]/
/** 啤酒我戒了三年了 wants none. */
const REFUSES = /不[敢惯爱喜想能吃喝碰]|不[点要]了|[吃喝咬啃]不|戒|难受|疼|嫌|腻/

export const stillThere = (dishes: Dish[]) => {
  const names = dishes.map(plainName)
  return `${names.join('、')}还在篮子里。不要就说「${names[0]}不要了」。`
}

/**
 * Nothing was ordered, as far as can be told. In 妈呀一百五了奶茶还是得喝 that may be wrong, so the dish is offered, and
 * nobody takes its price for an order.
 */
export const tellOfDishes: Intent = (asked) => {
  const { world, cart, text } = asked
  const items = dishesIn(world, text)
  const dishes = [...new Set(items.map(({ dish }) => dish))]
  const held = dishes.filter(({ id }) => cart.quantities.has(id))
  // 我对牛奶过敏 does not ask about the milk, nor 莜字怎么念 about the dish. Whose tea is cold wants no other.
  if (!dishes.length || avoidedIn(text).length || OF_WORD.test(text) || isComplaint(text)) return null
  const isAsked = askedIn(text).some(isQuestion) || /(?:^|[你我，\s])[教编写讲](?!.?[了过])/.test(text)
  // 教练嫌我瘦，切点手把肉 refuses none: that stands with the dish or behind it.
  const clauses = clausesWithMarks(withPausesMarked(text))
  const fromDish = clauses.slice(clauses.findIndex((clause) => dishesIn(world, clause).length)).join('')
  if (!isAsked && REFUSES.test(fromDish) && !items.some(({ amount }) => amount))
    return say('dish', [held[0] ? stillThere(held) : `${dishes.map(plainName).join('、')}先不点，想吃再叫我。`])
  const lines = dishes.flatMap((dish) => [
    dish.price === null
      ? `${dish.name}的价钱要问店里。`
      : `${dish.name}，${asked.member ? '会员价 ' : ''}${yuan(priceFor(asked, dish.id, dish.price))}。`,
    dish.available === false
      ? `现在点不了：${dish.unavailable_text ?? '卖完了'}。`
      : isAsked && aside(asked, dish.story),
  ])
  const onSale = dishes.filter((dish) => dish.available !== false)
  const open = onSale.filter((dish) => !held.includes(dish))
  if (CHANGES.test(text)) lines.unshift('要换要改的我没听准，篮子没动。')
  if (isAsked && !IS_TOLD.test(text)) lines.push('再细的我没记，店里的人清楚。')
  if (TASTE.test(text) || FOR_KITCHEN.test(text)) lines.push(TASTE_LINE)
  // Who asks about a dish sees it, but 好 orders no second one.
  const shown = isAsked ? onSale : open
  return say('dish', [...lines, open.length > 0 && (open[1] ? '要各来一份吗？' : '要来一份吗？')], {
    spokenOf: dishes.map(({ id }) => id),
    actions: shown.length ? [choicesCard(asked, open.length ? '来一份？' : '看看这几样', shown)] : [],
    asks: open.length ? { about: 'offer', ids: open.map(({ id }) => id) } : undefined,
  })
}

/** A few of these dishes that the guest can have: first what a member likes, then some that change every hour. */
export function pickDishes({ world, text, cart, member, phone }: Asked, dishes: Dish[]): Dish[] {
  const avoided = [...cart.avoids, ...cart.othersAvoid]
  if (phone.minor || NO_ALCOHOL.test(text)) avoided.push('酒')
  const fit = dishes.filter((dish) => dish.available !== false && dish.price !== null && !clashIn(dish, avoided))
  const start = Math.floor(world.now() / 3_600_000) % Math.max(1, fit.length - OFFERED + 1)
  const liked = fit.filter(({ name }) => likedDishes(member).includes(name))
  return [...new Set([...liked, ...fit.slice(start)])].slice(0, OFFERED)
}

export function offerDishes(asked: Asked, dishes: Dish[]): Answer {
  const found = pickDishes(asked, dishes)
  const [first] = found
  if (!first) return say('recommend', ['今天都卖完了。'])
  const lines = [
    { text: '我翻翻今天的菜单。', filler: true },
    ...avoidedIn(asked.text).map(({ food }) => {
      const part = menuOf(asked.world).dishes.flatMap((dish) => clashIn(dish, [food]) ?? [])[0]
      return part ? `这几样都没有${part}。` : `有没有${food}，我这儿没记，点之前问问店里的人。`
    }),
    `${first.name}不错。`,
    aside(asked, first.story),
  ]
  return say('recommend', lines, {
    actions: [choicesCard(asked, '今天吃这个', found)],
  })
}

export const recommend: Intent = (asked) =>
  (avoidedIn(asked.text).length > 0 || (HUNGRY.test(asked.text) && !NO_FOOD.test(asked.text))) &&
  offerDishes(asked, menuOf(asked.world).dishes.filter(isMeal))
