import { CLAUSE_MARKS, SENTENCE_MARKS, sentencesWithMarks } from '@/companion/language/clauses'
import { namedTime } from '@/companion/language/times/namedTime'
import {
  ALARM_OR_REMINDER,
  ASK_CLAUSE_WORDS,
  ASK_LEAVE_WORDS,
  ASKS_FOR_TIME,
  BARE_DONE_WORDS,
  CLOCK_MARK,
  CLOSING_PLACES,
  CONSENT_FIRST,
  DONE_MARK,
  DONE_WORDS,
  FIRM_DONE_WORDS,
  OFFER_WORDS,
  PHONE_DONE_WORDS,
  PHONE_OBJECT_WORDS,
  plainly,
  QUESTION_END,
  SHALL_I_WORDS,
  SOFT_END,
  TOPIC_WORDS,
  WAIT_WORDS,
  WAKE_WORDS,
} from './claimWords'

// The model readily says that an alarm is set or an app is open before anything happened.
// These tell such a claim from an offer, a question and plain talk.

const CLAUSE = new RegExp(`[^${CLAUSE_MARKS}]+`, 'g')
const SENTENCE = new RegExp(`[^${SENTENCE_MARKS}]+[${SENTENCE_MARKS}]?`, 'g')

/** The sentences as the gate judges and shows them: each with at most one end mark. */
export const gateSentences = (text: string): string[] => text.match(SENTENCE) ?? []

/** Whether the sentence's last sign, a full stop or an exclamation mark aside, is one of `signs`. */
function endsIn(sentence: string, signs: RegExp): boolean {
  const bare = sentence.trimEnd().replace(/[。！!]$/, '')
  return signs.test(bare.trimEnd().slice(-1))
}

function soundsLikeOffer(sentence: string): boolean {
  const offers = OFFER_WORDS.test(sentence)
  if (!offers && !ASK_LEAVE_WORDS.test(sentence)) return false
  if (QUESTION_END.test(sentence) || WAIT_WORDS.test(sentence)) return true
  return offers && (CONSENT_FIRST.test(sentence) || (SHALL_I_WORDS.test(sentence) && SOFT_END.test(sentence)))
}

/** The sentence offers or asks, and reports nothing done beside it (闹钟已经定好了，要不要再加一个？ does). */
export function isOfferQuestion(text: string): boolean {
  const sentence = plainly(text.trim())
  if (!soundsLikeOffer(sentence)) return false
  const aboutWork = sentence.split(/[，,；;。]/).filter((piece) => TOPIC_WORDS.test(piece))
  return !(aboutWork.length ? aboutWork : [sentence]).some((piece) => DONE_MARK.test(piece))
}

/** The clause says that another app or page was opened. */
export const isPhoneClaim = (clause: string): boolean =>
  PHONE_DONE_WORDS.test(plainly(clause)) && PHONE_OBJECT_WORDS.test(clause) && !endsIn(clause, /[?？吗]/)

const isAlarmClaim = (sentence: string) =>
  WAKE_WORDS.test(sentence) &&
  CLOCK_MARK.test(sentence) &&
  !endsIn(sentence, /[?？吗呢]/) &&
  !ASKS_FOR_TIME.test(sentence)

const reportsWork = (sentence: string) =>
  DONE_WORDS.test(sentence) &&
  TOPIC_WORDS.test(sentence) &&
  (!/[?？]$/.test(sentence) || FIRM_DONE_WORDS.test(sentence))

/** 厨房九点关了 tells of the kitchen, not of something that the companion switched off. */
function withoutClosingTimes(sentence: string): string {
  if (!sentence.includes('关了')) return sentence
  return sentence.replace(CLAUSE, (clause) =>
    CLOSING_PLACES.test(clause) && !ALARM_OR_REMINDER.test(clause) ? clause.replaceAll('关了', '打烊') : clause,
  )
}

/** One sentence claims finished work on the phone. */
function isCompletionOne(text: string): boolean {
  const sentence = withoutClosingTimes(plainly(text))
  return (isPhoneClaim(sentence) || isAlarmClaim(sentence) || reportsWork(sentence)) && !isOfferQuestion(sentence)
}

export const isCompletionSpeech = (text: string): boolean => sentencesWithMarks(text).some(isCompletionOne)

/** The clause asks the user something. */
export const isAskClause = (clause: string): boolean => ASK_CLAUSE_WORDS.test(clause.trim())

/** Beyond this a clause says more than a time and 定好了. */
const LONGEST_BARE = 24

const withoutTime = (clause: string) => (clause.length > LONGEST_BARE ? clause : plainly(namedTime(clause.trim()).rest))

/** 定好了 and 七点的定好了 name nothing, and so mean what the user has asked for. */
export const isBareDone = (clause: string): boolean => BARE_DONE_WORDS.test(withoutTime(clause))

/** 明早七点 answers 几点叫我. */
export const isBareTime = (clause: string): boolean => /^(?:每天|天天)?响?[。！!～~\s，,]*$/.test(withoutTime(clause))
