import { afterEach, expect, test, vi } from 'vitest'
import { dialogs } from '@/platform/dialogs'
import { createProfile, profileOf } from './profile'

afterEach(() => vi.unstubAllGlobals())

test('a slow read brings back neither a forgotten line nor the old place of the switch', async () => {
  const show = vi.spyOn(dialogs, 'show').mockResolvedValue(0)
  let network = Promise.resolve()
  vi.stubGlobal('fetch', async (_url: string, { method = 'GET' }) => {
    if (method === 'GET') await network
    return Response.json({ on: true, items: [{ id: 'm1', kind: 'allergy', key: '花生' }] })
  })
  const profile = createProfile({ id: '1' })
  await profile.load()
  expect(profile.getSnapshot().memory).toHaveLength(1)

  let arrive = () => {}
  network = new Promise((resolve) => {
    arrive = resolve
  })
  const work = [profile.load(), profile.togglePersonal(false)]
  await profile.forgetMemory('m1')
  arrive()
  await Promise.all(work)
  expect(profile.getSnapshot()).toMatchObject({ memory: [], personalised: false })
  expect(show).not.toHaveBeenCalled()
})

test('that there were no orders on the last visit is not told again before the server has answered', async () => {
  vi.stubGlobal('fetch', async () => Response.json({ orders: [] }))
  const orders = () => profileOf({ id: '1' }).getSnapshot().orders
  await profileOf({ id: '1' }).load()
  expect(orders()).toEqual([])
  const visit = profileOf({ id: '1' }).load()
  expect(orders()).toBeNull()
  await visit
})

test('two quick taps that both fail leave the switch where the server has it', async () => {
  vi.spyOn(dialogs, 'show').mockResolvedValue(0)
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('no network')))
  const profile = createProfile({ id: '1' })
  await Promise.all([profile.togglePersonal(false), profile.togglePersonal(true)])
  expect(profile.getSnapshot().personalised).toBe(true)
})
