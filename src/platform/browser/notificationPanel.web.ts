import { daysBetween } from '@/lib/clock'
import chime from '../../../assets/connect.wav'
import type { NotificationContent, NotificationTrigger } from '../contract'
import { STATUS_BAR_HEIGHT } from '../statusBar.web'
import { element } from './dom.web'
import { panelBesideFrame } from './frame.web'
import { addressOf } from './media.web'

export interface Entry {
  id: string
  content: NotificationContent
  trigger: NotificationTrigger
  /** When the notification is due or, once shown, when it was shown. */
  at: number
  shown: boolean
}

export interface Category {
  id: string
  title: string
}

/** The action of a press on the notification itself, as the phone's library calls it. */
const PRESSED = 'expo.modules.notifications.actions.DEFAULT'

type Press = (entry: Entry, action: string) => void

/** Counted while the page can be seen. */
const BANNER_SECONDS = 8

let banners: HTMLElement | undefined

const CARD = 'background:#fff;border-radius:14px;padding:12px;margin-bottom:10px;color:#1B241E'
const KEY =
  'margin-top:10px;min-height:36px;padding:0 14px;border:0;border-radius:18px;background:#EEF2ED;font:inherit;cursor:pointer'

/**
 * Draws the list of notifications: beside the phone-sized frame where there is one,
 * else in a drawer that the bell in the status bar opens. `allow` is given while notifications are
 * refused: here the user changes their mind, as in a phone's settings.
 */
export function showPanel(
  list: Entry[],
  actionsOf: (categoryId: string) => Category[],
  press: Press,
  allow: (() => void) | null,
) {
  const host = panelBesideFrame() ?? document.getElementById('notification-drawer')
  if (!host) return
  const heading = element('div', 'font-weight:700;padding:4px 4px 12px', '通知')
  const empty = element('div', 'color:#75827A;padding:4px', '还没有通知')
  host.replaceChildren(
    heading,
    ...(allow ? [refused(allow)] : []),
    ...(list.length ? list.map((entry) => card(entry, actionsOf, press)) : [empty]),
  )
}

function refused(allow: () => void): HTMLElement {
  const box = element('div', CARD, '岚禾的通知关着，提醒到点不会响。')
  const key = element('button', `${KEY};display:block`, '打开通知')
  key.onclick = allow
  box.append(key)
  return box
}

/** The banners' place. A browser dims all that lies beside an open dialog and takes no press there. */
function bannerHost(): HTMLElement {
  const host = element(
    'div',
    `position:fixed;inset:${STATUS_BAR_HEIGHT}px 8px auto;z-index:10000;font:14px/1.45 system-ui,sans-serif;` +
      'text-align:start',
  )
  const lieOnTop = () => {
    const top = [...document.querySelectorAll('dialog[open]:not(#notification-drawer)')].at(-1) ?? document.body
    if (host.parentElement !== top) top.append(host)
  }
  lieOnTop()
  // Dialogs come and go as children of the page's body.
  new MutationObserver(lieOnTop).observe(document.body, { childList: true })
  return host
}

/** Sounds, and lies over the app for a moment, as on a phone. */
export function showBanner(entry: Entry, actionsOf: (categoryId: string) => Category[], press: Press) {
  banners ??= bannerHost()
  const banner = card(entry, actionsOf, press, '提醒')
  banner.style.boxShadow = '0 6px 24px rgba(0,0,0,.3)'
  banner.dataset.id = entry.id
  banners.append(banner)
  let left = BANNER_SECONDS
  const clock = setInterval(() => {
    if (!document.hidden) left--
    if (left > 0) return
    clearInterval(clock)
    banner.remove()
  }, 1000)
  // A page that was not touched yet may not sound.
  new Audio(addressOf(chime)).play().catch(() => {})
}

/** Takes away the banners of those that were taken off the list. */
export function keepBannersOf(list: Entry[]) {
  for (const banner of [...(banners?.children ?? [])] as HTMLElement[]) {
    if (!list.some(({ id, shown }) => shown && id === banner.dataset.id)) banner.remove()
  }
}

function card(entry: Entry, actionsOf: (categoryId: string) => Category[], press: Press, name = '通知'): HTMLElement {
  const { title, body, categoryId } = entry.content
  const box = element('div', CARD)
  const main = element('button', 'all:unset;display:block;width:100%;cursor:pointer')
  main.setAttribute('aria-label', `${name}：${title}`)
  main.append(
    element('div', 'font-size:12px;color:#75827A', entry.shown ? agoText(entry.at) : `将在 ${timeText(entry.at)}`),
    element('div', 'font-weight:700;margin-top:2px', title),
    element('div', 'margin-top:2px;white-space:pre-line', body),
  )
  main.onclick = () => press(entry, PRESSED)
  box.append(main)
  for (const action of categoryId ? actionsOf(categoryId) : []) {
    const key = element('button', KEY, action.title)
    key.onclick = () => press(entry, action.id)
    box.append(key)
  }
  return box
}

/** How long a notification counts as new. */
export const NEW_MS = 60_000

const agoText = (at: number) => (Date.now() - at < NEW_MS ? '刚刚' : timeText(at))

const DAYS = new Map([
  [-1, '昨天 '],
  [0, ''],
  [1, '明天 '],
])

function timeText(at: number): string {
  const time = new Date(at).toLocaleTimeString('zh-CN', { hour: '2-digit', minute: '2-digit' })
  const day = DAYS.get(daysBetween(new Date(), new Date(at)))
  return (day ?? `${new Date(at).toLocaleDateString('zh-CN')} `) + time
}
