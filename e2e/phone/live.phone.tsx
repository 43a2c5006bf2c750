import { beforeAll, expect, test } from '@jest/globals'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { VideoView } from 'expo-video'
import { setAiConsent } from '@/api/consent'
import { pause } from '@/lib/pause'
import { files } from '@/platform/files'
import { navigator } from '@/services/navigation'
import { films } from './native/media'
import { sharedFiles } from './native/share'
import { dialog, moveApp } from './native/system'
import { answer, press, see, start, typeAndPress, until } from './phone'

const player = () => screen.UNSAFE_queryByType(VideoView)

beforeAll(() => start({ member: true }))

test('the camera plays without buttons, and anew after the phone was locked', async () => {
  navigator.navigate('Live')
  await see('直播中')
  await until(() => expect(films).toHaveLength(1))
  expect(player()?.props).toMatchObject({ nativeControls: false, player: { loop: false } })
  moveApp('background')
  await until(() => expect(player() === null).toBe(true))
  moveApp('active')
  await until(() => expect(films).toHaveLength(2))
})

test('a player that the network has cut off is replaced', async () => {
  films[1]?.emit('statusChange', { status: 'error' })
  await until(() => expect(films).toHaveLength(3))
})

test("a long press does nothing on one's own message; another's author is blocked, and let in again", async () => {
  await typeAndPress('直播咨询', '几点关门', '发')
  fireEvent(await see('写信人1：几点关门'), 'longPress')
  await pause(50)
  expect(dialog).toBeNull()

  fireEvent(await see(/主播看我/), 'longPress')
  await answer('隔壁老王', '拉黑这个用户')
  await answer('拉黑用户', '确认拉黑')
  await until(() => expect(screen.queryAllByText(/隔壁老王/).length).toBe(0))

  navigator.navigate('BlockedUsers')
  await press('解除拉黑：隔壁老王')
  await answer('解除拉黑', '解除拉黑')
  await see('还没有拉黑任何用户')
  navigator.goBack()
  await see(/主播看我/)
})

test('without consent a question does not leave, and consent is asked for', async () => {
  await setAiConsent(false)
  await typeAndPress('直播咨询', '有包间吗', '发')
  await answer('没发出去', '好')
  await press('好的，开始聊')
  expect(screen.queryByText(/有包间吗/)).toBeNull()
})

test("the gallery's film loops with its buttons, and two taps share it once", async () => {
  navigator.navigate('Gallery')
  await press('视频：岚禾的一桌菜')
  const share = await see('🔗 分享图片/视频')
  await until(() => expect(player()?.props).toMatchObject({ nativeControls: true, player: { loop: true } }))
  fireEvent.press(share)
  fireEvent.press(share)
  await until(() => expect(sharedFiles).not.toEqual([]))
  await press('关闭')
  await until(() => expect(player() === null).toBe(true))
  const uri = `${files.cacheDir}岚禾_一桌菜.mp4`
  expect(sharedFiles).toEqual([{ uri, mimeType: 'video/mp4', dialogTitle: '分享岚禾内容' }])
  expect(await files.exists(uri)).toBe(true)
})
