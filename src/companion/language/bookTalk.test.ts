import { expect, test } from 'vitest'
import { findToDelete, listReply } from './bookTalk'
import { deletionIn } from './errands/deletions'

const NOW = new Date(2026, 11, 17, 14)
const BOOK = {
  notes: [
    { title: '给妈妈买药', at: new Date(2026, 11, 18, 8).toISOString() },
    { title: '买药', at: null },
    { title: '交水费', at: null, done: true },
  ],
  people: [
    { name: '妈妈', kind: '生日', month: 12, day: 17 },
    { name: '我', kind: '生日', month: 3, day: 1 },
  ],
}

test('everything that is kept is read out', () => {
  expect(
    listReply({ ...BOOK, people: BOOK.people.slice(0, 1), alarm: { wakeOn: true, wakeHour: 7 }, city: '杭州' }, NOW),
  ).toBe(
    '我替你记着：每天07:00叫你起床；明天08:00给妈妈买药；买药；妈妈的生日12月17号（就是今天）；每天替你看杭州的天气。要删哪个，跟我说「把××删了」。',
  )
  expect(listReply({ alarm: { wakeOn: false, wakeHour: 7 } }, NOW)).toMatch(/^现在什么都没让我记/)
})

test.each([
  ['给妈妈买药', ['给妈妈买药']],
  ['买药', ['买药']],
  ['妈妈', ['给妈妈买药', '妈妈']],
  ['妈妈的生日', ['妈妈']],
  ['我妈妈', ['妈妈']],
  ['我妈的生日', ['妈妈']],
  ['给妈妈买', ['给妈妈买药']],
  ['药', ['给妈妈买药', '买药']],
  ['妈妈的生日和买药', ['买药', '妈妈']],
  ['妈妈的航班', []],
  ['我的会员', []],
  ['交水费', []],
  ['妈妈过生日', ['妈妈']],
  ['明天买药', ['给妈妈买药', '买药']],
  ['明天早上给妈妈买药', ['给妈妈买药']],
  ['今晚给妈妈买药', []],
  ['明天', ['给妈妈买药']],
  ['下周', []],
  ['明天下午', []],
  [' ', []],
])('deleting "%s" takes %j', (target, taken) => {
  const { notes, people } = findToDelete(target, BOOK, NOW)
  expect([...notes.map(({ title }) => title), ...people.map(({ name }) => name)]).toEqual(taken)
})

test.each([
  ['把买牛奶那条删了', '买牛奶'],
  ['洗车那条 不要了', '洗车'],
  ['把取消会员那条删了', '取消会员'],
  ['刚才牛奶那条删了', '牛奶'],
  ['洗被子那条删了', '洗被子'],
  ['不用再提醒我买牛奶了', '买牛奶'],
  ['要不要提醒我买牛奶', null],
  ['特别提醒我买牛奶', null],
  ['把牛奶删了，算了，还是留着', null],
  ['要是下雨就把洗车删了', null],
  ['王姐把我微信删了', null],
  ['你把牛奶删了吗', null],
  ['别删洗车那条', null],
  ['今天的提醒都取消，吃药的留着', null],
])('%s asks to delete %s', (text, target) => {
  expect(deletionIn(text)).toBe(target)
})
