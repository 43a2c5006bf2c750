import { isNamed } from '@/companion/language/bookTalk'
import { type Part, partsOf } from '@/companion/language/errands/errands'
import { withoutSmallWords } from '@/companion/language/smallWords'
import { weightAfter } from '@/companion/language/spokenWeight/spokenWeight'
import type { Clock } from '@/companion/language/times/findTimeWords'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { namedTime } from '@/companion/language/times/namedTime'
import { asSaid, type ClockTime, timeAgrees } from '@/companion/language/times/timeAgrees'
import { nextOccurrence } from '@/companion/language/times/when'
import { wantedTime } from '@/companion/language/wakePlan/wantedTime'
import { ALARM_CHANNEL, BUTLER_CHANNEL } from '@/constants/notificationKinds'
import { fmtClock } from '@/lib/clock'
import type { NotificationChannel } from '@/platform/contract'
import type { DroppedClaim } from './binding'
import { isBareDone } from './claims'
import { plainly } from './claimWords'
import { askOf, namesTime, spokenTopics, type TopicGroup, topicGroupsOf } from './topics'

// 闹钟定好了吗 is answered with 定好了，明早七点叫你, and nothing is done in that turn. Such an answer is held against what
// the phone already keeps. It is told only where that proves it: who is told of a call that won't come sleeps on.

export interface Standing {
  /** Notifications are allowed, and those of alarms not switched off. */
  mayRing: boolean
  /** The same for notes and dates. */
  mayRemind: boolean
  /** null while it is off. */
  wake: Clock | null
  bed: Clock | null
  /** Those that are open. */
  notes: readonly { title: string; at: string | null }[]
  people: readonly { name: string; kind: string; month: number; day: number }[]
  city: string
  /** Today's weight, in kg. */
  kg: number | null
  /** When something was eaten today. */
  meals: readonly Date[]
  /** Today. */
  trained: boolean
  /** What was done in the last minutes, oldest first. */
  recent: readonly { name: string; ok: boolean; label: string }[]
}

/** open: nothing speaks against it, and nothing but the question for it. */
type Verdict = 'true' | 'open' | 'false'

interface Talk {
  claim: string
  said: string
  /** What the user asks the phone for. */
  parts: readonly Part[]
  isQuestion: boolean
  now: Date
}

const QUESTION = /[吗么没不呢吧?？]$|(.)[没不]\1|没有|还是|几[点号]|什么|啥|谁|哪|多少|多久|是不是|时间$/
/** 六点半行吗 asks for something. */
const POLITE_END = /(?:吧|(?:[好行成]|可以)[吗么]|行不行|好不好)?[。！!?？]*$/
const CHANGED = /[改换调挪]|推迟|提前到/
/** 提醒你关火 switches nothing off. */
const isOff = (claim: string) =>
  /(?:取消|[关撤删停划忘去])[掉除好]?了?[。！!～~\s]*$|不再?(?:[叫喊]|提醒)/.test(
    claim.replace(/(?<!不再?)提醒你.*/, ''),
  )
const OF_BEDTIME = /睡|上床|躺下|休息/
const OF_WAKING = /[叫喊]你|叫醒|起床|闹[钟铃]/

const verdict = (isTrue: boolean): Verdict => (isTrue ? 'true' : 'false')

/** The last of these deeds has succeeded. */
const wasDone = ({ recent }: Standing, tools: readonly string[], of = '') => {
  const last = recent.filter(({ name }) => tools.includes(name)).at(-1)
  return !!last?.ok && last.label.includes(of)
}

// ---- Notes and dates

interface Entry {
  title: string
  at: Date | null
  /** A yearly date, of which one is reminded some days before. */
  isDate?: true
}

const entriesOf = ({ notes, people }: Standing, now: Date): Entry[] => [
  ...notes.map(({ title, at }) => ({ title, at: at ? new Date(at) : null })),
  ...people.map(({ name, kind, month, day }) => ({
    title: name + kind,
    at: nextOccurrence(month, day, now).date,
    isDate: true as const,
  })),
]

/** Who speaks of 电费 may mean 交电费. */
const isHinted = ({ title }: Entry, text: string) =>
  [...title].some((_, at) => at > 0 && text.includes(title.slice(at - 1, at + 1)))

const thingIn = withoutSmallWords(
  [
    '提醒|闹[钟铃]|[叫喊]|记[下上住好着得了来]*|备忘录?里?|已经?|都|也|没|忘|别|不|有|还?在|还是|[会就](?=[叫喊提准])|放心|以后|每天|天天|刚才|让',
    '(?:[存设定排改换删撤关办弄搞]|取消|安排)(?:[好掉上下完]*了|[好掉])',
    '[你您]|[我俺](?![妈爸爷奶哥姐弟妹老])|那?[条件]|事[情儿]?|吗|呢|响|还有多久|是(?=[。？?]?$)|是?(?:几点|什么|啥|哪天?)',
  ].join('|'),
)
/** 提前三天和一天提醒你, 提前提醒你: what every date gets. */
const DAYS_BEFORE = /提前(?:.{1,8}天|(?=提醒))/
/** What the words speak of, the 电费 of 电费记下了; empty for 明天三点提醒你. */
const thingOf = (text: string, now: Date) => thingIn(namedTime(text.replace(DAYS_BEFORE, ''), now).rest)

