/*
 * Runs the sign-in state against a stubbed `fetch` and fake timers, through restoring, signing in,
 * lapsing, signing out and wiping. A test lines up the server's answers with `serve`, creates and
 * starts an `auth` of its own with `started`, then looks at the user shown, the token and what is
 * stored. The token and the storage live outside that instance, so they are set before the start.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getToken, setToken } from '@/api/server'
import { storage } from '@/platform/storage'
import { createAuth, hasLapsed, onSignOut } from './auth'

const ME = { id: '7', name: '牧民8000', phone_full: '13800138000', writer_avatar_url: '/a.png' }
/**
 * Without a `token_mark` this copy is accepted beside whatever token is present.
 */
const KEPT = JSON.stringify({ id: '7', name: '留在手机里的' })

type Answer = { status: number; body?: object } | 'offline'

/** A server that gives these answers in turn, and then none; tells which paths were asked. */
function serve(...answers: Answer[]) {
  const asked: string[] = []
  // An answer without a body becomes `{}`, a 200 that names no member. 'offline' rejects with a
  // TypeError, as `fetch` does when the network fails.
  vi.stubGlobal('fetch', async (url: string) => {
    asked.push(new URL(url).pathname)
    const answer = answers.shift() ?? 'offline'
    if (answer === 'offline') throw new TypeError('no network')
    return new Response(JSON.stringify(answer.body ?? {}), { status: answer.status })
  })
  return asked
}

async function started(withinMs = 10) {
  const auth = createAuth()
  auth.start()
  // The async variant also lets pending promises run, which the chain of storage reads and
  // requests needs. 10 ms is far below the 10 seconds before the second ask, so that one stays
  // planned.
  await vi.advanceTimersByTimeAsync(withinMs)
  expect(auth.getSnapshot().ready).toBe(true)
  return { auth, user: () => auth.getSnapshot().user }
}

