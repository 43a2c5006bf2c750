import { beforeEach, describe, expect, test } from '@jest/globals'
import { StackActions } from '@react-navigation/native'
import { screen } from '@testing-library/react-native/pure'
import { applyAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { scheduleStoriesNudge } from '@/companion/alarms/stories'
import { enableWeatherCare } from '@/companion/alarms/weather'
import { addNote, addPerson } from '@/companion/butler/butlerBook'
import { setSlimRemind } from '@/companion/coach/slimRemind'
import { setCity } from '@/companion/mascot/activity'
import { pause } from '@/lib/pause'
import { navigator } from '@/services/navigation'
import { tapLink } from './native/links'
import { tray } from './native/notifications'
import { control, layOutLists, makeWindowAnew, press, see, stack, start, type, until } from './phone'

// Every way from the chat, the member's page and the phone's notifications to a screen.

type Place = [route: string, params?: Record<string, unknown>]

/** The screen lies right above those that it was opened from, so that back leads there. */
async function arriveAt([route, params]: Place, below = ['Home']) {
  await until(() => expect(stack()).toEqual([...below, route]))
  if (params) expect(navigator.getCurrentRoute()?.params).toMatchObject(params)
}

async function backToChat() {
  if (navigator.canGoBack()) navigator.dispatch(StackActions.popToTop())
  await see('菜单')
}

test('a tap that starts the app is followed once the app is there', async () => {
  tray.tap({ identifier: 'w', content: { title: '', body: '', data: { kind: 'wake' } }, trigger: null })
  await start({ member: true, firstSeen: '知道啦' })
  await arriveAt(['DoujuanMorning', { notifId: 'w' }])
})

describe('from the chat', () => {
  beforeEach(backToChat)

  test.each<[row: string, Place]>([
    ['会员与订单', ['Profile']],
    ['菜单点餐', ['Menu']],
    ['我的订单', ['Profile']],
    ['抖音券兑换', ['DouyinRedeem']],
    ['玩游戏 · 苇溪庄街坊', ['Legal', { title: '苇溪庄街坊', path: '/j/prep?src=app&av=1.5.8' }]],
    ['大家在写', ['WritingSquare']],
  ])("the drawer's row %s opens %j", async (row, place) => {
    await press('菜单')
    await see('收起菜单')
    await press(row)
    await arriveAt(place)
  })

  const order = { id: 'o1', pickup_no: '101', status: 'done' }
  const prefill = { contact: '巴图', phone: '13800138000', address: '幸福路8号' }
  const terms = { title: '用户协议', path: '/terms' }
  test.each<[card: string, payload: object, button: string, Place]>([
    ['cart.updated', {}, '看看豆卷拎的篮子', ['Cart']],
    ['checkout.open', {}, '选好了，去买单', ['Cart']],
    ['order.created', { order }, '查看取餐进度', ['Pickup', { order }]],
    ['delivery.prefill', { prefill, returnTo: 'Cart' }, '去核对地址', ['Delivery', { prefill, returnTo: 'Cart' }]],
    ['navigation.open', { route: 'WritingHome' }, '打开写作广场', ['WritingHome']],
    ['navigation.open', { route: 'DoujuanFace' }, '打开豆卷', ['DoujuanFace']],
    ['notice', { cta: { kind: 'navigate', route: 'Legal', params: terms } }, '打开页面', ['Legal', terms]],
    ['points.summary', {}, '查看积分明细', ['Profile']],
    ['tuning.card', {}, '用一段话改我的豆卷', ['DoujuanRewrite']],
    ['body.plan', { kind: 'strength' }, '跟我练', ['DoujuanSlim', { coach: expect.any(Number) }]],
  ])('the card %s with %j: %s opens %j', async (card, payload, button, place) => {
    const actions = [{ protocol: 'lanhe.actions.v1', type: card, action_id: button, payload }]
    const events = [
      { type: 'delta', text: '给你。' },
      { type: 'end', actions },
    ]
    await control('reply', { path: '/api/chat-stream', body: events.map((one) => `${JSON.stringify(one)}\n`).join('') })
    if (screen.queryByLabelText('切到打字')) await press('切到打字')
    await type('发消息', '看看')
    await press('发送')
    await until(() => {
      layOutLists()
      screen.getByLabelText(button)
    })
    await press(button)
    await arriveAt(place)
  })

  const weatherCare = () => {
    setCity('北京')
    return enableWeatherCare()
  }
  test.each<[kind: string, route: string, schedule: () => Promise<unknown>]>([
    ['wake', 'DoujuanMorning', () => applyAlarm({ wakeOn: true })],
    ['weather', 'DoujuanMorning', weatherCare],
    ['stories', 'WritingHome', scheduleStoriesNudge],
    ['bedtime', 'WritingHome', () => applyAlarm({ bedOn: true })],
    ['butler_note', 'DoujuanButler', () => addNote('u:1', { title: '交电费', at: Date.now() + 3_600_000 })],
    ['butler_person', 'DoujuanButler', () => addPerson('u:1', { name: '妈妈', month: 5, day: 3 })],
    ['doujuan_slim', 'DoujuanFace', () => setSlimRemind(true)],
  ])('the notification %s, as its own service makes it, opens %s', async (kind, route, schedule) => {
    await schedule()
    const made = await until(() => {
      const held = [...tray.scheduled.values()].find(({ content }) => content.data?.kind === kind)
      if (!held) throw new Error(`no ${kind} is scheduled`)
      return held
    })
    tray.tap(made)
    await arriveAt([route])
  })
})

describe("from the member's page", () => {
  beforeEach(async () => {
    await backToChat()
    navigator.navigate('Profile')
  })

  test.each<[row: string, Place]>([
    ['🧺 购物车', ['Cart']],
    ['🎮 玩游戏 · 苇溪庄街坊', ['Legal', { title: '苇溪庄街坊', path: '/j/prep?src=app' }]],
    ['🍔 zad', ['Legal', { title: 'zad', path: '/g?src=app' }]],
    ['我的主页（作品 · 草稿 · 收藏 · 赞过）', ['WritingMe']],
    ['大家在写', ['WritingSquare']],
    ['客服与投诉', ['Legal', { title: '客服与支持', path: '/support' }]],
    ['豆卷闹钟（睡觉 / 起床提醒）', ['DoujuanAlarm']],
    ['豆卷管家（随手记 · 重要的人 · 看天气 · 多爱说话）', ['DoujuanButler']],
    ['豆卷的本事（教它本事 · 等级 · 技能广场）', ['DoujuanSkills']],
    ['用户协议', ['Legal', { title: '用户协议', path: '/terms' }]],
    ['隐私政策', ['Legal', { title: '隐私政策', path: '/privacy' }]],
    ['第三方 SDK 清单', ['InfoList', { kind: 'sdk' }]],
    ['个人信息收集清单', ['InfoList', { kind: 'data' }]],
    ['权限清单', ['InfoList', { kind: 'perm' }]],
    ['已拉黑用户', ['BlockedUsers']],
    ['头像和网名', ['WritingMine']],
    ['关于岚禾', ['About']],
  ])('%s opens %j', async (row, place) => {
    await see('退出登录')
    await press(row)
    await arriveAt(place, ['Home', 'Profile'])
  })

  test.each(['🍔 去点餐', '🐫 回豆卷首页'])('%s leads back to the chat', async (row) => {
    await press(row)
    await arriveAt(['Home'], [])
  })
})

test('a link that came before the app could hear it is followed, and none a second time in a new window', async () => {
  screen.unmount()
  tapLink('lanhe://doujuan/alarm')
  await makeWindowAnew('before')
  await arriveAt(['DoujuanAlarm'])
  tapLink('lanhe://doujuan/butler')
  await arriveAt(['DoujuanButler'], ['Home', 'DoujuanAlarm'])
  await makeWindowAnew('before')
  await see('菜单')
  await pause(500)
  expect(stack()).toEqual(['Home'])
})
