/*
 * Checks the word rules with phrases that must match beside near misses that must not, some of
 * them judged by what was said before.
 */
import { expect, test } from 'vitest'
import { asksToDance, cannotOrder, offerAnswer } from './intentWords'

test.each([[asksToDance, ['跳舞吧！', '给我跳一支蒙古舞看看', '来段走马，快点'], ['跳舞吧！！', '我想学跳舞']]])(
  '%o',
  (holds, taken, left) => {
    expect(taken.filter(holds)).toEqual(taken)
    expect(left.filter(holds)).toEqual([])
  },
)

// null is neither yes nor no. 好，先不加 opens with a yes and still counts as no.
test.each([
  ['yes', ['好的呀', '行吧', '好，加上', '嗯嗯', '可以。']],
  ['no', ['不用', '好，先不加', '算了吧', '取消刚才']],
  [null, ['好困啊', '加班好累', '好吗', '呀', '要多少钱']],
])('an offer is answered with %s', (answer, texts) => {
  expect(texts.map(offerAnswer)).toEqual(texts.map(() => answer))
})

// A bare 不会 depends on the talk before it: it opens the menu after 来个汉堡, but 我不会 after 深呼吸。
// doesn't, even with a filled basket.
test.each<[string, object, boolean]>([
  ['我不会点菜', {}, true],
  ['菜单在哪', {}, true],
  ['我不知道怎么选', {}, true],
  ['我不太会选专业', {}, false],
  ['我不太会点两个专业', {}, false],
  ['不是不会点，是不饿', {}, false],
  ['别给我开菜单，我自己点', {}, false],
  ['我不会', {}, false],
  ['我不会啊', { lastLine: '想吃点啥？' }, true],
  ['我不会', { lastLine: '深呼吸。', basketFilled: true }, false],
  ['还是不会。', { basketFilled: true }, true],
  ['不会', { prevUserText: '来个汉堡' }, true],
])('the menu for %s after %j: %s', (text, before, opens) => {
  expect(cannotOrder(text, { lastLine: '', prevUserText: '', basketFilled: false, ...before })).toBe(opens)
})
