/*
 * Checks how a user's look moves between the server, `localStorage` and the screen, and which
 * write wins when several compete. Saves, server answers and rewrites are started in a chosen
 * order, and both `getUiSpec` and the raw storage are then compared. The store holds one current
 * user at a time, so each test first shows a user with a new id, for whom nothing is stored.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { RewriteResult } from '@/api/tuning'
import type { UiLook } from '@/constants/uiSpec'
import { UI } from './lookRules'
import {
  applyRewriteResult,
  clearUiSpec,
  getUiSpec,
  readBackUiSpec,
  setUiSpec,
  showStoredUiSpec,
  syncUiSpec,
} from './lookStore'

/**
 * One card title is enough to tell looks apart, and normalizing gives them the canonical order
 * that the store accepts.
 */
const titled = (title: string): UiLook => UI.normalize({ cards: { labels: { 'body.plan': title } } })
const A = titled('甲')
const B = titled('乙')

/**
 * The tests read and write under this key directly, so it must match the store's own key for a
 * signed-in user.
 */
const keyOf = (user: { id: number }) => `lanhe_ui_spec_v15:u:${user.id}`
const keep = (user: { id: number }, look: UiLook) => localStorage.setItem(keyOf(user), JSON.stringify(look))
const kept = (user: { id: number }) => JSON.parse(localStorage.getItem(keyOf(user)) ?? 'null')

const rewrite = (ui: UiLook, version?: number): RewriteResult => ({
  v15: true,
  ok: true,
  ui,
  ui_changed: true,
  version,
})

/** Answers the question for the server's tuning; one that was left open is answered by the returned function. */
function serve(state?: object) {
  let answer = (_state: object) => {}
  // A promise runs its function at once, so `answer` already holds the real `resolve` when it is
  // returned below.
  const open = new Promise<object>((resolve) => {
    answer = resolve
  })
  // A body can be read only once, so each call builds a new `Response`.
  const fetch = vi.fn(async () => new Response(JSON.stringify(state ?? (await open))))
  vi.stubGlobal('fetch', fetch)
  return { fetch, answer }
}

let ids = 100
let user = { id: 0 }

beforeEach(async () => {
  user = { id: ++ids }
  await showStoredUiSpec(user)
})
// Restoring mocks also gives `localStorage.setItem` back, which one test replaces.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

test('a change of user shows the new one’s own look at once, never the last one’s', async () => {
  const other = { id: ++ids }
  keep(other, B)
  await setUiSpec(user, A)
  // Not awaited on purpose: the old look must be gone in the same tick, before the new one has
  // been read.
  const shown = showStoredUiSpec(other)
  expect(getUiSpec()).toBeNull()
  await shown
  expect(getUiSpec()).toEqual(B)

  // The user is no longer on show, so the save gives null and leaves the screen alone, but the
  // look is still kept for their return.
  expect(await setUiSpec(user, B)).toBeNull()
  expect(kept(user)).toEqual(B)
  await showStoredUiSpec(null)
  expect(getUiSpec()).toBeNull()
})

// Reversing the entries keeps all values and breaks only the key order, which is enough for a
// refusal. A state with `v15` but no `ui` says nothing of the look, whereas `v15: false` clears it
// even if a `ui` comes along.
test.each([
  ['its look is taken over', { v15: true, ui: B, version: 3 }, B],
  [
    'a look in another order is refused',
    { v15: true, ui: Object.fromEntries(Object.entries(B).reverse()), version: 3 },
    A,
  ],
  ['no look changes nothing', { v15: true }, A],
  ['a tuning without looks clears it', { v15: false, ui: B }, null],
])('the server answers: %s', async (_case, state, look) => {
  await setUiSpec(user, A)
  serve(state)
  expect(await syncUiSpec(user)).toEqual(look)
  expect(kept(user)).toEqual(look)
})

// A failed request is not an answer: it must not be taken for `v15: false`, which would clear the
// look.
test('a guest asks no server, and no network leaves the look', async () => {
  const { fetch } = serve({ v15: false })
  await syncUiSpec(null)
  expect(fetch).not.toHaveBeenCalled()

  await showStoredUiSpec(user)
  await setUiSpec(user, A)
  fetch.mockRejectedValue(new TypeError('no network'))
  expect(await syncUiSpec(user)).toEqual(A)
})

