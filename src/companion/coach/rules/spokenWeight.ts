import { STARTS_WITH_GOODS } from '@/companion/language/bodyNumbers/harmless'
import { clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { CN_NUMERALS, cnToNumber } from '@/companion/language/numerals'
import { anyOf, everyOf } from '@/companion/language/patterns'
import { round1 } from './units'
import * as words from './weightWords'
import { givesAway, personIn, withoutBystanders } from './whose'

export const WEIGHT_NOT_HEARD = '豆卷没听清是多少，比如「98.5 公斤」或者「197 斤」。'

// What the speaker weighs now. Any other number would be stored as today's weigh-in, so one counts only where the
// words before it lead to it. The masking of body numbers is the opposite on purpose: in doubt it takes a number for one.

export interface SpokenWeight {
  kg: number
  /** Said with 斤 or 公斤. A bare number may be anything, and counts only where a weight is expected. */
  withUnit: boolean
  /** A word such as 体重 leads to it: of 我175，体重150 the second number is the weight. */
  named: boolean
}

interface Reading extends SpokenWeight {
  corrects: boolean
}

const UNIT = '公斤|kg|KG|千克|斤'
/** Clock times, and words whose 一 counts nothing. */
const NO_WEIGHT = everyOf(
  `一[下看直]|(?<=差)一点|(?<![\\d.])[012]?\\d(?:[:：]\\d\\d|点(?:\\d\\d?(?![\\d.]|\\s*(?:${UNIT})))?)`,
)
/** A number with or without a unit, also 130多斤 and 一百二十八斤半. */
const NUMBER = new RegExp(
  `(\\d+(?:\\.\\d+)?|[${CN_NUMERALS}百]+(?:点[${CN_NUMERALS}]{1,2})?)(?:\\s*(?:[多来几]\\s*)?(${UNIT})(半?))?`,
  'g',
)
/** What follows, with the first character of the next number. */
const UNTIL_NUMBER = new RegExp(`^[^\\d${CN_NUMERALS}百]*.?`)
/** How many characters of a clause are looked at on each side of a number. */
const NEAR = 40
/** Far more than anybody says. */
const MOST_CLAUSES = 500

/** Above this, people mean 斤 when they name no unit; sooner when they speak of 斤 elsewhere. */
const MOST_BARE_KG = 160
const MOST_BARE_KG_BESIDE_JIN = 100
const SPEAKS_JIN = /(?<!公)斤/
const OWN_WORDS = anyOf('[我俺]|本人|自己', words.NOW.source)

function kgOf([, number = '', unit, half]: RegExpExecArray, speaksJin: boolean, isNamed: boolean): number | null {
  const isDigits = /^\d/.test(number)
  // Without a unit, 一百四 may be a price; as a weight it is in 斤.
  if (!unit && !isDigits && !isNamed) return null
  const value = ((isDigits ? Number(number) : cnToNumber(number)) ?? 0) + (half ? 0.5 : 0)
  const isJin = unit ? unit === '斤' : value > (speaksJin || !isDigits ? MOST_BARE_KG_BESIDE_JIN : MOST_BARE_KG)
  const kg = isJin ? value / 2 : value
  return kg >= 30 && kg <= 250 ? round1(kg) : null
}

function withoutSmallWords(text: string): string {
  let rest = text
  for (let end = rest.search(words.SMALL_WORD); end >= 0; end = rest.search(words.SMALL_WORD)) rest = rest.slice(0, end)
  return rest
}

/** Whom or what the next words are about when they don't say so. */
type Topic = 'speaker' | 'someone' | 'goal'

function topicAfter(clause: string, topic: Topic): Topic {
  const isGoal = words.GOAL.test(clause) && !words.GOAL_REACHED.test(clause)
  const person = personIn(clause)
  if (person) return person === 'speaker' && isGoal ? 'goal' : person
  return isGoal && topic === 'speaker' ? 'goal' : topic
}

interface Place {
  /** What stands between the number and the last one, or the start of the clause. */
  before: string
  behind: string
  topic: Topic
  withUnit: boolean
}

function tellsOwnWeight({ before, behind, topic, withUnit }: Place): boolean {
  const person = personIn(before)
  const namesSpeaker = person === 'speaker'
  if (!namesSpeaker) {
    if (topic === 'someone' || person) return false
    if (words.OF_A_THING.test(behind) || STARTS_WITH_GOODS.test(behind)) return false
  }
  if (words.ASKED_OR_GONE.test(behind) || words.GOAL_BEHIND.test(behind)) return false
  if (!withUnit && words.OTHER_UNIT.test(behind)) return false

  const lead = withoutSmallWords(before)
  const sinceNow = before.replace(words.UNTIL_NOW, '')
  if (words.NOT_MEANT.test(before) || words.GOAL_WORD.test(before) || words.LOAD.test(lead)) return false
  if (words.PAST.test(sinceNow) || words.ENDS_IN_PAST.test(lead)) return false

  const reached = words.REACHED.test(behind) || words.AT_LAST.test(before)
  if (words.ENDS_IN_UP_TO.test(lead)) {
    return !words.STILL_AHEAD.test(before) && (reached || !words.ENDS_IN_DOWN_TO.test(lead))
  }
  if (words.ENDS_IN_CHANGE.test(withoutSmallWords(sinceNow)) || words.ENDS_IN_DENIAL.test(lead)) return false
  if (!lead) return topic !== 'goal' || reached || words.NOW.test(before)
  if (words.LEADS_TO_WEIGHT.test(lead)) return true
  // No word such as 体重 leads to the number, but the speaker tells how they are now: 我天天吃羊肉都130斤了.
  const speaksOfNow = (namesSpeaker || words.NOW.test(before)) && (reached || lead.length < before.trimEnd().length)
  return withUnit && speaksOfNow && !words.STILL_AHEAD.test(sinceNow)
}

function weightsIn(text: string): Reading[] {
  const speaksJin = SPEAKS_JIN.test(text)
  const ofAnybody = !OWN_WORDS.test(text)
  let topic: Topic = 'speaker'
  let corrects = false
  const clauses = clausesWithMarks(withoutBystanders(withPausesMarked(text)).replace(NO_WEIGHT, '…')).slice(
    0,
    MOST_CLAUSES,
  )
  return clauses.flatMap((clause, at) => {
    const next = (clauses[at + 1] ?? '').slice(0, NEAR)
    const found = []
    let end = 0
    for (const said of clause.matchAll(NUMBER)) {
      const between = clause.slice(Math.max(end, said.index - NEAR), said.index)
      const kg = kgOf(said, speaksJin, words.NAMES_OWN_WEIGHT.test(between))
      const before = end ? between.replace(words.REST_OF_LAST_NUMBER, '') : between
      corrects ||= words.CORRECTS.test(before)
      end = said.index + said[0].length
      const place = {
        before,
        behind: clause.slice(end, end + NEAR),
        topic,
        withUnit: said[2] !== undefined,
      }
      const [rest = ''] = UNTIL_NUMBER.exec(place.behind + next) ?? []
      const isAsked = ofAnybody && words.ASKED_OF_ANYBODY.test(place.behind)
      if (kg !== null && !isAsked && tellsOwnWeight(place) && !givesAway(rest)) {
        found.push({ kg, withUnit: place.withUnit, named: words.NAMES_WEIGHT.test(place.before), corrects })
      }
      topic = topicAfter(place.before, topic)
    }
    corrects ||= words.CORRECTS.test(clause.slice(end))
    topic = topicAfter(clause, topic)
    return found
  })
}

/** To the coach's 多少斤？ a bare number above a hundred is no 公斤. */
export const inJin = (answer: string) =>
  answer
    .trim()
    .replace(
      /^\D{0,4}(?:[1-3]\d\d(?:\.\d+)?|[一二两三]百[零一二三四五六七八九十点]*)(?=[了吧啊呀哦]*(?:[，,。！!]|$))/,
      '$&斤',
    )

/** In kg; null when the text doesn't tell what the speaker weighs now. */
export const parseWeight = (text: string): number | null => spokenWeight(text)?.kg ?? null

/** What the speaker weighs now; a number with a unit goes before a bare one, a correction before what it corrects. */
export function spokenWeight(text: string): SpokenWeight | null {
  const weights = weightsIn(text)
  const sure = weights.filter(({ withUnit }) => withUnit)
  const named = weights.filter((weight) => weight.named)
  const candidates = [sure, named, weights].find((some) => some.length) ?? []
  return candidates.filter(({ corrects }) => corrects).at(-1) ?? candidates[0] ?? null
}