/** The entry is what the claim tells of, and as the user asked for it. */
function isToldOf({ title, at, isDate }: Entry, { claim, said, parts, now }: Talk, mayRemind: boolean): boolean {
  if (!isDate && at && at <= now) return false
  // A note rings once, at its own moment.
  const isOther = !isDate && (/提前/.test(claim) || (/每|天天/.test(claim) && !title.includes('每')))
  if (claim.includes('提醒') && (!mayRemind || !at || isOther)) return false
  const asked = parts.flatMap(({ errand }) => (errand ? [errand.kind === 'note' ? errand.note : null] : []))
  if (asked.some((note) => note?.title !== title || note.at?.getTime() !== at?.getTime())) return false
  return [claim.replace(DAYS_BEFORE, ''), said.replace(/哪一?天|几[点号]|生日|[等待]?一?会儿?/g, '')].every((text) =>
    at ? namedTime(text, now).mayBe(at) : !timePhrasesOf(text, now).length,
  )
}

function ofNote(talk: Talk, phone: Standing): Verdict {
  const { claim, said, isQuestion, now } = talk
  const own = thingOf(claim, now)
  const thing = own || thingOf(said, now)
  const entries = entriesOf(phone, now)
  if (isOff(claim)) {
    if (entries.some((entry) => isHinted(entry, claim + said))) return 'false'
    if (own) return 'true'
    return thing || wasDone(phone, ['forget_note']) ? 'open' : 'false'
  }
  // 明早八点提醒你 is held against the entry that the question hints at. Other words in it are no title: 具体几点来着.
  if (!own && isQuestion && timePhrasesOf(claim, now).length) {
    const hinted = entries.filter((entry) => isHinted(entry, said))
    const meant = hinted.length || !namesTime(claim, now) ? hinted : entries
    return verdict(meant.some((entry) => isToldOf(entry, talk, phone.mayRemind)))
  }
  if (!thing) return wasDone(phone, ['remember_note']) ? 'open' : 'false'
  if (!entries.some((entry) => isNamed(entry.title, thing) && isToldOf(entry, talk, phone.mayRemind))) return 'false'
  return own || isQuestion || talk.parts.some(({ errand }) => errand) ? 'true' : 'open'
}

// ---- Alarms

function ofAlarm({ claim, said, parts, isQuestion, now }: Talk, phone: Standing): Verdict {
  const isBed = OF_BEDTIME.test(claim) || (!OF_WAKING.test(claim) && OF_BEDTIME.test(said))
  const alarm = isBed ? phone.bed : phone.wake
  if (isOff(claim)) {
    const both = OF_BEDTIME.test(claim) && OF_WAKING.test(claim)
    const isOff = both ? !phone.wake && !phone.bed : !alarm
    // 吃药的闹钟 is a reminder.
    return verdict(isOff && !entriesOf(phone, now).some((entry) => isHinted(entry, claim + said)))
  }
  if (!alarm || !phone.mayRing) return 'false'
  const agrees = (time: ClockTime | null) => !!time && timeAgrees(time, alarm.hour, alarm.minute)
  const timesIn = (text: string) =>
    timePhrasesOf(text, now).filter(({ clock, minutesLater }) => clock !== undefined || minutesLater !== undefined)
  const told = timesIn(claim)
  // 今晚七点叫我 is no morning call.
  const wanted = wantedTime(said, isBed)
  const isOnce = parts.some(({ errand }) => errand?.kind === 'alarm' && errand.once)
  const isOther = wanted ? !agrees(wanted) : !isQuestion && timesIn(said).length > 0
  if (isOnce || isOther || !told.every((time) => agrees(asSaid(time)))) return 'false'
  if (!CHANGED.test(claim)) return told.length ? 'true' : 'open'
  const wasSet = wasDone(phone, ['set_alarm', 'cancel_alarm'], fmtClock(alarm.hour, alarm.minute))
  return verdict(wasSet && (isQuestion || !!wanted))
}

/** 闹钟定好了吗 or 几点叫我, but not 菜好了会叫我吗 or 我老婆叫我带点吃的，有啥. */
export const asksWhatRings = (said: string): boolean =>
  QUESTION.test(said.trim()) &&
  askOf(said).asksOfKept &&
  !/餐|菜|做好|号/.test(said) &&
  /闹[钟铃]|(?<!了.{0,2})[叫喊]醒?[我俺](?:起[床来]?)?[没不]?(?:[吗么吧呢啊呀嘛的]|来着|[^\p{L}\d]|$)/u.test(said)

/** 每天 07:00 起床, in an answer. */
export const tellsWhatRings = (clause: string): boolean =>
  (OF_WAKING.test(clause) || OF_BEDTIME.test(clause)) && namesTime(clause) && !isOff(clause)

