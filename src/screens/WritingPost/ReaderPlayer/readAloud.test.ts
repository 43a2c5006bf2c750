import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ToldError } from '@/lib/errorText'
import { speech } from '@/services/speaking/speech'
import { POST, READY, showBar } from './readAloud.testing'

const MINUTE = 60_000
const pass = vi.advanceTimersByTimeAsync

beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 0, 5, 15) }))
afterEach(() => {
  speech.stop()
  vi.useRealTimers()
})

test('it asks until the audio is ready, reads the parts in order and moves on', async () => {
  const { shown, voice, askAudio, onNext, bar, players } = await showBar({}, [{}, { progress: 1, total: 3 }, READY])
  expect(shown()).toEqual(['spinner', '主持人正在准备这封信（0/?）· AI 朗读'])
  await pass(3000)
  expect(shown()[1]).toContain('（1/3）')
  await pass(MINUTE)
  expect(askAudio.mock.calls.map(([, , poll]) => poll)).toEqual([false, true, true])

  voice().finish()
  voice().report({ currentTime: 66.6, duration: 119.7 })
  expect(shown()).toEqual(['pause', 'AI 朗读 · 小禾 · 1:07 / 2:00 · 第 2/3 段'])
  bar.seek(2)
  expect(voice()).toMatchObject({ source: 'https://sounds.test/1', currentTime: 119.7 })
  voice().finish()
  expect(onNext).not.toHaveBeenCalled()
  voice().finish()
  expect(onNext).toHaveBeenCalledOnce()
  expect(players).toHaveLength(1)
})

test('after the last part the count stays, and play starts at the first', async () => {
  const { shown, voice, bar, onNext } = await showBar()
  bar.toggleAutoNext()
  for (const _part of READY.parts) voice().finish()
  expect(shown()).toEqual(['play', 'AI 朗读 · 小禾 · 1:40 / 1:40 · 第 3/3 段'])
  expect(onNext).not.toHaveBeenCalled()
  bar.toggle()
  expect(voice().source).toBe('https://sounds.test/0')
})

test.each([
  [{ status: 'failed', error: '太长了' }, '太长了'],
  [{ status: 'failed' }, '主持人今天嗓子不舒服，等会儿再试'],
  [{ status: 'ready', parts: [] }, '主持人今天嗓子不舒服，等会儿再试'],
  [new ToldError('这封信不在了'), '这封信不在了'],
  [new Error('Failed to fetch'), '朗读服务开小差了'],
])('%o is told; the other voice is asked anew and waits for a tap', async (answer, line) => {
  const { shown, bar, voices, askAudio, stored } = await showBar({}, [answer, { status: 'ready', url: '/one.mp3' }])
  await pass(MINUTE)
  expect(shown()).toEqual(['spinner', line])
  bar.toggleGender()
  await pass(0)
  expect(askAudio).toHaveBeenLastCalledWith('p1', 'pro', false)
  expect(stored.get('lanhe_reader_host')).toBe('pro')
  expect(shown()).toEqual(['play', 'AI 朗读 · 主持人 · 0:00 / 0:00'])
  expect(voices()).toEqual([])
})

test.each(['breaks off', 'runs dry'])('a part that %s goes on where it was', async (how) => {
  const { shown, voice, bar } = await showBar()
  const player = voice()
  player.report({ currentTime: 40 })
  if (how === 'breaks off') player.report({ error: 'network', playing: false })
  else {
    // An iPhone tells of no error, and plays no more.
    player.pause()
    player.report({ currentTime: 40 })
    bar.toggle()
    await pass(8000)
  }
  expect(shown()).toEqual(['play', '主持人没接上，点播放再试'])
  bar.toggle()
  voice().report({ loaded: false, duration: 0 })
  voice().report()
  expect(voice().currentTime).toBe(40)
  expect(shown()).toEqual(['pause', 'AI 朗读 · 小禾 · 0:40 / 1:40 · 第 1/3 段'])
})

