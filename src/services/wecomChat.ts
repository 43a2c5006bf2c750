import { links } from '@/platform/links'

/** Opens a customer-service chat in its own app, or in the browser where that is missing. Never rejects. */
export async function openWecomChat(link: string | null | undefined): Promise<void> {
  if (!link) return
  await links
    .open(`weixin://biz/ww/kefu/${encodeURIComponent(link)}`)
    .catch(() => links.open(link))
    .catch(() => {})
}