beforeEach(async () => {
  vi.useFakeTimers()
  // Tests begin with a stored token; those about a signed-out phone set it to null themselves.
  await setToken('t1')
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

test('restores the member whom the server names, with every field', async () => {
  serve({ status: 200, body: ME })
  const { user } = await started()
  expect(user()).toEqual(ME)
  // Matched loosely, because the stored copy also carries a `token_mark`.
  expect(JSON.parse(localStorage.getItem('lanhe_me_cache_v1') ?? '')).toMatchObject(ME)
})

test('whoever signs in is soon shown with their picture, which the answer to the registration lacks', async () => {
  await setToken(null)
  // The start asks nothing without a token, so this one answer is left for the refresh that
  // `loginDone` begins.
  serve({ status: 200, body: ME })
  const { auth, user } = await started()
  await auth.loginDone({ id: '7', name: '牧民8000', token: 't2' })
  expect(user()).toMatchObject({ name: '牧民8000' })
  await vi.advanceTimersByTimeAsync(10)
  expect(user()).toEqual(ME)
})

test('asks nothing without a token', async () => {
  await setToken(null)
  const asked = serve()
  const { user } = await started()
  expect(user()).toBeNull()
  expect(asked).toEqual([])
})

test('a refused sign-in is forgotten', async () => {
  localStorage.setItem('lanhe_me_cache_v1', KEPT)
  serve({ status: 403 })
  const { user } = await started()
  expect(user()).toBeNull()
  expect(getToken()).toBeNull()
  expect(localStorage.getItem('lanhe_me_cache_v1')).toBeNull()
  // Unlike a sign-out on purpose, a refusal by the server leaves the lapse mark.
  expect(await hasLapsed()).toBe(true)
})

test.each<[string, Answer]>([
  ['no network', 'offline'],
  ['a server fault', { status: 502 }],
  ['the sign-in page of a public network', { status: 200 }],
])('with %s the kept copy shows, and the server is asked once more', async (_case, answer) => {
  localStorage.setItem('lanhe_me_cache_v1', KEPT)
  const asked = serve(answer, { status: 200, body: ME })
  const { user } = await started()
  expect(user()?.name).toBe('留在手机里的')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(user()).toEqual(ME)
  // The second ask plans no third: after another minute the count is still 2.
  await vi.advanceTimersByTimeAsync(60_000)
  expect(asked).toHaveLength(2)
})

test('a kept copy with fields of the wrong kind gives none of them to a screen', async () => {
  localStorage.setItem('lanhe_me_cache_v1', JSON.stringify({ id: '7', name: {}, phone: 138, points: [] }))
  serve('offline')
  const { user } = await started()
  // Text fields turn `{}` into '' and 138 into '138'; the number field turns `[]` into null.
  expect(user()).toEqual({ id: '7', name: '', phone: '138', points: null })
})

test('a sign-in found invalid by the second ask ends', async () => {
  localStorage.setItem('lanhe_me_cache_v1', KEPT)
  serve('offline', { status: 401 })
  const { user } = await started()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(user()).toBeNull()
  expect(getToken()).toBeNull()
})

test('a refresh under way when the user signs out counts for nothing', async () => {
  serve({ status: 200, body: ME })
  const { auth, user } = await started()
  let answer = (_reply: Response) => {}
  // The sign-out is answered at once, while another request hangs until the test calls `answer`.
  vi.stubGlobal('fetch', (url: string) =>
    url.endsWith('/logout')
      ? Promise.resolve(new Response('{}'))
      : new Promise<Response>((resolve) => {
          answer = resolve
        }),
  )
  const refreshed = auth.refreshMe()
  // Lets the refresh get as far as `fetch`, so that `answer` holds its resolve before the sign-out
  // begins.
  await vi.advanceTimersByTimeAsync(0)
  await auth.logout()
  // The token has changed since the refresh began, so this reply is stale and is neither shown nor
  // stored.
  answer(new Response(JSON.stringify(ME)))
  await refreshed
  expect(user()).toBeNull()
  expect(localStorage.getItem('lanhe_me_cache_v1')).toBeNull()
})

test.each<[string, Answer, boolean]>([
  ['told', { status: 200 }, true],
  ['which no longer knows the session', { status: 401 }, true],
  ['out of reach', 'offline', false],
])('signing out with a server %s', async (_case, answer, out) => {
  serve({ status: 200, body: ME }, answer)
  const { auth, user } = await started()
  const heard: string[] = []
  const stop = onSignOut((identity) => heard.push(identity))
  // The phone has no room left.
  const set = vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  // Rejects when the server is out of reach; the checks below then expect user and token to be
  // still there.
  await auth.logout().catch(() => {})
  // Undone before the checks, so a failing one doesn't leave the mock or the listener to later
  // tests.
  set.mockRestore()
  stop()
  expect(user() === null).toBe(out)
  expect(getToken() === null).toBe(out)
  expect(await hasLapsed()).toBe(false)
  // Listeners run only once the server has ended the session or disowned it, hence none is called
  // when offline.
  expect(heard).toEqual(out ? ['u:7'] : [])
})

test('a wipe removes what the account left on the phone, and gives the phone a new name', async () => {
  const kept = ['lanhe_privacy_ok']
  const gone = ['lanhe_name', 'lanhe_me_cache_v1']
  for (const key of [...kept, ...gone]) localStorage.setItem(key, '1')
  const asked = serve({ status: 200, body: ME })
  const { auth, user } = await started()
  const client = localStorage.getItem('lanhe_client_id')
  await auth.logout(true)
  expect([...kept, ...gone].filter((key) => localStorage.getItem(key))).toEqual(kept)
  expect(localStorage.getItem('lanhe_client_id')).not.toBe(client)
  // The one request is from the start: a wiping sign-out doesn't ask the server to end the
  // session.
  expect(asked).toEqual(['/api/me'])
  expect(user()).toBeNull()
})