/** Where something is set that 记得叫我哦 or 每天 07:00 起床 may mean. What can't be read may not be set. */
export function ringsFor(text: string, phone: Standing | null, now = new Date()): NotificationChannel[] {
  if (!phone) return []
  const { rest, mayBe } = namedTime(text, now)
  const once = entriesOf(phone, now).flatMap((entry) => ((rest === text || isHinted(entry, text)) && entry.at) || [])
  const daily = [phone.wake, OF_BEDTIME.test(text) && phone.bed].flatMap((alarm) => alarm || [])
  const inWeek = [0, 1, 2, 3, 4, 5, 6, 7].flatMap((day) =>
    daily.map(({ hour, minute }) => new Date(new Date(now).setHours(24 * day + hour, minute))),
  )
  const isMeant = (at: Date) => at > now && mayBe(at)
  return [...(inWeek.some(isMeant) ? [ALARM_CHANNEL] : []), ...(once.some(isMeant) ? [BUTLER_CHANNEL] : [])]
}

// ---- The body

function ofWeight({ claim, said }: Talk, { kg }: Standing): Verdict {
  if (kg === null || /昨|前天|上[周次个]/.test(claim + said)) return 'false'
  const numbers = [claim, said].flatMap((text) => weightAfter(text, kg) ?? [])
  return numbers.length ? verdict(numbers.every((number) => Math.abs(number - kg) < 0.1)) : 'open'
}

const MEALS: [name: RegExp, from: number, to: number][] = [
  [/早[饭餐点]/, 4, 11],
  [/[午中][饭餐]/, 10, 16],
  [/晚[饭餐]|夜宵/, 16, 24],
]

function ofMeal({ claim, said }: Talk, { meals }: Standing): Verdict {
  const [, from, to] = MEALS.find(([name]) => name.test(claim + said)) ?? [null, 0, 24]
  return meals.some((at) => at.getHours() >= from && at.getHours() < to) ? 'open' : 'false'
}

function verdictOn({ id, tools }: TopicGroup, talk: Talk, phone: Standing): Verdict {
  if (id === 'alarm') return ofAlarm(talk, phone)
  if (id === 'note') return ofNote(talk, phone)
  if (id === 'city' && phone.city) return verdict(talk.claim.includes(phone.city))
  if (!['weight', 'meal', 'workout'].includes(id)) return wasDone(phone, tools) ? 'open' : 'false'
  if (isOff(talk.claim)) return 'false'
  if (id === 'weight') return ofWeight(talk, phone)
  if (id === 'meal') return ofMeal(talk, phone)
  return phone.trained ? 'open' : 'false'
}

/**
 * For a turn in which the phone did nothing. `onlyWords`: the server did nothing either. `told` are the claims that are
 * true all the same, `dropped` those that name nothing and are not, and `rest` all others.
 */
export function standingClaims(
  claims: readonly string[],
  said: string,
  phone: Standing,
  onlyWords = true,
  now = new Date(),
) {
  const parts = partsOf(said, now)
  const isQuestion = QUESTION.test(said.trim()) && !parts.some(({ errand }) => errand)
  // 定个八点半的 names no alarm, and asks for something all the same.
  const isWish = onlyWords && namesTime(said, now) && !QUESTION.test(said.trim().replace(POLITE_END, ''))
  const asked = spokenTopics(said)
  const askedAlarm = asked.filter(({ id }) => id === 'alarm')
  const judged = claims.map((text) => {
    const claim = plainly(text)
    const named = topicGroupsOf(claim)
    const own = named.length || !claim.includes('提醒') ? named : topicGroupsOf('记事')
    const isBare = own.every(({ id }) => id === 'note') && !thingOf(claim, now)
    // 记下了 may be said of anything, and 十一点提醒你 of the bedtime too.
    const isUnnamed = !named.length || (isBare && !timePhrasesOf(claim, now).length)
    const meant = isUnnamed ? asked : isBare ? askedAlarm : []
    const groups = meant.length ? meant : own
    const verdicts = groups.map((group) => verdictOn(group, { claim, said, parts, isQuestion, now }, phone))
    const verdict = (['true', 'open'] as const).find((one) => verdicts.includes(one)) ?? 'false'
    if (!groups.length && !(isWish && isBareDone(claim) && !isOff(claim))) return { text, isUnnamed, verdict: null }
    return { text, isUnnamed, topic: groups[0]?.name ?? '', verdict }
  })
  const verdicts = judged.flatMap(({ verdict }) => verdict ?? [])
  // 定好了，明早八点叫你 is one answer: where a part of it is wrong, the rest misleads. What is about nothing that the phone
  // does, as 晚上十点就关了, is no claim.
  const isTrue = !verdicts.includes('false') && (isQuestion || verdicts.includes('true') || !verdicts.length)
  if (isTrue) return { told: [...claims], dropped: [], rest: [] }
  const dropped = judged.flatMap(({ text, isUnnamed, topic }): DroppedClaim[] =>
    isUnnamed && topic !== undefined ? [{ text, why: 'no_receipt', topic }] : [],
  )
  return { told: [], dropped, rest: claims.filter((claim) => !dropped.some(({ text }) => text === claim)) }
}
