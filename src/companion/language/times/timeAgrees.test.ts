import { expect, test } from 'vitest'
import { timeAgrees, timeIn } from './timeAgrees'

test.each([
  ['7:30叫醒我', { h: 7, mi: 30, pm: false, am: false }],
  ['下午三点一刻叫我', { h: 15, mi: 15, pm: true }],
  ['六点四十五叫我起床', { h: 6, mi: 45 }],
  ['二十点叫我', { h: 20, mi: 0 }],
  ['晚上十二点', { h: 12, mi: 0, pm: true }],
  ['早一点，明早七点一定叫我', { h: 7, mi: 0, am: true }],
])('the time in %s', (text, time) => {
  expect(timeIn(text)).toMatchObject(time)
})

test.each(['25:00', '二十四点', '晚一点叫我'])('%s holds no time', (text) => {
  expect(timeIn(text)).toBeNull()
})

test.each([
  ['七点', [7, 19]],
  ['明早七点', [7]],
  ['19点', [19]],
  ['下午一点', [13]],
  ['晚上十点', [22]],
  ['晚上十二点', [0]],
  ['今晚一点', [1]],
  ['七点半', []],
])('%s agrees with the full hours %j', (text, hours) => {
  expect([...Array(24).keys()].filter((hour) => timeAgrees(timeIn(text)!, hour, 0))).toEqual(hours)
})
