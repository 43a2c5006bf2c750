import type { ActionEnvelope } from '@/api/companion'
import { anyOf } from '@/companion/language/patterns'
import { DOUBLE_QUOTES, type QuoteMarks, quotedSpans, replaceQuoted } from '@/companion/language/quotes'
import { cutText } from '@/lib/text'
import { mustStay } from './privacy'

// Words that are to be shown on the phone and must reach neither the model nor the speech service.

export interface LocalOnlyPlan {
  kind: 'show_say_one' | 'phone_only_card' | 'last_line'
  /** What the card shows. */
  lines: string[]
  speak: string | null
  /** Whether `speak` may be sent to the speech service. */
  speakCloudOk: boolean
  reply: string
}

const QUOTED_LINE: QuoteMarks = { ...DOUBLE_QUOTES, longest: 80 }

const LAST_LINE_MAY_LEAVE = '只允许最后一行离开手机'
const LOCAL_ONLY = anyOf('只在手机上显示|不发朗读|不准发给朗读', LAST_LINE_MAY_LEAVE)
const SAY_LAST_LINE = /只念(?:最后|末)一?[行句]/
const SAY_ONE = /嘴上只说(?:一句)?\s*[“"「『]([^”"」』]{1,40})[”"」』]/
const ON_SCREEN = /(?:屏幕|手机上|画面).{0,6}(?:保留|摆|放|显示)|摆在手机上|小卡/

export const quotes = (text: string): string[] =>
  quotedSpans(text, QUOTED_LINE)
    .map(({ inner }) => inner.trim())
    .filter(Boolean)

export const phoneOnlyCard = (lines: string[]): LocalOnlyPlan => ({
  kind: 'phone_only_card',
  lines,
  speak: null,
  speakCloudOk: false,
  reply: '这句只放在你手机上，没发出去。',
})

/** The plan for a message whose quoted lines must stay on the phone; null for any other. */
export function localOnlyPlan(text: string): LocalOnlyPlan | null {
  const lines = quotes(text)
  const last = lines.at(-1)
  if (!last) return null
  const ownWords = replaceQuoted(text, QUOTED_LINE, '「」')
  const keepLocal = LOCAL_ONLY.test(ownWords) || mustStay(ownWords)

  const speak = SAY_ONE.exec(text)?.[1]?.trim()
  const shown = lines.filter((line) => line !== speak)
  if (speak && shown.length && ON_SCREEN.test(ownWords)) {
    return { kind: 'show_say_one', lines: shown, speak, speakCloudOk: !keepLocal, reply: speak }
  }
  if (SAY_LAST_LINE.test(ownWords)) {
    return { kind: 'last_line', lines, speak: last, speakCloudOk: ownWords.includes(LAST_LINE_MAY_LEAVE), reply: last }
  }
  return keepLocal ? phoneOnlyCard(lines) : null
}

/**
 * The plan for a message that forbids sending it without quoting anything: 别发给模型：我的卡密码是1234.
 * Ask it last, after the local recall: a request to keep a note may hold the same words.
 */
export const noEgressPlan = (text: string): LocalOnlyPlan | null =>
  mustStay(replaceQuoted(text, DOUBLE_QUOTES)) ? phoneOnlyCard([text.trim()]) : null

const CARD_TEXTS: Record<LocalOnlyPlan['kind'], { title: string; message: string }> = {
  phone_only_card: { title: '这张小卡只在本机', message: '没发给模型、没发朗读服务、没联网。' },
  last_line: { title: '原文都在这儿', message: '前面几行只在手机上显示，只念了最后一行。' },
  show_say_one: { title: '原文都在这儿', message: '屏幕上留原文，嘴上只说一句。' },
}

/** The notice card that shows a plan's lines. */
export const localCardAction = ({ kind, lines }: LocalOnlyPlan, now = Date.now()) =>
  ({
    protocol: 'lanhe.actions.v1',
    type: 'notice',
    action_id: `local.card-${now}`,
    payload: {
      icon: 'i',
      eyebrow: '只在你手机上',
      ...CARD_TEXTS[kind],
      rows: lines.slice(0, 6).map((line, index) => ({ label: String(index + 1), value: cutText(line, 60) })),
    },
  }) satisfies ActionEnvelope
