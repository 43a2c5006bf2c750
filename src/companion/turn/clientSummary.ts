import { type AlarmPlan, fmt } from '@/companion/alarms/alarmPlan/alarmPlan'
import { recentMeal, trainedToday } from '@/companion/coach/rules/edits'
import type { Goal, Sex } from '@/companion/coach/rules/record'
import { dailyTargets, todayIntake } from '@/companion/coach/rules/targets'
import { dayKey, HOUR_MS, round1 } from '@/companion/coach/rules/units'
import { type BodyState, streak } from '@/companion/coach/rules/weights'
import { SOME_NUMBER } from '@/companion/language/bodyNumbers/bodyNumbers'
import { bodyTurn } from '@/companion/language/homeRoute'
import { DEFAULT_CALL } from '@/companion/mascot/mascotRules'
import { bodyConsentOf, bodyRecordWrites, currentCacheRound, currentConsentEpoch } from '@/companion/safety/bodyPrivacy'
import { isMinorAge } from '@/lib/age'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import type { Identity } from '@/services/account/identity'

// What the phone tells the server about its user with each request. The summary holds all of it and stays
// here; `trimForRequest` takes from it what one turn may share. Nothing in this file waits or reads a store.

export interface BodySummary {
  goal: Goal | null
  sex: Sex | null
  heightCm: number | null
  age: number | null
  heightAsked: boolean
  ageAsked: boolean
  latestKg: number | null
  latestDay: string | null
  prevKg: number | null
  firstKg: number | null
  fat: number | null
  todayKcal: number
  todayProtein: number
  lastMealKcal: number
  lastMealProtein: number
  goalKcal: number | null
  goalProtein: number | null
  trainedToday: boolean
  lastWorkoutAt: number | null
  weekTrained: number
  weekDays: number
  streak: number
  weights14: number[]
}

interface Person {
  name: string
  kind: string
  month: number
  day: number
}

export interface ClientSummary {
  call: string
  city: string
  alarm: { wakeOn: boolean; wake: string | null; bedOn: boolean; bed: string | null; permission: string }
  bodyFull: BodySummary | null
  consent: boolean
  minor: boolean
  paused: boolean
  notes: string[]
  people: Person[]
  /** The two counters as they stood before the sources were read. */
  consentEpoch: number
  /** The writes of the body record, by the name under which the server gets it. */
  ledgerVersion: number
}

export interface TrimmedSummary extends Omit<ClientSummary, 'bodyFull' | 'consent'> {
  now: string
  body: BodySummary | null
  bodyShared: boolean
  bodyConsentNeeded: boolean
}

/** Seven times 24 hours, unlike the weekly report's calendar days. */
const WEEK_MS = 7 * 24 * HOUR_MS
const MOST_LISTED = 6

/** null without consent, and while there is neither a goal nor a weight. */
export function summarizeBody(state: BodyState | null | undefined, now = Date.now()): BodySummary | null {
  if (!state || !bodyConsentOf(state.data.profile)) return null
  const { data, weights, sum, fatNow } = state
  const { profile, workouts } = data
  if (!profile.goal && !sum) return null

  const intake = todayIntake(data.meals, now)
  const lastMeal = recentMeal(data, now)
  const targets = sum && profile.goal ? dailyTargets(sum.kg, profile) : null
  const inWeek = (entries: { t: number }[]) => entries.filter(({ t }) => t >= now - WEEK_MS).length
  return {
    goal: profile.goal || null,
    sex: profile.sex || null,
    heightCm: profile.heightCm || null,
    age: profile.age || null,
    heightAsked: Boolean(profile.heightAsked),
    ageAsked: Boolean(profile.ageAsked),
    latestKg: sum?.kg ?? null,
    latestDay: sum && dayKey(sum.at),
    prevKg: weights.at(-2)?.v ?? null,
    firstKg: weights[0]?.v ?? null,
    fat: fatNow === null ? null : round1(fatNow),
    todayKcal: intake.kcal,
    todayProtein: intake.protein,
    lastMealKcal: lastMeal?.kcal ?? 0,
    lastMealProtein: lastMeal?.protein ?? 0,
    goalKcal: targets?.kcal ?? null,
    goalProtein: targets?.protein ?? null,
    trainedToday: trainedToday(data, now),
    lastWorkoutAt: workouts.at(-1)?.t ?? null,
    weekTrained: inWeek(workouts),
    weekDays: inWeek(weights),
    streak: streak(weights, now),
    weights14: weights.slice(-14).map(({ v }) => v),
  }
}

/** Each source may be missing: one that failed must not cost the request its context. */
export interface SummarySources {
  alarm?: AlarmPlan | null
  butler?: {
    notes: readonly { title: string; at?: string | null; done?: boolean; stays?: true }[]
    people: readonly Person[]
  } | null
  /** `partial`: only the record could be read, not its weights. */
  st?: (BodyState & { partial?: boolean }) | null
  perm?: string
  pref?: { call?: string; city?: string }
  consentEpoch?: number | null
  ledgerVersion?: number
  /** The consent changed while the sources were read. */
  dropBody?: boolean
}

