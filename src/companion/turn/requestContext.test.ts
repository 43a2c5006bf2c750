import { afterEach, expect, test, vi } from 'vitest'
import { runCompanionActions } from '@/companion/actions/executor/executor'
import { setCloudBodyConsent } from '@/companion/coach/bodyConsent'
import { bumpConsentEpoch, countBodyRecordWrite } from '@/companion/safety/bodyPrivacy'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import type { User } from '@/services/account/auth'
import { readBodyProfile } from './bodyProfile'
import { buildClientSummary } from './requestContext'

const BODY_TURN = '我体重多少'

afterEach(() => vi.restoreAllMocks())

let lastId = 0

/** Someone who has weighed in and agreed to share it. */
async function member() {
  const user = { id: String(++lastId) } as User
  const speaker = { user, identity: `u:${user.id}` }
  const run = (tool: string, args: object) =>
    runCompanionActions([{ type: 'companion.exec', payload: { tool, args } }], speaker)
  await run('log_weight', { kg: 62 })
  await setCloudBodyConsent(user, true)
  return { user, speaker, run }
}

/** Lets something happen while the sources are being read. */
const whileReading = (step: () => unknown) =>
  vi.spyOn(notifications, 'permission').mockImplementation(async () => {
    step()
    return { granted: true, canAskAgain: true }
  })

test('two turns share one reading, each trimmed for its own words, until an action has run', async () => {
  const { user, run } = await member()
  const readings = whileReading(() => {})
  expect(await buildClientSummary(user, BODY_TURN)).toMatchObject({ body: { latestKg: 62 }, prefV: 1 })
  expect(await buildClientSummary(user, '来杯奶茶')).toMatchObject({ body: null, bodyShared: true })
  expect(readings).toHaveBeenCalledOnce()
  await run('remember_note', { title: '买牛奶' })
  expect(await buildClientSummary(user)).toMatchObject({ notes: ['买牛奶'] })
  expect(await buildClientSummary(null, BODY_TURN)).toMatchObject({ notes: [], body: null, bodyConsentNeeded: true })
})

test.each<[string, () => unknown, object]>([
  ['the consent is switched', bumpConsentEpoch, { bodyShared: false, minor: false }],
  ['the body record keeps changing', countBodyRecordWrite, { minor: true, paused: true, bodyConsentNeeded: false }],
])('no body data goes out when %s while it is read', async (_when, happen, expected) => {
  const { user } = await member()
  whileReading(happen)
  expect(await buildClientSummary(user, BODY_TURN)).toMatchObject({ body: null, ...expected })
})

test('sources that fail leave a context all the same', async () => {
  vi.spyOn(storage, 'get').mockRejectedValue(new Error('unreadable'))
  vi.spyOn(notifications, 'permission').mockRejectedValue(new Error('gone'))
  expect(await buildClientSummary({ id: 'unread' })).toMatchObject({ notes: [], alarm: { permission: 'unknown' } })
})

test("an unreadable record keeps the last consent, but not another user's and none switched since", async () => {
  const { speaker } = await member()
  await readBodyProfile(speaker)
  vi.spyOn(storage, 'get').mockRejectedValue(new Error('unreadable'))
  expect((await readBodyProfile(speaker)).consent).toBe(true)
  expect((await readBodyProfile({ user: null, identity: 'guest' })).consent).toBe(false)
  bumpConsentEpoch()
  expect((await readBodyProfile(speaker)).consent).toBe(false)
})