test('a change of voice goes on live from the place reached, a piece ahead, and leaves a recording behind', async () => {
  const { shown, voice, voices, bar, players } = await showBar({ onNext: undefined })
  voice().report({ currentTime: 40 })
  bar.toggleGender()
  await pass(0)
  expect(shown()).toEqual(['spinner', '换成男声朗读…'])
  expect(players.slice(1).map(({ source }) => source.split('?')[1])).toEqual([
    'text=第一段话&host=pro',
    'text=第二段话&host=pro',
  ])
  voice().report()
  bar.cycleRate()
  expect(shown()).toEqual(['pause', 'AI 朗读 · 男声朗读 · 第 1/2 小段'])
  expect(voice().rate).toBe(1)
  voice().finish()
  expect(voice()).toBe(players[2])
  expect(voice().rate).toBe(1.25)
  voice().finish()
  expect(shown()).toEqual(['play', 'AI 朗读 · 小禾 · 0:00 / 0:00 · 第 1/3 段'])
  expect(voices()).toEqual([])
  expect(players.filter(({ removed }) => !removed)).toHaveLength(1)
})

test('two quick changes at night: one voice, from the title, and the music goes on across the pieces', async () => {
  vi.setSystemTime(new Date(2026, 0, 5, 23))
  const { shown, voice, bar, players, musicPlays, follow } = await showBar({ night: true })
  voice().report({ currentTime: 70 })
  bar.toggleGender()
  const first = voice()
  bar.toggleGender()
  first.report({ playing: true })
  first.finish()
  await pass(0)
  expect(voice().source).toContain('text=标题&host=night')
  expect(shown()).toEqual(['spinner', '换成女声朗读…'])
  voice().finish()
  voice().report()
  expect(shown()).toEqual(['pause', 'AI 朗读 · 睡前 · 温柔小雅 · 第 2/3 小段'])
  expect(musicPlays()).toBe(true)
  follow({ night: false })
  expect(musicPlays()).toBe(false)

  bar.stop()
  expect(players.filter(({ removed }) => !removed)).toEqual([])
  expect([speech.isSounding(), vi.getTimerCount()]).toEqual([false, 0])
})

test('a piece that stays silent is given up after 8 s of waiting, not of pause, and play tries it again', async () => {
  const { shown, voice, voices, bar } = await showBar()
  bar.toggleGender()
  voice().finish()
  bar.toggle()
  await pass(MINUTE)
  expect(shown()).toEqual(['play', '换成男声朗读…'])
  bar.toggle()
  voice().report({ loaded: false })
  await pass(8000)
  expect(shown()).toEqual(['play', '网络有点慢，主持人没接上，点播放再试'])
  expect(voices()).toEqual([])
  bar.toggle()
  expect(voice().source).toContain('第一段话')
})

test.each(['recording', 'live'])('the %s gives way to another speaker, and follows the lock screen', async (way) => {
  const { shown, voice, bar, musicPlays } = await showBar({ night: true })
  if (way === 'live') bar.toggleGender()
  const player = voice()
  player.report()
  const alert = { pause: vi.fn() }
  speech.claim(alert, 'pickup')
  player.report({ playing: true })
  expect([shown()[0], musicPlays(), alert.pause.mock.calls]).toEqual(['play', false, []])

  player.play()
  player.report()
  expect([shown()[0], musicPlays(), alert.pause.mock.calls]).toEqual(['pause', true, [[]]])
  player.pause()
  player.report()
  expect([shown()[0], musicPlays(), speech.isSounding()]).toEqual(['play', false, false])
})

test.each(['recording', 'live'])('the sleep timer stops the %s, also when timers stand still', async (way) => {
  const { voice, voices, bar, onNext } = await showBar()
  if (way === 'live') bar.toggleGender()
  voice().report()
  bar.cycleSleep()
  await pass(15 * MINUTE - 1)
  expect(voices()).toHaveLength(1)
  await pass(1)
  expect([voices(), bar.getSnapshot().sleepMinutes]).toEqual([[], 0])

  // The sleep timer runs out at the very end of a part, and then at the very end of the letter.
  bar.toggle()
  voice().finish()
  for (const _end of ['part', 'letter']) {
    bar.cycleSleep()
    vi.setSystemTime(Date.now() + 15 * MINUTE)
    voice().finish()
    expect([voices(), onNext.mock.calls]).toEqual([[], []])
    bar.toggle()
  }
})

