import { afterEach, expect, test, vi } from 'vitest'
import type { ActionEnvelope } from '@/api/companion'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { currentCacheRound } from '@/companion/safety/bodyPrivacy'
import { storage } from '@/platform/storage'
import { exec } from '../phone.testing'
import type { ToolTable } from '../toolRun'
import { runCompanionActions } from './executor'

const KEY = 'lanhe_exec_ledger_v1:guest'

afterEach(() => vi.restoreAllMocks())

/** An executor whose every tool does `work`; by default it gives its arguments back as its receipt. */
function executorOf(work: ToolTable['execOne'] = async (_tool, args) => [{ receipt: args }, { line: '好了' }]) {
  const execOne = vi.fn(work)
  let seq = 0
  const tools: ToolTable = { execOne, nextSeq: () => ++seq, bodyFailLine: () => null }
  const run = (actions: unknown[], identity = 'guest') =>
    runCompanionActions(actions as ActionEnvelope[], { identity }, tools)
  return { execOne, run }
}

test('cards pass untouched; only an exec action makes the next request read the phone again', async () => {
  const { run } = executorOf()
  const others = [{ type: 'notice' }, null]
  const round = currentCacheRound()
  expect(await run(others)).toEqual({ rest: others, cards: [], lines: [], receipts: [] })
  expect(currentCacheRound()).toBe(round)
  await run([exec('a', 'set_city')])
  expect(currentCacheRound()).not.toBe(round)
})

test('there is one receipt for each action, in order, whatever became of it', async () => {
  const { run } = executorOf(async (tool) => {
    if (tool === 'log_meal' || tool === 'pause_coaching') throw new Error('crash')
    return tool === 'refusing' ? [{ line: '不行', failed: true }] : [{ type: 'body.weight' }]
  })
  const endless: Record<string, unknown> = {}
  endless.self = endless
  const { receipts, lines, cards } = await run([
    exec('a', 'log_weight', { kg: 60 }),
    exec('a', 'log_weight', { kg: 60 }),
    exec('a', 'log_weight', { kg: 61 }),
    exec('b', 'refusing'),
    exec('b', 'refusing'),
    exec('c', 'log_meal'),
    exec(undefined, 'pause_coaching'),
    exec('d', 'unhashable', endless),
    { type: 'companion.exec', action_id: '__proto__', payload: 'broken' },
  ])
  expect(receipts.map(({ receipt: _, ...rest }) => rest)).toEqual([
    { tool: 'log_weight', ok: true },
    { tool: 'log_weight', ok: true, replay: true },
    { tool: 'log_weight', ok: false, reason: 'conflict' },
    { tool: 'refusing', ok: false },
    { tool: 'refusing', ok: false, replay: true },
    { tool: 'log_meal', ok: false },
    { tool: 'pause_coaching', ok: false },
    { tool: 'unhashable', ok: false },
    { tool: '', ok: true },
  ])
  expect(lines).toEqual([
    expect.stringContaining('同一编号'),
    '不行',
    '这顿没记上，手机里存不进去，等会儿再跟我说一次。',
    TURN_FAIL_LINE,
    TURN_FAIL_LINE,
  ])
  expect(cards).toHaveLength(2)
})

test('a repeat that overlaps the first run waits for its result; other content under that id is refused', async () => {
  const { run, execOne } = executorOf()
  const action = exec('a', 'open_app', { app: 'wechat' })
  const [first, repeat, other] = await Promise.all([run([action]), run([action]), run([exec('a', 'open_app')])])
  expect(execOne).toHaveBeenCalledOnce()
  expect(repeat).toMatchObject({ lines: [], receipts: [{ ...first.receipts[0], replay: true }] })
  expect(other.receipts).toMatchObject([{ ok: false, reason: 'conflict' }])
})

test('an action runs again for another identity, and at every arrival when it has no id', async () => {
  const { run, execOne } = executorOf()
  await run([exec('a', 'open_app'), exec('', 'open_app'), exec('', 'open_app')])
  await run([exec('a', 'open_app')], 'u:7')
  expect(execOne).toHaveBeenCalledTimes(4)
})

test.each([
  ['commit_unknown', [false, true]],
  ['not_written', [false, false]],
  ['unknown_disk', [false, false]],
  ['anything else', [false]],
])('after a failure with the code %s the attempts are retries: %j', async (code, retries) => {
  const { run, execOne } = executorOf(() => Promise.reject({ code }))
  await run([exec('a', 'log_meal'), exec('a', 'log_meal')])
  expect(execOne.mock.calls.map((call) => call[3])).toMatchObject(retries.map((retry) => ({ eid: 'a', seq: 1, retry })))
})

test('nothing runs that the ledger can’t vouch for', async () => {
  const { run, execOne } = executorOf()
  localStorage.setItem(KEY, '{"entries":')
  expect((await run([exec('a', 'log_weight')])).receipts).toMatchObject([{ ok: false, reason: 'ledger_unknown' }])
  localStorage.clear()
  vi.spyOn(storage, 'set').mockRejectedValueOnce(new Error('full'))
  expect(await run([exec('a', 'log_weight')])).toMatchObject({
    receipts: [{ ok: false, reason: 'ledger_write' }],
    lines: ['体重没记上，手机里存不进去，等会儿再说一次。'],
  })
  expect(execOne).not.toHaveBeenCalled()
})

test('a deed whose end could not be written down stands, and its repeat is a retry', async () => {
  const { run, execOne } = executorOf(async () => {
    vi.spyOn(storage, 'set').mockRejectedValueOnce(new Error('full'))
    return []
  })
  expect((await run([exec('a', 'log_meal')])).receipts).toMatchObject([{ ok: true }])
  await run([exec('a', 'log_meal')])
  expect(execOne.mock.lastCall?.[3]).toMatchObject({ seq: 1, retry: true })
})

test.each([
  ['set wake, set wake', [false, true]],
  ['set wake, set bed', [true, true]],
  ['cancel all, set wake', [true, true]],
  ['cancel all, set wake, set bed', [false, true, true]],
  ['set bed, cancel all', [false, true]],
])('of %s these still hold: %j', async (steps, holds) => {
  const actions = steps.split(', ').map((step) => {
    const [verb, kind] = step.split(' ')
    return exec(undefined, `${verb}_alarm`, { kind })
  })
  const { receipts } = await executorOf().run(actions)
  expect(receipts.map(({ ok, superseded }) => [ok, !superseded])).toEqual(holds.map((ok) => [ok, ok]))
})
