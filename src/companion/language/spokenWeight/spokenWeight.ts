import { STARTS_WITH_GOODS } from '../bodyNumbers/harmless'
import { WEIGHT_UNITS } from '../bodyNumbers/numberWords'
import { CLAUSE_MARKS, clausesWithMarks, withPausesMarked } from '../clauses'
import { CN_NUMERALS, cnCount, cnToNumber } from '../numerals'
import { anyOf, everyOf } from '../patterns'
import { givesAway, personIn, withoutBystanders } from '../whose'
import * as words from './weightWords'

export const WEIGHT_NOT_HEARD = '豆卷没听清是多少，比如「98.5 公斤」或者「197 斤」。'

// What the speaker weighs now. Any other number would be stored as today's weigh-in, so one counts only where the
// words before it lead to it.

export interface SpokenWeight {
  kg: number
  /** The number as it was said. */
  said: string
  /**
   * `told`: it has a unit, or a word such as 体重 leads to it. Any other counts only where a weight is expected. One that
   * the speaker seems to tell of themselves is `likely`, as in 我现在145, and leaves the phone no more than a told one.
   */
  is: 'told' | 'likely' | 'bare'
  /** 不对，是61公斤 takes the place of what was said before. */
  corrects: boolean
}

/** Clock times, and words whose 一 counts nothing. */
const NO_WEIGHT = everyOf(
  `一[下看直]|(?<=差)一点|(?<![\\d.])[012]?\\d(?:[:：]\\d\\d|点(?:\\d\\d?(?![\\d.]|\\s*(?:${WEIGHT_UNITS})))?)`,
)
/** A number with or without a unit, also 130多斤, 一百二十八斤半 and 一百三十斤八两. */
const NUMBER = new RegExp(
  `(\\d+(?:[.点]\\d+)?|[${CN_NUMERALS}百]+(?:点[${CN_NUMERALS}]{1,2})?)(?:\\s*(?:[多来几]\\s*)?(${WEIGHT_UNITS})(?:零?([\\d${CN_NUMERALS}])(?:两|(?=[${CLAUSE_MARKS}]|$))|(半))?)?`,
  'gi',
)
const ENDS_IN_PAUSE = /\S{4}\s+$/
const HAS_UNIT = anyOf(WEIGHT_UNITS)
/** What follows, with the first character of the next number. */
const UNTIL_NUMBER = new RegExp(`^[^\\d${CN_NUMERALS}百]*.?`)
/** Too large for a count of things, and for what a clock shows. */
const A_WEIGHT = anyOf('^(?:[4-9]\\d|[1-3]\\d\\d)(?!\\d)', '百|^[四五六七八九]十')
/** Nothing else that people tell without a unit has a decimal. */
const DECIMAL = /\.\d|十.?点/
/** 我七十八了 tells an age. */
const A_HUNDRED = /百|^\d{3}/
/** How many characters of a clause are looked at on each side of a number. */
const NEAR = 40
/** Nobody says more before telling a weight, and each number is held against the words around it. */
const LONGEST = 1000

/** Above this, people mean 斤 when they name no unit; sooner when they speak of 斤 elsewhere. */
const MOST_BARE_KG = 160
const MOST_BARE_KG_BESIDE_JIN = 100
const SPEAKS_JIN = /(?<!公)斤/

function kgOf([, number = '', unit, tenths, half]: RegExpExecArray, inJin: boolean): number | null {
  const isDigits = /^\d/.test(number)
  const value =
    ((isDigits ? Number(number.replace('点', '.')) : cnToNumber(number)) ?? 0) +
    (half ? 0.5 : 0) +
    (tenths ? cnCount(tenths) / 10 : 0)
  const isJin = unit ? unit === '斤' : value > (inJin || !isDigits ? MOST_BARE_KG_BESIDE_JIN : MOST_BARE_KG)
  const kg = isJin ? value / 2 : value
  return kg >= 30 && kg <= 250 ? Math.round(kg * 10) / 10 : null
}

