import { expect, jest, test } from '@jest/globals'
import { screen } from '@testing-library/react-native/pure'
import { DeviceEventEmitter, StyleSheet, View } from 'react-native'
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
