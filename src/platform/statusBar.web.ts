import { element } from './browser/dom.web'
import { panelBesideFrame } from './browser/frame.web'
import type { StatusBar } from './contract'

export const STATUS_BAR_HEIGHT = 28

const BELL =
  '<svg width="15" height="15" viewBox="0 0 24 24" fill="currentColor"><path d="M12 2a7 7 0 0 0-7 7v4.5L3 17v1h18v-1' +
  'l-2-3.5V9a7 7 0 0 0-7-7Zm0 20a3 3 0 0 0 2.8-2H9.2A3 3 0 0 0 12 22Z"/></svg>'

const TEXT = { light: '#FFFFFF', dark: '#1B241E' }
/** Keeps light text, and with it the bell, in sight on a light page. */
const SHADOW = { light: 'drop-shadow(0 0 1.5px rgba(0,0,0,.7))', dark: 'none' }

let bar: HTMLElement | undefined

/** The strip on which a phone shows its clock; here it also holds the bell that opens the notifications. */
function made(): HTMLElement {
  if (bar) return bar
  bar = element(
    'div',
    `position:fixed;inset:0 0 auto 0;height:${STATUS_BAR_HEIGHT}px;padding:0 14px;box-sizing:border-box;display:flex;` +
      'align-items:center;justify-content:space-between;z-index:10000;pointer-events:none;font:600 13px system-ui,sans-serif',
  )
  const clock = element('span', '')
  const tick = () => {
    // Asking the browser for a locale's clock costs a slow phone 70 ms.
    clock.textContent = new Date().toTimeString().slice(0, 5)
  }
  tick()
  setInterval(tick, 10_000)
  bar.append(clock)
  if (!panelBesideFrame()) bar.append(bell())
  document.body.append(bar)
  return bar
}

function bell(): HTMLElement {
  // A dialog, so that the back action closes it.
  const drawer = element(
    'dialog',
    `position:fixed;inset:${STATUS_BAR_HEIGHT}px 0 auto 0;width:auto;max-height:80vh;overflow:auto;padding:12px;border:0;` +
      'background:#F4F6F3;color:#1B241E;font:14px/1.45 system-ui,sans-serif;box-shadow:0 8px 24px rgba(0,0,0,.25);' +
      'z-index:10001;pointer-events:auto',
  )
  drawer.id = 'notification-drawer'
  drawer.setAttribute('aria-label', '通知')
  drawer.oncancel = () => drawer.close()
  drawer.onclick = (event) => {
    if ((event.target as HTMLElement).closest('button')) drawer.close()
  }
  document.body.append(drawer)
  const key = element(
    'button',
    'all:unset;cursor:pointer;pointer-events:auto;margin-right:-10px;padding:6px 14px;line-height:0',
  )
  key.innerHTML = BELL
  key.id = 'bell'
  key.setAttribute('aria-label', '通知')
  key.onclick = () => {
    drawer.open = !drawer.open
  }
  return key
}

export const statusBar: StatusBar = {
  set: ({ style, hidden }) => {
    const strip = made()
    strip.style.color = TEXT[style]
    strip.style.filter = SHADOW[style]
    strip.style.display = hidden ? 'none' : 'flex'
  },
}
