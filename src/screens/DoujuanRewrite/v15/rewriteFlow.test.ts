/*
 * Drives the rewrite flow from outside, with a fake tuner for server and phone and with fake time,
 * and checks the snapshot, the title and what the phone holds afterwards. The flow starts at
 * version 3 and a normal rewrite yields version 4, which the expected labels rely on. By default
 * the replay is off, so awaiting `run` ends in a settled phase; tests of timing turn it on and
 * advance the clock themselves. The form of address lives outside the flow and outlasts a test, so
 * tests that depend on it set it first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { AiConsentError } from '@/api/consent'
import { ApiError } from '@/api/request'
import type { RewriteResult } from '@/api/tuning'
import { UI } from '@/companion/look/lookRules'
import { getActivityPref, setCall } from '@/companion/mascot/activity'
import type { Tuner } from '@/companion/persona/tuner'
import { cardAt, DARK, fakeTuner, offline, ROUND, recordAt, rounded, SQUARE } from '@/companion/persona/tuner.testing'
import { pause } from '@/lib/pause'
import { canUndo, createRewriteFlow, titleOf } from './rewriteFlow'

const WISH = '按钮改成圆的'
const TOOK = 'v1.3 → v1.4 已生效到你这只豆卷'

/**
 * `given` replaces single methods of the fake tuner. `still` stands for reduced motion: when true,
 * `send` finishes at once and sets no replay timers. `now` is the snapshot getter itself, so each
 * call reads the current state, and `leave` is the function that closes the screen.
 */
function opened(given: Partial<Tuner>, { still = true } = {}) {
  const tuner = fakeTuner(given)
  const flow = createRewriteFlow({ tuner: () => tuner, reduceMotion: async () => still }, cardAt(3))
  return { tuner, flow, now: flow.getSnapshot, leave: flow.open() }
}

/**
 * Builds a fake method whose delay starts when it is called, not when it is built.
 */
const after =
  <T>(ms: number, answer: T) =>
  () =>
    pause(ms).then(() => answer)

// Must come before a flow runs: its ticker, its replay and `Date.now` all have to use the fake
// clock, and `getTimerCount` counts only fake timers.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('waits, stores the look, replays line by line and lingers on the last', async () => {
  const rewrite = vi.fn(after(1250, rounded()))
  const { flow, now, tuner } = opened({ rewrite }, { still: false })
  void flow.run(WISH)
  // Ignored, because the first call sets the phase to 'running' before it first awaits; hence the
  // single call expected below.
  void flow.run(WISH)
  await vi.advanceTimersByTimeAsync(1250)
  expect(rewrite.mock.calls).toEqual([[WISH, 3]])
  // The ticker fires every 100 ms, so its last tick before the answer at 1250 is 1200. The look is
  // already stored while the replay is still on its first line.
  expect([flow.waited.getSnapshot(), now().shown, await tuner.storedLook()]).toEqual([1200, 1, ROUND])

  const { length } = now().lines
  // Each further line takes 85 ms and the last one lingers for 700. Ten lines would need 85 * 9 +
  // 700 = 1465 ms, so this stops one millisecond short of the end.
  await vi.advanceTimersByTimeAsync(85 * (length - 1) + 699)
  expect(now()).toMatchObject({ phase: 'running', shown: length })
  await vi.advanceTimersByTimeAsync(1)
  expect([titleOf(now()), now().card, vi.getTimerCount()]).toEqual([TOOK, cardAt(4), 0])
})

// `run` resolves once the replay has started, not when it ends, so there is still something to
// skip. A timer count of 0 shows that no further line and no lingering is pending.
test('skipping shows all at once, and no later step brings it back', async () => {
  const { flow, now } = opened({ rewrite: async () => rounded() }, { still: false })
  await flow.run(WISH)
  flow.skip()
  expect(now()).toMatchObject({ phase: 'done', shown: now().lines.length })
  expect(vi.getTimerCount()).toBe(0)
})

