import { bodyTurn } from '@/companion/language/homeRoute'
import { dineModeOf } from '@/constants/dineMode'
import { type Fields, fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'

// What the phone tells of itself with each request. The server remembers only on which days a meal was logged.

const MINUTE_MS = 60_000
const PLAIN_CALL = '主人'

export type Phone = ReturnType<typeof phoneOf>
export type Body = ReturnType<typeof bodyOf>

const bodyOf = (body: Fields) => ({
  /** One weight for each day with a weigh-in, oldest first. */
  weights: listOf(body.weights14).flatMap((kg) => numberOf(kg) ?? []),
  latestDay: textOf(body.latestDay),
  firstKg: numberOf(body.firstKg),
  fat: numberOf(body.fat),
  streak: numberOf(body.streak) ?? 0,
  weekDays: numberOf(body.weekDays) ?? 0,
  weekTrained: numberOf(body.weekTrained) ?? 0,
  trainedToday: body.trainedToday === true,
  todayKcal: numberOf(body.todayKcal),
  todayProtein: numberOf(body.todayProtein),
  lastMealKcal: numberOf(body.lastMealKcal) ?? 0,
  lastMealProtein: numberOf(body.lastMealProtein) ?? 0,
  goalKcal: numberOf(body.goalKcal),
  goalProtein: numberOf(body.goalProtein),
})

/**
 * The rules for times and days read the local fields of a date. So `now` shows in those what the phone's
 * clock shows, wherever the server stands, and `isoOf` turns such a date back into the real moment.
 */
function clockOf(told: string, serverNow: number) {
  const [, sign, hours, minutes] = /([+-])(\d\d):(\d\d)$/.exec(told) ?? []
  // The phone leaves the seconds out, and "in one minute" needs them.
  const moment = Math.abs(Date.parse(told) - serverNow) > 2 * MINUTE_MS ? Date.parse(told) : serverNow
  const ahead = (sign === '-' ? -1 : 1) * (Number(hours) * 60 + Number(minutes))
  const shift = sign ? (ahead + new Date(moment).getTimezoneOffset()) * MINUTE_MS : 0
  return { now: new Date(moment + shift), isoOf: (local: Date) => new Date(local.getTime() - shift).toISOString() }
}

/** A form of address that was chosen on the phone goes before the one that the server keeps. */
const callOf = (told: string, kept: string) => (told !== PLAIN_CALL && told) || kept || PLAIN_CALL

/** `typed` are the words that the phone saw before it sent them: none for a recording. */
export function phoneOf(given: unknown, typed: string, serverNow: number, keptCall: string) {
  const context = fieldsOf(given)
  const alarm = fieldsOf(context.alarm)
  const bodyShared = context.bodyShared === true
  const minor = context.minor === true
  // The phone sends the body record only with words about the body. When they come without one, it is empty.
  const knowsBody = isFields(context.body) || (bodyShared && !minor && bodyTurn(typed))
  return {
    ...clockOf(textOf(context.now), serverNow),
    call: callOf(textOf(context.call), keptCall),
    /** What the phone itself uses, also when that is the plain one. */
    usedCall: textOf(context.call),
    city: textOf(context.city),
    /** How the next order is to be had, as the cart screen shows it. */
    mode: dineModeOf(context.fulfillment_mode),
    /** Options or a note lie only in the phone's basket. An order placed here would lack them. */
    basketHasExtras: context.basket_extras === true,
    brief: fieldsOf(context.style).brief === true,
    wake: textOf(alarm.wake),
    bed: textOf(alarm.bed),
    // undetermined: the phone may still ask for it.
    mayNotify: !['denied', 'undetermined'].includes(textOf(alarm.permission)),
    notes: listOf(context.notes).map((title) => ({ title: textOf(title) })),
    people: listOf(context.people)
      .map(fieldsOf)
      .map(({ name, kind, month, day }) => ({
        name: textOf(name),
        kind: textOf(kind),
        month: numberOf(month) ?? 0,
        day: numberOf(day) ?? 0,
      })),
    recent: listOf(context.recentActions)
      .map(fieldsOf)
      .map(({ ok, label }) => ({ ok: ok === true, label: textOf(label) })),
    minor,
    paused: context.paused === true,
    bodyShared,
    body: knowsBody ? bodyOf(fieldsOf(context.body)) : null,
  }
}
