import { beforeEach, vi } from 'vitest'

// It leads to the framework's own sources, which Node can't read.
vi.mock('expo-asset', () => ({ Asset: { fromModule: (asset: number) => ({ uri: `asset:${asset}` }) } }))

// Node has no page that could be hidden. The app is in front, until a test says otherwise.
vi.mock('@/platform/appStates', () => ({ appStates: { current: () => 'active', onChange: () => () => {} } }))

// Node has no local storage; each test starts with an empty one.
const kept = new Map<string, string>()

Object.defineProperty(globalThis, 'localStorage', {
  configurable: true,
  value: {
    getItem: (key: string) => kept.get(key) ?? null,
    setItem: (key: string, value: string) => void kept.set(key, String(value)),
    removeItem: (key: string) => void kept.delete(key),
    clear: () => kept.clear(),
  },
})

beforeEach(() => kept.clear())
