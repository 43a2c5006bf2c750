import { expect, test } from 'vitest'
import { describeRecipe } from './recipe'
import { confirmAnswer, looksLikeTeach, matchSkill } from './teachTalk'

test.each([
  ['以后我说出门，你就告诉我天气、提醒我带钥匙', true],
  [' 我一说晚安就放首歌', true],
  ['我说一二三四五六七八九十一二三四的时候， 豆卷说好', true],
  ['我说一二三四五六七八九十一二三四五就说好', false],
  ['豆卷以后我说出门你就说好', false],
  ['以后我说', false],
])('%s teaches: %s', (text, teaches) => expect(looksLikeTeach(text)).toBe(teaches))

const DAMAGED = [null, 'text', { triggers: '出门' }, { triggers: [null, {}, '，'] }]
const SKILLS = [...DAMAGED, ...['出门', '出门了', '在吗', '下班', '下班'].map((one) => ({ triggers: [one] }))].map(
  (recipe, index) => ({ recipe, place: index - DAMAGED.length }),
)

test.each([
  ['豆卷，出门！', 0],
  ['我要出门啦', 0],
  ['出门了', 1],
  ['在吗？', 2],
  ['下班', 3],
])('%s runs skill %i', (text, place) => expect(matchSkill(text, SKILLS)?.place).toBe(place))

test.each(['别出门', '出门？', '出门了没。', '我妈说出门', '昨天出门', '准备一下要出门', '他在吗', '豆卷'])(
  '%s runs none',
  (text) => expect(matchSkill(text, SKILLS)).toBeNull(),
)

test.each([
  ['好的吧', 'yes'],
  ['好啊', 'yes'],
  ['豆卷，对！', 'yes'],
  ['不对呀', 'no'],
  ['不用了', 'no'],
  ['是不是', null],
])('%s answers %s', (text, answer) => expect(confirmAnswer(text)).toBe(answer))

test('what can’t be read of a recipe is left out of its description', () => {
  const steps = [null, { do: 'constructor' }, { do: 'say', text: {} }, { do: 'open_page', page: 'toString' }]
  expect(describeRecipe({ steps: [...steps, { do: 'set_wake', hour: 99 }] })).toBe('说「」 → 打开页面 → 叫醒定到--:--')
  expect(DAMAGED.map(describeRecipe)).toEqual(['', '', '', ''])
})
