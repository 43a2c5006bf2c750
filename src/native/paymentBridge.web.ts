/*
 * The browser's counterpart has no payment component, so importers get null.
 */
import type { PaymentBridge } from './contract'

export const paymentBridge: PaymentBridge | null = null
