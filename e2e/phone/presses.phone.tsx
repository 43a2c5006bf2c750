import { expect, jest, test } from '@jest/globals'
import { fireEvent, render, screen } from '@testing-library/react-native'
import { Text } from 'react-native'
import { CardLink } from '@/components/basic/DimmedCard'
import { Pressable } from '@/components/basic/Pressable'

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
