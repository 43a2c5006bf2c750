import type { NativeModule as Module, SharedObject as Shared } from 'expo'

// biome-ignore lint/suspicious/noExplicitAny: a fake sends whatever events its library listens to
type Events = Record<string, (...values: any[]) => void>

const { expo } = globalThis as unknown as {
  expo: { modules: Record<string, object>; NativeModule: typeof Module<Events>; SharedObject: typeof Shared<Events> }
}

export const { SharedObject } = expo

/** Puts a library's native half in place. Its JavaScript half stays real, and with it the checks of arguments. */
export function nativeModule<T extends object>(name: string, members: T): T {
  expo.modules[name] = members
  return members
}

export const GRANTED = { status: 'granted', granted: true, canAskAgain: true, expires: 'never' }
export const REFUSED = { status: 'denied', granted: false, canAskAgain: false, expires: 'never' }
