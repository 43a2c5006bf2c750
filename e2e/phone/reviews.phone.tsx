import { beforeAll, expect, jest, test } from '@jest/globals'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { pictures } from '@/platform/pictures'
import { sharing } from '@/platform/sharing'
import { auth } from '@/services/account/auth'
import { navigator } from '@/services/navigation'
import { pngOf } from '../../server/media/picture'
import { outside } from './native/outside'
import { sharedFiles } from './native/share'
import { answer, press, see, start, type, until } from './phone'

async function post(path: string, body: object) {
  const headers = { 'content-type': 'application/json', 'x-token': 'phone-token', 'Idempotency-Key': path }
  return (await outside.fetch(outside.url + path, { method: 'POST', headers, body: JSON.stringify(body) })).json()
}

beforeAll(() => start({ member: true }))

test('a review with a photo is shared, and stands on the wall', async () => {
  const order = await post('/api/orders', { items: [{ id: 'chuanr', qty: 1 }], payment_method: 'alipay' })
  const attempts = `/api/orders/${order.id}/payment-attempts`
  const { attempt } = await post(attempts, { provider: 'alipay' })
  await post(`${attempts}/${attempt.id}/sandbox-complete`, {})
  const base64 = pngOf(4, 3, () => [200, 120, 60]).toString('base64')
  const photo = { uri: 'file:///meal.png', base64, width: 4, height: 3, mimeType: 'image/png' }
  jest.spyOn(pictures, 'choose').mockResolvedValue([photo])
  jest.spyOn(pictures, 'requestCameraPermission').mockResolvedValue({ granted: false, canAskAgain: false })

  navigator.navigate('Checkin')
  fireEvent.press(await see('拍照或从相册选'))
  await answer('加照片', '拍一张')
  await see('相机没授权，从相册选吧')
  fireEvent.press(await see('拍照或从相册选'))
  await answer('加照片', '从相册选')
  await type('说两句', '孜然很香')
  // A fresh record of the same member leaves the form alone.
  await auth.refreshMe()
  await press('发出去 · 领 3 积分')
  await see('已经上墙了，现在一共 23 积分')
  await until(() => expect(auth.getSnapshot().user?.points).toBe(23))

  const share = await see('发朋友圈 / 分享')
  fireEvent.press(share)
  fireEvent.press(share)
  await until(() => expect(sharedFiles).toMatchObject([{ mimeType: 'image/jpeg', dialogTitle: '发朋友圈' }]))

  await press('看看大家晒的')
  await press('牧民8000 的晒单')
  await see('孜然很香')
  await press('👍 有用')
  await see('👍 有用 1')
  fireEvent(await see('关'), 'requestClose')
  await until(() => expect(screen.queryAllByLabelText('关').length).toBe(0))
  expect(sharedFiles).toHaveLength(1)
})

test('whoever comes next sees nothing of it, and has a poster without a number', async () => {
  navigator.goBack()
  await see('我晒过的')
  await auth.logout()
  await see('去登录')
  expect(screen.queryByText(/我晒过的|孜然很香/)).toBeNull()

  navigator.navigate('SharePoster')
  await see('🎁 下载岚禾App，跟AI说话就能点餐')
  expect(screen.queryByText(/我的取餐号|介绍我来的/)).toBeNull()
  for (const [items, line] of [
    ['none', '菜品明细暂时不可用'],
    [
      [{}, { emoji: '🍢', name: '羊肉串', qty: 2 }],
      ['菜品×1', '🍢羊肉串×2'].map((dish) => [...dish].join('\u2060')).join('  '),
    ],
  ] as const) {
    navigator.navigate('SharePoster', { order: { pickup_no: 101, items } })
    await see(line)
  }

  jest.spyOn(sharing, 'canShareFile').mockResolvedValueOnce(false)
  await press('📸 分享海报 · 晒单赚积分')
  await answer('海报没生成', '好')
  await press('📸 分享海报 · 晒单赚积分')
  await until(() => expect(sharedFiles[1]).toMatchObject({ mimeType: 'image/png', dialogTitle: '晒单赚积分' }))
})
