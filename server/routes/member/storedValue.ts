import type { FastifyInstance } from 'fastify'
import { numberOf, textOf } from '@/lib/shape'
import { bodyOf, paramsOf, Refusal, signedIn } from '../../http'
import { keptFor, type Member, type World } from '../../world'

// A member's cash at the restaurant, kept apart from the points. Recharges are demonstrations: nobody's money moves.

interface Recharge {
  id: string
  key: string
  provider: string
  amount_cents: number
  status: 'pending' | 'succeeded' | 'failed'
  created_at: string
}

interface Account {
  balance_cents: number
  /** Latest first, as the recharges. */
  ledger: { id: string; label: string; created_at: string; amount_cents: number; balance_after_cents: number }[]
  recharges: Recharge[]
}

const AMOUNTS = [5000, 10_000, 20_000, 50_000]
const PROVIDERS = ['wechat', 'alipay']

const accountOf = keptFor<Member, Account>(() => ({ balance_cents: 0, ledger: [], recharges: [] }))

/** Everything that changes a balance goes through here, so that the ledger always adds up to it. */
export function moveCash(world: World, member: Member, label: string, amount_cents: number) {
  const account = accountOf(member)
  account.balance_cents += amount_cents
  account.ledger.unshift({
    id: world.newId('l'),
    label,
    created_at: new Date(world.now()).toISOString(),
    amount_cents,
    balance_after_cents: account.balance_cents,
  })
}

const recordOf = ({ key, ...recharge }: Recharge) => recharge

export function addStoredValue(app: FastifyInstance, world: World) {
  app.get('/api/stored-value', async (request) => {
    const { balance_cents, ledger, recharges } = accountOf(signedIn(world, request))
    return {
      account: { balance_cents },
      recharge: {
        enabled: true,
        sandbox: true,
        providers: { wechat: { available: true }, alipay: { available: true } },
      },
      ledger,
      recharges: recharges.map(recordOf),
    }
  })

  app.post('/api/stored-value/recharges', async (request) => {
    const { recharges } = accountOf(signedIn(world, request))
    const key = textOf(request.headers['idempotency-key'])
    const { provider, amount_cents } = bodyOf(request)
    const amount = AMOUNTS.find((each) => each === numberOf(amount_cents))
    if (!amount) throw new Refusal(400, '没有这个充值金额', 'BAD_AMOUNT')
    if (!PROVIDERS.includes(textOf(provider))) throw new Refusal(400, '不认识这种付款方式', 'BAD_PROVIDER')
    let recharge = recharges.find((each) => key && each.key === key)
    if (!recharge) {
      recharge = {
        id: world.newId('r'),
        key,
        provider: textOf(provider),
        amount_cents: amount,
        status: 'pending',
        created_at: new Date(world.now()).toISOString(),
      }
      recharges.unshift(recharge)
    }
    return { order: { ...recordOf(recharge), app_payload: { mode: 'sandbox' } } }
  })

  app.post('/api/stored-value/recharges/:id/sandbox-complete', async (request) => {
    const member = signedIn(world, request)
    const recharge = accountOf(member).recharges.find(({ id }) => id === paramsOf(request).id)
    if (!recharge) throw new Refusal(404, '没有这笔充值', 'NO_SUCH_RECHARGE')
    if (recharge.status === 'pending') {
      recharge.status = bodyOf(request).outcome === 'succeeded' ? 'succeeded' : 'failed'
      if (recharge.status === 'succeeded') moveCash(world, member, '线上充值（沙箱）', recharge.amount_cents)
    }
    return { order: recordOf(recharge) }
  })
}
