import type { Back } from './contract'

const listeners: (() => boolean)[] = []

const lastOf = (selector: string) => [...document.querySelectorAll(selector)].at(-1)

/** As on a phone, a back press reaches only what lies on top, even if that won't close. False when nothing took it. */
function press(): boolean {
  const dialog = lastOf('dialog[open]')
  if (dialog) dialog.dispatchEvent(new Event('cancel'))
  // The framework's windows listen for this key, and know among themselves which is on top.
  else if (lastOf('[aria-modal]')) document.dispatchEvent(new KeyboardEvent('keyup', { key: 'Escape' }))
  else return [...listeners].reverse().some((listener) => listener())
  return true
}

/** The page and the framework would each close something of their own at this key. */
function takeEscapeKey(event: KeyboardEvent) {
  if (event.key !== 'Escape' || !event.isTrusted || event.isComposing) return
  event.preventDefault()
  event.stopPropagation()
  if (event.type === 'keydown' && !event.repeat) press()
}

/** The back button needs an entry of the history to go back from; the app stays on it. */
function takeBackButton() {
  const IN_APP = 'in app'
  let address = ''
  const keepEntry = () => {
    address = location.href
    if (history.state !== IN_APP) history.pushState(IN_APP, '')
  }
  keepEntry()
  // Each touch makes a new entry if need be: a back press that found no earlier page to leave for has used it up.
  window.addEventListener('pointerdown', keepEntry, true)
  window.addEventListener('popstate', () => {
    const wentBack = history.state !== IN_APP && address === location.href
    if (!wentBack) keepEntry()
    // Not a new entry: browsers pass over one that was made without a touch.
    else if (press()) history.forward()
    else history.back()
  })
}

if (typeof window !== 'undefined') {
  window.addEventListener('keydown', takeEscapeKey, true)
  window.addEventListener('keyup', takeEscapeKey, true)
  takeBackButton()
}

export const back: Back = {
  onBack: (listener) => {
    listeners.push(listener)
    return () => {
      const at = listeners.lastIndexOf(listener)
      if (at >= 0) listeners.splice(at, 1)
    }
  },
}
