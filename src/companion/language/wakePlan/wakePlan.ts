import { alarmTalk, isAboutAlarms } from '../times/alarmTalk'
import { dayPartsIn } from '../times/hours'
import { BED_WORDS, CLOCK_TIME, type Clock, parseClock, partBedAndWake, splitTimeClauses } from '../times/timeClauses'
import { BED_REMINDER, cleanWakeTalk } from './wakeCleaning'
import { readOff, type WakeOff } from './wakeOff'

// When to be woken and when to be sent to bed, said in one breath and often with second thoughts.

export interface WakeTimes {
  off?: undefined
  /** Both null when only a bedtime was given. */
  hour: number | null
  minute: number | null
  bed?: Clock
}

export type { WakeOff }

export type WakePlan = WakeTimes | WakeOff

// ---- Requests that set no time

/** 叫我小明 tells the name to use. */
const CALL_ME_NAME = /(?:叫|喊|称呼|称)我(?![了啦吧呗起醒的呀哦嘛呢么下])[\u4e00-\u9fa5A-Za-z]/
const NOT_A_NAMING = /睡觉|上床|起床|早起|叫醒|闹钟|叫我起|[点:：]/

const WIDE_STOP_BED = /(?:别|不要|不用)\s*再?提醒[我俺]?\S{0,2}睡/
const DONT_WAKE = /(?:别|不要|不用)\s*(?:叫醒[我俺]|[叫喊][我俺]起)/

// ---- What one clause says

type Errand = 'wake' | 'bed'

const RISING = /起床|叫醒|叫我起|起来/
const WAKE_TOPIC = /起床|叫醒|叫[我俺]起|闹钟|起来/
const WAKE_REQUEST = /起床|叫醒|叫我|闹钟|起来/
const ANY_ERRAND = /睡|起床|叫醒|叫[我俺]|闹钟|起来/
/** 提醒我午睡; but in 上午睡一会儿 the word is 上午. */
const NAP = /(?<![上中下])午睡|午觉/

const CORRECTION_WORDS = /不对|不是|错[了啦]|改[成为到口]|换成|算了|还是|改一下|说岔了|口误/
const CORRECTION_START = /^\s*(?:不对|不是|错了|改[成为到]|换成|算了|还是)/
/** What follows was misheard or set by mistake: 你听成八点了, 别设成八点. */
const MISHEARD_TAIL = /(?:[听当记写弄搞看错认]成了?|(?:[你别错]|不是)设成|理解成了?|认作|[而并]不是)\s?$/
/** All characters but those of the words for a part of the day, such as 凌晨 or 晚上. */
const NOT_OF_A_DAY_PART = /[^凌晨半夜后深里午间晚上今明早下中]/g

/** Beside a bedtime these rule the wake-up call out: 不是让你叫我起床, 不要设闹钟. */
const WAKE_DENIALS = [
  /^[并而也]?不是\s*[^，,。叫喊睡]{0,8}起[床来]/,
  /^(?:[并而也]?不是|也不|不要|别|不用)\s*说?\s*(?:[让要]你)?[^，,。叫喊]{0,8}[叫喊][我俺]\S{0,8}(?:起[床来]|醒)/,
  /(?:不[要用]?|别)\s*[设定排开]?\s*(?:起床|叫醒)\s*的?\s*闹钟/,
  /(?:不[要用]?|别)\s*[设定排开]\s*闹钟/,
  /不是(?:[让要]你)?\s*叫[我俺]\s*起/,
]

const isAboutBed = (clause: string) => BED_WORDS.test(clause) && !RISING.test(clause)

function endsOnBed(clause: string): boolean {
  const lastOf = (...words: string[]) => Math.max(...words.map((word) => clause.lastIndexOf(word)))
  return lastOf('睡', '躺下', '上床') > lastOf('起床', '叫醒', '起来', '闹钟')
}

/** The clause's times, but for those that are told as a mishearing (你听成八点). */
function timesMeant(clause: string, previous: string): RegExpExecArray[] {
  const continuesMishearing = MISHEARD_TAIL.test(previous) && !ANY_ERRAND.test(clause)
  return [...clause.matchAll(CLOCK_TIME)].filter(
    ({ index }) =>
      !MISHEARD_TAIL.test(clause.slice(Math.max(0, index - 4), index)) && !(continuesMishearing && index < 3),
  )
}

// ---- Which half of the day

const AT_NOON = /中午|上午|白天|午饭/
/** With one of these words the hour is settled already, and a correction is not moved to the afternoon. */
const BEFORE_NOON_AS_SAID = /早上|早晨|上午|明早|凌晨|半夜|深夜|夜里|午夜|夜间|晚上|今晚|明晚|今夜/

/** A bedtime from 6 to 12 without a word for the part of the day is in the evening. */
function asBedtime(time: Clock): Clock {
  return time.hour >= 6 && time.hour <= 12 ? { ...time, hour: (time.hour + 12) % 24 } : time
}

/** A correction stays in the part of the day of the time that it replaces: 晚上十一点，改成十二点. */
function asCorrection(time: Clock, before: Clock, errand: Errand, context: string): Clock {
  const evening = before.hour >= 18
  if (time.hour === 12) return evening && !AT_NOON.test(context) ? { ...time, hour: 0 } : time
  const pastMidnight = evening && errand === 'bed' && time.hour <= 4
  if (before.hour < 12 || time.hour === 0 || time.hour > 12 || pastMidnight) return time
  return BEFORE_NOON_AS_SAID.test(context) ? time : { ...time, hour: time.hour + 12 }
}

const isByDay = (time: Clock | undefined) => time !== undefined && time.hour >= 6 && time.hour < 18

// ---- The walk through the clauses

