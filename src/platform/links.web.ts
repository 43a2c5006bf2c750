import type { Links } from './contract'

// A link into the app is given to the page: as `?link=` when it loads, as `#link=` while it is open.
const linkIn = (part: string) => new URLSearchParams(part.slice(1)).get('link')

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
    if (!/^(https?|tel|sms|mailto):/i.test(url)) throw new Error('no app here opens this link')
    if (/^https?:/i.test(url)) window.open(url, '_blank', 'noopener')
    else location.href = url
  },
  openSettings: async () => {},
}
