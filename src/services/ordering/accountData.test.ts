import { afterEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import { auth } from '@/services/account/auth'
import { forgetOrderingWithAccount } from './accountData'

const KEYS = ['lanhe_addr_book', 'lanhe_last_delivery_info_v1', 'lanhe_cart_note_v1', 'lanhe_active_order']
const of = (owner: string) => KEYS.map((key) => `${key}:${owner}`)
const signIn = () => auth.loginDone({ token: 't', id: '7' } as Parameters<typeof auth.loginDone>[0])

forgetOrderingWithAccount()
afterEach(() => vi.restoreAllMocks())

test("a deleted account takes its addresses and its order along, and nobody else's", async () => {
  const kept = [...of('guest'), ...of('u:8')]
  const all = [...KEYS, ...of('u:7'), ...kept]
  for (const key of all) localStorage.setItem(key, '1')
  await signIn()
  await auth.logout(true)
  expect(all.filter((key) => localStorage.getItem(key))).toEqual(kept)
})

test('a deletion that leaves an address on the phone does not pass for done', async () => {
  await signIn()
  vi.spyOn(storage, 'remove').mockImplementation(async (...keys) => {
    if (keys.includes('lanhe_addr_book:u:7')) throw new Error('refused')
  })
  await expect(auth.logout(true)).rejects.toThrow('refused')
})
