import type { MyWritingSummary } from '@/api/writing'
import { bjMonthDay } from '@/lib/bjDate'
import { daysBetween, fmtClock } from '@/lib/clock'
import { textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import { timeOf } from '@/lib/timeOf'

type ListedDraft = NonNullable<MyWritingSummary['drafts_list']>[number]

const OPENING_LENGTH = 24
const DAYS_COUNTED = 29

export function countLines(summary: MyWritingSummary | null): [string, string] {
  const count = (field: keyof MyWritingSummary) => textOf(summary?.[field]) || 0
  return [
    `现在显示为：${summary?.display_name || '…'}　文章 ${count('posts')} 篇　草稿 ${count('drafts')} 篇`,
    `${count('recipients')} 位收信人（真人 ${count('followers_human')} · AI ${count('followers_ai')}）　我是 ${count('following_count')} 人的收信人`,
  ]
}

/** A phone shows a text of one line only up to its first line break. */
const openingOf = (body = '') => cutText(body.trim(), OPENING_LENGTH).replace(/\s+/g, ' ')

export const letterLines = ({ title, body, chars, updated_at }: ListedDraft) => ({
  title: title || openingOf(body) || '无题',
  note: `${chars ?? 0} 字 · ${bjMonthDay(updated_at)}`,
})

function whenSpoken(time: string, now: Date): string {
  const at = new Date(timeOf(time))
  if (Number.isNaN(at.getTime())) return ''
  const days = daysBetween(at, now)
  if (days <= 0) return `今天 ${fmtClock(at.getHours(), at.getMinutes())}`
  if (days === 1) return '昨天'
  return days <= DAYS_COUNTED ? `${days} 天前` : bjMonthDay(at)
}

export const bookLines = (book: ListedDraft, now: Date) => ({
  title: `《${book.book_title || book.title || '无题'}》`,
  note: [
    `${book.chapters_count ?? 0} 章`,
    `${book.chars ?? 0} 字`,
    Number(book.published_chapters) > 0 && `已连载 ${book.published_chapters} 章`,
    `上次口述 ${whenSpoken(textOf(book.last_spoken_at || book.updated_at), now)}`,
  ]
    .filter(Boolean)
    .join(' · '),
})
