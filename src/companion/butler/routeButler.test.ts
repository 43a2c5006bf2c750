import { beforeEach, expect, test, vi } from 'vitest'
import { type ButlerPending, routeButler, splitCombo } from './routeButler'

const NOW = new Date(2026, 11, 17, 14)
// Before six in the morning nobody can tell which day 明早 means.
beforeEach(() => void vi.useFakeTimers({ now: NOW, toFake: ['Date'] }))

const route = (text: string, pending: ButlerPending = null) => routeButler(text, pending, ['买牛奶', '妈妈'], NOW)

test.each([
  ['嗯嗯那个，篮子清空', 'cart_clear'],
  ['别把篮子清空', 'unknown'],
  ['他说把篮子清空', 'unknown'],
  ['「清空篮子」是什么意思', 'unknown'],
  ['清空篮子算了', 'unknown'],
  ['豆卷安静点', 'quiet'],
  ['别那么安静', 'lively'],
  ['来一杯奶茶', 'unknown'],
  ['提醒我买菜', 'unknown'],
  ['我都让你记了什么', 'list'],
  ['删了', 'unknown'],
  ['把灯去掉', 'unknown'],
  ['别删掉闹钟', 'unknown'],
  ['取消闹钟', 'wake_off'],
  ['别再提醒我睡觉了', 'wake_off'],
  ['他说明天不用叫我', 'unknown'],
  ['提醒我明天取消闹钟', 'note'],
  ['明天八点提醒我取消订阅', 'note'],
  ['明天八点提醒我叫儿子起床', 'note'],
  ['把闹钟关了', 'wake_off'],
  ['别关闭闹钟', 'unknown'],
  ['闹钟取消了吗', 'unknown'],
  ['你七点怎么没叫我', 'unknown'],
  ['取消七点闹钟改成八点', 'wake'],
  ['妈妈的航班取消了', 'unknown'],
  ['买牛奶取消了', 'delete'],
  ['帮妈妈取消挂号', 'unknown'],
  ['取消睡觉提醒', 'wake_off'],
  ['下雨就别叫我了', 'unknown'],
  ['提醒我三点叫孩子起床', 'note'],
  ['别忘了我', 'unknown'],
  ['别叫了', 'unknown'],
  ['定个七点的闹钟', 'wake'],
  ['定个闹钟', 'ask_wake'],
  ['闹钟声音太小', 'unknown'],
  ['闹钟太吵了，关掉', 'unknown'],
  ['把闹钟关了晚上十点提醒我吃药', 'unknown'],
  ['记一下买牛奶，还有明早七点叫我', 'unknown'],
  ['取消闹钟再把妈妈的生日删了', 'unknown'],
  ['把买牛奶那条删了再定个早上六点的闹钟', 'unknown'],
  ['把买牛奶那条删了明天提醒我买盐', 'unknown'],
  ['四点叫我', 'unknown'],
  ['明天四点叫我', 'wake'],
  ['叫我小明', 'unknown'],
  // A reminder that could not ring is the server's to answer.
  ['提醒我今天早上八点吃药', 'unknown'],
  ['到家了提醒我收快递', 'unknown'],
  ['培训取消了，今晚八点提醒我洗工作服', 'note'],
  ['今晚八点那条删了', 'delete'],
  ['今天下午的提醒删了', 'delete'],
  ['早上的提醒删了', 'unknown'],
  ['昨天的提醒都删了', 'unknown'],
  ['删掉所有提醒', 'unknown'],
  ['算了，不用叫了', 'wake_off'],
  ['记个事', 'ask_note'],
  ['帮我记一下', 'ask_note'],
  ['提醒我下雨带伞', 'note'],
  ['嗯', 'unknown'],
])('%s is %s', (text, kind) => {
  expect(route(text).kind).toBe(kind)
})

test.each([
  ['把买牛奶那条删了', { kind: 'delete', target: '买牛奶' }],
  ['帮我把开会的提醒取消掉', { kind: 'delete', target: '开会' }],
  ['提醒我明天取消会员', { kind: 'note', note: { title: '取消会员', at: new Date(2026, 11, 18, 9) } }],
  ['十一点提醒我睡觉', { kind: 'wake', hour: null, minute: null, bed: { hour: 23, minute: 0 } }],
  ['明天冷不冷', { kind: 'weather', day: 'tomorrow' }],
  ['我住在杭州', { kind: 'city', city: '杭州' }],
  ['提醒我妈妈的生日是5月3号', { kind: 'person', person: { name: '妈妈', kind: '生日', month: 5, day: 3 } }],
])('what %s carries', (text, expected) => {
  expect(route(text)).toEqual(expected)
})

test.each<[ButlerPending, string, string]>([
  ['weather_offer', '好啊', 'yes'],
  ['weather_offer', '嗯。', 'yes'],
  ['weather_offer', '嗯，不用了', 'no'],
  ['weather_offer', '好冷啊', 'unknown'],
  ['weather_offer', '好，明早7点叫我', 'wake'],
  ['wake', '七点半', 'wake'],
  ['wake', '7', 'wake'],
  ['wake', '30', 'unknown'],
  ['wake', '五点叫我', 'wake'],
  ['wake', '七点可以吗', 'wake'],
  ['wake', '大概七点', 'wake'],
  ['wake', '算了不用了', 'unknown'],
  ['note', '来一杯奶茶', 'note'],
  ['note', '不用了', 'no'],
  ['note', '没什么', 'no'],
  ['city', '杭州', 'city'],
  ['city', '算了', 'unknown'],
  ['city', '提醒我买盐', 'note'],
])('after the question "%s", %s is %s', (pending, text, kind) => {
  expect(route(text, pending).kind).toBe(kind)
})

test('a reminder of food is kept where no server can be asked', () => {
  expect(routeButler('六点提醒我买菜', null, [], NOW, { alone: true })).toMatchObject({ note: { title: '买菜' } })
})

test.each([
  ['明天七点叫我起床，顺便记一下买牛奶', ['明天七点叫我起床', '记一下买牛奶']],
  ['七点叫我，记得带伞', ['七点叫我', '记得带伞']],
  ['七点叫我，带把伞', ['七点叫我', '提醒我带把伞']],
  ['记一下「先洗衣服，然后拖地」；七点叫我', ['记一下「先洗衣服，然后拖地」', '七点叫我']],
  ['来份羊排，还有奶茶', ['来份羊排，还有奶茶']],
  ['明早八点叫我，顺便看看菜单', ['明早八点叫我', '看看菜单']],
  ['七点叫我，不对，七点半，取消提醒', ['七点叫我，不对，七点半', '取消提醒']],
  ['要是下雨，就别叫我了，提醒我带伞', ['要是下雨，就别叫我了', '提醒我带伞']],
  ['记得带伞', ['记得带伞']],
  [' ', []],
])('the errands of "%s"', (text, errands) => {
  expect(splitCombo(text)).toEqual(errands)
})
