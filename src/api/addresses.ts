import { doujuanVoice } from '@/constants/speechVoice'
import { fixedWords } from '@/lib/fixedLine'
import { cutText } from '@/lib/text'
import { aiAllowed } from './consent'
import { encode, segment } from './request'
import { BASE_URL, getToken } from './server'

// Addresses that a player or a picture opens by itself. Nothing is sent here.

const LONGEST_SPEECH = 120
const BRAND_IN_LATIN = /l\s*a\s*n\s*h\s*e/gi

/**
 * The server's speech for a line of the companion. The address holds the whole line, and the line may hold the
 * user's words: without consent to the AI there is none (null), but for fixed lines.
 */
export function ttsUrl(line: string): string | null {
  const text = aiAllowed() ? line : fixedWords(line)
  return text === null ? null : openTtsUrl(text)
}

/** The same for what is no secret: a published letter, in the voice of a reading host, or the call of a meal. */
export function openTtsUrl(text: string, host?: string): string {
  const spoken = cutText(text.replace(BRAND_IN_LATIN, '岚禾'), LONGEST_SPEECH)
  const voice = host ? `host=${encode(host)}` : `vo=${doujuanVoice()}`
  return `${BASE_URL}/api/tts?text=${encode(spoken)}&${voice}`
}

/** A picture or sound named by the server: a path of its own, or a full address. */
export function mediaUrl(path: string | null | undefined): string | null {
  if (!path) return null
  return /^https?:\/\//i.test(path) ? path : BASE_URL + path
}

export const lockerQrSource = (path: string): { uri: string } => ({ uri: `${BASE_URL}${path}.png` })

/** The rider's map. A new stamp makes a new address, so that no old picture is shown. */
export function deliveryMapSource(
  orderId: string,
  stamp: string | number,
): { uri: string; headers?: Record<string, string> } {
  const token = getToken()
  const uri = `${BASE_URL}/api/delivery/${segment(orderId)}/map?t=${encode(stamp)}`
  return { uri, ...(token && { headers: { 'x-token': token } }) }
}
