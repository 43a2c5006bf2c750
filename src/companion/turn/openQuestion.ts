import { asksForBodyNumber } from '@/companion/language/bodyNumbers/bodyNumbers'
import { getFaceLog } from '@/companion/mascot/faceLog'

/** So many lines back a question still waits for its answer. */
const LINES_BACK = 8
const ASKS_FOR_NUMBER = /[几多哪号].*[？?]/

/**
 * 豆卷's last question that a number answers, and to which the user has not given one yet; empty when there is none.
 * `latest`: what 豆卷 said last on a screen that keeps no log.
 */
export async function openQuestion(text: string, latest = ''): Promise<string> {
  const log = await getFaceLog()
  const saidAt = log.map(({ who, text: line }) => who + line).lastIndexOf(`me${text.trim()}`)
  const before = log.slice(0, saidAt < 0 ? log.length : saidAt).slice(-LINES_BACK)
  const lines = [{ who: 'dj', text: latest }, ...before.reverse()]
  const last = lines.find(({ who, text: line }) =>
    who === 'me' ? /\d|百/.test(line) : asksForBodyNumber(line) || ASKS_FOR_NUMBER.test(line),
  )
  return last?.who === 'dj' ? last.text : ''
}
