import { afterEach, expect, test, vi } from 'vitest'
import { putLedger } from '@/companion/actions/executor/ledger'
import { setStylePref } from '@/companion/actions/replyStyle'
import { addNote, peekButler } from '@/companion/butler/butlerBook'
import { setCloudBodyConsent } from '@/companion/coach/bodyConsent'
import { setSlimRemind } from '@/companion/coach/slimRemind'
import { UI } from '@/companion/look/lookRules'
import { setUiSpec } from '@/companion/look/lookStore'
import { addFaceLog } from '@/companion/mascot/faceLog'
import { addPhoneNote, phoneNotesContext } from '@/companion/notes/phoneNotes/phoneNotes'
import { awardXp } from '@/companion/skills/skillsStore'
import { pause } from '@/lib/pause'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { auth } from '@/services/account/auth'
import { schedulePromoExpiryReminder } from '@/services/promotions/expiryReminders'
import { remindScheduled } from '@/services/reminders/preOrders'
import { connect } from './wiring'

connect()
afterEach(() => vi.restoreAllMocks())

const writeEverywhere = (id: string) =>
  Promise.allSettled([
    setCloudBodyConsent({ id }, true),
    addNote(`u:${id}`, { title: '交房租' }),
    addPhoneNote(`u:${id}`, { text: '我不吃香菜', scope: 'device', egress: true }),
    awardXp('chat', `u:${id}`),
    setUiSpec({ id }, UI.normalize({})),
    putLedger(`u:${id}`, 'a1', { h: 'h', st: 'done', tool: 'set_call' }),
    addFaceLog('me', `第 ${Math.random()} 句`),
    setStylePref(`u:${id}`, { brief: true }),
  ])

/** Makes every write slow, and gives the keys that name an identity or hold something under its name. */
function watchStorage() {
  const written = new Set<string>()
  vi.spyOn(storage, 'set').mockImplementation(async (key, value) => {
    written.add(key)
    await pause(5)
    localStorage.setItem(key, value)
  })
  return (identity: string) =>
    [...written].filter((key) => {
      const text = localStorage.getItem(key)
      return text !== null && (key + text).includes(identity)
    })
}

test("nothing of a deleted account stays or comes back, and nobody else's goes", async () => {
  const keysOf = watchStorage()
  for (const id of ['8', '7']) {
    await auth.loginDone({ token: `t${id}`, id })
    await writeEverywhere(id)
    expect(keysOf(`u:${id}`)).toHaveLength(8)
  }
  await storage.set('lanhe_cocreate_badges:u:7', '[]')
  await storage.set('lanhe_pending_order:7', '{}')

  const underWay = writeEverywhere('7')
  await pause(1)
  const deleting = auth.logout(true)
  await Promise.all([underWay, writeEverywhere('7'), deleting])
  await writeEverywhere('7')

  expect(keysOf('u:7')).toEqual([])
  expect(await storage.get('lanhe_pending_order:7')).toBeNull()
  expect((await peekButler('u:7')).notes).toEqual([])
  expect(await phoneNotesContext('u:7')).toEqual({})
  expect(keysOf('u:8')).toHaveLength(8)
})

test.each([
  ['5', true, 0],
  ['6', false, 1],
])('member %s, body record %s: %i calls to the scale stay', async (id, hasRecord, left) => {
  vi.spyOn(notifications, 'permission').mockResolvedValue({ granted: true, canAskAgain: true })
  await auth.loginDone({ token: 't', id })
  if (hasRecord) await setCloudBodyConsent({ id }, false)
  expect(await setSlimRemind(true)).toBeTruthy()
  await auth.logout(true)
  expect(await notifications.scheduled()).toHaveLength(left)
})

test('the reminders of booked meals and claimed packets go too, and one that no book names', async () => {
  vi.spyOn(notifications, 'permission').mockResolvedValue({ granted: true, canAskAgain: true })
  vi.spyOn(Date, 'now').mockReturnValue(new Date(2030, 4, 1).getTime())
  const before = await notifications.scheduled()
  await auth.loginDone({ token: 't', id: '4' })
  await remindScheduled({ id: 'meal-1', deliver_at: new Date(2030, 4, 2).toISOString() }, String)
  await schedulePromoExpiryReminder({ id: 'packet-1' })
  const data = { kind: 'butler_note', owner: 'u:4' }
  await notifications.schedule({ title: '豆卷', body: '交房租', data }, { type: 'date', at: Date.now() + 1000 })
  expect(await notifications.scheduled()).toHaveLength(before.length + 3)
  await auth.logout(true)
  expect(await notifications.scheduled()).toEqual(before)
  expect(await storage.get('lanhe_sched_reminders')).toBeNull()
  expect(await storage.get('lanhe:promo-reminder-schedules:v1')).toBeNull()
})

test('a store that fails keeps no other from its turn, and a second try finishes', async () => {
  const keysOf = watchStorage()
  await auth.loginDone({ token: 't', id: '9' })
  await writeEverywhere('9')
  const { remove } = storage
  const failing = vi
    .spyOn(storage, 'remove')
    .mockImplementation((...keys) =>
      keys[0] === 'lanhe_slim_v1:u:9' ? Promise.reject(new Error('full')) : remove(...keys),
    )
  await expect(auth.logout(true)).rejects.toThrow('full')
  expect(keysOf('u:9')).toEqual(['lanhe_slim_v1:u:9'])
  failing.mockRestore()
  await auth.logout(true)
  expect(keysOf('u:9')).toEqual([])
})
