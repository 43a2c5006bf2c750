import { expect, test } from '@jest/globals'
import { screen } from '@testing-library/react-native/pure'
import { askAiConsent, setAiConsent } from '@/api/consent'
import { pause } from '@/lib/pause'
import { navigator } from '@/services/navigation'
import { moveApp } from './native/system'
import { control, press, see, start, type } from './phone'

const NEWS_COMES_MS = 500

async function fromDrawer(entry: string) {
  await press('菜单')
  await press(entry)
}

test('news that come while a sheet is open show once it is closed, and bar the way of nothing later', async () => {
  const item = { id: 'a', title: '今天歇半天' }
  await control('reply', { path: '/api/announcements/current', times: 9, body: { item } })
  await start({ member: true })
  await fromDrawer('找人工')
  await see(/^📞 打电话/)
  // An app that comes back asks for news.
  moveApp('background')
  moveApp('active')
  await pause(NEWS_COMES_MS)
  expect(screen.queryByText('今天歇半天')).toBeNull()
  await press('关掉')
  await see('今天歇半天')
  await press('知道了')
  // The card is still fading away.
  await fromDrawer('活动')
  await see('发起拼团')
})

test('the consent that a press in a sheet needs is asked for above that sheet', async () => {
  await setAiConsent(false)
  askAiConsent()
  await press('好的，开始聊')
  await see('发起拼团')
})

test('the letters of a word may be more than the name that they are to become', async () => {
  navigator.navigate('Profile')
  await press(/^豆卷怎么叫我/)
  await type('豆卷怎么叫我', 'jie men er')
  expect((await see('豆卷怎么叫我')).props.value).toBe('jie men er')
  await type('豆卷怎么叫我', '姐们儿')
  await press('好')
  await see(/^豆卷怎么叫我：姐们儿/)
})
