import { afterEach, expect, test, vi } from 'vitest'
import type { DineMode } from '@/constants/dineMode'
import { dialogs } from '@/platform/dialogs'
import { auth, type User } from '@/services/account/auth'
import { cart } from '@/services/ordering/cart'
import { dineModeViews, tapChip } from './diningModes'

afterEach(() => vi.restoreAllMocks())

test.each([
  [undefined, '店里吃', true],
  [{ status: 'busy', wait_minutes: 15 }, '店里吃·等15分', false],
  [{ status: 'busy' }, '店里吃·等30分', false],
  [{ status: 'closed' }, '堂食闭餐', false],
])('with the tables %j, eating in reads %s', (dineIn, label, free) => {
  // Eating in is the first row, hence the index 0.
  expect(dineModeViews('dine_in', dineIn)[0]).toMatchObject({ label, on: free, off: !free })
})

// The third column is the mode left in the cart: shipping that isn't open yet leaves the earlier
// one.
test.each<[string, DineMode, DineMode, string]>([
  ['member', 'takeout', 'takeout', 'sent 打包'],
  ['guest', 'delivery', 'delivery', 'opened Menu'],
  ['member', 'shipping', 'dine_in', 'told 次日达 · 正在储备货源'],
])('a %s who chooses %s has %s, and the app has %s', (who, chosen, mode, outcome) => {
  const happened: string[] = []
  const user = who === 'member' ? ({ id: '1' } as User) : null
  vi.spyOn(auth, 'getSnapshot').mockReturnValue({ ready: true, privacyOk: true, user })
  vi.spyOn(dialogs, 'show').mockImplementation(async ({ title }) => happened.push(`told ${title}`))
  // A known start, so that a refused choice can be told from an accepted one.
  cart.setDineMode('dine_in')
  tapChip(
    {
      interrupt() {},
      sendChatText: async (text) => void happened.push(`sent ${text}`),
      go: (route) => void happened.push(`opened ${route}`),
    },
    chosen,
  )
  expect([cart.getSnapshot().dineMode, happened]).toEqual([mode, [outcome]])
})
