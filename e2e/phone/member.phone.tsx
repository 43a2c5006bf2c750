import { beforeAll, expect, jest, test } from '@jest/globals'
import { act, fireEvent, screen } from '@testing-library/react-native/pure'
import * as Linking from 'expo-linking'
import { DeviceEventEmitter, Share } from 'react-native'
import { fetchStoredValue } from '@/api/storedValue'
import { addNote } from '@/companion/butler/butlerBook'
import { WECOM_SITE } from '@/constants/company'
import { pause } from '@/lib/pause'
import { files } from '@/platform/files'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { viewCapture } from '@/platform/viewCapture'
import { navigator } from '@/services/navigation'
import { outside } from './native/outside'
import { sharedFiles } from './native/share'
import { lock, moveApp, secrets } from './native/system'
import { pageStorages, webPage } from './native/webView'
import { answer, arriveAt, control, press, see, shownRoute, start, until } from './phone'

jest.mock('expo-linking', () => ({ ...jest.requireActual<object>('expo-linking'), openURL: jest.fn() }))

const openURL = jest.mocked(Linking.openURL)
const pressBack = () => DeviceEventEmitter.emit('hardwareBackPress')
const headerShown = () => (navigator.getCurrentOptions() as { headerShown?: boolean }).headerShown

async function openPage(row: string) {
  const before = webPage
  await press(row)
  await until(() => expect(webPage).not.toBe(before))
}

beforeAll(async () => {
  lock.shut = true
  await start({ member: true })
  navigator.navigate('Profile')
})

test('who started the app while the phone could not read its secrets is signed in at the next look at it', async () => {
  await see('还没注册')
  for (const shut of [true, false]) {
    lock.shut = shut
    moveApp('background')
    moveApp('active')
  }
  await see('138****8000')
})

test('a page gets the token before its first script; a site that is named alike gets nothing, and is not heard', async () => {
  await openPage('🍔 zad')
  expect(webPage.atStart).toEqual({
    token: 'phone-token',
    globals: ['LANHE_APP_OPEN', 'LANHE_APP_GO', 'LANHE_APP_SHAREIMG'],
  })
  webPage.post({ type: 'close' })
  expect(webPage.window.Navigator.prototype.mediaDevices).toBeDefined()

  webPage.follow(`${outside.url}@evil.test/m`)
  expect(webPage.window.location.origin).toBe('http://evil.test')
  expect(pageStorages.get('http://evil.test')?.size).toBe(0)
  expect(webPage.window.Navigator.prototype.mediaDevices).toBeUndefined()
  webPage.post({ type: 'go', to: 'menu' })
  await pause(50)
  expect(shownRoute()).toBe('Legal')

  webPage.follow(`${outside.url}/m.html`)
  await arriveAt('Menu')
  navigator.goBack()
  await arriveAt('Legal')
})

test('what a page hands to other apps', async () => {
  webPage.follow(`${outside.url}/g`)
  const share = jest.spyOn(Share, 'share').mockResolvedValue({ action: 'sharedAction' })
  webPage.post({ type: 'share', text: '字'.repeat(500) })
  expect(share.mock.calls[0]?.[0].message).toHaveLength(400)

  for (const data of ['data:image/jpeg;base64,AAEC', 'BBBB']) webPage.post({ type: 'share_image', data })
  await until(() => expect(sharedFiles).toMatchObject([{ mimeType: 'image/jpeg', dialogTitle: '发朋友圈' }]))
  expect(await files.readBase64(sharedFiles[0]!.uri)).toBe('AAEC')

  openURL.mockRejectedValue(new Error('no such app'))
  const apps = ['tel:1', 'mailto:a@lanhe.example', 'sms:1']
  for (const url of apps) webPage.follow(url)
  webPage.post({ type: 'open', url: 'https://evil.test/' })
  webPage.post({ type: 'open', url: 'weixin://a', fallback: 'https://evil.test/' })
  webPage.post({ type: 'open', url: 'weixin://b', fallback: `${WECOM_SITE}kf` })
  const asked = ['weixin://a', 'weixin://b', `${WECOM_SITE}kf`]
  await until(() => expect(openURL.mock.calls.flat()).toEqual([...apps, ...asked]))
  pressBack()
  await arriveAt('Profile')
})

test('on a full-screen page back goes to the page first', async () => {
  await openPage('🎮 玩游戏 · 苇溪庄街坊')
  expect(headerShown()).toBe(false)
  webPage.window.__lanheBack = () => true
  pressBack()
  await pause(1200)
  expect(shownRoute()).toBe('Legal')
  webPage.window.__lanheBack = () => false
  pressBack()
  await arriveAt('Profile')
})

test('a full-screen page that does not answer, or did not load, keeps nobody in', async () => {
  await openPage('🎮 玩游戏 · 苇溪庄街坊')
  webPage.follow('https://elsewhere.test/')
  pressBack()
  await arriveAt('Profile')

  await openPage('🎮 玩游戏 · 苇溪庄街坊')
  webPage.fail()
  await see('这一页没打开')
  expect(headerShown()).toBe(true)
  pressBack()
  await arriveAt('Profile')
})

test('a recharge is made once, however often and wherever is pressed, and can be tried again when it failed', async () => {
  navigator.navigate('MemberCard')
  const made = async () => (await fetchStoredValue()).recharges?.map(({ status }) => status)
  const button = await see('充值 ¥ 100.00')
  /** Before the screen is drawn again. */
  const pressAtOnce = (...views: (typeof button)[]) => act(() => views.forEach((view) => void fireEvent.press(view)))
  await control('reply', { path: '/api/stored-value/recharges', status: 503 })
  fireEvent.press(button)
  await answer('充值未完成')
  expect(await made()).toEqual([])
  pressAtOnce(button, button)
  await answer('沙箱支付单已创建')
  const finish = await see('完成沙箱支付（仅演示/测试）')
  pressAtOnce(finish, button)
  await answer('沙箱入账完成')
  expect(await made()).toEqual(['succeeded'])
  navigator.goBack()
  await arriveAt('Profile')
})

test('a deleted account leaves no note, no reminder, no picture, and no token in a page', async () => {
  await addNote('u:1', { title: '交房租', at: Date.now() + 86_400_000 })
  const notes = async () => (await notifications.scheduled()).filter((one) => one.content.data?.kind === 'butler_note')
  expect(await notes()).toHaveLength(1)
  const picked = `${files.cacheDir}ImagePicker/meal.jpg`
  const ofLibrary = `${files.cacheDir}fonts.bin`
  for (const uri of [picked, ofLibrary]) await files.writeBase64(uri, 'AAEC')
  // The library knows a view by its number too.
  const poster = await viewCapture.toPng(1 as never)
  const pictures = [picked, poster, sharedFiles[0]!.uri]
  const left = async () => (await Promise.all(pictures.map(files.exists))).filter(Boolean).length
  expect(await left()).toBe(3)

  await press('账号注销')
  await answer('永久注销账号', '确定注销')
  await answer('注销完成', '好')
  await see('还没注册')
  expect(screen.queryByText(/8000/)).toBeNull()
  expect(await notes()).toEqual([])
  expect(await storage.get('lanhe_butler_v1:u:1')).toBeNull()
  expect(secrets.has('lanhe_token')).toBe(false)
  expect(await left()).toBe(0)
  expect(await files.exists(ofLibrary)).toBe(true)

  await openPage('用户协议')
  expect(webPage.atStart.token).toBeUndefined()
})
