import { within } from '@/lib/pause'
import type { Links } from './contract'

// A link into the app is given to the page: as `?link=` when it loads, as `#link=` while it is open.
const linkIn = (part: string) => new URLSearchParams(part.slice(1)).get('link')

const HANDOVER_MS = 2000

/** Browsers block a page that no tap asked for. With "noopener" they would not tell. */
function openPage(url: string) {
  const page = window.open(url, '_blank')
  if (!page) throw new Error('the browser blocked the page')
  page.opener = null
}

/** No browser says whether an app took the link; that the page lost the focus is the only sign. */
async function handOver(url: string) {
  const listening = new AbortController()
  const left = new Promise((resolve) => {
    window.addEventListener('blur', resolve, { signal: listening.signal })
    document.addEventListener('visibilitychange', resolve, { signal: listening.signal })
  })
  location.href = url
  await within(HANDOVER_MS, left).finally(() => listening.abort())
}

export const links: Links = {
  initial: async () => linkIn(location.search),
  onLink: (listener) => {
    const heard = () => {
      const link = linkIn(location.hash)
      if (link) listener(link)
    }
    window.addEventListener('hashchange', heard)
    return () => window.removeEventListener('hashchange', heard)
  },
  open: async (url) => {
    if (/^https?:/i.test(url)) return openPage(url)
    if (!/^(tel|sms|mailto):/i.test(url)) throw new Error('no app here opens this link')
    await handOver(url)
  },
  openSettings: async () => {},
}