// Both answers would normally change the look: version 9 is above the rewrite's 2, and `v15:
// false` clears. They lose because the question was asked before the rewrite was made.
test.each([{ v15: true, ui: A, version: 9 }, { v15: false }])(
  'an answer that comes after a rewrite does not undo it: %o',
  async (late) => {
    const server = serve()
    const syncing = syncUiSpec(user)
    // Without this wait the rewrite could come before the request, and the test would not show the
    // race.
    await vi.waitFor(() => expect(server.fetch).toHaveBeenCalled())
    expect((await applyRewriteResult(user, rewrite(B, 2))).verified).toBe(true)
    server.answer(late)
    expect(await syncing).toEqual(B)
    expect(kept(user)).toEqual(B)
  },
)

// The answer is dropped both for the guest now on show and for the user who asked.
test('an answer for a user who left is not stored under another', async () => {
  const server = serve()
  const syncing = syncUiSpec(user)
  await vi.waitFor(() => expect(server.fetch).toHaveBeenCalled())
  await showStoredUiSpec(null)
  server.answer({ v15: true, ui: B })
  expect(await syncing).toBeNull()
  expect(kept(user)).toBeNull()
})

// The three saves overlap. Those overtaken give null, so a caller can tell that its look is not
// the one in use.
test('the newest of several saves wins, on the phone and on the screen', async () => {
  const saves = await Promise.all([A, B, titled('丙')].map((look) => setUiSpec(user, look)))
  expect(saves).toEqual([null, null, titled('丙')])
  expect(kept(user)).toEqual(titled('丙'))
  expect(getUiSpec()).toEqual(titled('丙'))
})

// A plain save may repeat the stored version 7, but a rewrite must be newer than it. That is why
// the same look is refused as a rewrite and then accepted by `setUiSpec`.
test('versions only go forward', async () => {
  await setUiSpec(user, A, { version: 7 })
  expect(await setUiSpec(user, B, { version: 5 })).toBeNull()
  expect((await applyRewriteResult(user, rewrite(B, 7))).line).toBe('这版手机上已经有更新的了，没再覆盖。')
  expect(kept(user)).toEqual(A)
  expect(await setUiSpec(user, B, { version: 7 })).toEqual(B)
  // Clearing forgets the version too; otherwise version 1 would be refused after 7.
  await clearUiSpec(user)
  expect(await setUiSpec(user, A, { version: 1 })).toEqual(A)
})

test('a rewrite counts only after it was read back equal', async () => {
  const done = await applyRewriteResult(user, rewrite(A, 1), { identity: `u:${user.id}` })
  expect(done).toMatchObject({ applied: true, verified: true, line: '已生效到你这只豆卷。' })

  // The write now fails without an error, so storage still holds the first look. Only reading back
  // reveals it, and the outcome is unverified.
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {})
  const lost = await applyRewriteResult(user, rewrite(B, 2))
  expect(lost).toMatchObject({ verified: false, client: { ok: false } })
  expect(lost.line).toBe('服务端改好了，但手机这边还没核实，回首页看一眼；不对就再说一次。')
})

// A rewrite that failed, or has no look of this kind, has no line to say. One that left the look
// alone counts as verified although nothing was applied, because there is nothing to store.
test.each([
  [{ v15: false }, { verified: false, line: null }],
  [{ ok: false }, { verified: false, line: null }],
  [{ ui_changed: false }, { verified: true, line: '已生效到你这只豆卷。' }],
])('a rewrite with %o writes nothing', async (change, outcome) => {
  expect(await applyRewriteResult(user, { ...rewrite(A), ...change })).toMatchObject({ applied: false, ...outcome })
  expect(await readBackUiSpec(user)).toBeNull()
})

// Ids here start above 100, so `u:1` never belongs to the user on show.
test('a rewrite made under another account is not applied', async () => {
  const { applied, line } = await applyRewriteResult(user, rewrite(A), { identity: 'u:1' })
  expect(applied).toBe(false)
  expect(line).toBe('刚才那次改动是另一个账号的，没放到现在这只上。')
  expect(kept(user)).toBeNull()
})
