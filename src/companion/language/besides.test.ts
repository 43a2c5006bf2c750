import { expect, test } from 'vitest'
import { isOrder } from './asking'
import { besides, standsAlone } from './besides'
import { WRITE } from './writeIntent'

const QUIET = /(?:别|不要)(?:烦|吵|说话)我?|安静点/

test.each([
  ['安静点，明早七点叫我', '明早七点叫我'],
  ['明早七点叫我，你别烦我', '明早七点叫我'],
  ['安静点，外卖到了没', '外卖到了没'],
  ['别吵了，七点半你再叫我', '七点半你再叫我'],
  ['安静点，孩子睡了，推荐个菜', '孩子睡了，推荐个菜'],
  ['你能不能安静点，好吗', ''],
  // Speech has few marks.
  ['别烦我了明早七点叫我', '明早七点叫我'],
  ['安静点，奶茶，来两份，别放糖', '奶茶，来两份，别放糖'],
  ['嘘，安静点，两点提醒我开会', '两点提醒我开会'],
  ['别说话，来俩馅饼', '来俩馅饼'],
  ['安静点，来两个大的', '来两个大的'],
  ['安静点，要两个小时', ''],
  // What takes the errand back stays with it.
  ['明早七点叫我，算了，别烦我', '明早七点叫我，算了'],
  ['明早七点叫我算了别烦我', '明早七点叫我，算了'],
  // Remarks ask for nothing, and 别叫我 ends no wake call here.
  ['安静点，我心情不好', ''],
  ['我今天七点起床，安静点', ''],
  ['安静点，别叫我', ''],
])('beside the wish for quiet, %s asks for "%s"', (text, asked) =>
  expect(besides(text, QUIET)).toEqual({ asked, undone: [] }),
)

test('nothing is taken away beside other words', () => {
  expect(besides('安静点，把买牛奶删了', QUIET)).toEqual({ asked: '', undone: ['把买牛奶删了'] })
  expect(besides('安静点，别叫我起床了，来两份奶茶', QUIET)).toEqual({
    asked: '来两份奶茶',
    undone: ['别叫我起床了'],
  })
})

test('the words of an errand are its own', () => {
  expect(besides('下午三点提醒我让孩子安静点', QUIET)).toBeNull()
})

test.each([
  ['写个故事，讲一只不肯响的闹钟', true],
  ['帮我写篇日记，今天七点我妈叫我起床', true],
  ['帮我写篇日记，在店里买了奶茶', true],
  ['帮我写篇日记，明早七点叫我', false],
  ['来两杯奶茶，再帮我写篇日记', false],
  ['帮我写篇日记，买单', false],
])('%s asks only to write: %s', (text, alone) => expect(standsAlone(text, WRITE, isOrder)).toBe(alone))