/** What has rung comes last, and once: the server can't tell last week's 接孩子 from today's. */
function titlesToTell(notes: NonNullable<SummarySources['butler']>['notes']): string[] {
  const open = notes.filter(({ done, stays }) => !done && !stays)
  const hasRung = ({ at }: (typeof open)[number]) => !!at && Date.parse(at) <= Date.now()
  const coming = open.filter((note) => !hasRung(note)).map(({ title }) => title)
  const rung = new Set(open.filter(hasRung).map(({ title }) => title))
  return [...coming, ...[...rung].filter((title) => !coming.includes(title))].slice(0, MOST_LISTED)
}

export function assembleRaw(sources: SummarySources, fmtTime = fmt): ClientSummary {
  const { alarm, butler, st, perm, pref, dropBody } = sources
  const profile = st?.data.profile ?? {}
  return {
    call: pref?.call || DEFAULT_CALL,
    city: pref?.city ?? '',
    alarm: {
      wakeOn: Boolean(alarm?.wakeOn),
      wake: alarm?.wakeOn ? fmtTime(alarm.wakeHour, alarm.wakeMinute) : null,
      bedOn: Boolean(alarm?.bedOn),
      bed: alarm?.bedOn ? fmtTime(alarm.bedHour, alarm.bedMinute) : null,
      permission: typeof perm === 'string' ? perm : 'unknown',
    },
    bodyFull: dropBody || st?.partial ? null : summarizeBody(st),
    consent: !dropBody && bodyConsentOf(profile),
    minor: isMinorAge(profile.age),
    paused: Boolean(profile.paused),
    notes: titlesToTell(butler?.notes ?? []),
    people: (butler?.people ?? [])
      .slice(0, MOST_LISTED)
      .map(({ name, kind, month, day }) => ({ name, kind, month, day })),
    consentEpoch: sources.consentEpoch ?? currentConsentEpoch(),
    ledgerVersion: sources.ledgerVersion ?? bodyRecordWrites(),
  }
}

export interface CoachingSession {
  openCoachingSession(): void
  coachingOpen(): boolean
}

/** Consent alone sends nothing: the turn must be about the body. Such a turn opens the coaching session. */
export function shouldSendBody(
  { consent, text, minor }: { consent: boolean; text: string; minor: boolean },
  coach: CoachingSession,
): boolean {
  if (!consent || minor || !bodyTurn(text)) return false
  coach.openCoachingSession()
  return coach.coachingOpen()
}

/** The phone's own time, to the minute: 2025-03-01T08:05:00+08:00. */
export function localNow(date = new Date()): string {
  const ahead = -date.getTimezoneOffset()
  const offset = fmt(Math.floor(Math.abs(ahead) / 60), Math.abs(ahead) % 60)
  return `${dayKey(date.getTime())}T${fmt(date.getHours(), date.getMinutes())}:00${ahead < 0 ? '-' : '+'}${offset}`
}

/** Neither the body record nor the consent has changed since the summary was begun. */
const isCurrent = ({ ledgerVersion, consentEpoch }: ClientSummary) =>
  ledgerVersion === bodyRecordWrites() && consentEpoch === currentConsentEpoch()

export function trimForRequest(
  summary: ClientSummary,
  text: string,
  coach: CoachingSession,
  now = localNow(),
): TrimmedSummary {
  const { bodyFull, consent, ...shared } = summary
  const { minor } = summary
  return {
    ...shared,
    now,
    body: shouldSendBody({ consent, text, minor }, coach) && isCurrent(summary) ? bodyFull : null,
    bodyShared: consent,
    bodyConsentNeeded: !consent && !minor && bodyTurn(text),
  }
}

export interface SentAction {
  name: string
  ok: boolean
  label: string
  at: unknown
}

const MEASURED = /(?<!\d)\d+(?:\.\d+)?\s*(?:公斤|kg|斤|大卡|千卡|kcal|%)/gi

/** The labels go out with every turn, also those that share no body data, so they never hold its numbers. */
export function withRecentActions<Context extends object>(
  context: Context,
  actions: unknown,
): Context & { recentActions: SentAction[] } {
  const recentActions = listOf(actions)
    .map(fieldsOf)
    .filter(({ label }) => label)
    .slice(-MOST_LISTED)
    .map(({ name, ok, label, at }) => ({
      name: textOf(name),
      ok: Boolean(ok),
      label: cutText(textOf(label).replace(MEASURED, SOME_NUMBER), 40),
      at,
    }))
  return { ...context, recentActions }
}

// The last summary, kept so that a turn and its fallback, or two quick turns, read the sources only once.
let cached: { at: number; round: number; identity: Identity; summary: ClientSummary } | null = null

export function getSummaryCache(identity: Identity, maxAgeMs = 5000): ClientSummary | null {
  if (cached?.identity !== identity || cached.round !== currentCacheRound()) return null
  return Date.now() - cached.at < maxAgeMs ? cached.summary : null
}

/** False, and nothing is kept, for a summary that was begun before a weight was stored or the consent changed. */
export function setSummaryCache(identity: Identity, summary: ClientSummary): boolean {
  if (!isCurrent(summary)) return false
  cached = { at: Date.now(), round: currentCacheRound(), identity, summary }
  return true
}
