import { fetchSupportContact, type HumanContact } from '@/api/support'
import { links } from '@/platform/links'

// The ways to the restaurant's staff. The chat with them is opened by `wecomChat`.

let known: HumanContact | null = null

/** What an earlier `loadHumanContact` found, at once. */
export const knownHumanContact = () => known

/** Asks until a reply names a way, and never again in this run of the app. Rejects when the request fails. */
export async function loadHumanContact(): Promise<HumanContact> {
  if (known) return known
  const contact = await fetchSupportContact()
  if (contact.phone || contact.wecom_url) known = contact
  return known ?? contact
}

/** Never rejects. */
export async function callHuman(phone: string | null | undefined): Promise<void> {
  if (phone) await links.open(`tel:${phone}`).catch(() => {})
}
