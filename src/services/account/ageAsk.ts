/*
 * Decides whether to ask for the user's age, and with which choices; a skip, kept on the phone,
 * silences the question for a week.
 */
import { type AgeRange, fetchMyAge } from '@/api/account'
import { fieldsOf, listOf, textOf } from '@/lib/shape'
import { storage } from '@/platform/storage'

const SKIP_KEY = 'lanhe_age_skip_until'
const WEEK_MS = 7 * 24 * 3600 * 1000

const RANGES: AgeRange[] = [
  { key: '18-25', label: '18–25 岁' },
  { key: '26-35', label: '26–35 岁' },
  { key: '36-45', label: '36–45 岁' },
  { key: '46+', label: '46 岁以上' },
]

/** The age ranges to choose from, or null when there is nothing to ask now. */
export async function agesToAsk(): Promise<AgeRange[] | null> {
  try {
    // Nothing stored, or something that isn't a number, counts as 0, so the question isn't held
    // back.
    if (Date.now() < (Number(await storage.get(SKIP_KEY)) || 0)) return null
    const { need_age, ranges } = await fetchMyAge()
    if (need_age !== true) return null
    const named = listOf(ranges)
      .map(fieldsOf)
      .map(({ key, label }) => ({ key: textOf(key), label: textOf(label) }))
      .filter(({ key, label }) => key && label)
    // Entries lacking a key or a label are dropped; if none is left, the built-in ranges stand in.
    return named.length ? named : RANGES
  } catch {
    return null
  }
}

export const skipAge = (): void => void storage.set(SKIP_KEY, String(Date.now() + WEEK_MS)).catch(() => {})

/**
 * Month and day may have one digit: 1990-1-5 passes, 90-1-5 doesn't.
 */
export const isBirthday = (text: string): boolean => /^\d{4}-\d{1,2}-\d{1,2}$/.test(text)
