/*
 * Exercises the store from `createMe` without React or a server. `setUp` gives each test its own
 * mocked effects; the tests then call the methods in an order a member could cause and look at the
 * snapshot or at what was written.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { ToldError } from '@/lib/errorText'
import { createMe } from './me'

const ME = { name: '写信人1', bio: '白天上班' }

/**
 * `write` answers with the patch laid over `ME`, so a saved nickname is in the profile for the
 * next opening.
 */
function setUp() {
  const effects = {
    read: vi.fn(async (): Promise<unknown> => ({ me: ME })),
    write: vi.fn(async (patch: object): Promise<unknown> => ({ me: { ...ME, ...patch } })),
    tell: vi.fn(),
  }
  return { me: createMe(effects), ...effects }
}

afterEach(() => void vi.useRealTimers())

// Fresh loads happen at 0, 30 and 60 seconds, which makes 3; otherwise there is just the one at 0.
// The second minute runs after leaving and must add none.
test.each([
  [true, 3],
  [false, 1],
])('fresh %s: %i loads in a minute, and none after leaving', async (fresh, loads) => {
  vi.useFakeTimers()
  const { me, read } = setUp()
  const leave = me.watch(fresh)
  await vi.advanceTimersByTimeAsync(60_000)
  leave()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(read).toHaveBeenCalledTimes(loads)
})

// The first refresh supplies the profile that has to survive. The last one is not awaited, so the
// snapshot shows what `refresh` sets before any reply.
test.each([
  [() => Promise.reject(new ToldError('正忙')), '正忙'],
  [() => Promise.reject(new TypeError('Network request failed')), '没拉到，下拉再试'],
  [async () => ({}), '服务器没有回完整'],
])('a failed load keeps the profile, and its words until the next one starts (%#)', async (reply, error) => {
  const { me, read } = setUp()
  await me.refresh()
  read.mockImplementationOnce(reply)
  await me.refresh()
  expect(me.getSnapshot()).toMatchObject({ profile: ME, error, refreshing: false })
  void me.refresh()
  expect(me.getSnapshot()).toMatchObject({ error: '', refreshing: true })
})

// In the first save the blank bio is left out, as the form was opened without a profile. The
// second form knows the profile, so its empty bio is sent as a wish to erase.
test('a sheet opened before the profile arrived erases nothing; one opened after it may', async () => {
  const { me, write } = setUp()
  me.openForm()
  await me.refresh()
  me.edit({ nickname: '树下的人', bio: ' ' })
  await me.save()
  me.openForm()
  me.edit({ bio: '' })
  await me.save()
  expect(write.mock.calls).toEqual([[{ nickname: '树下的人' }], [{ nickname: '树下的人', bio: '' }]])
})

// Typing replaces the form object, which is how the finished save notices that its words are no
// longer the current ones.
test.each([true, false])('a slow save closes no sheet with words typed since; opened anew: %s', async (anew) => {
  const { me } = setUp()
  me.openForm()
  const saving = me.save()
  if (anew) me.closeForm()
  if (anew) me.openForm()
  me.edit({ bio: '新写的' })
  await saving
  expect(me.getSnapshot()).toMatchObject({ form: { bio: '新写的' }, saving: false })
})
