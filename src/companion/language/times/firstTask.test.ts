import { expect, test } from 'vitest'
import { firstTaskOf } from './firstTask'

test.each([
  ['明早七点叫我，再帮我打开微信', '明早七点叫我'],
  ['七点叫我起床，下午两点再提醒我拿快递', '七点叫我起床'],
  ['给妈妈打电话，给爸爸发短信', '给妈妈打电话'],
  ['记一下“明天买牛奶，然后打开窗户”，然后导航去公司', '记一下“明天买牛奶，然后打开窗户”'],
  ['明早七点，不对，七点半叫我', '明早七点，不对，七点半叫我'],
])('the first task of %s', (text, task) => {
  expect(firstTaskOf(text)).toBe(task)
})
