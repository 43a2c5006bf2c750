import { expect, test, vi } from 'vitest'
import { ApiError } from '@/api/request'
import type { TuningVersion } from '@/api/tuning'
import { UNDO_FAIL_TEXT46 } from '@/companion/look/checks'
import { getActivityPref, setCall } from '@/companion/mascot/activity'
import { historyOf, resultOf } from '@/companion/persona/records'
import type { Tuner } from '@/companion/persona/tuner'
import { DARK, fakeTuner, offline, ROUND, recordAt, SQUARE } from '@/companion/persona/tuner.testing'
import { pause } from '@/lib/pause'
import * as server from '../../../server/tuning/tuning'
import { createWorld } from '../../../server/world'
import { createVersionsFlow, type VersionsEffects } from './versionsFlow'

const ENTRY: TuningVersion = { version: 2, label: 'v1.2', ui: true, ui_spec: ROUND }

async function shown(given: Partial<Tuner> = {}, effects: Partial<VersionsEffects> = {}) {
  const tuner = fakeTuner({
    history: vi.fn(async () => ({ items: [{ version: 4 }, ENTRY] })),
    rollBack: vi.fn(async () => ({ ok: true, version: 5 })),
    read: async () => recordAt(5, ROUND),
    ...given,
  })
  const ask = vi.fn<VersionsEffects['ask']>(async () => 1)
  const flow = createVersionsFlow({ tuner: () => tuner, markBadgesSeen: async () => [], ask, ...effects })
  flow.show()
  await pause(0)
  return { flow, tuner, ask }
}

const done = { title: '撤回好了', message: '现在是 v1.5，内容和 v1.2 一样。' }
const unsure = (why: keyof typeof UNDO_FAIL_TEXT46) => ({ title: '还没确认撤好', message: UNDO_FAIL_TEXT46[why] })
const notDone = (message: string) => ({ title: '没撤成', message })
const reads = (version: number, ui?: unknown) => ({ read: async () => recordAt(version, ui) })
const fails = (status?: number) => ({ rollBack: () => Promise.reject(new ApiError('慢', 'X', status)) })

test.each<[string, Partial<TuningVersion>, Partial<Tuner>, object, unknown]>([
  ['the look is back', {}, {}, done, ROUND],
  ['a version of habits is not compared', { ui_changed: false }, reads(5, DARK), done, DARK],
  ['another look came back', {}, reads(5, DARK), unsure('third'), DARK],
  ['no look came back', {}, reads(5), unsure('no_ui'), SQUARE],
  ['the entry has no look', { ui_spec: undefined }, {}, unsure('no_target'), ROUND],
  ['the phone did not keep it', {}, { storeLook: async () => true }, unsure('local_not_saved'), SQUARE],
  ['the read-back failed', {}, { read: offline }, unsure('no_readback'), SQUARE],
  ['the server said no', {}, { rollBack: async () => ({ reply: '没有这一版。' }) }, notDone('没有这一版。'), SQUARE],
  ['it was refused', {}, fails(401), notDone('慢。豆卷还是原来那一版。'), SQUARE],
  ['it was lost on the way', {}, { ...fails(), ...reads(4, DARK) }, notDone('慢。豆卷还是原来那一版。'), SQUARE],
  ['its reply was lost', {}, fails(), unsure('no_readback'), ROUND],
  ['nothing can be read after it', {}, { ...fails(502), read: offline }, unsure('no_readback'), SQUARE],
])('%s', async (_what, entry, server, told, look) => {
  const { flow, tuner, ask } = await shown(server)
  await flow.rollBackTo({ ...ENTRY, ...entry })
  expect([ask.mock.lastCall?.[0], await tuner.storedLook(), flow.getSnapshot().busy]).toEqual([told, look, null])
})

test.each([
  ['阿墨', ''],
  ['老王', '老王'],
])('a way back behind 阿墨 leaves a phone that says %s with "%s"', async (before, after) => {
  setCall(before)
  const diff = [
    { op: '-' as const, line: '"call": "阿墨"' },
    { op: '+' as const, line: '"call": ""' },
  ]
  const { flow } = await shown({ history: async () => ({ items: [{ version: 5, diff }, ENTRY] }) })
  await flow.rollBackTo(ENTRY)
  expect(getActivityPref().call).toBe(after)
  setCall('')
})

test.each(['', '老板'])('the phone that said "%s" uses what each version holds, there and back', async (own) => {
  const world = createWorld()
  const member = { id: '7', name: '', phone: '', points: 0, extra: {} }
  const { flow, tuner } = await shown({
    rewrite: async (text) => resultOf(server.rewrite(world, member, text, getActivityPref().call)),
    rollBack: async (version) => server.rollBack(world, member, version),
    read: async () => server.tuningOf(world, member),
    history: async () => historyOf(server.historyOf(world, member)),
  })
  const wish = async (text: string) => tuner.takeCall((await tuner.rewrite(text, null)).diff)
  const backTo = async (version: number) => {
    await flow.rollBackTo({ version, ui_changed: false })
    return getActivityPref().call
  }
  setCall(own)
  await wish('以后叫我阿墨')
  await wish('以后叫我阿文')
  expect([await backTo(1), await backTo(2), await backTo(3), await backTo(1)]).toEqual([own, '阿墨', '阿文', own])
  setCall('老王')
  expect([await backTo(1), await backTo(2)]).toEqual(['老王', '阿墨'])
  // Chosen on the phone, where no version tells of it.
  setCall('老王')
  await wish('以后叫我阿墨')
  expect(getActivityPref().call).toBe('阿墨')
  setCall('')
})

test('nothing is sent without a yes, and two taps make one rollback and one new load', async () => {
  const { flow, tuner, ask } = await shown()
  ask.mockResolvedValueOnce(0)
  await flow.rollBackTo(ENTRY)
  expect(tuner.rollBack).not.toHaveBeenCalled()
  await Promise.all([flow.rollBackTo(ENTRY), flow.rollBackTo(ENTRY)])
  expect(tuner.rollBack).toHaveBeenCalledOnce()
  expect(tuner.history).toHaveBeenCalledTimes(2)
})

test('a failed load is tried again at the next visit; a badge is not used up by a screen that was left', async () => {
  const history = vi
    .fn<Tuner['history']>()
    .mockImplementationOnce(offline)
    .mockResolvedValue({ items: [ENTRY] })
  const markBadgesSeen = vi.fn(async () => ['first'])
  const { flow } = await shown({ history }, { markBadgesSeen })
  expect(flow.getSnapshot()).toMatchObject({ history: null, error: '没拉到版本史' })
  flow.show()()
  await pause(0)
  expect(markBadgesSeen).not.toHaveBeenCalled()
  flow.show()
  await pause(0)
  expect(flow.getSnapshot()).toMatchObject({ error: '', newBadges: ['first'] })
})
