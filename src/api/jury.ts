import { fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'
import { http } from '@/platform/http'
import { BASE_URL } from './server'

/** A question that people and AI voters are arguing about. */
export interface JuryItem {
  id: string
  text: string
  /** Of 100 AI voters. */
  ai_for: number
  ai_against: number
  human_votes: number
}

/** Open to everyone, so without headers or token. Any JSON counts as the list, whatever its status; all else rejects. */
export async function juryHot(): Promise<JuryItem[]> {
  const reply = await http.fetch(`${BASE_URL}/api/jury/hot?limit=8`, {})
  const { items } = fieldsOf(JSON.parse(await reply.text()))
  return listOf(items)
    .filter(isFields)
    .map((item) => ({
      id: textOf(item.id),
      text: textOf(item.text),
      ai_for: numberOf(item.ai_for) ?? 0,
      ai_against: numberOf(item.ai_against) ?? 0,
      human_votes: numberOf(item.human_votes) ?? 0,
    }))
}