test('the sleep timer passes on to the next letter, which stays silent when it fires first', async () => {
  const { voice, bar, onNext } = await showBar()
  for (const minutes of [15, 30, 60, 0, 15]) {
    bar.cycleSleep()
    expect([bar.getSnapshot().sleepMinutes, vi.getTimerCount()]).toEqual([minutes, minutes ? 1 : 0])
  }
  await pass(15 * MINUTE - 2000)
  for (const _part of READY.parts) voice().finish()
  bar.stop()

  const next = await showBar({ sleep: onNext.mock.lastCall?.[0] }, [{}, READY])
  expect(next.bar.getSnapshot().sleepMinutes).toBe(15)
  await pass(3000)
  expect([next.shown()[0], next.voices()]).toEqual(['play', []])
})

test.each(['recording', 'live'])(
  'the next letter is prepared in time, and the %s kept until it sounds',
  async (way) => {
    const { voice, bar, askAudio, onNext, players } = await showBar({ nextId: 'p2' })
    if (way === 'live') bar.toggleGender()
    while (!onNext.mock.calls.length) {
      voice().report()
      voice().finish()
    }
    const host = way === 'live' ? 'pro' : 'doujuan'
    expect(askAudio.mock.calls.filter(([id]) => id === 'p2')).toEqual([['p2', host, false]])

    const kept = () => players.filter(({ removed }) => !removed).length
    bar.stop()
    const next = await showBar()
    expect(kept()).toBe(1)
    next.voice().report()
    expect(kept()).toBe(0)
  },
)

test('the next letter is not prepared for somebody who only looks at the bar', async () => {
  const { voice, bar, askAudio, players } = await showBar({ nextId: 'p2', autoStart: false })
  players[0]?.report()
  expect(askAudio).toHaveBeenCalledOnce()
  bar.toggle()
  voice().report()
  expect(askAudio).toHaveBeenLastCalledWith('p2', 'doujuan', false)
})

test('what is kept for a next letter that never sounds is freed after a while', async () => {
  const { voice, bar, players } = await showBar()
  for (const _part of READY.parts) voice().finish()
  bar.stop()
  await pass(MINUTE)
  expect(players.every(({ removed }) => removed)).toBe(true)
})

test('a phone that is unlocked in the morning does not begin to speak, nor open the next letter', async () => {
  const evening = await showBar({ nextWaits: true })
  for (const _part of READY.parts) evening.voice().finish()
  const { shown, voices, bar } = await showBar({}, [{}, READY])
  vi.setSystemTime(Date.now() + 8 * 60 * MINUTE)
  evening.follow({ nextWaits: false })
  expect(evening.onNext).not.toHaveBeenCalled()
  await pass(3000)
  expect([shown()[0], voices()]).toEqual(['play', []])
  bar.toggle()
  expect(voices()).toHaveLength(1)
})

test('the next letter waits while it is told to, and a new copy of the post changes nothing', async () => {
  for (const playsOn of [false, true]) {
    const { voice, bar, onNext, follow, askAudio } = await showBar()
    follow({ nextWaits: true, post: { ...POST } })
    for (const _part of READY.parts) voice().finish()
    expect(onNext).not.toHaveBeenCalled()
    if (playsOn) bar.toggle()
    follow({ nextWaits: false })
    follow({ nextWaits: false })
    expect([onNext.mock.calls.length, askAudio.mock.calls.length]).toEqual([playsOn ? 0 : 1, 1])
  }
})

test('a bar that is closed makes nothing of a late answer', async () => {
  const { bar, askAudio, players } = await showBar({}, [{}, READY])
  vi.advanceTimersByTime(3000)
  bar.stop()
  await pass(MINUTE)
  expect([askAudio.mock.calls.length, players]).toEqual([2, []])
})
