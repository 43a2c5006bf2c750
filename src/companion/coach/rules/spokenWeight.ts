import { STARTS_WITH_GOODS } from '@/companion/language/bodyNumbers/harmless'
import { CLAUSE_MARKS, clausesWithMarks, withPausesMarked } from '@/companion/language/clauses'
import { CN_NUMERALS, cnCount, cnToNumber } from '@/companion/language/numerals'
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
  /** A word such as 体重 leads to it, or it stands alone beside such words: of 我175，体重150 the second is the weight. */
  named: boolean
  /** 不对，是61公斤 takes the place of what was said before. */
  corrects: boolean
}

interface Reading extends SpokenWeight {
  /** The number as it was said. */
  said: string
  ofNow: boolean
  /** It may as well be of something else. */
  isOpen: boolean
}

const UNIT = '公斤|kg|KG|千克|斤'
/** Clock times, and words whose 一 counts nothing. */
const NO_WEIGHT = everyOf(
  `一[下看直]|(?<=差)一点|(?<![\\d.])[012]?\\d(?:[:：]\\d\\d|点(?:\\d\\d?(?![\\d.]|\\s*(?:${UNIT})))?)`,
)
/** A number with or without a unit, also 130多斤, 一百二十八斤半 and 一百三十斤八两. */
const NUMBER = new RegExp(
  `(\\d+(?:\\.\\d+)?|[${CN_NUMERALS}百]+(?:点[${CN_NUMERALS}]{1,2})?)(?:\\s*(?:[多来几]\\s*)?(${UNIT})(?:零?([\\d${CN_NUMERALS}])(?:两|(?=[${CLAUSE_MARKS}]|$))|(半))?)?`,
  'g',
)
/** What follows, with the first character of the next number. */
const UNTIL_NUMBER = new RegExp(`^[^\\d${CN_NUMERALS}百]*.?`)
/** Too large for a count of things, and for what a clock shows. */
const A_WEIGHT = anyOf('^(?:[4-9]\\d|[1-3]\\d\\d)(?!\\d)', '百|^[四五六七八九]十')
/** Nothing else that people tell without a unit has a decimal. */
const DECIMAL = /\.\d|十.?点/
const ENDS_IN_PAUSE = /\S{4}\s+$/
/** 我七十八了 tells an age. */
const A_HUNDRED = /百|^\d{3}/
/** How many characters of a clause are looked at on each side of a number. */
const NEAR = 40
/** Far more than anybody says. */
const MOST_CLAUSES = 500

/** Above this, people mean 斤 when they name no unit; sooner when they speak of 斤 elsewhere. */
const MOST_BARE_KG = 160
const MOST_BARE_KG_BESIDE_JIN = 100
const SPEAKS_JIN = /(?<!公)斤/
const OWN_WORDS = anyOf('[我俺]|本人|自己', words.NOW.source)

function kgOf(
  [, number = '', unit, tenths, half]: RegExpExecArray,
  speaksJin: boolean,
  isNamed: boolean,
): number | null {
  const isDigits = /^\d/.test(number)
  // Without a unit, 一百四 may be a price; as a weight it is in 斤.
  if (!unit && !isDigits && !isNamed) return null
  const value =
    ((isDigits ? Number(number) : cnToNumber(number)) ?? 0) + (half ? 0.5 : 0) + (tenths ? cnCount(tenths) / 10 : 0)
  const isJin = unit
    ? unit === '斤'
    : value > (speaksJin || !isDigits || isNamed ? MOST_BARE_KG_BESIDE_JIN : MOST_BARE_KG)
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
  /** Nothing more is said in its clause. */
  isAlone: boolean
  /** 披萨吃了两片 151斤: the words before a pause lead to no number. */
  isApart: boolean
}

