import { createChain } from '@/lib/chain'
import { untilActive } from './untilActive'

const inTurn = createChain()

/**
 * Asks for a permission once the question before it is answered. Android tells an answer only to the library that asked
 * last; the other one waits for ever, and asks nothing more. An app that was left asks when the user is back: Android
 * would say no in their place.
 */
export const systemQuestion = <T>(ask: () => Promise<T>): Promise<T> =>
  inTurn(async () => {
    await untilActive()
    return ask()
  })
