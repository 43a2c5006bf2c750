import { afterAll, expect, test, vi } from 'vitest'
import { createApp } from '../../app'

const { app } = await createApp()
afterAll(() => app.close())

const ask = async (query: string) => (await app.inject(`/api/writing/posts/mint/audio?${query}`)).json().audio

async function prepared(query: string): Promise<string> {
  expect(await ask(query)).toEqual({ status: 'preparing', progress: 0, total: 1 })
  await vi.waitUntil(async () => (await ask(query)).status === 'ready', { timeout: 10_000 })
  return (await ask(query)).parts[0].url
}

test('each of the three voices is prepared first, and sounds its own way', async () => {
  const urls = await Promise.all(['h=15&host=doujuan', 'h=15&host=pro', 'h=23&host=pro'].map(prepared))
  const sounds = await Promise.all(urls.map(async (url) => (await app.inject(url)).rawPayload.toString('base64')))
  expect(new Set(sounds).size).toBe(3)
})

test('a part is sent in whatever range a player asks for', async () => {
  const url = '/media/readings/untitled/pro/0.wav'
  const whole = (await app.inject(url)).rawPayload
  const inRange = (range: string) => app.inject({ url, headers: { range: `bytes=${range}` } })
  const { length } = whole
  for (const [range, start, end] of [
    ['0-1', 0, 2],
    ['5000-', 5000, length],
    ['-100', length - 100, length],
    [`9-${length * 2}`, 9, length],
  ] as const) {
    const reply = await inRange(range)
    expect([reply.statusCode, reply.headers['content-range']]).toEqual([206, `bytes ${start}-${end - 1}/${length}`])
    expect(reply.rawPayload.equals(whole.subarray(start, end))).toBe(true)
  }
  expect((await inRange(`${length}-`)).statusCode).toBe(416)
  expect((await app.inject('/media/readings/untitled/pro/1.wav')).statusCode).toBe(404)
})
