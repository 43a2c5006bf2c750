/*
 * Answers talk about food: logs, corrects or deletes a meal, asks for a photo or tells what is
 * left for today. The commands that change the record save first and then build their line and
 * card from `body.state`, so the totals already include the change. Talk of food still to be
 * bought goes out as an order offer, with the order in `rest`, and is never logged as eaten.
 */
import { bodyCard, mealCard, todayTotals } from '../bodyCards'
import { recentMeal, withMeal, withoutMeal } from '../rules/edits'
import { mealVerdict } from '../rules/targets'
import type { Command } from './command'

/**
 * Picks the item to name in the offer: 再来个汉堡 gives 汉堡. Without a match the line says 那个.
 */
const ORDERED = /汉堡|薯条|奶茶|咖啡|羊排|肉串|套餐|奶皮堡/

export const logMeal: Command<'meal'> = async ({ body, now }, { meal, rest }) => {
  await body.save((record) => withMeal(record, { t: now, ...meal }))
  const { intake, targets } = todayTotals(body.state)
  const verdict = mealVerdict(meal, intake, targets)
  const offer = rest ? `${ORDERED.exec(rest)?.[0] ?? '那个'}不进饭账。要我现在加进篮子吗？` : ''
  return {
    line: `${meal.what}，大概 ${meal.kcal} 大卡、蛋白质 ${meal.protein} 克。${verdict.line}${offer}`,
    cards: [mealCard(body.state, meal)],
    mood: verdict.level === 'good' ? 'happy' : 'talking',
    ...(rest && { pending: 'order_offer', rest }),
  }
}

export const fixMeal: Command<'meal_fix'> = async ({ body, now }, { meal }) => {
  // Decides what the correction means. With an old and a new meal the old one is replaced, with
  // only a new one it is added, with only an old one it is deleted, and with neither the user is
  // asked.
  const old = recentMeal(body.state.data, now)
  let line: string
  if (meal) {
    await body.save((record) => withMeal(record, { t: now, ...meal }, old))
    line = `改好了：${old ? `去掉${old.what}，` : ''}记成${meal.what}。`
  } else if (old) {
    await body.save((record) => withoutMeal(record, old))
    line = `好，${old.what}那条删掉了。`
  } else return { line: '今天还没记过吃的呢，刚才吃了什么？' }
  return { line, cards: [mealCard(body.state)], mood: 'talking' }
}

export const unknownMeal: Command<'meal_unknown'> = () => ({
  line: '这个豆卷没认出来，拍一张给我看看？',
  cards: [bodyCard('body.meal', { ask: true })],
  mood: 'thinking',
})

export const clarifyBuy: Command<'clarify_buy'> = (_said, { item }) => ({
  line: `明白，${item}是要买的、还没吃，饭账里不记它；刚才吃的照旧。要我现在把${item}加进篮子吗？`,
  pending: 'order_offer',
  rest: `来个${item}`,
  mood: 'talking',
})

export const tellIntake: Command<'intake'> = ({ body }) => {
  const { intake, targets } = todayTotals(body.state)
  // Targets need a weight, so before the first weigh-in only the intake is told and the weight is
  // asked for.
  if (!targets) return { line: `今天记了 ${intake.kcal} 大卡。告诉我体重，我就能算你还能吃多少。`, pending: 'weight' }
  // Never below 0: after 2100 of 1950 kcal the line says 0 left, not -150.
  const left = Math.max(0, targets.kcal - intake.kcal)
  return {
    line: `今天吃了 ${intake.kcal} 大卡，还能吃约 ${left}；蛋白质 ${intake.protein}/${targets.protein} 克。`,
    cards: [mealCard(body.state)],
    mood: 'talking',
  }
}
