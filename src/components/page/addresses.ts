const MENU = /^\/(?:m|download)(?:[/?]|\.html|$)/

/** What follows the server's address; null for another site, also for one whose name only begins like the server's. */
export function restOf(url: string, base: string): string | null {
  if (!url.startsWith(base)) return null
  const rest = url.slice(base.length) || '/'
  return /^[/?#]/.test(rest) ? rest : null
}

/** The server's menu and download pages, for which the app has its own menu. */
export const isMenuAddress = (url: string, base: string): boolean => MENU.test(restOf(url, base) ?? '')