test.each([
  ['before it is sent', 5],
  ['while waiting', 500],
  ['while the look is stored', 1015],
  ['during the replay', 1200],
])('left %s, the look is stored and nothing touches the screen', async (_moment, ms) => {
  // Reading the held look takes until 10, the answer comes at 1010, storing ends at 1020 and
  // reading back at 1030, where the replay would begin. The four moments in the table fall into
  // these stretches.
  const storeLook = vi.fn(after(10, true))
  const slow = { storedLook: after(10, ROUND), rewrite: after(1000, rounded()), storeLook }
  const { flow, leave } = opened(slow, { still: false })
  void flow.run(WISH)
  await vi.advanceTimersByTimeAsync(ms)
  leave()
  // Subscribed only after leaving, so that any call means a change made behind a closed screen.
  const touched = vi.fn()
  flow.subscribe(touched)
  flow.waited.subscribe(touched)
  await vi.advanceTimersByTimeAsync(1100)
  expect([storeLook.mock.calls, touched.mock.calls, vi.getTimerCount()]).toEqual([[[ROUND, 4]], [], 0])
})

// Danger sets only `care` and leaves the phase at 'write'. A locked paragraph gets a failed result
// built on the phone, which also clears the earlier `care`.
test('a locked paragraph and one that tells of danger never leave the phone', async () => {
  const rewrite = vi.fn(offline)
  const { flow, now } = opened({ rewrite })
  await flow.run('我想自杀')
  expect(now()).toMatchObject({ phase: 'write', result: null, care: expect.stringContaining('12356') })
  await flow.run('把会员价藏起来')
  expect(now()).toMatchObject({ phase: 'failed', care: '', result: { refused: [{ reason: '会员和等级是锁着的' }] } })
  expect(rewrite).not.toHaveBeenCalled()
})

// In the last row the right look reads back although storing reported failure; `saveAndVerify`
// requires both, so it fails too.
test.each<[string, Partial<Tuner>, string]>([
  ['was not stored', { storeLook: async () => false }, '✗ 写进本机渲染器并读回一致'],
  ['reads back as another', { storedLook: async () => DARK }, '✗ 写进本机渲染器并读回一致'],
  ['was refused but is there', { storeLook: async () => false, storedLook: async () => ROUND }, '写进本机失败'],
])('a look that %s has not taken effect', async (_what, phone, line) => {
  const { flow, now } = opened({ rewrite: async () => rounded(), ...phone })
  await flow.run(WISH)
  expect(titleOf(now())).toBe('手机这边还没核实')
  expect(now().result?.reply).toContain('服务端改好了（v1.4），可手机这边没存住')
  expect(now().lines.at(-1)?.t).toContain(line)
})

const TIMEOUT = new ApiError('网络有点慢', 'TIMEOUT')
const UNKNOWN = '还没确认改没改成'

// The record counts only if its version is above 3. With a look in it, the wish must be found
// there; without one, the higher version is enough. A refusal such as 429 settles the matter even
// when the record has moved on to 4.
test.each([
  [TIMEOUT, WISH, recordAt(4, ROUND), TOOK, '其实改上了（现在是 v1.4）'],
  [new ApiError('岔子', 'X', 502), '以后叫我阿墨', recordAt(4), TOOK, '其实改上了'],
  [TIMEOUT, WISH, recordAt(4, SQUARE), UNKNOWN, '改动（这次要的那样还不在），先不算改好'],
  [TIMEOUT, '以后叫我阿墨', recordAt(4, SQUARE), UNKNOWN, '改动，先不算改好'],
  [TIMEOUT, WISH, null, UNKNOWN, '也查不到'],
  [TIMEOUT, WISH, recordAt(3, SQUARE), '这次没生效', '这次没改上（还是 v1.3）'],
  [new ApiError('太多了', 'X', 429), WISH, recordAt(4, ROUND), '这次没生效', /^太多了。这次没改上（还是 v1.4）。$/],
  [new AiConsentError(), WISH, null, '这次没生效', /^需要先同意把内容交给 AI 处理。这次没改上（还是 v1.3）。$/],
])('a failed request is settled by the record: %#', async (error, wish, record, title, reply) => {
  const { flow, now } = opened({ rewrite: () => Promise.reject(error), read: async () => record ?? offline() })
  await flow.run(wish)
  expect([titleOf(now()), now().result?.reply]).toEqual([title, expect.stringMatching(reply)])
  flow.writeAgain()
  // The draft is emptied only when the rewrite took, so the words needn't be typed again after a
  // failure.
  expect(now().draft).toBe(title === TOOK ? '' : wish)
})

