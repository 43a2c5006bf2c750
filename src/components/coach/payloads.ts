// A body card's payload may come from the server, so each is shaped before it is drawn.

import type { WeightPayload } from '@/companion/coach/bodyCards'
import { type Fields, listOf, numberOf, textOf } from '@/lib/shape'

export const weightIn = (payload: Fields): WeightPayload => ({
  jin: numberOf(payload.jin),
  vsPrev: numberOf(payload.vsPrev),
  vsFirst: numberOf(payload.vsFirst),
  streak: numberOf(payload.streak) ?? 0,
  bars: listOf(payload.bars).flatMap((kg) => numberOf(kg) ?? []),
  fat: numberOf(payload.fat),
  leanGap: numberOf(payload.leanGap),
  leanTarget: numberOf(payload.leanTarget),
})

/** In a move's text the amount begins at the first number. */
function moveIn(text: string) {
  const cut = text.search(/ \d/)
  return cut < 0 ? { name: text, amount: '' } : { name: text.slice(0, cut), amount: text.slice(cut + 1) }
}

export const planIn = (payload: Fields) => ({
  kind: textOf(payload.kind),
  title: textOf(payload.title),
  moves: listOf(payload.moves).map(textOf).filter(Boolean).map(moveIn),
  trained: payload.trained === true,
})

export const mealIn = (payload: Fields) => ({
  what: textOf(payload.what),
  kcal: numberOf(payload.kcal) ?? 0,
  protein: numberOf(payload.protein) ?? 0,
  todayKcal: numberOf(payload.todayKcal),
  goalKcal: numberOf(payload.goalKcal),
  todayProtein: numberOf(payload.todayProtein),
  goalProtein: numberOf(payload.goalProtein),
  ask: payload.ask === true,
})

export const weekIn = (payload: Fields) => ({
  line: textOf(payload.line),
  leanGap: numberOf(payload.leanGap),
  days: numberOf(payload.days) ?? 0,
  trained: numberOf(payload.trained) ?? 0,
  mealDays: numberOf(payload.mealDays) ?? 0,
})
