import type { FastifyInstance } from 'fastify'
import { bodyOf } from '../../http'

// Helps to fill in where a meal goes. Only plain sentences are understood here, so that the phone's own
// parser has its turn with all others.

const PLAIN =
  /^收货人[是:：]?(?<contact>[^，,。\d]{1,10})[，,]\s*(?:电话|手机号?)[是:：]?\s*(?<phone>1\d{10})[，,]\s*地址[是:：]?(?<address>[^，,。]{5,60})。?$/

/** The restaurant is in Beijing. */
const TOO_FAR = /(?:呼和浩特|上海|天津|重庆|广州|深圳|包头|鄂尔多斯|乌兰察布|赤峰|通辽|呼伦贝尔)市/

/** Why no rider goes to an address; empty where one does. */
export function whyNoRider(address: unknown): string {
  const city = TOO_FAR.exec(String(address ?? ''))
  return city ? `${city[0]}太远了，骑手送不到。可以到店自取，或者选次日达。` : ''
}

export function addDeliveryForm(app: FastifyInstance) {
  app.post('/api/delivery/parse', async (request) => {
    const found = PLAIN.exec(String(bodyOf(request).text ?? '').trim())
    return found ? { ok: true, ...found.groups } : { ok: false }
  })

  app.post('/api/delivery/check', async (request) => {
    const reason = whyNoRider(bodyOf(request).address)
    return reason ? { ok: false, reason } : { ok: true }
  })
}
