/*
 * Drives a chat rewrite from the server's result to the closing line, the sheet's replay and the
 * undo, with fake timers and a stubbed `fetch`. `showChatRewrite` starts the work without waiting,
 * so each test moves the clock on and then reads `rewriteSheet.getSnapshot()`. The sheet is module
 * state shared by the tests: it is hosted before each one and unhosted after it, and a new user id
 * keeps stored looks apart.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RewriteResult } from '@/api/tuning'
import { getActivityPref } from '@/companion/mascot/activity'
import { canUndo, isDone, rewriteActionOf, rewriteFinalLine, rewriteSheet, showChatRewrite } from './cocreate'
import { UI } from './lookRules'
import { getUiSpec, showStoredUiSpec } from './lookStore'

const before = UI.defaults()
const round = UI.normalize({ theme: { talk_shape: 'round' } })

/**
 * `previous_version` is what makes `canUndo` possible. With no `before_ui`, an undo is checked
 * against `previous_ui`, and with no `diff` the form of address stays as it is.
 */
const RESULT: RewriteResult = {
  v15: true,
  ok: true,
  steps: [{ name: '动手改', ok: true, lines: ['✓ 说话按钮形状：圆'] }],
  from_label: 'v1.3',
  to_label: 'v1.4',
  version: 4,
  previous_version: 3,
  ui: round,
  ui_changed: true,
  previous_ui: before,
}

/**
 * Looks and their versions are kept per user, so a new id for each test starts without a stored
 * version that would refuse version 4.
 */
let ids = 500
let user = { id: 0 }
let unhost = () => {}

/** The server's answers by path and method. */
function serve(answers: { rollback?: object; tuning?: object }) {
  // A path that ends in `/rollback` gets the first answer and any other gets the second. An answer
  // left out becomes a status 500 with an error text, which is how the cases below make one step
  // fail.
  vi.stubGlobal('fetch', async (url: string) => {
    const body = url.endsWith('/rollback') ? answers.rollback : answers.tuning
    return new Response(JSON.stringify(body ?? { error: '厨房忙着' }), { status: body ? 200 : 500 })
  })
}

const shownTexts = () => {
  const open = rewriteSheet.getSnapshot()
  return open?.lines.slice(0, open.shown).map(({ t }) => t) ?? []
}

/**
 * Five seconds are more than the whole script needs. The check of `isDone` matters because
 * `canUndo` refuses while lines are still being replayed, and `undo` would then return silently.
 */
async function replayed(result = RESULT) {
  showChatRewrite(result, { user })
  await vi.advanceTimersByTimeAsync(5000)
  const open = rewriteSheet.getSnapshot()
  expect(open && isDone(open)).toBe(true)
  return open
}

