import { INCOMPLETE, ToldError } from '@/lib/errorText'
import { fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'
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

const centsOf = (value: unknown) => numberOf(value) ?? 0
const rowsOf = (list: unknown) =>
  listOf(list)
    .filter(isFields)
    .filter(({ id }) => textOf(id))

function waysOf(recharge: unknown): StoredValueSummary['recharge'] {
  const { enabled, sandbox, providers } = fieldsOf(recharge)
  const ways = Object.entries(fieldsOf(providers)).map(([name, way]) => {
    const { available, reason } = fieldsOf(way)
    return [name, { available: Boolean(available), reason: textOf(reason) }]
  })
  return { enabled: Boolean(enabled), sandbox: Boolean(sandbox), providers: Object.fromEntries(ways) }
}

/** Rejects for an empty reply, which would be shown as no money. Before the first recharge there may be no balance. */
export async function fetchStoredValue(): Promise<StoredValueSummary> {
  const { account, recharge, ledger, recharges } = await req('/api/stored-value')
  const none = account === null || isFields(recharge) ? 0 : null
  const balance_cents = numberOf(fieldsOf(account).balance_cents ?? none)
  if (balance_cents === null) throw new ToldError(INCOMPLETE)
  return {
    account: { balance_cents },
    recharge: waysOf(recharge),
    ledger: rowsOf(ledger).map((row) => ({
      id: textOf(row.id),
      label: textOf(row.label),
      created_at: textOf(row.created_at),
      amount_cents: centsOf(row.amount_cents),
      balance_after_cents: centsOf(row.balance_after_cents),
    })),
    recharges: rowsOf(recharges).map((row) => ({
      id: textOf(row.id),
      provider: textOf(row.provider),
      amount_cents: centsOf(row.amount_cents),
      status: textOf(row.status),
    })),
  }
}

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
