import type { Back } from './contract'

const listeners: (() => boolean)[] = []

const press = () => [...listeners].reverse().some((listener) => listener())

/** The Escape key and the browser's back button stand for the phone's back action. */
function listen() {
  let unheard = false
  window.addEventListener('keydown', (event) => {
    if (event.key === 'Escape') unheard = !press()
  })

  // The button needs an entry to go back from. Browsers pass over one that was made without a touch.
  let address: string | null = null
  const keepOneEntry = () => {
    if (address === location.href) return
    address = location.href
    history.pushState(null, '')
  }
  window.addEventListener('pointerdown', keepOneEntry, true)
  window.addEventListener('popstate', () => {
    const wentBack = address === location.href
    address = null
    if (!wentBack) return
    // An open window of the app closes at this key and lets nobody else hear it.
    unheard = false
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }))
    if (unheard) history.back()
  })
}

if (typeof window !== 'undefined') listen()

export const back: Back = {
  onBack: (listener) => {
    listeners.push(listener)
    return () => {
      const at = listeners.lastIndexOf(listener)
      if (at >= 0) listeners.splice(at, 1)
    }
  },
}
