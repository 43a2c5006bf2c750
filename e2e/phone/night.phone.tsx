import { expect, jest, test } from '@jest/globals'
import { StackActions } from '@react-navigation/native'
import { act, fireEvent, screen } from '@testing-library/react-native/pure'
import { StatusBar } from 'react-native'
import { SHAKE_LINES } from '@/companion/mascot/shake'
import { pause } from '@/lib/pause'
import { navigator } from '@/services/navigation'
import { sensorRuns, shakePhone } from './native/motion'
import { arriveAt, press, see, shownRoute, start, type, until } from './phone'

jest.mock('@/lib/useNight', () => ({ useNight: () => true }))

test('the night stage meets its user, answers, gets dizzy, and rests under a letter', async () => {
  await start({ member: true })
  navigator.navigate('WritingHome', { bedtime: Date.now() })
  await see('跟豆卷说：明早7点叫我')
  fireEvent(screen.getByTestId('stage'), 'layout', {
    nativeEvent: { layout: { x: 0, y: 90, width: 360, height: 450 } },
  })
  await see('你好呀，我是豆卷～点一句试试 👇')

  await type('跟豆卷说点什么…', '不想活了')
  await press('好')
  await press(/心理援助热线/)

  await until(() => expect(sensorRuns()).toBe(true))
  shakePhone()
  await until(() => expect(SHAKE_LINES.some((line) => screen.queryByText(line))).toBe(true))

  const floating = () => screen.getAllByTestId('floating-title')
  fireEvent.press((await until(floating))[0]!)
  await until(() => expect([shownRoute(), sensorRuns()]).toEqual(['WritingPost', false]))
  const { id, queue } = navigator.getCurrentRoute()!.params as { id: string; queue: string[] }
  expect(queue).toContain(id)

  // With nothing to go back to, the face and the stage lead to each other.
  act(() => navigator.reset({ routes: [{ name: 'DoujuanFace' }] }))
  await press('听听别人的故事')
  await until(() => expect(shownRoute()).toBe('WritingHome'))
  act(() => navigator.reset({ routes: [{ name: 'WritingHome' }] }))
  await press('跟豆卷的聊天记录')
  await until(() => expect(navigator.getCurrentRoute()).toMatchObject({ params: { history: expect.any(Number) } }))
})

test('from dark page to dark page the status bar keeps its light text, and gives it back after the last', async () => {
  const styled = jest.spyOn(StatusBar, 'setBarStyle')
  const open = async (route: 'WritingMe' | 'WritingHome' | 'Menu') => {
    act(() => navigator.dispatch(StackActions.push(route)))
    await arriveAt(route)
    await pause(100)
  }
  await open('WritingMe')
  await open('WritingHome')
  expect(styled.mock.lastCall?.[0]).toBe('light-content')
  await open('Menu')
  expect(styled.mock.lastCall?.[0]).toBe('dark-content')
})
