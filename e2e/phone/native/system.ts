import { jest } from '@jest/globals'
import { Alert, type AlertButton, AppState, type AppStateStatus } from 'react-native'
import { nativeModule } from './modules'

/** An iPhone keeps them when the app is deleted. */
export const secrets = new Map<string, string>()

/** While an iPhone is locked, its secrets can be neither read nor written. */
export const lock = { shut: false }

function openSecrets() {
  if (lock.shut) throw new Error('User interaction is not allowed.')
  return secrets
}

nativeModule('ExpoSecureStore', {
  getValueWithKeyAsync: async (key: string) => openSecrets().get(key) ?? null,
  setValueWithKeyAsync: async (value: string, key: string) => void openSecrets().set(key, value),
  deleteValueWithKeyAsync: async (key: string) => void secrets.delete(key),
})

/** The library asks for the screen to stay on with the first tag only, and Android's next window knows nothing of it. */
export const appWindow = { staysLit: false, holders: new Set<string>() }

nativeModule('ExpoKeepAwake', {
  activate: async (tag: string) => {
    if (!appWindow.holders.size) appWindow.staysLit = true
    appWindow.holders.add(tag)
  },
  deactivate: async (tag: string) => {
    if (appWindow.holders.delete(tag) && !appWindow.holders.size) appWindow.staysLit = false
  },
})

nativeModule('ExpoSpeech', { speak: async () => {}, stop: async () => {} })

const stateListeners = new Set<(state: AppStateStatus) => void>()

AppState.currentState = 'active'
jest.spyOn(AppState, 'addEventListener').mockImplementation((_event, listener) => {
  stateListeners.add(listener)
  return { remove: () => stateListeners.delete(listener) }
})

/** The phone is locked, or the app comes back. */
export function moveApp(state: AppStateStatus) {
  AppState.currentState = state
  for (const listener of [...stateListeners]) listener(state)
}

/**
 * The time zone that the phone is in, and the one by which the engine counts. That looks it up again only for a day that
 * it has not seen before.
 */
export const zone = { phone: 'Asia/Shanghai', engine: 'Asia/Shanghai' }

const daysSeen = new Set<string>()
const { getHours } = Date.prototype
Date.prototype.getHours = function () {
  const day = this.toDateString()
  if (!daysSeen.has(day)) zone.engine = zone.phone
  daysSeen.add(day)
  return getHours.call(this)
}

/** The system's dialog on the screen. As on Android, a new one dismisses it, and one raised in the background is lost. */
export let dialog: { title: string; press(text: string): void; dismiss(): void } | null = null

jest.spyOn(Alert, 'alert').mockImplementation((title, _message, buttons: AlertButton[] = [], options = {}) => {
  if (AppState.currentState !== 'active') return
  dialog?.dismiss()
  const close = (answer?: () => void) => {
    dialog = null
    answer?.()
  }
  dialog = {
    title,
    press: (text) => close(buttons.find((button) => button.text === text)?.onPress as () => void),
    dismiss: () => close(options.onDismiss),
  }
})
