import { expect, test } from 'vitest'
import { firstTaskOf, timeAgrees, timeIn } from './spokenTimes'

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
  ['今晚一点', [1, 13]],
  ['七点半', []],
])('%s agrees with the full hours %j', (text, hours) => {
  expect([...Array(24).keys()].filter((hour) => timeAgrees(timeIn(text)!, hour, 0))).toEqual(hours)
})

test.each([
  ['明早七点叫我，再帮我打开微信', '明早七点叫我'],
  ['七点叫我起床，下午两点再提醒我拿快递', '七点叫我起床'],
  ['给妈妈打电话，给爸爸发短信', '给妈妈打电话'],
  ['记一下“明天买牛奶，然后打开窗户”，然后导航去公司', '记一下“明天买牛奶，然后打开窗户”'],
  ['明早七点，不对，七点半叫我', '明早七点，不对，七点半叫我'],
])('the first task of %s', (text, task) => {
  expect(firstTaskOf(text)).toBe(task)
})
