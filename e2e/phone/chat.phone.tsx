import { expect, jest, test } from '@jest/globals'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { AccessibilityInfo, ScrollView } from 'react-native'
import { setAiConsent } from '@/api/consent'
import { auth } from '@/services/account/auth'
import { navigator } from '@/services/navigation'
import { tray } from './native/notifications'
import { chat, pushOn } from './native/scrolling'
import { dialog } from './native/system'
import { control, layOutLists, press, scrollChat, see, start, type, until } from './phone'

async function tell(text: string) {
  await type('发消息', text)
  await press('发送')
  await see(text)
}

const gone = (words: string | RegExp) =>
  until(() => expect([...screen.queryAllByText(words), ...screen.queryAllByLabelText(words)].length).toBe(0))

async function fromDrawer(entry: string) {
  await press('菜单')
  await see('收起菜单')
  await press(entry)
  await gone('收起菜单')
}

test('a typed order fills the basket, and the screen reader tells so once', async () => {
  const read = jest.spyOn(AccessibilityInfo, 'announceForAccessibilityWithOptions')
  await start({ member: true })
  await see('你好，我是豆卷')
  await press('切到打字')
  await tell('来两份手把肉')
  await see('会员价合计')
  await see('豆卷拎的篮子，2 件')
  expect(read.mock.calls.map(([text]) => text)).toEqual(['两份手把肉，放篮子里。会员价一共 116 块。'])
})

test('touches cut no answer off', async () => {
  await control('companion', { pace: 1 })
  await tell('再来一份奶茶')
  await see(/^一份咸?奶?$/)
  fireEvent(await see('来两份手把肉'), 'pressIn')
  await fromDrawer('菜单点餐')
  navigator.goBack()
  await see(/^一份咸奶茶，放篮子里。/)
  await see('豆卷拎的篮子，3 件')
  await control('companion', { pace: 0 })
})

test('a wake call is one daily schedule', async () => {
  await tell('每天早上七点叫我')
  await see('闹钟定好了。每天 07:00 叫你。')
  expect([...tray.scheduled.values()].filter(({ content }) => content.data?.kind === 'wake')).toMatchObject([
    { trigger: { type: 'daily', hour: 7, minute: 0, channelId: 'doujuan-alarm' } },
  ])
  await gone(/正在办/)
})

test('whoever asks about a wake call whose channel is off hears that it will not ring', async () => {
  const OFF = /^「豆卷闹钟」的通知在手机里没打开/
  tray.off.add('doujuan-alarm')
  await tell('我老婆叫我带点吃的，有啥')
  await until(() => screen.getByPlaceholderText('发消息…'))
  expect(screen.queryAllByText(OFF)).toHaveLength(0)
  await tell('闹钟定好了吗')
  await see('每天 07:00 起床。')
  await see(OFF)
  expect(screen.queryAllByText(OFF)).toHaveLength(1)
  tray.off.clear()
})

// In this order: some lean on what was said before. The sign-in card is a guest's, and comes last of all.
const CARDS: [type: string, said: string, drawn: string | RegExp][] = [
  ['catalog.show_choices', '有奶茶吗', /^选择.*奶茶/],
  ['cart.updated', '再来一份牛肉堡', '看看豆卷拎的篮子'],
  ['cart.updated with a gift', '来一份薯条', /^¥\d+（薯条已优惠）$/],
  ['checkout.open', '买单', '选好了，去买单'],
  ['order.created', '确认下单', '查看取餐进度'],
  ['notice', '后天早上八点送两个馅饼', '豆卷帮你约好了'],
  ['delivery.prefill', '送到幸福路8号，收货人巴图，13800138000', '去核对地址'],
  ['navigation.open', '会员卡在哪', '要打开会员卡吗？'],
  ['points.summary', '我有多少积分', '查看积分明细'],
  ['tuning.card', '你现在是什么样', '用一段话改我的豆卷'],
  ['promo.inbox', '有红包吗', '岚禾红包'],
  ['promo.reminder', '红包什么时候过期', '到期提醒'],
  ['promo.claimed', '帮我领红包', '已领取'],
  ['body.consent', '我今天130斤', '好，发吧'],
  ['body.weight', '同意把身体数据发给豆卷 → 我今天130斤', '看详细'],
  ['body.meal', '我吃了一碗米饭', '拍一张'],
  ['body.plan', '累了，今天练轻一点', '我练完了'],
  ['body.week', '这周成绩单', '看详细'],
]

