import { expect, jest, test } from '@jest/globals'
import { setAiConsent } from '@/api/consent'
import { todayPlan } from '@/companion/coach/rules/plans'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { DoujuanNative } from '@/native/doujuanNative'
import { pictures } from '@/platform/pictures'
import { navigator } from '@/services/navigation'
import { played } from './native/media'
import { tray } from './native/notifications'
import { dialog, moveApp } from './native/system'
import { answer, press, see, start, type, until } from './phone'

const DAY_MS = 86_400_000

test('the setup, a weigh-in and the reminder', async () => {
  await start({ member: true })
  navigator.navigate('DoujuanSlim')
  await press('女生')
  await type('身高（厘米）', '165')
  await type('年龄', '29')
  await press('体脂降到 22%，看得见线条')
  await press('好了，开始')
  await see('目标：练出薄肌')

  await press('手动记')
  await press('打字')
  await type('98.5 公斤 / 197 斤', '130 斤')
  await press('好')
  await see('65 公斤 · 今天')

  await press('7:00')
  await until(() =>
    expect([...tray.scheduled.values()]).toContainEqual(
      expect.objectContaining({ trigger: expect.objectContaining({ channelId: 'doujuan-alarm', hour: 7, minute: 0 }) }),
    ),
  )
})

test('a meal by photo, and one by the picker', async () => {
  jest
    .spyOn(pictures, 'choose')
    .mockResolvedValue([{ uri: 'file:///meal.jpg', base64: '/9j/4AAQ', width: 4, height: 3, mimeType: 'image/jpeg' }])
  await press('从相册选')
  await press('记下这顿')
  await see(/今天还能吃约 \d+ 大卡/)
  await press('点一下吃了啥')
  await press('鸡蛋一个')
  await see(/^合计约 75 大卡/)
  await press('记下这顿')
  await see(/鸡蛋一个 · 75 大卡/)
})

test('a photo that lies in the cloud, which is out of reach, is told', async () => {
  jest.spyOn(pictures, 'choose').mockRejectedValueOnce(new Error('Cannot load representation of type public.jpeg'))
  await press('从相册选')
  await answer('这张照片打不开')
})

test('a refused camera is told, and opens nothing', async () => {
  jest.spyOn(pictures, 'requestCameraPermission').mockResolvedValue({ granted: false, canAskAgain: false })
  const take = jest.spyOn(pictures, 'take')
  await press('拍这顿饭')
  await until(() => expect(dialog?.title).toBe('没拿到相机权限'))
  dialog?.dismiss()
  expect(take).not.toHaveBeenCalled()
})

test('without consent to the AI the question comes first, and then the picker', async () => {
  await setAiConsent(false)
  await press('从相册选')
  await press('好的，开始聊')
  await see('豆卷这会儿没看清，主人点一下吃了啥？')
  await press('算了')
})

test('where there is a health store, a linked scale brings the body fat', async () => {
  jest.spyOn(DoujuanNative, 'healthAvailable').mockReturnValue(true)
  jest.spyOn(DoujuanNative, 'requestHealth').mockResolvedValue(true)
  const fats = [
    { t: Date.now() - 9 * DAY_MS, v: 26 },
    { t: Date.now(), v: 25.2 },
  ]
  jest.spyOn(DoujuanNative, 'healthSamples').mockImplementation(async (kind) => (kind === 'fat' ? fats : []))
  moveApp('active')
  await press('连上体重秤')
  await see('体脂 25.2%（一周 -0.8）')
  await see('去脂体重 48.6 公斤')
  await see('离薄肌还差 3.2 个点体脂（这周掉了 0.8 个点）')
})

test('the guided workout, to its end', async () => {
  // On to the next day for strength; the clock goes on running.
  let day = Date.now()
  while (todayPlan(day).kind !== 'strength') day += DAY_MS
  const realNow = Date.now
  const ahead = day - realNow()
  jest.spyOn(Date, 'now').mockImplementation(() => realNow() + ahead)

  navigator.navigate('DoujuanSlim', { coach: day })
  for (let sets = 0; sets < 14; sets++) {
    await press('做完这组')
    await press('不歇了')
  }
  await press('全部做完！')
  await see('练了几次 1')
  expect(await loadSlim({ id: '1' })).toMatchObject({ meals: { length: 2 }, workouts: [{ kind: 'strength' }] })

  const spoken = played.flatMap((address) => /[?&]text=([^&]*)/.exec(address)?.[1] ?? []).map(decodeURIComponent)
  expect(spoken.at(-1)).toMatch(/^练完了！/)
  expect(spoken.join()).not.toMatch(/\d/)
  expect(dialog).toBeNull()
})