function tellsOwnWeight({ before, behind, topic, withUnit, isAlone, isApart }: Place): boolean | 'perhaps' {
  const person = personIn(before)
  const namesSpeaker = person === 'speaker'
  if (!namesSpeaker) {
    if (topic === 'someone' || person) return false
    if (!words.SCALE.test(before) && (words.OF_A_THING.test(behind) || STARTS_WITH_GOODS.test(behind))) return false
  }
  if (words.ASKED_OR_GONE.test(behind) || words.GOAL_BEHIND.test(behind)) return false
  if (!withUnit && words.OTHER_UNIT.test(behind)) return false

  const lead = withoutSmallWords(before)
  const sinceNow = before.replace(words.UNTIL_NOW, '')
  if (words.NOT_MEANT.test(before) || words.GOAL_WORD.test(before) || words.LOAD.test(lead)) return false
  if (!isApart && words.ENDS_IN_TAKING.test(lead)) return false
  if (words.PAST.test(sinceNow) || words.ENDS_IN_PAST.test(lead)) return false

  const reached = words.REACHED.test(behind) || words.AT_LAST.test(before)
  if (words.ENDS_IN_UP_TO.test(lead)) {
    if (words.STILL_AHEAD.test(before) || !(reached || !words.ENDS_IN_DOWN_TO.test(lead))) return false
    // 减到一百五了 may be a price.
    return withUnit || !lead.includes('减') || words.NAMES_WEIGHT.test(before) || 'perhaps'
  }
  if (words.ENDS_IN_CHANGE.test(withoutSmallWords(sinceNow)) || words.ENDS_IN_DENIAL.test(lead)) return false
  if (!lead) return topic !== 'goal' || reached || words.NOW.test(before)
  if (words.LEADS_TO_WEIGHT.test(lead) || (withUnit && words.SCALE.test(before))) return true
  if (isApart && (withUnit || isAlone)) return words.SCALE.test(before) || 'perhaps'
  // No word such as 体重 leads to the number, but the speaker tells how they are now: 我天天吃羊肉都130斤了.
  const speaksOfNow =
    (namesSpeaker || words.NOW.test(before) || words.AT_LAST.test(before)) &&
    (reached || lead.length < before.trimEnd().length)
  return (
    withUnit && !words.STILL_AHEAD.test(sinceNow) && (speaksOfNow || (!words.ENDS_IN_GOODS.test(lead) && 'perhaps'))
  )
}

/** `ofWeight`: a number that says all there is to a clause is a weight. */
function weightsIn(text: string, ofWeight = words.OF_WEIGHT.test(text)): Reading[] {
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
      const behind = clause.slice(said.index + said[0].length, said.index + said[0].length + NEAR)
      const isApart = ENDS_IN_PAUSE.test(clause.slice(Math.max(0, said.index - NEAR), said.index))
      const isAlone =
        (ofWeight || DECIMAL.test(said[0])) &&
        A_WEIGHT.test(said[0]) &&
        words.ENDS_CLAUSE.test(behind) &&
        (isApart || words.LEADS_TO_WEIGHT.test(withoutSmallWords(between) || '我'))
      const kg = kgOf(said, speaksJin, isAlone || words.NAMES_OWN_WEIGHT.test(between))
      const before = end ? between.replace(words.REST_OF_LAST_NUMBER, '') : between
      corrects ||= words.CORRECTS.test(before)
      end = said.index + said[0].length
      const place = {
        before,
        behind,
        topic,
        withUnit: said[2] !== undefined,
        isAlone,
        isApart,
      }
      const [rest = ''] = UNTIL_NUMBER.exec(place.behind + next) ?? []
      const isAsked = ofAnybody && words.ASKED_OF_ANYBODY.test(place.behind)
      const isOwn = kg !== null && !isAsked && !givesAway(rest) && tellsOwnWeight(place)
      if (isOwn) {
        found.push({
          kg,
          withUnit: place.withUnit,
          named: isAlone || words.NAMES_WEIGHT.test(place.before),
          corrects,
          said: said[0],
          ofNow: words.NOW.test(before) && !before.includes('今年'),
          isOpen: isOwn === 'perhaps',
        })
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

/** Such a number is not stored before the user says so. */
export const whetherWeight = (number: string) => `「${number}」是你的体重吗？`
const WHETHER_WEIGHT = /「([^」]+)」是你的体重吗？/
const YES = /^(?:[是对嗯]|没错|当然)[的了啊呀哦呢]*(?![\p{L}])/u

/** The number that a yes to `question` tells, in front of the rest of the answer; null for any other answer. */
export function toldByYes(question: string, answer: string): string | null {
  const number = WHETHER_WEIGHT.exec(question)?.[1]
  return number && YES.test(answer) ? answer.replace(YES, number) : null
}

/** In kg; null when the text doesn't tell what the speaker weighs now. */
export const parseWeight = (text: string): number | null => spokenWeight(text)?.kg ?? null

/** What the speaker weighs now; a number with a unit goes before a bare one, a correction before what it corrects. */
export function spokenWeight(text: string): Reading | null {
  const weights = weightsIn(text).filter(({ isOpen }) => !isOpen)
  const sure = weights.filter(({ withUnit }) => withUnit)
  const named = weights.filter((weight) => weight.named)
  const candidates = [sure, named, weights].find((some) => some.length) ?? []
  return candidates.filter(({ corrects }) => corrects).at(-1) ?? candidates[0] ?? null
}

/** Old people may speak of themselves like this. */
const ELDER = /(?<![我俺家他她的])(?:奶奶|爷爷|姥姥|姥爷|外婆|外公)/g

/** 妈呀一百五了: a number that may be the speaker's weight, though nothing else tells so. */
export function perhapsWeight(text: string): string | null {
  if (spokenWeight(text)) return null
  const mayBe = ({ isOpen, withUnit, named, ofNow, said }: Reading) =>
    isOpen || withUnit || (named && (ofNow || A_HUNDRED.test(said)))
  return weightsIn(text.replace(ELDER, '我'), true).find(mayBe)?.said ?? null
}
