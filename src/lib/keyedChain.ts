import { createChain } from './chain'

/** One chain for each key, kept only while it has steps. Steps of different keys do not wait for each other. */
export function createKeyedChain() {
  const chains = new Map<string, { inOrder: ReturnType<typeof createChain>; waiting: number }>()
  return <T>(key: string, step: () => Promise<T> | T): Promise<T> => {
    const chain = chains.get(key) ?? { inOrder: createChain(), waiting: 0 }
    chains.set(key, chain)
    chain.waiting++
    return chain.inOrder(step).finally(() => {
      if (--chain.waiting === 0) chains.delete(key)
    })
  }
}
