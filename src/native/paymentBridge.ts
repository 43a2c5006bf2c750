/*
 * Looks for the payment component as a turbo module, then among `NativeModules`; null without
 * either.
 */
import { NativeModules, TurboModuleRegistry } from 'react-native'
import type { PaymentBridge } from './contract'

const NAME = 'LanhePaymentBridge'

export const paymentBridge: PaymentBridge | null =
  (TurboModuleRegistry.get(NAME) as PaymentBridge | null) ?? NativeModules[NAME] ?? null
