import { expect, jest, test } from '@jest/globals'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { Animated, StyleSheet } from 'react-native'
import { pause } from '@/lib/pause'
import { navigator } from '@/services/navigation'
import { KEYBOARD_HEIGHT, keyboard } from './native/keyboard'
import { played, room, speaker } from './native/media'
import { tray } from './native/notifications'
import { outside } from './native/outside'
import { appWindow, dialog, secrets } from './native/system'
import { holdBack, makeWindowAnew, press, see, start, type, typeAndPress, until } from './phone'

const PHONE = '13800138000'

test('the first start leads through the splash and the privacy notice', async () => {
  await start()
  await press('跳过')
  await press('同意并继续')
  await see('按住说话')
})

test('a guest signs in by code, and the token goes to the secure storage', async () => {
  navigator.navigate('Register')
  await press('打字输入')
  await type('手机号', PHONE)
  await press('发送')
  await see(/^验证码已发到 138/)
  await type('短信验证码', `【岚禾】验证码：${outside.world.codes.get(PHONE)?.code}`)
  await press('确认')
  await see(/^成了！你现在是岚禾会员。/)
  expect([...outside.world.sessions.keys()]).toEqual([secrets.get('lanhe_token')])
  await see('选一下你的年龄段')
})

/** Of the views that a text or a field stands in. */
function stylesAround(words: string) {
  const styles = []
  for (let view = screen.getByLabelText(words).parent; view; view = view.parent) {
    styles.push(StyleSheet.flatten(view.props.style))
  }
  return styles
}

const seeAround = (words: string, style: Record<string, unknown>) =>
  until(() => expect(stylesAround(words)).toContainEqual(expect.objectContaining(style)))

test('a page and a card above it both end where the keyboard begins', async () => {
  keyboard.show(true)
  for (const words of ['按住说话', '生日']) await seeAround(words, { marginBottom: KEYBOARD_HEIGHT })
  keyboard.show(false)
  await press('26–35 岁')
})

test('the talk bar stands just above the keyboard while its field is typed in', async () => {
  navigator.navigate('DoujuanButler')
  await press('打字')
  fireEvent(await see('打字也行'), 'focus')
  keyboard.show(true)
  await seeAround('打字也行', { transform: [{ translateY: -KEYBOARD_HEIGHT - 8 }] })
  keyboard.show(false)
  navigator.goBack()
})

test('the key for typing an address brings the keyboard again that was put away', async () => {
  navigator.navigate('Delivery')
  await press('打字填地址')
  expect(keyboard.up).toBe(true)
  keyboard.show(false)
  await press('打字填地址')
  expect(keyboard.up).toBe(true)
  keyboard.show(false)
  navigator.goBack()
})

const PAY = '下单并去支付宝付款'

async function order(placeIt: () => Promise<unknown> = () => press(PAY)) {
  navigator.navigate('Menu')
  await press('把烤羊肉堡加入购物车')
  await press(/^加入购物车 · /)
  await press(/^豆卷拎的篮子/)
  await press('🥡 打包带走')
  await placeIt()
  await see(/^✓ 支付宝已付款 ¥/)
}

const titles = () => [...tray.shown.values()].map(({ content }) => content.title).sort()

/** What of this was spoken, in its order. */
const said = (words: RegExp) => played.map((source) => words.exec(decodeURIComponent(source))?.[0]).filter(Boolean)

test('two orders are paid, and each has its notification and its call when it is ready', async () => {
  for (const _order of ['101', '102']) {
    await order()
    await press(/^回首页找岚禾聊天/)
  }
  await until(() => expect(titles()).toEqual(['📢 101 号，你的餐好了', '📢 102 号，你的餐好了']))
  await until(() => expect(said(/取餐号 \d+/)).toEqual(['取餐号 101', '取餐号 102']))
  expect(dialog).toBeNull()
})

test('a meal that is ready while someone dictates is notified at once, and called again once the answer is through', async () => {
  const heard = () => said(/取餐号 103|羊肉焖面/)
  await order()
  await press(/^回首页找岚禾聊天/)
  const talk = await see('按住说话')
  const letAnswer = holdBack('/api/chat-stream')
  fireEvent(talk, 'responderGrant')
  await until(() => expect(room.recording).toBe(true))
  await until(() => expect([...tray.shown.values()].at(-1)?.content.title).toBe('📢 103 号，你的餐好了'))
  expect(await tray.ring([...tray.shown.values()].at(-1)!)).toMatchObject({
    shouldShowBanner: true,
    shouldPlaySound: true,
  })
  await pause(1000)
  expect([room.recording, heard()]).toEqual([true, []])

  speaker.lasting = true
  fireEvent(talk, 'responderRelease')
  await until(() => expect(heard()).toEqual(['取餐号 103']))
  letAnswer()
  await until(() => expect(heard()).toEqual(['取餐号 103', '羊肉焖面']))
  speaker.lasting = false
  for (const player of speaker.players) player.goOn()
  await until(() => expect(heard()).toEqual(['取餐号 103', '羊肉焖面', '取餐号 103']))
})

test.each<['after' | 'before', string]>([
  ['after', '104'],
  ['before', '105'],
])('where the old window goes %s the new one is drawn, meal %s is called and the screen stays on', async (when, no) => {
  await order()
  await makeWindowAnew(when)
  await see('按住说话')
  expect(titles()).not.toContain(`📢 ${no} 号，你的餐好了`)
  await until(() => expect(titles()).toContain(`📢 ${no} 号，你的餐好了`))
  expect(appWindow.staysLit).toBe(true)
})

test('the last words of a note go along, however soon the order is placed', async () => {
  const asked = jest.spyOn(outside, 'fetch')
  await order(() => typeAndPress('备注', '花生过敏', PAY))
  expect(asked.mock.calls.some(([, request]) => String(request?.body).includes('花生过敏'))).toBe(true)
})

/** Android keeps what a view was animated to: a plain number does nothing to it afterwards. */
test('a light on the board that has blinked is made anew to stay still', async () => {
  const lights = (kind: 'object' | 'number') =>
    screen
      .UNSAFE_getAllByType(Animated.View)
      .filter(({ props }) => typeof StyleSheet.flatten(props.style)?.opacity === kind)
  await order()
  const blinked = lights('object')
  await until(() => expect(lights('object')[0] === blinked[0]).toBe(false))
  expect(lights('number').filter((light) => blinked.includes(light))).toHaveLength(0)
})
