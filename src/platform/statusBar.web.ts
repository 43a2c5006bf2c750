import type { StatusBar } from './contract'
import { element } from './dom.web'

export const STATUS_BAR_HEIGHT = 28

const TEXT = { light: '#FFFFFF', dark: '#1B241E' }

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
    clock.textContent = new Date().toLocaleTimeString('zh-CN', { hour: '2-digit', minute: '2-digit' })
  }
  tick()
  setInterval(tick, 10_000)
  bar.append(clock)
  if (window.parent === window) bar.append(bell())
  document.body.append(bar)
  return bar
}

function bell(): HTMLElement {
  const drawer = element(
    'div',
    `position:fixed;inset:${STATUS_BAR_HEIGHT}px 0 auto 0;max-height:80vh;overflow:auto;padding:12px;background:#F4F6F3;` +
      'color:#1B241E;font:14px/1.45 system-ui,sans-serif;box-shadow:0 8px 24px rgba(0,0,0,.25);z-index:10001;pointer-events:auto',
  )
  drawer.id = 'notification-drawer'
  drawer.hidden = true
  drawer.onclick = (event) => {
    if ((event.target as HTMLElement).closest('button')) drawer.hidden = true
  }
  document.body.append(drawer)
  const key = element(
    'button',
    'all:unset;cursor:pointer;pointer-events:auto;padding:4px 6px;font-size:13px;line-height:1',
    '🔔',
  )
  key.id = 'bell'
  key.setAttribute('aria-label', '通知')
  key.onclick = () => {
    drawer.hidden = !drawer.hidden
  }
  return key
}

export const statusBar = {
  set: ({ style, hidden }) => {
    const strip = made()
    strip.style.color = TEXT[style]
    strip.style.display = hidden ? 'none' : 'flex'
  },
} satisfies StatusBar
