import { NativeModules } from 'react-native'
import type { PaymentBridge } from './contract'

export const paymentBridge: PaymentBridge | null = NativeModules.LanhePaymentBridge ?? null
