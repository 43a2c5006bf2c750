import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setToken } from '@/api/server'
import { cachedWriterProfile, ensureWriterProfile, rememberWriterProfile } from './writerProfile'

const ask = vi.fn<() => Promise<Response>>()
const navigate = vi.fn()
const navigation = { navigate, isFocused: () => true }
const SEED = { seed: '今天下雪了' }
const enter = () => ensureWriterProfile(navigation, 'WritingEditor', SEED)

beforeEach(async () => {
  vi.resetAllMocks()
  vi.stubGlobal('fetch', ask)
  await setToken('a')
  rememberWriterProfile(null)
})
afterEach(() => void vi.unstubAllGlobals())

test('a new writer goes by the avatar maker; once there is a profile nobody is asked again', async () => {
  ask.mockResolvedValueOnce(Response.json({})).mockResolvedValueOnce(Response.json({ has_profile: true }))
  expect([await enter(), await enter(), await enter()]).toEqual([false, true, true])
  expect(navigate.mock.calls).toEqual([
    ['WritingAvatar', { next: 'WritingEditor', nextParams: { ...SEED, draftId: expect.any(String) }, nickname: '' }],
    ['WritingEditor', SEED],
    ['WritingEditor', SEED],
  ])
  expect(ask).toHaveBeenCalledTimes(2)
})

test('a server that refuses keeps nobody from writing', async () => {
  ask.mockResolvedValue(Response.json({ error: '请先登录' }, { status: 401 }))
  expect(await ensureWriterProfile(navigation)).toBe(true)
  expect(navigate.mock.calls).toEqual([['WritingEditor', undefined]])
})

test("the next user gets neither the last one's profile nor a late answer", async () => {
  rememberWriterProfile({ has_profile: true })
  await setToken('b')
  expect(cachedWriterProfile()).toBeNull()

  ask.mockImplementation(async () => {
    await setToken('c')
    return Response.json({ has_profile: true })
  })
  expect(await enter()).toBe(false)
  expect(cachedWriterProfile()).toBeNull()
  expect(navigate).not.toHaveBeenCalled()
})

test('a slow answer opens nothing over another screen, unless it carries words', async () => {
  const left = { navigate, isFocused: () => false }
  ask.mockRejectedValue(new TypeError('no network'))
  await ensureWriterProfile(left, 'WritingEditor', { mode: 'talk' })
  await ensureWriterProfile(left, 'WritingEditor', SEED)
  expect(navigate.mock.calls).toEqual([['WritingEditor', SEED]])
})
