import { cutText } from '@/lib/text'

// No model writes here. A polish drops the sounds of hesitation, sets the punctuation and finds a title;
// the review goes by a few words.

export interface Polished {
  title: string
  body: string
}

export interface Review {
  status: 'ok' | 'fixed' | 'rejected'
  reasons: string[]
}

const TITLE_LENGTH = 12

/** One of these in a text, and it can't be published. */
const REFUSED_WORDS = ['赌博', '代开发票', '刷单', '加微信']

const MENDED: { found: RegExp; instead: string; reason: string }[] = [
  { found: /(?<!\d)(1[3-9]\d)\d{4}(\d{4})(?!\d)/g, instead: '$1****$2', reason: '把手机号遮住了' },
  { found: /他妈的(?=[，。！]|$)|卧槽|该死的/gm, instead: '', reason: '去掉了粗话' },
]

const CHINESE_MARKS: Record<string, string> = { ',': '，', '?': '？', '!': '！', ':': '：', ';': '；', '.': '。' }

function tidyParagraph(raw: string, lang: string): string {
  const text = raw
    .replace(/(?<=\p{sc=Han})[,?!:;.](?!\w)/gu, (mark) => CHINESE_MARKS[mark] ?? mark)
    .replace(/(?<![^，。！？\s])(?:嗯+|呃+|那个(?=，)|就是说)，?/g, '')
    .replace(/\s+/g, ' ')
    .replace(/([，。！？])[，。 ]+/g, '$1')
    .replace(/^[，。 ]+|[， ]$/g, '')
  return /[\p{L}\p{N}]$/u.test(text) ? text + (lang === 'en' ? '.' : '。') : text
}

const firstClause = (body: string) => cutText(body.split(/[，。！？,.!?\n]/, 1)[0] ?? '', TITLE_LENGTH).trim()

export function polish(title: string, raw: string, lang: string): { polished: Polished | null; review: Review } {
  const refused = REFUSED_WORDS.filter((word) => title.includes(word) || raw.includes(word))
  if (refused.length) {
    return { polished: null, review: { status: 'rejected', reasons: refused.map((word) => `说到了「${word}」`) } }
  }
  const mended = MENDED.filter(({ found }) => raw.search(found) >= 0)
  const body = mended
    .reduce((text, { found, instead }) => text.replace(found, instead), raw)
    .split('\n')
    .map((paragraph) => tidyParagraph(paragraph, lang))
    .filter(Boolean)
    .join('\n\n')
  if (!body) return { polished: null, review: { status: 'rejected', reasons: ['整理完没剩下字'] } }
  return {
    polished: { title: title.trim() || firstClause(body) || '无题', body },
    review: { status: mended.length ? 'fixed' : 'ok', reasons: mended.map(({ reason }) => reason) },
  }
}
