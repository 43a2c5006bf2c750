import { mediaUrl } from '@/api/addresses'
import { BASE_URL } from '@/api/server'
import { numberOf } from '@/lib/shape'

/** The palette of the review screens. */
export const RV = {
  paper: '#F8F4EC',
  card: '#FFFDF8',
  pine: '#33493B',
  gold: '#B89B5E',
  navy: '#1F2A44',
  ink: '#2A2A26',
  mute: '#7A7265',
  line: '#E6DDCB',
} as const

export const abs = (path: string | undefined): string => mediaUrl(path) ?? BASE_URL

export function starText(stars: unknown): string {
  const filled = Math.max(0, Math.min(5, numberOf(stars) ?? 0))
  return '★'.repeat(Math.floor(filled)) + '☆'.repeat(Math.floor(5 - filled))
}

export const ateLine = (dishes: string[]): string => `吃了：${dishes.join('、')}`