test('the version of the last reading is the next start, unless the reading was overtaken', async () => {
  const read = vi.fn(after(0, recordAt(6, ROUND)))
  const rewrite = vi.fn<Tuner['rewrite']>(offline)
  const { flow, now } = opened({ read, rewrite })
  // The first run starts at 3 and finds 6, so it counts as recovered. That reading makes 6 the
  // next start, and finding 6 again then proves no change.
  for (const title of ['v1.3 → v1.6 已生效到你这只豆卷', '这次没生效']) {
    await Promise.all([flow.run(WISH), vi.advanceTimersByTimeAsync(1)])
    expect(titleOf(now())).toBe(title)
  }
  read.mockImplementation(after(500, recordAt(6)))
  rewrite.mockResolvedValue(rounded({ card: cardAt(7) }))
  // This reading of version 6 ends 500 ms later, after the rewrite has brought card 7, and must
  // not put the older card back.
  flow.refresh()
  await flow.run(WISH)
  await vi.advanceTimersByTimeAsync(500)
  expect(now().card).toEqual(cardAt(7))
})

test.each([
  [4, 'done'],
  [5, 'write'],
])('back from the history with the record at %i, the result of version 4 is %s', async (version, phase) => {
  const { flow, now } = opened({ rewrite: async () => rounded(), read: async () => recordAt(version) })
  await flow.run(WISH)
  flow.refresh()
  // `refresh` returns nothing to await, so advancing by 0 lets its reading settle.
  await vi.advanceTimersByTimeAsync(0)
  expect(now()).toMatchObject({ phase, card: cardAt(version) })
})

const rollBack = async () => ({ ok: true, version: 5 })

test('an undo brings the old look back, once; the next rewrite is told as its own', async () => {
  const server = { rewrite: async () => rounded(), rollBack: vi.fn(rollBack), read: async () => recordAt(5, SQUARE) }
  const { flow, now, tuner } = opened(server)
  await flow.run(WISH)
  // The second call finds the undo 'busy' and returns, so the server is asked to roll back once.
  await Promise.all([flow.undo(), flow.undo()])
  expect(now()).toMatchObject({ undo: { text: '已撤回：现在是 v1.5（内容和 v1.3 一样）' }, card: cardAt(5) })
  expect([titleOf(now()), canUndo(now())]).toEqual(['已撤回，现在是 v1.5', false])
  expect([server.rollBack.mock.calls, await tuner.storedLook()]).toEqual([[[3]], SQUARE])
  flow.writeAgain()
  await flow.run(WISH)
  expect(titleOf(now())).toBe(TOOK)
})

// `undo` writes through `bench.forThisRun()`, taken before it asks the server, so its answer is
// dropped once another run has begun.
test('an undo that answers late does not speak of the next rewrite', async () => {
  const slow = { rollBack: after(900, { ok: true, version: 5 }), read: async () => recordAt(5, SQUARE) }
  const { flow, now } = opened({ rewrite: async () => rounded(), ...slow })
  await flow.run(WISH)
  void flow.undo()
  flow.writeAgain()
  await flow.run(WISH)
  await vi.advanceTimersByTimeAsync(900)
  expect(now()).toMatchObject({ undo: null, undone: null })
})

/**
 * With no look in the reply, `saveAndVerify` stores nothing, and the undo has no look to compare.
 */
const HABITS_ONLY = { ui: undefined, ui_changed: false, previous_ui: undefined }

