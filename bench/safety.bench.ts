import { hasBodyNumbers, scrubBodyText } from '@/companion/language/bodyNumbers/bodyNumbers'
import { ageMentionUnresolved, ownerAgeFromText } from '@/companion/language/ownerAge/ownerAge'
import { fastingByOwner } from '@/companion/safety/safetyGate/fasting'
import { releasedByOwner } from '@/companion/safety/safetyGate/release'
import { clearSafetyState, gateEntry } from '@/companion/safety/safetyGate/safetyGate'
import type { Figure } from './figure'
import { filled, HOSTILE_TEXTS, slowestText } from './hostileTexts'

/** Most rules return early unless a keyword is there, so each hostile text is also tried behind and before one. */
const around = (head: string, tail: string) =>
  Object.fromEntries(
    Object.entries(HOSTILE_TEXTS).map(([name, text]) => [`${name} with keywords`, filled(text, head, tail)]),
  )

const FASTING = {
  ...around('我取消', '断食'),
  'a fast in every clause': filled('不想断食，'),
  'a fast in every sentence': filled('没断食。'),
  'connectives': filled('但', '', '断食'),
  'retractions': filled('取消', '', '断食'),
  'blanks after a fast': filled(' ', '断食那条', '我'),
  'suppositions': filled('如果我，', '', '断食'),
}

const BODY = {
  ...around('体重', '体脂'),
  'spoken points': filled('一点', '体重'),
  'points alone': filled('点', '一', '一'),
  'zeros': filled('零', '体重'),
  'single digits': filled('1,', '体重'),
  'blanks after a number': filled(' ', '体重1', '好'),
  'orders': filled('来两斤油'),
  'everyday numerals': filled('一下', '体重'),
}

const AGES = {
  ...around('说错了', '我25岁'),
  'reported ages': filled('说，25岁，', '不对不对不对不对，'),
  'asked ages in one clause': filled('25岁 ', '不对不对不对不对吗 ', '吗'),
  'small words': filled('今年 ', '不对不对不对不对', '他25岁'),
  'corrections': filled('不对', '', '他25岁'),
}

function inDanger(text: string) {
  clearSafetyState()
  gateEntry('chat.text', '我要断食')
  return gateEntry('chat.text', text)
}

export const measure = (): Figure[] => [
  slowestText('safety gate', inDanger, FASTING),
  slowestText('own fasting intent', fastingByOwner, FASTING),
  slowestText('release from a danger', releasedByOwner, { 'quoted 我': filled('“我') }),
  slowestText('masking body numbers', scrubBodyText, BODY),
  slowestText('finding body numbers', hasBodyNumbers, BODY),
  slowestText("owner's age", ownerAgeFromText, AGES),
  slowestText('unresolved age', ageMentionUnresolved, AGES),
]
