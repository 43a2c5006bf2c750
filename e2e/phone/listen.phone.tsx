import { expect, jest, test } from '@jest/globals'
import { StackActions } from '@react-navigation/native'
import { fireEvent } from '@testing-library/react-native/pure'
import { audio } from '@/platform/sound/audio'
import { createHoldToTalk } from '@/services/listening/holdToTalk'
import { navigator } from '@/services/navigation'
import { sayLine } from '@/services/speaking/sayLine'
import { focus, musicGoesOn, speaker } from './native/media'
import { control, holdBack, press, see, start, until } from './phone'

const IN_BACKGROUND = { shouldPlayInBackground: true, interruptionMode: 'doNotMix', playsInSilentMode: true }

const LINE = { owner: 'chat', source: '/media/line.wav' }

/** As on a locked Android phone, no timer that the app itself sets runs any more. Gives the function that unlocks it. */
function lock() {
  const { setTimeout } = globalThis
  const set = (step: () => void, ms?: number) => {
    const caller = new Error().stack?.split('\n')[2]
    return caller?.includes('/src/') ? 0 : setTimeout(step, ms)
  }
  Object.assign(globalThis, { setTimeout: set })
  return () => void Object.assign(globalThis, { setTimeout })
}

/** The one on the lock screen, once it plays from that address. */
const playerOf = (address: RegExp) =>
  until(() => {
    const player = speaker.lockScreen?.player
    if (!player?.playing || !address.test(player.source?.uri ?? '')) throw new Error(`${address} does not play`)
    return player
  })

test('a letter is read on the lock screen and in the background, whatever mode is set meanwhile', async () => {
  await start({ member: true })
  speaker.lasting = true
  // No sound is fetched here, so nobody need wait until the server has made it.
  const parts = [0, 1].map((index) => ({ index, url: `/media/${index}.wav` }))
  await control('reply', { path: '/api/writing/posts/shoe-stall/audio', body: { audio: { status: 'ready', parts } } })
  navigator.dispatch(StackActions.push('WritingPost', { id: 'shoe-stall', autoListen: true }))
  await see('关闭朗读')
  const player = await playerOf(/\/0\.wav$/)
  expect(speaker.lockScreen?.line).toEqual({
    title: '桥头的鞋摊',
    artist: expect.stringMatching(/^.+ · 岚禾 · AI 朗读$/),
    albumTitle: '岚禾 · 写下来的心里话',
  })
  await audio.setMode({ recording: false, playsInSilentMode: true })
  expect(speaker.mode).toMatchObject(IN_BACKGROUND)

  await press('1x')
  const progress = await see('朗读进度')
  fireEvent(progress, 'layout', { nativeEvent: { layout: { width: 200 } } })
  fireEvent(progress, 'responderRelease', { nativeEvent: { locationX: 150 } })
  expect(player).toMatchObject({ rate: 1.25, currentTime: 0.75 })
  player.tell(player.duration)
  expect(await playerOf(/\/1\.wav$/)).toBe(player)

  // The lock screen's own buttons.
  player.pause()
  await see('播放')
  player.play()
  await see('暂停')
})

test('read live, it never leaves the lock screen between two pieces, and closing gives all back', async () => {
  await press('女声朗读 · 换')
  const first = await playerOf(/\/api\/tts/)
  first.tell(first.duration)
  expect(speaker.players).toContain(first)
  await see(/第 2\/\d+ 小段$/)
  expect(speaker.players).not.toContain(first)
  expect((await playerOf(/\/api\/tts/)).rate).toBe(1.25)

  await press('关闭朗读')
  await until(() => expect(speaker.players.size).toBe(0))
  expect(speaker.lockScreen).toBeNull()
  expect(speaker.mode).not.toMatchObject({ shouldPlayInBackground: true })
})

test('a letter that could only be loaded in the morning waits for a tap', async () => {
  const audio = { status: 'ready', url: '/media/late.wav' }
  await control('reply', { path: '/api/writing/posts/milk-tea/audio', body: { audio } })
  const load = holdBack('/api/writing/posts/milk-tea')
  navigator.dispatch(StackActions.push('WritingPost', { id: 'milk-tea', autoListen: true }))
  await see('正在打开')
  const now = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 8 * 60 * 60_000)
  load()
  await see(/^AI 朗读 · /)
  await see('播放')
  now.mockRestore()
  await press('关闭朗读')
})

test('the next letter is heard on a locked phone, though the server has to make its sound first', async () => {
  const path = '/api/writing/posts/untitled/audio'
  await control('reply', { path, body: { audio: { progress: 0, total: 1 } } })
  await control('reply', { path, body: { audio: { status: 'ready', url: '/media/next.wav' } } })
  navigator.dispatch(StackActions.push('WritingPost', { id: 'mint', queue: ['mint', 'untitled'], autoListen: true }))
  const first = await playerOf(/mint/)
  const unlock = lock()
  try {
    first.tell(first.duration)
    await playerOf(/next\.wav$/)
    expect(speaker.players).not.toContain(first)
  } finally {
    unlock()
  }
})

test('a line that falls silent for a moment is paused for a phone call as before', async () => {
  speaker.lasting = true
  const line = sayLine('今天有羊肉焖面', LINE)
  const player = [...speaker.players].at(-1)
  await until(() => expect([player?.playing, focus.has]).toEqual([true, true]))
  player?.load()
  expect(focus.has).toBe(false)
  await until(() => expect([player?.playing, focus.has]).toEqual([true, true]))
  line.stop()
  speaker.lasting = false
})

test('while words are recorded, the music of other apps rests', async () => {
  const hold = createHoldToTalk()
  sayLine('今天有羊肉焖面', LINE)
  await hold.press()
  await until(() => expect(musicGoesOn()).toBe(false))
  await hold.release()
  await until(() => expect(focus.has).toBe(false))
})

test('a line that can not be loaded leaves the speaker to them', async () => {
  speaker.broken = true
  expect(await sayLine('今天有羊肉焖面', LINE).done).toBe(false)
  expect(focus.has).toBe(false)
  speaker.broken = false
})
