import { expect, test } from 'vitest'
import { findToDelete, listReply } from './bookTalk'

const NOW = new Date(2026, 11, 17, 14)
const BOOK = {
  notes: [
    { title: '给妈妈买药', at: new Date(2026, 11, 18, 8).toISOString() },
    { title: '买药', at: null },
    { title: '交水费', at: null, done: true },
  ],
  people: [{ name: '妈妈', kind: '生日', month: 12, day: 17 }],
}

test('everything that is kept is read out', () => {
  expect(listReply({ ...BOOK, alarm: { wakeOn: true, wakeHour: 7 }, city: '杭州' }, NOW)).toBe(
    '我替你记着：每天07:00叫你起床；明天08:00给妈妈买药；买药；妈妈的生日12月17号（就是今天）；每天替你看杭州的天气。要删哪个，跟我说「把××删了」。',
  )
  expect(listReply({ alarm: { wakeOn: false, wakeHour: 7 } }, NOW)).toMatch(/^现在什么都没让我记/)
})

test.each([
  ['给妈妈买药', ['给妈妈买药']],
  ['买药', ['买药']],
  ['妈妈', ['妈妈']],
  ['妈妈的生日', ['妈妈']],
  ['我妈妈', ['妈妈']],
  ['给妈妈买', ['给妈妈买药']],
  ['药', ['给妈妈买药', '买药']],
  ['交水费', []],
  [' ', []],
])('deleting "%s" takes %j', (target, taken) => {
  const { notes, people } = findToDelete(target, BOOK)
  expect([...notes.map(({ title }) => title), ...people.map(({ name }) => name)]).toEqual(taken)
})
