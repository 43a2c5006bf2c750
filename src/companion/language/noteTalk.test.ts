import { expect, test } from 'vitest'
import { parsePerson } from './errands/people'
import { butlerIntent, cityFrom, noteConfirm, parseNote, personConfirm, weatherCityIn } from './noteTalk'
import { fmtWhen } from './times/when'

const NOW = new Date(2026, 11, 17, 14)

test.each([
  ['提醒我明天下午3点开会', '好，记下了，明天15:00提醒你开会。'],
  ['请帮我提醒我十分钟后关火', '好，记下了，今天14:10提醒你关火。'],
  ['记得带钥匙', '好，记下了：带钥匙。'],
  ['我要记得交水费', '好，记下了：记得交水费。'],
  ['提醒我七点叫我妈起床', '好，记下了，明天07:00提醒你叫我妈起床。'],
  ['提醒我周五上午或者下午去银行', '好，记下了：周五上午或者下午去银行。没定几点提醒，想定就带上几号几点再说一遍。'],
  ['明天六点提醒我做晚饭', '好，记下了，明天18:00提醒你做晚饭。'],
  ['提醒我今天早上8点吃药', '好，记下了：吃药。没定几点提醒，想定就带上几号几点再说一遍。'],
  ['记一下去超市买牛奶听错了应该是买牛肉', '好，记下了：去超市买牛肉。'],
  ['下周提醒我体检', '好，记下了：下周体检。没定几点提醒，想定就带上几号几点再说一遍。'],
  ['今天太忙了，提醒我明天十点给客户回电话，我怕忘了', '好，记下了，明天10:00提醒你给客户回电话。'],
  ['快递到了，今晚八点提醒我去拿', '好，记下了，今天20:00提醒你快递到了去拿。'],
  ['车停在B2层，今晚八点提醒我', '好，记下了，今天20:00提醒你车停在B2层。'],
  ['麻烦你在明天下午三点提醒我一下开会', '好，记下了，明天15:00提醒你开会。'],
  ['每天早上8点提醒我吃药', '好，记下了，明天08:00提醒你每天吃药。只提醒这一次，下回要再跟我说。'],
])('%s is noted', (text, line) => {
  expect(noteConfirm(parseNote(text, NOW)!, (at) => fmtWhen(at, NOW))).toBe(line)
})

test.each([
  '明天开会',
  '别提醒我了',
  '别再每天提醒我吃药了',
  '记一下',
  '记一下我今天120斤',
  '九点提醒我吃药十点提醒我泡脚',
  '提醒我五点去拿快递，算了我自己记着吧',
])('%s is no note', (text) => {
  expect(parseNote(text, NOW)).toBeNull()
})

test.each([
  [new Date(2026, 11, 31, 9), ''],
  [new Date(2026, 11, 31, 18), '明天就是了，提醒从下一年开始。'],
  [new Date(2027, 0, 1, 8), '今天就是了，提醒从下一年开始。'],
  [new Date(2027, 0, 2), ''],
])('a date is promised its reminders, and at %s it is told: "%s"', (now, more) => {
  const person = parsePerson('妈妈的生日是1月1号')!
  expect(personConfirm(person, now)).toBe(`好，记下了，妈妈的生日是1月1号，提前三天和一天提醒你。${more}`)
})

test('a long title is cut between characters', () => {
  expect(parseNote(`记一下买${'🐫'.repeat(40)}`, NOW)?.title).toBe(`买${'🐫'.repeat(29)}`)
})

test.each([
  ['我妈妈的生日是五月三号', '我妈妈 生日 5 3'],
  ['我的妈妈的生日是5月3日', '妈妈 生日 5 3'],
  ['帮我记住李四的生日是3月8号', '李四 生日 3 8'],
  ['记得提醒我妈妈的生日是5月3号', '妈妈 生日 5 3'],
  ['别忘了，爸爸生日2月30日', '爸爸 生日 2 30'],
  ['提醒我的生日是5月3号', '我 生日 5 3'],
  ['老王和小李的结婚纪念日是每年的十月一日', '老王和小李 结婚纪念日 10 1'],
  ['我女朋友十二月三号过生日', '我女朋友 生日 12 3'],
  ['二月十四号是我姐的生日', '我姐 生日 2 14'],
  ['妈妈的生日是五月三号吗', ''],
  ['提醒我五月三号给妈妈过生日', ''],
  ['张三的生日是13月1日', ''],
  ['记住生日是5月3日', ''],
])('%s names "%s"', (text, person) => {
  expect(Object.values(parsePerson(text) ?? {}).join(' ')).toBe(person)
})

test.each([
  ['帮我记住李四的生日是3月8号', 'person'],
  ['记一下明天交水费', 'note'],
  ['记得带伞好吗', 'note'],
  ['你记得我吗', null],
  ['记住了', null],
  ['昨天提醒我吃药了吗', null],
  ['谢谢你提醒我', null],
  ['医生提醒我少吃盐', null],
  ['班主任在群里提醒我们周五交作业', null],
  ['昨天你八点提醒我开会了', null],
  ['你明天会提醒我开会吗', null],
  ['提醒我取餐', null],
  ['记一下我不吃辣', null],
])('the intent of %s is %s', (text, intent) => {
  expect(butlerIntent(text)).toBe(intent)
})

test.each([
  ['我在北京', '北京'],
  ['住在朝阳区呢', '朝阳'],
  ['沙市', '沙市'],
  ['杭州的天气', '杭州'],
  ['杭州天气', ''],
  ['算了吧', ''],
  ['我不知道', ''],
  ['不告诉你', ''],
])('the city of %s is "%s"', (text, city) => {
  expect(cityFrom(text)).toBe(city)
})

test.each([
  ['上海天气怎么样', '上海'],
  ['帮我看看呼和浩特明天的天气', '呼和浩特'],
  ['我在北京，上海冷不冷', '上海'],
  ['今晚外面会下雨吗', ''],
  ['明天上班要带伞吗', ''],
])('%s asks for the weather of "%s"', (text, city) => expect(weatherCityIn(text)).toBe(city))
