import { element } from './browser/dom.web'
import type { ScreenReader } from './contract'

/** Nothing is read that comes together with its region. */
const REGION_KNOWN_AFTER_MS = 100
const READ_AFTER_MS = 7000

const OUT_OF_SIGHT = 'position:fixed;width:1px;height:1px;overflow:hidden;clip-path:inset(50%);pointer-events:none'

let region: HTMLElement | undefined

function openRegion(): HTMLElement {
  const host = element('div', OUT_OF_SIGHT)
  const made = element('div', '')
  made.ariaLive = 'polite'
  // Whoever searches the page, or copies all of it, must not find every answer twice.
  host.attachShadow({ mode: 'closed' }).append(made)
  document.body.append(host)
  return made
}

export const screenReader: ScreenReader = {
  read(text) {
    if (typeof document === 'undefined') return
    region ??= openRegion()
    const line = element('p', '', text)
    setTimeout(() => region?.append(line), REGION_KNOWN_AFTER_MS)
    setTimeout(() => line.remove(), READ_AFTER_MS)
  },
}
