import { afterEach, expect, test } from 'vitest'
import { cart } from '@/services/ordering/cart'
import { requestWith } from './request'

const SPEAKER = { user: null, identity: 'guest' } as const
const context = async () => (await requestWith(SPEAKER, { text: '下单', client_msg_id: 'm' }, undefined)).context

afterEach(() => cart.setNote(''))

test('the server hears of a note to the kitchen even when the phone can tell it nothing else', async () => {
  expect(await context()).toBeUndefined()
  cart.setNote('花生过敏')
  expect(await context()).toMatchObject({ basket_extras: true })
})
