import { standIn } from '@testing/standIn'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { dialogs } from '@/platform/dialogs'
import { pictures } from '@/platform/pictures'
import { cart } from './cart'
import { createPhotoMatch } from './photoMatch'

const PHOTO = [{ uri: 'data:', width: 1, height: 1, mimeType: 'image/jpeg', base64: 'AAAA' }]
/**
 * What the source dialog resolves to: the index of the button, or -1 when it is closed without a
 * choice.
 */
const [CAMERA, LIBRARY, NEITHER, DISMISSED] = [0, 1, 2, -1] as const

let server: Awaited<ReturnType<typeof standIn>>
let onAdded: ReturnType<typeof vi.fn<() => void>>
let onClosed: ReturnType<typeof vi.fn<() => void>>

function open(source: number) {
  // Each dialog gets this answer, not just the question for the source.
  vi.spyOn(dialogs, 'show').mockResolvedValue(source)
  const match = createPhotoMatch({ onAdded, onClosed })
  const steps: string[] = []
  match.subscribe(() => steps.push(match.getSnapshot().step))
  return { match, steps }
}

beforeEach(async () => {
  server = await standIn()
  await setAiConsent(true)
  onAdded = vi.fn()
  onClosed = vi.fn()
  // Set again before each test, because one of them makes both sources fail.
  vi.spyOn(pictures, 'take').mockResolvedValue(PHOTO)
  vi.spyOn(pictures, 'choose').mockResolvedValue(PHOTO)
})
afterEach(() => server.stop())

test('a tapped dish goes into the cart, once', async () => {
  const { match, steps } = open(CAMERA)
  await match.start()
  expect(steps).toEqual(['looking', 'answered'])
  const { text, dishes } = match.getSnapshot()
  expect(text).toContain(dishes[0]?.name)
  // Taking the second dish shows that the tapped one is added, not simply the first.
  const [, second] = dishes
  if (!second) throw new Error('the server proposed too few dishes')
  match.choose(second)
  // By now the match is closed, so this tap changes nothing: the quantity stays 1 and onAdded has
  // one call.
  match.choose(second)
  expect(cart.getSnapshot().lines).toMatchObject([{ id: second.id, name: second.name, qty: 1 }])
  expect(match.getSnapshot().step).toBe('closed')
  expect(onAdded).toHaveBeenCalledExactlyOnceWith(second)
  expect(onClosed).not.toHaveBeenCalled()
})

test('without a photo the dialog never opens', async () => {
  vi.mocked(pictures.choose).mockResolvedValue([])
  vi.mocked(pictures.take).mockRejectedValue(new Error('no camera'))
  for (const source of [NEITHER, DISMISSED, LIBRARY, CAMERA]) {
    // The callback is shared by the four rounds, so its count has to start at zero in each.
    onClosed.mockClear()
    const { match, steps } = open(source)
    await match.start()
    expect([steps.includes('looking'), onClosed.mock.calls.length]).toEqual([false, 1])
  }
  vi.spyOn(pictures, 'requestCameraPermission').mockResolvedValue({ granted: false, canAskAgain: true })
  const { match, steps } = open(CAMERA)
  await match.start()
  expect(steps).toEqual([])
  // The question for the source went through the same spy before, so the last call is the one to
  // check.
  expect(dialogs.show).toHaveBeenLastCalledWith({ title: '没拿到相机权限', message: '可以从相册选一张。' })
  expect(onClosed).toHaveBeenCalledOnce()
})

test('a dialog that was closed does not open again when the answer arrives', async () => {
  const slow = server.hold('POST')
  const { match, steps } = open(LIBRARY)
  const matching = match.start()
  // The request has to be at the server before the dialog closes; otherwise no answer would be
  // under way to arrive late.
  await server.until(() => slow.arrived)
  match.close(true)
  slow.letGo()
  // Waits until the late answer has been dealt with, so that a wrong reopening would show up in
  // the steps.
  await matching
  expect(steps).toEqual(['looking', 'closed'])
  expect(onClosed).not.toHaveBeenCalled()
})

test('a failure is told without the words of the server', async () => {
  const { match } = open(LIBRARY)
  for (const [status, text] of [
    [429, '主人拍得太快啦，歇一下再拍。'],
    [500, '豆卷没看清，主人再拍一张，或者自己挑？'],
  ] as const) {
    // The body carries an error text of its own, which must not reach the snapshot: 429 has its
    // own wording, 500 gets the general one. The same match is started twice, so a failure does
    // not prevent another try.
    const payload = { path: '/api/doujuan/photo-match', status, body: { error: 'x' } }
    await server.app.inject({ method: 'POST', url: '/control/reply', payload })
    await match.start()
    expect(match.getSnapshot()).toEqual({ step: 'answered', text, dishes: [] })
  }
})
