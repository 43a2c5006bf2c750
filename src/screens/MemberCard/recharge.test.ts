import { expect, test } from 'vitest'
import { actionLabel, refusalOf, wayNote, wayOf } from './recharge'

const offer = { enabled: true, providers: { wechat: { available: true }, alipay: { reason: '审核中' } } }

test.each([
  ['a sandbox needs no payment component', { ...offer, sandbox: true }, 'wechat', false, '充值 ¥ 100.00', '沙箱可用'],
  ['the component is there', offer, 'wechat', true, '充值 ¥ 100.00', '已开通'],
  ['the component is missing', offer, 'wechat', false, '微信支付即将开放', '原生组件待接入'],
  ['the restaurant has not opened it', { ...offer, sandbox: true }, 'alipay', true, '支付宝支付未开通', '审核中'],
  ['recharging is closed as a whole', { ...offer, enabled: false }, 'wechat', true, '微信支付未开通', '即将开放'],
] as const)('%s', (_, recharge, provider, isReady, label, note) => {
  const way = wayOf(recharge, provider, () => isReady)
  const reason = provider === 'alipay' ? recharge.providers.alipay.reason : undefined
  expect([actionLabel(way, provider, 10_000), wayNote(way, reason)]).toEqual([label, note])
  expect(refusalOf(way) === null).toBe(label.startsWith('充值'))
})