/** The time for each errand, as last corrected; none for 六点到七点叫我. `wakeDenied`: no wake-up call is wanted. */
function readTimes(text: string): Partial<Record<Errand, Clock>> & { wakeDenied: boolean } {
  const clauses = splitTimeClauses(text).flatMap(partBedAndWake)
  const mentionsBed = BED_WORDS.test(text)
  const impliedDayPart = NAP.test(text) ? '中午' : ''

  const found: Partial<Record<Errand, Clock>> = {}
  let wakeDenied = false
  let ambiguous = false
  let lastErrand: Errand | null = null
  let correctionPending = false
  // What a clause without a time of its own hands on to the next time: 晚上提醒我睡觉，十一点.
  let carriedWords = ''
  let carriedErrand: Errand | null = null

  for (const [place, clause] of clauses.entries()) {
    if (mentionsBed && WAKE_DENIALS.some((denial) => denial.test(clause.trim()))) {
      wakeDenied = true
      correctionPending = false
      continue
    }

    const times = timesMeant(clause, clauses[place - 1] ?? '')
    const corrects: boolean = correctionPending || CORRECTION_WORDS.test(clause)
    const aboutBed = isAboutBed(clause)
    correctionPending = corrects && !times.length

    if (!times.length) {
      if (aboutBed || WAKE_TOPIC.test(clause)) {
        lastErrand = carriedErrand = aboutBed ? 'bed' : 'wake'
        carriedWords = clause.replace(CLOCK_TIME, '').replace(NOT_OF_A_DAY_PART, '')
      }
      continue
    }

    const namesNoErrand = !aboutBed && !WAKE_REQUEST.test(clause)
    if (namesNoErrand && !corrects && CORRECTION_START.test(clauses[place + 1] ?? '')) {
      carriedWords = clause.replace(CLOCK_TIME, '')
      continue
    }

    const goesOnAboutBed: boolean = carriedErrand === 'bed' || (corrects && lastErrand === 'bed')
    const errand: Errand = aboutBed || (namesNoErrand && goesOnAboutBed) ? 'bed' : 'wake'
    // The evening of 今晚早点睡，七点叫我 is the bedtime's alone.
    const carriesOver = carriedErrand === null || carriedErrand === errand
    const context = dayPartsIn(carriesOver ? carriedWords + clause : clause) || impliedDayPart
    const eveningImplied = errand === 'bed' && !context

    for (const match of times) {
      const before = found[errand]
      const said = parseClock(match, context)
      if (!said) continue
      if (before && !corrects) {
        ambiguous ||= said.hour % 12 !== before.hour % 12 || said.minute !== before.minute
        continue
      }
      const time = eveningImplied && !isByDay(before) ? asBedtime(said) : said
      found[errand] = before ? asCorrection(time, before, errand, context) : time
    }
    lastErrand = endsOnBed(clause) ? 'bed' : errand
    carriedWords = ''
    carriedErrand = null
  }
  return ambiguous ? { wakeDenied } : { ...found, wakeDenied }
}

function planIn(text: string, noWake: boolean, said = text): WakePlan | null {
  if (CALL_ME_NAME.test(text) && !NOT_A_NAMING.test(text)) return null

  const hasTime = text.search(CLOCK_TIME) >= 0
  const bedWanted = hasTime && BED_REMINDER.test(text) && !WIDE_STOP_BED.test(text)
  const { off, rest } = readOff(text, said)
  if (off && (off.bedOff || !bedWanted)) return off
  if (!hasTime) return null

  const { wake, bed, wakeDenied } = readTimes(bedWanted ? text : rest)
  if (!bed) return wake ?? null
  const dropWake = noWake || wakeDenied || (bedWanted && DONT_WAKE.test(text))
  return wake && !dropWake ? { ...wake, bed } : { hour: null, minute: null, bed }
}

/** null when there is nothing to set, or the user says what to call them (叫我小明). */
export function parseWake(said: string): WakePlan | null {
  const { text, noWake } = cleanWakeTalk(said)
  const asked = alarmTalk(text)
  return asked === null ? null : planIn(asked, noWake, text)
}

/**
 * Only for words for which `parseWake` gives null. True when they do speak of a change of the alarms, but it stays
 * open which one, or whether it is wanted: 下雨就别叫我起床.
 */
export function isUnclearWake(said: string): boolean {
  const { text, noWake } = cleanWakeTalk(said)
  return (isAboutAlarms(text) && text.search(CLOCK_TIME) >= 0) || planIn(text, noWake) !== null
}

// ---- The confirmation

function periodOf(hour: number): string {
  if (hour === 0) return '半夜'
  if (hour < 6) return '凌晨'
  if (hour < 12) return '上午'
  if (hour === 12) return '中午'
  return hour < 18 ? '下午' : '晚上'
}

function spoken({ hour, minute }: Clock, period = periodOf(hour)): string {
  return `${period}${hour % 12 || 12}点${minute === 30 ? '半' : minute ? `${minute}分` : ''}`
}

export function wakeConfirm(plan: WakePlan): string {
  if (plan.off) {
    if (plan.wakeKeep) return '好，不提醒你睡觉了，叫醒没动。'
    // The call is a daily one: who asked for one morning off must hear that it doesn't come back by itself.
    return '好，明早不叫你了，睡个懒觉。每天的叫醒会一直关着，要叫再跟我定一次。'
  }

  const { hour, minute, bed } = plan
  const parts: string[] = []
  if (hour !== null) {
    parts.push(`${spoken({ hour, minute: minute ?? 0 }, hour >= 6 && hour < 12 ? '明早' : periodOf(hour))}叫你`)
  }
  if (bed) parts.push(`${spoken(bed)}提醒你睡觉`)
  return `好，记下了，${parts.join('，')}。`
}
