import type { World } from '../../../server/world'

interface Outside {
  /** Address of this test file's own server. */
  url: string
  world: World
  fetch: typeof fetch
  WebSocket: new (url: string, protocols?: string[], options?: object) => object
}

/** What the environment hands into the sandbox. */
export const { outside } = globalThis as unknown as { outside: Outside }