test.each(CARDS)('the card %s is drawn', async (_type, said, drawn) => {
  // Alone in the chat, so that no older card can stand in for it.
  await fromDrawer('新对话')
  await see('你好，我是豆卷')
  for (const text of said.split(' → ')) {
    await tell(text)
    await until(() => screen.getByPlaceholderText('发消息…'))
  }
  layOutLists()
  await see(drawn)
})

test('a double tap on a dish asks for it once', async () => {
  await tell('有奶茶吗')
  await until(() => screen.getByPlaceholderText('发消息…'))
  layOutLists()
  const dish = await see('选择咸奶茶')
  // Quick taps also on a slow machine.
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now())
  fireEvent.press(dish)
  fireEvent.press(dish)
  clock.mockRestore()
  await see('看看豆卷拎的篮子')
  expect(screen.getAllByText('我要咸奶茶')).toHaveLength(1)
})

test('the plus panel, the sheets of the drawer and the log', async () => {
  await press('更多')
  await see('玩游戏')
  await press('收起')

  await fromDrawer('红包 · 优惠券')
  await see(/看已领取红包/)
  await press('关闭红包')
  await fromDrawer('活动')
  await see('发起拼团')
  await press('关闭')
  await fromDrawer('找人工')
  await see(/^📞 打电话/)
  await press('关掉')
  await fromDrawer('聊天记录')
  await see(/豆卷：闹钟定好了。每天 07:00 叫你。（本内容由AI生成）/)
  await press('收起聊天记录')
  await gone('跟豆卷说过的话')
  expect(dialog).toBeNull()
})

test('a long answer that goes on while it is read does not run away', async () => {
  await tell('你会什么？')
  await until(() => screen.getByPlaceholderText('发消息…'))
  chat.growNewest(2000)
  scrollChat(900)
  chat.growNewest(300)
  expect(chat.offset).toBe(1200)
  scrollChat(0)
})

test('a long press on a message deletes it, after a question', async () => {
  await tell('谢谢')
  fireEvent(await see(/^客气啥。.+/), 'longPress')
  await until(() => expect(dialog).toMatchObject({ title: '这条消息' }))
  dialog?.press('删除')
  await until(() => expect(dialog).toMatchObject({ title: '删除这条消息？' }))
  dialog?.press('删除')
  await gone(/^客气啥/)
})

test('the menu card takes the first tap on a dish, also while the keyboard is open, and no push on moves the chat', async () => {
  await setAiConsent(false)
  await tell('有什么')
  await press('先不用（只看菜单点餐）')
  const around: unknown[] = []
  for (let view = (await see('奶皮堡')).parent; view; view = view.parent) {
    if (view.type === ScrollView) around.push(view.props.keyboardShouldPersistTaps)
  }
  // A list that isn't told so takes that tap for itself, and only closes the keyboard.
  expect(around).toEqual(['handled', 'handled'])

  const menu = () => screen.UNSAFE_getAllByType(ScrollView).find(({ props }) => 'nestedScrollEnabled' in props)!
  const { offset } = chat
  for (const y of [1360, 0, 700]) await pushOn(menu, y, 200)
  // Else the next drag would move the chat, and not the menu.
  expect([chat.offset, menu().props.nestedScrollEnabled]).toEqual([offset, true])
  await setAiConsent(true)
})

test('a sign-out empties the chat, and a guest gets the card auth.required', async () => {
  await auth.logout()
  await see('你好，我是豆卷')
  await tell('我有多少积分')
  await press('去登录')
  await see(/^来，把手机号告诉我/)
})
