import { fieldsOf, textOf } from '@/lib/shape'
import { http } from '@/platform/http'
import { BASE_URL } from './server'

export interface HumanContact {
  phone: string | null
  /** The address of the staff's customer-service chat. */
  wecom_url: string | null
}

/** Public: asked without a token and without a time limit. Rejects when no JSON comes back. */
export async function fetchSupportContact(): Promise<HumanContact> {
  const reply = await http.fetch(`${BASE_URL}/api/support/contact`, {})
  const { phone, wecom_url } = fieldsOf(JSON.parse(await reply.text()))
  return { phone: textOf(phone) || null, wecom_url: textOf(wecom_url) || null }
}
