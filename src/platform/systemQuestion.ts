import { createChain } from '@/lib/chain'

/**
 * Asks for a permission once the question before it is answered. Android tells an answer only to the library that asked
 * last; the other one waits for ever, and asks nothing more.
 */
export const systemQuestion = createChain()
