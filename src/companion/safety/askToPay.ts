import { identityNow } from '@/services/account/auth'
import { dangerOf } from './safetyState'

/** Who has just cried for help is not asked to pay, on whatever screen. */
export const mayAskToPay = (): boolean => dangerOf(identityNow()) === null
