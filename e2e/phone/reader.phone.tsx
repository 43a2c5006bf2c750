import { beforeAll, expect, jest, test } from '@jest/globals'
import { StackActions } from '@react-navigation/native'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { Dimensions, Share } from 'react-native'
import { navigator } from '@/services/navigation'
import { answer, layOutLists, press, see, shownRoute, start, type, until } from './phone'

const WIDTH = 360

const row = () => screen.getByTestId('pages')
const scrollTo = (x: number) =>
  fireEvent.scroll(row(), { nativeEvent: { contentOffset: { x, y: 0 }, layoutMeasurement: { width: WIDTH } } })
const finger = (pageY: number) => ({ nativeEvent: { changedTouches: [{ pageX: 100, pageY }] } })

beforeAll(async () => {
  const size = { width: WIDTH, height: 740, scale: 2, fontScale: 1 }
  Dimensions.set({ window: size, screen: size })
  await start({ member: true })
  navigator.dispatch(StackActions.push('WritingPost', { id: 'phone-lesson' }))
})

test('the pages follow the row, and pulling the last one on opens the discussion', async () => {
  const count = Number(/\/ (\d+)/.exec(String((await see(/^1 \/ \d+/)).children[0]))?.[1])
  await see('教我爸打视频')
  await see(/^豆卷：点一下/)
  fireEvent(row(), 'scrollBeginDrag')
  scrollTo((count - 1) * WIDTH + 30)
  await see(/^今天有 \d+ 个人读过这封信$/)
  fireEvent(row(), 'scrollEndDrag')
  await press(`第 ${count} 页 · 往下拉回去接着读`)
  await see(/^豆卷：点一下/)
})

test('a swipe up opens it too: a like, a share, a comment and a block', async () => {
  const share = jest.spyOn(Share, 'share').mockResolvedValue({ action: 'sharedAction' })
  fireEvent(row(), 'touchStart', finger(400))
  fireEvent(row(), 'touchEnd', finger(340))
  await press('点赞 7')
  await see('已赞 8')
  layOutLists()
  await press('分享到朋友圈')
  await until(() => expect(share.mock.calls[0]?.[0].message).toMatch(/^教我爸打视频\n\n.+…\n\n在岚禾读全文/))

  await type('评论', '我爸也这样')
  await until(() => screen.getByRole('button', { name: '发', disabled: false }))
  await press('发')
  await see('我爸也这样')
  await see('讨论 8（AI 3）')

  const theirs = await see('灯换了吗？')
  expect(theirs.props.selectable).toBe(false)
  fireEvent(theirs, 'longPress')
  await answer('这条评论', '拉黑这个人')
  // A count: each failed look at the view itself would print all that hangs on it.
  await until(() => expect(screen.queryAllByText('灯换了吗？').length).toBe(0))
  await press('收起讨论')
})

test('the bar comes and goes, and the mascot answers a screen reader', async () => {
  await press('听')
  await press('关闭朗读')
  fireEvent(await see(/^豆卷：点一下/), 'accessibilityAction', { nativeEvent: { actionName: 'longpress' } })
  await until(() => expect(shownRoute()).toBe('Home'))
})