function withoutSmallWords(text: string): string {
  let rest = text
  for (let end = rest.search(words.SMALL_WORD); end >= 0; end = rest.search(words.SMALL_WORD)) rest = rest.slice(0, end)
  return rest
}

/** Whom or what the next words are about when they don't say so. */
type Topic = 'speaker' | 'someone' | 'load' | 'goal'

function topicAfter(clause: string, topic: Topic): Topic {
  const isGoal = words.GOAL.test(clause)
  const person = personIn(clause)
  if (person) return person === 'speaker' && isGoal ? 'goal' : person
  if (topic !== 'speaker') return topic
  return isGoal ? 'goal' : words.LOAD.test(clause) ? 'load' : topic
}

interface Place {
  /** What stands between the number and the last one, or the start of the clause. */
  before: string
  behind: string
  topic: Topic
  withUnit: boolean
  /** 披萨吃了两片 151斤: the words before a pause may lead to no number. */
  isApart: boolean
}

/** null: it is no weight of the speaker's now. */
function kindOf({ before, behind, topic, withUnit, isApart }: Place): 'told' | 'bare' | null {
  const person = personIn(before)
  if (person === 'someone' || (!person && topic === 'someone')) return null
  if (!person && (words.OF_A_THING.test(behind) || STARTS_WITH_GOODS.test(behind))) return null
  if (words.NOT_NOW_BEHIND.test(behind)) return null
  // 我现在130人家说我胖 only looks like a count.
  if (!withUnit && words.OTHER_UNIT.test(behind)) return words.TELLS_OF_SPEAKER.test(before) ? 'bare' : null

  const sinceNow = before.replace(words.UNTIL_NOW, '')
  const lead = withoutSmallWords(sinceNow)
  if (words.NOT_MEANT.test(before) || words.PAST.test(sinceNow)) return null
  const reached = words.REACHED.test(behind) || words.NOW.test(before)
  if (words.ENDS_IN_UP_TO.test(lead)) {
    if (words.STILL_AHEAD.test(before) || (words.ENDS_IN_DOWN_TO.test(lead) && !reached)) return null
    // 减到一百五了 may be a price.
    return withUnit || !/[减降涨掉]/.test(lead) || words.NAMES_WEIGHT.test(before) ? 'told' : 'bare'
  }
  if (words.LOAD.test(lead) || (!isApart && words.ENDS_IN_OTHER.test(lead))) return null
  if (!lead) return (topic === 'load' && !person) || (topic === 'goal' && !reached) ? null : 'told'
  if (words.LEADS_TO_WEIGHT.test(lead) || ((withUnit || isApart) && words.SCALE.test(before))) return 'told'
  if (!(withUnit || isApart) || words.STILL_AHEAD.test(sinceNow)) return null
  // No word such as 体重 leads to the number, but the speaker tells how they are now: 我天天吃羊肉都130斤了.
  const speaksOfNow = person === 'speaker' || words.NOW.test(before)
  return speaksOfNow && (reached || lead.length < sinceNow.trimEnd().length) ? 'told' : 'bare'
}

