import { expect, test } from 'vitest'
import { timeAgrees } from '../times/timeAgrees'
import { wantedTime } from './wantedTime'

test.each([
  ['明天早上七点叫我，不对，七点半', false, { h: 7, mi: 30, am: true }],
  ['晚上十点睡，改成十一点', true, { h: 23, pm: true }],
  ['七点叫我，八点要出门', false, { h: 7 }],
  ['晚上十点半提醒我睡觉，早上七点叫我', true, { h: 22, mi: 30 }],
  ['晚上十点半提醒我睡觉，早上七点叫我', false, { h: 7, am: true }],
  ['十一点睡觉七点叫我', false, { h: 7 }],
  ['八点要开会，七点叫我', false, { h: 7 }],
  ['今晚定个明天七点的闹钟', false, { h: 7, pm: false }],
  ['七点叫我', true, { h: 7 }],
  ['不是七点是七点半叫我', false, { h: 7, mi: 30 }],
  ['六点叫我，晚上十点提醒我睡觉，改成十点半', false, { h: 6, mi: 0, pm: false }],
  ['六点叫我，晚上十点提醒我睡觉，改成十点半', true, { h: 22, mi: 30 }],
  ['睡到九点叫我', false, { h: 9, mi: 0 }],
  ['明早七点叫我，对了，是七点半', false, { h: 7, mi: 30 }],
  // Answers, and words that have no plain form
  ['七点半', false, { h: 7, mi: 30 }],
  ['不对，八点', false, { h: 8, mi: 0 }],
  ['八点不行，就 08:20 吧', false, { h: 8, mi: 20 }],
  ['帮我定明早七点半的闹钟，别太吵', false, { h: 7, mi: 30, am: true }],
  ['那你明早七点半准时过来叫我哈', false, { h: 7, mi: 30, am: true }],
  ['七点叫我，要是没醒八点再叫我一次', false, { h: 7, mi: 0 }],
  ['七点叫我，哎呀记错了，应该是七点半', false, { h: 7, mi: 30 }],
  ['七点叫我，八点得赶到单位那边', false, { h: 7, mi: 0 }],
])('the time wanted in %s (bed: %s)', (text, bed, time) => {
  expect(wantedTime(text, bed)).toMatchObject(time)
})

test('a time for the other reminder is not wanted', () => {
  expect(wantedTime('十点提醒我睡觉，也定个闹钟', false)).toBeNull()
  expect(wantedTime('明早七点叫我，睡觉提醒也打开', true)).toBeNull()
  expect(wantedTime('十一点睡觉，提前半小时提醒我', true)).toBeNull()
  expect(wantedTime('八点上班，提前一小时叫我', false)).toBeNull()
  expect(wantedTime('七点叫我，提前十分钟', false)).toBeNull()
  expect(wantedTime('七点叫我，对了，七点半', false)).toBeNull()
  expect(wantedTime('九点考试，几点叫我合适', false)).toBeNull()
  // What the phone leaves to the server is still compared.
  expect(wantedTime('四点叫我', false)).toMatchObject({ h: 4, mi: 0 })
})

test.each([
  ['七点叫我', false, [7, 19]],
  ['早上七点叫我', false, [7]],
  ['十点提醒我睡觉', true, [10, 22]],
  ['22点提醒我睡觉', true, [22]],
  ['晚上十二点提醒我睡觉', true, [0]],
  ['下午要开会，一点叫我', false, [1, 13]],
  ['下午一点叫我', false, [13]],
])('to %s (bed: %s) the full hours %j agree', (text, bed, hours) => {
  expect([...Array(24).keys()].filter((hour) => timeAgrees(wantedTime(text, bed)!, hour, 0))).toEqual(hours)
})
