import type { SandboxOutcome } from './orders'
import { req, segment, sent } from './request'

export interface StoredValueRecharge {
  id: string
  provider?: string
  amount_cents?: number
  status?: string
  /** What the payment component needs; only in the answer to a new recharge. */
  app_payload?: { mode?: string; orderStr?: string } & Record<string, unknown>
}

export interface StoredValueSummary {
  account?: { balance_cents?: number } | null
  recharge?: {
    enabled?: boolean
    sandbox?: boolean
    providers?: Record<string, { available?: boolean; reason?: string }>
  } | null
  ledger?: {
    id: string
    label?: string
    created_at?: string
    amount_cents?: number
    balance_after_cents?: number
  }[]
  recharges?: StoredValueRecharge[]
}

export const fetchStoredValue = () => req<StoredValueSummary>('/api/stored-value')

export const createStoredValueRecharge = (recharge: {
  amountCents: number
  provider: string
  idempotencyKey: string
}) =>
  req<{ order?: StoredValueRecharge }>('/api/stored-value/recharges', {
    ...sent('POST', { amount_cents: recharge.amountCents, provider: recharge.provider }),
    headers: { 'Idempotency-Key': recharge.idempotencyKey },
  })

export const completeSandboxRecharge = async (rechargeId: string, outcome: SandboxOutcome = 'succeeded') =>
  req<{ order?: StoredValueRecharge }>(
    `/api/stored-value/recharges/${segment(rechargeId)}/sandbox-complete`,
    sent('POST', { outcome }),
  )