function weightsIn(text: string): SpokenWeight[] {
  const speaksJin = SPEAKS_JIN.test(text)
  let ofWeight = words.OF_WEIGHT.test(text)
  const ofAnybody = !words.OWN.test(text)
  let topic: Topic = 'speaker'
  let corrects = false
  const said = withoutBystanders(withPausesMarked(text.slice(0, LONGEST))).replace(NO_WEIGHT, '…')
  const clauses = clausesWithMarks(said)
  return clauses.flatMap((clause, at) => {
    const next = (clauses[at + 1] ?? '').slice(0, NEAR)
    const found: SpokenWeight[] = []
    let end = 0
    for (const number of clause.matchAll(NUMBER)) {
      const before = clause.slice(Math.max(end, number.index - NEAR), number.index)
      end = number.index + number[0].length
      const behind = clause.slice(end, end + NEAR)
      corrects ||= words.CORRECTS.test(before)
      const withUnit = number[2] !== undefined
      const isAlone = A_WEIGHT.test(number[0]) && (corrects || words.ENDS_CLAUSE.test(behind))
      const isNamed = words.NAMES_WEIGHT.test(before) || (isAlone && (ofWeight || DECIMAL.test(number[0])))
      const kg = kgOf(number, speaksJin || isNamed)
      const [rest = ''] = UNTIL_NUMBER.exec(behind + next) ?? []
      const since = clause.slice(Math.max(0, number.index - NEAR), number.index)
      const isApart = ENDS_IN_PAUSE.test(since)
      const isOther =
        givesAway(rest) || words.OF_PRICE.test(since) || (ofAnybody && words.ASKED_OF_ANYBODY.test(behind))
      const kind = isOther ? null : kindOf({ before, behind, topic, withUnit, isApart })
      if (kg !== null && kind) {
        const isOfNow = words.NOW.test(before) || (/^[我俺]/.test(before) && A_HUNDRED.test(number[0]))
        const isLikely = ofWeight || words.TELLS_OF_SPEAKER.test(before) || (isAlone && isOfNow)
        const is = kind === 'told' && (withUnit || isNamed) ? 'told' : isLikely ? 'likely' : 'bare'
        found.push({ kg, said: number[0], is, corrects })
        ofWeight ||= is === 'told'
      }
      topic = topicAfter(before, topic)
    }
    corrects ||= words.CORRECTS.test(clause.slice(end))
    topic = topicAfter(clause, topic)
    return found
  })
}

/** No clock shows such a number. */
const WHOLE = '(?<![\\d.])(?:[3-9]\\d|[1-3]\\d\\d)'
const TENTHS = `\\d{1,2}(?:\\s*(?:${WEIGHT_UNITS}))?[了啦吧啊呀哦]*\\s*`
const TYPED_POINT = new RegExp(`(${WHOLE})[。．](?=${TENTHS}(?:[${CLAUSE_MARKS}]|$))`, 'i')
const TYPED_COMMA = new RegExp(`^(\\s*${WHOLE})[，,](?=${TENTHS}$)`, 'i')
/** 体重98。5 and 98，5公斤, from a Chinese keyboard. Where no weight is expected, 45，50 may be any two numbers. */
export function withPoint(text: string, isWeight = HAS_UNIT.test(text)): string {
  const said = text.replace(TYPED_POINT, '$1.')
  return isWeight ? said.replace(TYPED_COMMA, '$1.') : said
}

/** To the coach's 多少斤？ a bare number above a hundred is no 公斤. */
export const inJin = (answer: string) =>
  withPoint(answer, true)
    .trim()
    .replace(
      /^\D{0,4}(?:[1-3]\d\d(?:\.\d+)?|[一二两三]百[零一二三四五六七八九十点]*)(?=[了吧啊呀哦]*(?:[，,。！!]|$))/,
      '$&斤',
    )

/** What the speaker weighs now; a correction goes before what it corrects. */
export function spokenWeight(text: string): SpokenWeight | null {
  const weights = weightsIn(text)
  const told = weights.filter(({ is }) => is === 'told')
  const sure = told.filter(({ said, corrects }) => corrects || HAS_UNIT.test(said))
  const candidates = [sure, told, weights].find((some) => some.length) ?? []
  return candidates.filter(({ corrects }) => corrects).at(-1) ?? candidates[0] ?? null
}

/** In kg, where a weight is expected. */
export const parseWeight = (text: string): number | null => spokenWeight(text)?.kg ?? null

/** Without a unit, 129.4 is 公斤 after 130 公斤, and 斤 after 65. */
export function weightAfter(text: string, lastKg: number): number | null {
  const { kg = null, said = '' } = spokenWeight(withPoint(text, true)) ?? {}
  if (HAS_UNIT.test(said)) return kg
  const readings = [`${said}斤`, `${said}公斤`].flatMap((reading) => parseWeight(reading) ?? [])
  return readings.sort((one, other) => Math.abs(one - lastKg) - Math.abs(other - lastKg))[0] ?? null
}

/** On a page that asks for 斤 or 公斤. */
export const typedWeight = (text: string, lastKg?: number): number | null =>
  lastKg ? weightAfter(text, lastKg) : parseWeight(inJin(text))
