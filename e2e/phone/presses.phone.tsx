import { expect, jest, test } from '@jest/globals'
import { fireEvent, render, screen } from '@testing-library/react-native'
import { Text } from 'react-native'
import { CardLink } from '@/components/basic/DimmedCard'
import { Pressable } from '@/components/basic/Pressable'
import { TalkButton } from '@/components/talk/TalkBar/TalkButton'
import { pause } from '@/lib/pause'

const FIRST = { pageX: 200, pageY: 400, timestamp: 1000 }

test.each([
  ['again for the same button', '付款', { ...FIRST, timestamp: 1100 }, true],
  ['again, and another button has come there', '结束', { ...FIRST, timestamp: 1100 }, false],
  ['again, and a link has come there', '条款', { ...FIRST, timestamp: 1100 }, false],
  ['a finger that comes down beside the spot', '结束', { pageX: 208, pageY: 391, timestamp: 1400 }, false],
  ['a button that stands elsewhere', '结束', { pageX: 200, pageY: 440, timestamp: 1100 }, true],
  ['later', '结束', { ...FIRST, timestamp: 1600 }, true],
  ['a screen reader, which presses no spot', '结束', {}, true],
])('%s', (_what, name, touch, counts) => {
  const pressed = jest.fn()
  const press = (button: string, nativeEvent: object) =>
    fireEvent.press(screen.getByText(button), { nativeEvent, currentTarget: { textContent: button } })
  const draw = (button: string) => (
    <Pressable onPress={() => pressed(button)}>
      <Text>{button}</Text>
    </Pressable>
  )
  render(
    <>
      {draw('付款')}
      {draw('结束')}
      <CardLink label="条款" onPress={() => pressed('条款')} />
    </>,
  )
  press('付款', FIRST)
  press(name, touch)
  expect(pressed.mock.calls).toEqual(counts ? [['付款'], [name]] : [['付款']])
})

test.each([
  ['the second press of a button that stood there', 1100, 100, 0],
  ['a finger that comes down there at once, and stays to speak', 1100, 400, 1],
  ['a finger that comes down later', 1600, 100, 1],
])('a talk button and %s', async (_what, timestamp, heldMs, times) => {
  const listen = jest.fn()
  const nothing = () => {}
  render(
    <>
      <Pressable onPress={nothing}>
        <Text>发布</Text>
      </Pressable>
      <TalkButton state="idle" variant="dark" idleLabel="说" onDown={listen} onUp={nothing} onCut={nothing} />
    </>,
  )
  const touch = (name: string, at: number) => ({
    nativeEvent: { ...FIRST, timestamp: at },
    currentTarget: { textContent: name },
  })
  fireEvent.press(screen.getByText('发布'), touch('发布', 1000))
  fireEvent(screen.getByLabelText('按住说话'), 'responderGrant', touch('说', timestamp))
  await pause(heldMs)
  fireEvent(screen.getByLabelText('按住说话'), 'responderRelease')
  await pause(300)
  expect(listen).toHaveBeenCalledTimes(times)
})
