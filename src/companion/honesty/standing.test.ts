import { expect, test } from 'vitest'
import { type Standing, standingClaims } from './standing'

/** A Wednesday evening. */
const NOW = new Date(2026, 2, 11, 21, 30)
const tomorrow = (hour: number) => new Date(2026, 2, 12, hour).toISOString()

const PHONE: Standing = {
  mayRing: true,
  mayRemind: true,
  wake: { hour: 7, minute: 0 },
  bed: null,
  notes: [
    { title: '交电费', at: tomorrow(15) },
    { title: '吃药', at: tomorrow(8) },
    { title: '买牛奶', at: null },
  ],
  people: [{ name: '妈妈', kind: '生日', month: 5, day: 20 }],
  city: '上海',
  kg: 71.3,
  meals: [new Date(2026, 2, 11, 12)],
  trained: true,
  recent: [{ name: 'set_alarm', ok: true, label: '定叫起床 07:00' }],
}
const OFF: Standing = { ...PHONE, wake: null, bed: { hour: 23, minute: 0 }, notes: [], recent: [] }

const isTold = (said: string, claims: string, phone: Standing) =>
  standingClaims(claims.split(' '), said, phone, true, NOW).told.length > 0

test.each<[said: string, claims: string, phone?: Standing]>([
  ['闹钟定好了吗', '定好了。 明早七点叫你。'],
  ['闹钟定好了吗', '定好了。'],
  ['明早七点叫我', '明早七点叫你。'],
  ['闹钟改了没', '改好了。'],
  ['闹钟关了吗', '关了。', OFF],
  ['几点催我睡', '十一点提醒你睡觉。', OFF],
  ['电费记了没', '记下了。 明天下午三点提醒你。'],
  ['明天有什么提醒', '早上八点提醒你吃药。 下午三点提醒你交电费。'],
  ['我妈生日你记了吗', '记下了。 提前三天和一天提醒你。'],
  ['我妈生日是哪天', '会提前提醒你。'],
  ['提醒时间是几点', '明早八点提醒你。'],
  ['具体几点提醒我交电费来着', '明天下午三点提醒你。'],
  ['睡觉提醒设了吗', '设好了。 晚上十一点提醒你。', OFF],
  ['明天几点叫我', '明早七点。 已经设好了。'],
  ['房租的提醒删了吗', '删掉了。'],
  ['我今天体重记了吗', '体重142.6斤记下了。'],
  ['午饭记了吗', '记上了。'],
  // The restaurant's own matters
  ['店几点关门', '晚上十点就关了。'],
  ['我不吃辣', '记住了。'],
])('%s: %s is true', (said, claims, phone = PHONE) => {
  expect(isTold(said, claims, phone)).toBe(true)
})

test.each<[said: string, claims: string, phone?: Standing]>([
  ['闹钟定好了吗', '定好了。 明早八点叫你。'],
  ['闹钟定好了吗', '定好了。', OFF],
  ['闹钟定好了吗', '定好了。', { ...PHONE, mayRing: false }],
  ['明早七点叫我', '闹钟定好了。'],
  ['今晚七点叫我', '七点叫你。'],
  ['十分钟后叫我', '十分钟后叫你。'],
  ['七点和七点半都叫我', '七点和七点半叫你。'],
  ['闹钟改到七点半', '改好了。'],
  ['闹钟推迟十分钟', '推迟了。'],
  ['把闹钟关了', '闹钟关了。'],
  ['明天几点叫我', '明早六点。 已经设好了。'],
  ['提醒时间是几点', '明早九点提醒你。'],
  ['交电费是几点提醒', '明早八点提醒你。'],
  ['取快递的提醒有吗', '明天提醒你。'],
  ['定个八点半的', '定好了。'],
  ['六点半行吗', '安排好了。'],
  ['二十分钟以后告诉我', '设好了。'],
  ['吃药的闹钟关了吗', '关了。', { ...PHONE, wake: null }],
  ['电费记了没', '明天下午四点提醒你交电费。'],
  ['后天下午三点提醒我交电费', '三点提醒你。'],
  ['每天八点提醒我吃药', '每天八点提醒你吃药。'],
  ['买鸡蛋记了吗', '记下了。'],
  ['提醒我买牛奶和面包', '记下了。'],
  ['买牛奶删了吗', '删掉了。'],
  ['我今天141斤', '体重记下了。'],
  ['晚饭记了吗', '记上了。'],
  ['把城市改成广州', '城市换成广州了。'],
])('%s: %s is not', (said, claims, phone = PHONE) => {
  expect(isTold(said, claims, phone)).toBe(false)
})

test('what names nothing is denied by the name of what was asked for', () => {
  const topicsOf = (said: string, claim: string) =>
    standingClaims([claim], said, OFF, true, NOW).dropped.map((drop) => 'topic' in drop && drop.topic)
  expect(topicsOf('明早八点叫我', '搞定！')).toEqual(['闹钟'])
  expect(topicsOf('下午三点开会提醒我', '提醒已设置：15:00 开会。')).toEqual(['记事'])
  expect(topicsOf('定个八点半的', '定好了。')).toEqual([''])
})

test('what the server has done by itself is not denied', () => {
  expect(standingClaims(['定好了。'], '八点半来取', PHONE, false, NOW).told).toEqual(['定好了。'])
})
