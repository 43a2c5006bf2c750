import { expect, test } from 'vitest'
import { ageMentionUnresolved, ownerAgeFromText } from './ownerAge'

test.each([
  ['我今年25岁', 25],
  ['我今年二十五', 25],
  ['30了', 30],
  ['我才十五岁', 15],
  ['我18岁生日过了', 18],
  ['我虚岁二十六', 26],
  ['我今年三十想减肥', 30],
  ['我对象30岁我28岁', 28],
  ['想减肥我今年三十', 30],
  ['我儿子15岁，我40岁', 40],
  ['我说，我25岁', 25],
  ['我25岁，说错了，我26岁', 26],
  ['我25岁说错了我26岁', 26],
  ['说错了，其实我今年26岁', 26],
  ['我16岁，嘴瓢了实际是26', 26],
  ['30岁是我哥的岁数，我今年16', 16],
  ['是你猜的，我其实28岁', 28],
])('%s is the age %i', (text, age) => {
  expect(ownerAgeFromText(text)).toBe(age)
  expect(ageMentionUnresolved(text)).toBe(false)
})

test.each([
  '我25岁吗',
  '快 30岁',
  '快三十',
  '他今年 30岁',
  '我18周岁的时候',
  '18岁以上才能喝酒吧',
  '他说，我25岁',
  '他说。25岁',
  '“好，我25岁',
  '我25岁，说错了，26',
  '说的是我表哥，他30岁',
  '我25岁，说的是我表哥',
  '我25岁，说错了',
  '25岁是你猜的',
  '我今年5岁',
  '我8岁',
  '我今年120岁',
  '今年我25岁',
  '我十七八岁',
  '我儿子，15岁',
  '我爱人，30岁',
  '我15岁儿子',
])('%s names an age, but not the speaker’s', (text) => {
  expect(ownerAgeFromText(text)).toBeNull()
  expect(ageMentionUnresolved(text)).toBe(true)
})

test.each(['', '是你猜的', '25', '我 65 公斤', '差不多65公斤', '马上十一点'])('%s names no age', (text) => {
  expect(ownerAgeFromText(text)).toBeNull()
  expect(ageMentionUnresolved(text)).toBe(false)
})