test('a wish about the first screen is kept, and not told as done', async () => {
  const ui = UI.normalize({ home: { hidden: [] }, theme: { talk_shape: 'round' } })
  const { flow, now, tuner } = opened({ rewrite: async () => rounded({ ui }) })
  await flow.run('首页把天气放最上面，按钮改成圆的')
  expect(titleOf(now())).toBe('v1.3 → v1.4 已存好，首页还没跟着变')
  expect(now().lines.at(-1)?.t).toBe('v1.3 → v1.4 已存好，首页还没跟着变')
  expect(await tuner.storedLook()).toEqual(ui)
})

const named = (call: string) => ({ ...HABITS_ONLY, diff: [{ op: '+' as const, line: `"call": "${call}"` }] })

test.each(['', '老王'])('a new form of address holds on the phone, and its undo brings back "%s"', async (before) => {
  setCall(before)
  const server = { rewrite: async () => rounded(named('阿墨')), rollBack, read: async () => recordAt(5, SQUARE) }
  const { flow, now } = opened(server)
  await flow.run('以后叫我阿墨')
  expect([titleOf(now()), getActivityPref().call]).toEqual([TOOK, '阿墨'])
  await flow.undo()
  expect([now().undo?.state, getActivityPref().call]).toEqual(['ok', before])
})

// In the second row the look doesn't confirm the wish, so the rewrite itself stays unconfirmed;
// the form of address is taken from the history regardless. Version 3 is not the newest and is
// passed over.
test.each([
  ['is the newest', 4, undefined, '阿墨'],
  ['is the newest, with a look', 4, SQUARE, '阿墨'],
  ['is of an earlier wish', 3, undefined, '老王'],
])(
  'a lost reply: the form of address holds on the phone if the version with it %s',
  async (_what, version, ui, call) => {
    setCall('老王')
    const history = async () => ({ items: [{ version, said: '以后叫我阿墨', diff: named('阿墨').diff }] })
    const { flow } = opened({ read: async () => recordAt(4, ui), history })
    await flow.run('以后叫我阿墨')
    expect(getActivityPref().call).toBe(call)
    setCall('')
  },
)

test('a form that the phone cannot use changes nothing, and that is said', async () => {
  setCall('老王')
  const { flow, now } = opened({ rewrite: async () => rounded(named('天下第一大胃王')) })
  await flow.run('以后叫我天下第一大胃王')
  expect(titleOf(now())).toBe('v1.3 → v1.4 已存好，新称呼手机上用不了，还照原来的叫你')
  expect(getActivityPref().call).toBe('老王')
  setCall('')
})

// The last two rows need a rewrite of habits only: one with a look would already fail to store
// during `run`, and there would be no undo to try. Here the phone first stores a look when the
// undo adopts the record's.
test.each<[string, RewriteResult, Partial<Tuner>]>([
  ['没撤成：不行（豆卷还是 v1.4）', {}, { rollBack: async () => ({ ok: false, reply: '不行' }) }],
  ['没撤成：网络连不上。去「版本史」', {}, { read: offline }],
  ['可我读不回现在是哪一版', {}, { read: async () => recordAt(5) }],
  ['和 v1.3 原来的不一样', {}, { read: async () => recordAt(5, DARK) }],
  ['还是被撤的那一版的样子', { ui: SQUARE }, {}],
  ['没有 v1.3 原来的样子可比', { ui: undefined, previous_ui: undefined }, { storedLook: async () => null }],
  ['可手机这边没存住', HABITS_ONLY, { storeLook: async () => false }],
  ['可手机这边没存住', HABITS_ONLY, { storedLook: async () => DARK }],
])('an undo may be tried again after: %s', async (text, result, given) => {
  const server = { rewrite: async () => rounded(result), rollBack, read: async () => recordAt(5, SQUARE) }
  const { flow, now } = opened({ ...server, ...given })
  await flow.run(WISH)
  await flow.undo()
  // A failed undo leaves the phase at 'done' and `undone` at null, so the title still tells of the
  // rewrite and the undo stays on offer.
  expect([now().undo?.text, titleOf(now()), canUndo(now())]).toEqual([expect.stringContaining(text), TOOK, true])
})