// The user must be on show before a rewrite comes, since a look saved for someone else is not
// taken as the current one. `window` is stubbed because the replay asks for reduced motion.
beforeEach(async () => {
  vi.useFakeTimers()
  vi.stubGlobal('window', { matchMedia: () => ({ matches: false }) })
  user = { id: ++ids }
  await showStoredUiSpec(user)
  unhost = rewriteSheet.host()
})
// Unhosting comes first: it closes the sheet and stops a running replay before the real timers
// return.
afterEach(() => {
  unhost()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

// Each odd entry fails a condition: no fields at all, a foreign protocol, no `v15`, no `steps`.
// The search must pass over them and stop at version 1.
test('only a whole rewrite of this protocol counts, and the first one', () => {
  const action = (payload: object, protocol = 'lanhe.actions.v1') => ({ protocol, type: 'tuning.rewrite', payload })
  const whole = { v15: true, steps: [], version: 1 }
  const odd = [null, action(whole, 'other'), action({ steps: [] }), action({ v15: true })]
  expect(rewriteActionOf([...odd, action(whole), action({ ...whole, version: 2 })])).toEqual(whole)
  expect(rewriteActionOf(odd)).toBeNull()
  expect(rewriteActionOf('tuning.rewrite')).toBeNull()
})

// With `client` null nothing waits, so the usual wording is used. Without `from_label` the text
// would begin with an arrow, which is cut off.
test('the closing line names the versions only for what was verified', () => {
  const verified = { applied: true, verified: true, client: null, line: '' }
  expect(rewriteFinalLine(RESULT, verified)).toBe('v1.3 → v1.4 已生效到你这只豆卷。')
  expect(rewriteFinalLine({ ...RESULT, from_label: undefined }, verified)).toBe('v1.4 已生效到你这只豆卷。')
  expect(rewriteFinalLine(RESULT, { ...verified, verified: false, line: '另一个账号' })).toBe('另一个账号')
  expect(rewriteFinalLine({ ...RESULT, ok: false }, verified)).toBeNull()
})

// The sheet is empty until the phone has taken the rewrite over. Then one line shows at once, and
// two intervals of 85 ms bring it to three.
test('a rewrite is applied, said in the chat, and replayed line by line', async () => {
  const said: string[] = []
  expect(showChatRewrite(RESULT, { user, identity: `u:${user.id}`, onLine: (line) => said.push(line) })).toBe(true)
  expect(shownTexts()).toEqual([])
  await vi.advanceTimersByTimeAsync(80)
  expect(getUiSpec()).toEqual(round)
  expect(said).toEqual(['v1.3 → v1.4 已生效到你这只豆卷。'])
  expect(shownTexts()).toEqual(['$ doujuan rewrite --from v1.3'])
  await vi.advanceTimersByTimeAsync(85 * 2)
  expect(shownTexts()).toHaveLength(3)
  await vi.advanceTimersByTimeAsync(5000)
  expect(shownTexts()).toContain('✓ 写进本机渲染器并读回一致')
})

// Closing raises `opening`, so the pending replay can no longer write to the sheet, while the
// promise that applies the rewrite and says the line runs on. The first of the two later rewrites
// is outdated in the same way when the second begins.
test('closing keeps the look and the line; the later of two rewrites has the sheet', async () => {
  const said: string[] = []
  showChatRewrite(RESULT, { user, onLine: (line) => said.push(line) })
  rewriteSheet.close()
  await vi.advanceTimersByTimeAsync(1000)
  expect(said).toHaveLength(1)
  expect(rewriteSheet.getSnapshot()).toBeNull()

  showChatRewrite({ ...RESULT, from_label: 'v1.4', ui_changed: false }, { user })
  await replayed({ ...RESULT, from_label: 'v1.5', ui_changed: false })
  expect(shownTexts()[0]).toContain('v1.5')
})

// Ids here start above 500, so `u:1` is somebody else. The replay is then never begun, which
// leaves no sheet and so no undo button.
test('a rewrite made under another account is told, but nobody here can undo it', async () => {
  const said: string[] = []
  showChatRewrite(RESULT, { user, identity: 'u:1', onLine: (line) => said.push(line) })
  await vi.advanceTimersByTimeAsync(1000)
  expect(said).toEqual(['刚才那次改动是另一个账号的，没放到现在这只上。'])
  expect(rewriteSheet.getSnapshot()).toBeNull()
})

// Showing every home block differs from `previous_ui`, so the verdict gets a `waits` text and the
// line says stored instead of in effect. The undo reads back `before`, which equals the target,
// and only then is the call restored: 阿墨 is still the current one, so it goes back to the empty,
// usual form.
test('the closing line promises nothing of the first screen, and the undo gives the form of address back', async () => {
  const said: string[] = []
  const ui = UI.normalize({ home: { hidden: [] } })
  const result = { ...RESULT, ui, diff: [{ op: '+' as const, line: '"call": "阿墨"' }] }
  showChatRewrite(result, { user, onLine: (line) => said.push(line) })
  await vi.advanceTimersByTimeAsync(5000)
  expect(said).toEqual(['v1.3 → v1.4 已存好，首页还没跟着变。'])
  expect(getActivityPref().call).toBe('阿墨')
  serve({ rollback: { ok: true, version: 5 }, tuning: { v15: true, version: 5, ui: before } })
  await rewriteSheet.undo()
  expect([rewriteSheet.getSnapshot()?.undo?.state, getActivityPref().call]).toEqual(['ok', ''])
})

// `shown` starts at the full number of lines, so no replay timer is needed and 1 ms is enough to
// let the promises settle.
test('with reduced motion everything shows at once', async () => {
  vi.stubGlobal('window', { matchMedia: () => ({ matches: true }) })
  showChatRewrite(RESULT, { user })
  await vi.advanceTimersByTimeAsync(1)
  const open = rewriteSheet.getSnapshot()
  expect(open && isDone(open)).toBe(true)
})

test('an undo brings the old look back', async () => {
  await replayed()
  serve({ rollback: { ok: true, version: 5 }, tuning: { v15: true, version: 5, label: 'v1.5', ui: before } })
  await rewriteSheet.undo()
  const open = rewriteSheet.getSnapshot()
  expect(open?.undo).toEqual({ state: 'ok', text: '已撤回：现在是 v1.5' })
  expect(open && canUndo(open)).toBe(false)
  expect(getUiSpec()).toEqual(before)
})

// The cases follow the order of the steps in `rollBack`: no confirmation, a failed request, no
// state to read, a wrong look, and a look that can't be stored. The fourth reads back the undone
// look, yet gets the text for a mismatch, because a known target is compared before `undoneUi` is
// considered. In the last, the look is right but version 3 is below the 4 already on the phone, so
// the save gives null.
test.each([
  ['refused', { rollback: {} }, '没撤成：服务端没确认'],
  ['failed', {}, '没撤成：厨房忙着'],
  ['not read back', { rollback: { ok: true } }, /^服务端说撤了，可我读不回/],
  ['still new', { rollback: { ok: true }, tuning: { v15: true, version: 5, ui: round } }, /^读回来的样子和改之前/],
  [
    'older than the phone’s',
    { rollback: { ok: true }, tuning: { v15: true, version: 3, ui: before } },
    /手机这边没存住/,
  ],
])('an undo that is %s is told and offered again', async (_case, answers, text) => {
  await replayed()
  serve(answers)
  await rewriteSheet.undo()
  const open = rewriteSheet.getSnapshot()
  // A failed undo must leave the button usable, so `canUndo` accepts the state `fail` as well as
  // no undo at all.
  expect(open?.undo).toEqual({ state: 'fail', text: expect.stringMatching(text) })
  expect(open && canUndo(open)).toBe(true)
})
