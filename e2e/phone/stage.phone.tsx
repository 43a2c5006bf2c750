import { expect, jest, test } from '@jest/globals'
import { act, fireEvent, render, screen } from '@testing-library/react-native'
import { VideoView } from 'expo-video'
import { watchShake } from '@/companion/mascot/shake'
import type { FaceName } from '@/companion/mascot/stageFace'
import { createStore } from '@/lib/store'
import { Stage } from '@/screens/DoujuanFace/Stage/Stage'
import { films } from './native/media'
import { sensorRuns, shakePhone } from './native/motion'
import { moveApp } from './native/system'

test('a shake is told once, and the sensor rests while the app is not in front', () => {
  const shaken = jest.fn()
  const stop = watchShake(shaken)
  moveApp('background')
  expect(sensorRuns()).toBe(false)
  moveApp('active')
  moveApp('active')
  shakePhone()
  expect(shaken).toHaveBeenCalledTimes(1)
  stop()
  moveApp('active')
  expect(sensorRuns()).toBe(false)
})

test('a clip plays once for a face and frees its player; only the dance sounds, and it silences nothing', async () => {
  jest.useFakeTimers()
  const mouth = createStore(0)
  const onTouch = jest.fn()
  const stage = (face: FaceName, muted = false) => (
    <Stage face={face} width={270} height={480} mouth={mouth} muted={muted} onTouch={onTouch} />
  )
  const playersAfterFade = async () => {
    await act(() => jest.advanceTimersByTimeAsync(500))
    return screen.UNSAFE_queryAllByType(VideoView).length
  }

  render(stage('happy'))
  act(() => films[0]!.emit('statusChange', { status: 'readyToPlay' }))
  expect(await playersAfterFade()).toBe(1)
  act(() => films[0]!.emit('playToEnd'))
  screen.rerender(stage('happy'))
  expect(await playersAfterFade()).toBe(0)

  screen.rerender(stage('dance'))
  screen.rerender(stage('ouch'))
  screen.rerender(stage('dance', true))
  expect(await playersAfterFade()).toBe(1)
  expect(films).toMatchObject([true, false, true, true].map((muted) => ({ muted, audioMixingMode: 'mixWithOthers' })))
  act(() => films[3]!.emit('statusChange', { status: 'error' }))
  expect(await playersAfterFade()).toBe(0)

  screen.rerender(stage('talk_closed'))
  act(() => mouth.set(0.8))
  fireEvent.press(screen.getByLabelText('摸摸豆卷的鼻子'))
  fireEvent(screen.getByLabelText('摸摸豆卷的肚子'), 'longPress')
  expect(onTouch.mock.calls).toEqual([
    ['nose', false],
    ['belly', true],
  ])
  jest.useRealTimers()
})
