import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import {
  completeSandboxRecharge,
  createStoredValueRecharge,
  fetchStoredValue,
  type StoredValueSummary,
} from '@/api/storedValue'
import { useOnePress } from '@/components/basic/useOnePress'
import { errorText } from '@/lib/errorText'
import { randomPart } from '@/lib/ids'
import { fieldsOf } from '@/lib/shape'
import { attempt, tell } from '@/services/asking'
import { isTransient } from '@/services/ordering/checkout/failures'
import { launchNativePay, type Provider, untilBack } from '@/services/ordering/payment'
import { refusalOf, wayOf } from './recharge'

/** After a lost reply the account itself tells whether the money came. False when it can't be asked. */
async function completeRecharge(id: string): Promise<boolean> {
  try {
    await completeSandboxRecharge(id)
  } catch (error) {
    if (!isTransient(error)) throw error
    const summary = await fetchStoredValue().catch(() => null)
    if (!summary) return false
    if (!summary.recharges?.some((one) => one.id === id && one.status === 'succeeded')) throw error
  }
  return true
}

/** The signed-in member's cash account, read anew whenever the card comes into view, and its recharges. */
export function useStoredValue() {
  const [summary, setSummary] = useState<StoredValueSummary | null>(null)
  const [loadError, setLoadError] = useState('')
  // One for both buttons: a recharge and its last step never run side by side.
  const [busy, press] = useOnePress()
  /** The id of a demonstration recharge that waits for its last step. */
  const [sandboxId, setSandboxId] = useState<string | null>(null)

  /** Never rejects. */
  const load = useCallback(async () => {
    setLoadError('')
    try {
      setSummary(await fetchStoredValue())
    } catch (error) {
      setLoadError(errorText(error))
    }
  }, [])

  useFocusEffect(
    useCallback(() => {
      void load()
    }, [load]),
  )

  const recharge = async (amountCents: number, provider: Provider) => {
    const idempotencyKey = `recharge-${Date.now()}-${randomPart(7)}`
    const { order } = await createStoredValueRecharge({ amountCents, provider, idempotencyKey })
    if (order?.app_payload?.mode === 'sandbox') {
      setSandboxId(order.id)
      tell('沙箱支付单已创建', '这是明确标记的演示/测试流程，不代表真实收款。请点“完成沙箱支付”继续验收回调与入账。')
    } else {
      await untilBack(launchNativePay(provider, order?.app_payload))
      tell('支付处理中', '最终到账结果只以服务端验签回调或平台查单为准，请勿重复充值。')
    }
    await load()
  }

  const startRecharge = (amountCents: number, provider: Provider) =>
    press(() => {
      const refusal = refusalOf(wayOf(summary?.recharge, provider))
      if (refusal) return tell('即将开放', refusal)
      return recharge(amountCents, provider).catch((error) =>
        tell(fieldsOf(error).code === 'PAYMENT_NOT_CONFIGURED' ? '支付未开通' : '充值未完成', errorText(error)),
      )
    })

  const finish = async (id: string) => {
    if (!(await completeRecharge(id))) {
      return tell('还没拿到结果', '网络打了个盹，没确认到这笔有没有到账。等会儿再点一次“完成沙箱支付”，不会重复入账。')
    }
    setSandboxId(null)
    await load()
    tell('沙箱入账完成', '签名事件、幂等状态机和现金储值流水已走完；这不是实际收款。')
  }

  const finishSandbox = () => press(() => sandboxId && attempt('沙箱支付失败', () => finish(sandboxId)))

  return { summary, loadError, busy, sandboxHeld: sandboxId !== null, startRecharge, finishSandbox }
}
