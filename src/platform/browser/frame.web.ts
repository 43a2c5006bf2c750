import { element } from './dom.web'

const WIDE = '(min-width: 720px)'

let framed: boolean | undefined

/**
 * Settled as the page loads. A window that changes its width later, as a phone that is turned, keeps what it shows:
 * another load would lose what is typed there.
 */
export function needsFrame(): boolean {
  framed ??= window.parent === window && window.matchMedia(WIDE).matches
  return framed
}

/**
 * A path of the server may turn out to be the app's own. A second app in the page view would work on the same
 * storage as the first, so it does not start, and the view is told. False everywhere else.
 */
export function refusedAsPage(): boolean {
  const view = window.frameElement
  if (!view?.hasAttribute('data-page-view')) return false
  view.dispatchEvent(new Event('pagefailed'))
  return true
}

/** Where the frame around the app shows its notifications. A page of someone else that embeds the app has none. */
export const panelBesideFrame = (): HTMLElement | null =>
  window.frameElement?.ownerDocument.getElementById('notifications') ?? null

/** The column that holds that panel; controls for what a desktop lacks stand at its foot. */
export const besideFrame = (): HTMLElement | null => panelBesideFrame()?.parentElement ?? null

/** The phone, with the notifications beside it or, in a window made narrow, below; the app inside draws these. */
export function showFrame() {
  const page = element(
    'div',
    'position:fixed;inset:0;box-sizing:border-box;padding:16px 0;overflow:auto;display:flex;flex-wrap:wrap;gap:32px;' +
      'align-items:center;justify-content:center;background:#E4E8E3',
  )
  const phone = element(
    'iframe',
    'width:min(412px,calc(100% - 20px));height:min(892px,calc(100vh - 32px));border:0;border-radius:36px;background:#F4F6F3;' +
      'box-shadow:0 0 0 10px #1B241E,0 24px 60px rgba(0,0,0,.3)',
  )
  phone.src = location.href
  phone.title = '岚禾'
  phone.allow = 'microphone; camera; clipboard-read; clipboard-write; autoplay; screen-wake-lock'
  // Where the page inside held back a swipe itself, the browser would take it for a step back.
  phone.addEventListener('load', () => {
    phone.contentDocument?.documentElement.style.setProperty('overscroll-behavior', 'auto')
  })
  // A link is typed behind this page's address, and is meant for the app inside.
  window.addEventListener('hashchange', () => phone.contentWindow?.location.replace(location.href))
  const beside = element(
    'aside',
    'position:relative;width:280px;padding:56px 0;font:14px/1.45 system-ui,sans-serif;color:#1B241E',
  )
  const notifications = element('div', 'max-height:calc(100vh - 144px);overflow:auto')
  notifications.id = 'notifications'
  beside.append(notifications)
  page.append(phone, beside)
  document.body.append(page)
}
