import { afterEach, expect, test, vi } from 'vitest'

const setServerJudge = vi.hoisted(() => vi.fn())
vi.mock('@/companion/safety/safetyGate/safetyGate', () => ({ setServerJudge }))

afterEach(() => vi.unstubAllGlobals())

async function launch(answer: (address: string, request: RequestInit) => Promise<Response>) {
  const fetch = vi.fn(answer)
  vi.stubGlobal('fetch', fetch)
  vi.resetModules()
  return { fetch, ...(await import('./serverCaps')) }
}

test.each([
  ['{"doujuan":"v3","fact_judge":true}', true, true],
  ['{"doujuan":"v3"}', true, false],
  ['{"doujuan":"v2","fact_judge":true}', false, false],
  ['<html>', false, false],
])('%s: newer %s, judges %s; asked once', async (body, newer, judges) => {
  const { probeServerCaps, fetch } = await launch(async () => new Response(body))
  expect(await Promise.all([probeServerCaps(), probeServerCaps()])).toEqual([newer, newer])
  expect(await probeServerCaps()).toBe(newer)
  expect(fetch).toHaveBeenCalledOnce()
  expect(setServerJudge).toHaveBeenLastCalledWith(judges)
})

test('a server that fails or stays silent is asked again; an end event has the last word', async () => {
  const caps = await launch(async () => new Response('{"doujuan":"v3"}'))
  caps.fetch
    .mockResolvedValueOnce(new Response('', { status: 503 }))
    .mockImplementationOnce((_, { signal }) => new Promise((_, reject) => signal?.addEventListener('abort', reject)))
  expect(await caps.probeServerCaps()).toBeNull()
  expect(await caps.probeServerCaps({ timeoutMs: 1 })).toBeNull()
  expect(caps.serverKnown()).toBe(false)
  expect(await caps.probeServerCaps()).toBe(true)
  caps.markServer({ type: 'end' })
  expect([caps.serverKnown(), caps.isServerV3()]).toEqual([true, false])
})
