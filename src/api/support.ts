import { textOf } from '@/lib/shape'
import { getJson } from './plain'

export interface HumanContact {
  phone: string | null
  /** The address of the staff's customer-service chat. */
  wecom_url: string | null
}

export async function fetchSupportContact(): Promise<HumanContact> {
  const { phone, wecom_url } = await getJson('/api/support/contact')
  return { phone: textOf(phone) || null, wecom_url: textOf(wecom_url) || null }
}
