import { expect, jest, test } from '@jest/globals'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { DeviceEventEmitter, ScrollView, StyleSheet, View } from 'react-native'
import { WebView } from 'react-native-webview'
import { pause } from '@/lib/pause'
import { navigator } from '@/services/navigation'
import { chat } from './native/scrolling'
import { press, scrollChat, see, start, type, until } from './phone'

async function tell(text: string) {
  await type('发消息', text)
  await press('发送')
  await see(text)
  await until(() => screen.getByPlaceholderText('发消息…'))
}

test('the chat never leaps, however often one scrolls back in it', async () => {
  await start({ member: true })
  await press('切到打字')
  for (const text of ['谢谢', '谢谢你', '多谢', '多谢你']) await tell(text)
  expect(chat.offset).toBe(0)
  scrollChat(300)
  scrollChat(0)
  await tell('谢谢啊')
  expect(chat.offset).toBe(0)
  scrollChat(300)
  expect(chat.offset).toBe(300)
})

test('a page of the server makes room for the keyboard by itself, so its screen makes none', async () => {
  jest.spyOn(View.prototype, 'measureInWindow').mockImplementation((tell) => tell(0, 100, 360, 700))
  navigator.navigate('Legal', { path: '/support' })
  const page = await until(() => screen.UNSAFE_getByType(WebView))
  DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates: { screenY: 500 } })
  await pause(50)
  for (let view = page.parent; view; view = view.parent) {
    expect(StyleSheet.flatten(view.props.style)?.marginBottom ?? 0).toBe(0)
  }
})

test.each([
  ['follows', 500, [[{ y: 160 }]]],
  ['stays for', 300, []],
])('when the keyboard comes up, the page %s a field at %i', async (_moves, top, scrolled) => {
  const at = (top: number, height: number) => ({
    measureInWindow: (tell: (...place: number[]) => void) => tell(0, top, 360, height),
  })
  const view = { ...at(60, 340), getInnerViewRef: () => at(60, 1200), scrollTo: jest.fn() }
  jest.spyOn(ScrollView.prototype, 'getNativeScrollRef').mockReturnValue(view as never)
  navigator.navigate('Profile')
  await see(/^豆卷怎么叫我/)
  const [page] = screen.UNSAFE_getAllByType(ScrollView).slice(-1)
  fireEvent(page, 'focus', { target: at(top, 44) })
  DeviceEventEmitter.emit('keyboardDidShow', { endCoordinates: { screenY: 400 } })
  await pause(50)
  for (const height of [640, 340]) fireEvent(page, 'layout', { nativeEvent: { layout: { height } } })
  await pause(50)
  expect(view.scrollTo.mock.calls).toEqual(scrolled)
})
