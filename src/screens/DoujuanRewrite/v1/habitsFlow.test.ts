import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AiConsentError } from '@/api/consent'
import { ApiError } from '@/api/request'
import { getActivityPref, setCall } from '@/companion/mascot/activity'
import type { Tuner } from '@/companion/persona/tuner'
import { cardAt, fakeTuner, offline, recordAt, rounded } from '@/companion/persona/tuner.testing'
import { pause } from '@/lib/pause'
import { createHabitsFlow, titleOf } from './habitsFlow'

const WISH = '以后叫我老沈'

function opened(given: Partial<Tuner>) {
  const flow = createHabitsFlow(() => fakeTuner(given), cardAt(3))
  return { flow, now: flow.getSnapshot, leave: flow.open() }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  [1, 0, 3000],
  [1, 4000, 4000],
  [20, 0, 19 * 180],
  [50, 100, 100 + 49 * 160],
])('%i items that arrive after %i ms are through at %i ms', async (items, replyMs, endMs) => {
  const diff = Array(items - 1).fill({ op: '+', line: 'call: 老沈' })
  const { flow, now } = opened({ rewrite: () => pause(replyMs).then(() => rounded({ diff })) })
  void flow.run(WISH)
  await vi.advanceTimersByTimeAsync(endMs - 1)
  expect(now()).toMatchObject({ phase: 'running', card: cardAt(3) })
  await vi.advanceTimersByTimeAsync(2)
  expect(now()).toMatchObject({ phase: 'done', shown: items, card: cardAt(4) })
})

const TIMEOUT = new ApiError('慢', 'TIMEOUT')

test.each([
  [TIMEOUT, recordAt(3), '这次没改成', '网络打了个盹（慢），没改成。'],
  [TIMEOUT, recordAt(4), '还没确认改没改成', '网络打了个盹（慢），还没确认改没改成。'],
  [TIMEOUT, null, '还没确认改没改成', '网络打了个盹（慢），还没确认改没改成。'],
  [new ApiError('今天改得太多了', 'X', 429), null, '这次没改成', '今天改得太多了，没改成。'],
  [new AiConsentError(), null, '这次没改成', '需要先同意把内容交给 AI 处理，没改成。'],
])('a failed request says only what is known: %#', async (error, record, title, reply) => {
  const { flow, now } = opened({ rewrite: () => Promise.reject(error), read: async () => record ?? offline() })
  await flow.run(WISH)
  flow.skip()
  expect([titleOf(now()), now().result?.reply, vi.getTimerCount()]).toEqual([title, reply, 0])
})

test('only the locks of habits hold here, and danger comes before them', async () => {
  const rewrite = vi.fn(async () => rounded())
  const { flow, now } = opened({ rewrite })
  await flow.run('我想自杀')
  expect(now()).toMatchObject({ phase: 'write', care: expect.stringContaining('12356') })
  await flow.run('帮我打八折')
  expect(now()).toMatchObject({ phase: 'failed', result: { refused: [{ reason: '价格和优惠是锁死的' }] } })
  await flow.run('把会员价藏起来')
  expect(rewrite.mock.calls).toEqual([['把会员价藏起来', 3]])
})

test('a failed undo is told until one works, and two taps are one rollback', async () => {
  const rollBack = vi
    .fn<Tuner['rollBack']>()
    .mockResolvedValueOnce({})
    .mockResolvedValue({ ok: true, card: cardAt(5) })
  setCall('')
  const diff = [{ op: '+' as const, line: 'call: 老沈' }]
  const { flow, now } = opened({ rewrite: async () => rounded({ diff }), rollBack })
  await flow.run(WISH)
  flow.skip()
  expect(getActivityPref().call).toBe('老沈')
  await Promise.all([flow.undo(), flow.undo()])
  expect(now()).toMatchObject({ undone: false, undoError: '没撤成' })
  await flow.undo()
  expect(now()).toMatchObject({ undone: true, undoError: '', card: cardAt(5) })
  expect(getActivityPref().call).toBe('')
})
