import { expect, test } from 'vitest'
import { basketGot, cartDiff, cartGuardFromTranscript, dineModeFrom, withoutPromoActions } from './cartGuard'

const fries = (qty = 1) => ({ id: 'fries', name: '薯条', qty })
const TEA = { id: 'tea', name: '锅煮咸奶茶', qty: 1 }

/** What the server makes of a basket with two portions of fries. */
const AFTER = { same: [fries(2)], added: [fries(2), TEA], fewer: [fries()], swapped: [TEA], emptied: [] }

function verdict(said: string, change: keyof typeof AFTER, asked = {}) {
  const result = cartGuardFromTranscript(said, [fries(2)], { items: AFTER[change] }, asked)
  return result.apply ? 'apply' : result.reason
}

test.each<[string, keyof typeof AFTER, string]>([
  ['', 'emptied', 'apply'],
  ['别动', 'same', 'apply'],
  ['嗯', 'added', 'apply'],
  ['咸奶茶', 'added', 'apply'],
  ['老样子', 'added', 'apply'],
  ['和上回一样', 'added', 'apply'],
  ['第二个', 'added', 'apply'],
  ['对。', 'added', 'apply'],
  ['对对对', 'added', 'apply'],
  ['奶茶吧', 'added', 'apply'],
  ['我想喝奶茶', 'added', 'apply'],
  ['不要辣', 'added', 'apply'],
  ['奶茶送到望京SOHO 1205', 'added', 'apply'],
  ['奶茶送到了吗', 'added', 'unauthorized_add'],
  ['别给我加奶茶', 'added', 'retract'],
  ['不对', 'added', 'unauthorized_add'],
  ['明天天气怎么样', 'added', 'unauthorized_add'],
  ['先别加奶茶', 'added', 'retract'],
  ['薯条不要了换成奶茶', 'added', 'retract'],
  ['薯条不要了换成奶茶', 'swapped', 'apply'],
  ['薯条不要了，来份奶茶', 'swapped', 'apply'],
  ['可乐不要了薯条也不要了改成奶茶', 'swapped', 'apply'],
  ['薯条不要了，别换奶茶', 'swapped', 'retract'],
  ['薯条不要了，不要可乐也不要奶茶', 'swapped', 'retract'],
  ['我没说不要了换奶茶', 'swapped', 'retract'],
  ['他说薯条不要了换成奶茶', 'swapped', 'retract'],
  ['不要了，「换成奶茶」是啥', 'swapped', 'retract'],
  ['换成奶茶，不用了', 'swapped', 'retract'],
  ['等等别换', 'swapped', 'retract'],
  ['换成奶茶', 'swapped', 'apply'],
  ['不要薯条换奶茶', 'swapped', 'apply'],
  ['薯条换成奶茶，不要糖', 'swapped', 'apply'],
  ['去掉薯条，加杯奶茶', 'swapped', 'apply'],
  ['去掉薯条，别加奶茶', 'swapped', 'negated'],
  ['薯条不要了，多少钱', 'swapped', 'retract'],
  ['去掉薯条', 'swapped', 'unauthorized_swap'],
  ['别删', 'fewer', 'negated'],
  ['我没说不要薯条', 'fewer', 'negated'],
  ['薯条不要了去掉吧', 'fewer', 'apply'],
  ['去掉薯条，别的不变', 'fewer', 'apply'],
  ['不想吃薯条了', 'fewer', 'apply'],
  ['退一份', 'fewer', 'apply'],
  ['薯条多少钱', 'fewer', 'unauthorized_remove'],
  ['薯条改成一份', 'fewer', 'apply'],
  ['薯条别改成一份', 'fewer', 'unauthorized_remove'],
  ['我在减肥', 'fewer', 'unauthorized_remove'],
  ['不好意思，一份就够了', 'fewer', 'apply'],
  ['还是1份吧', 'fewer', 'apply'],
  ['不是两份，一份', 'fewer', 'apply'],
  ['两份就够了', 'fewer', 'unauthorized_remove'],
  ['不是一份', 'fewer', 'unauthorized_remove'],
  ['薯条多少钱一份', 'fewer', 'unauthorized_remove'],
  ['我一个人来', 'fewer', 'unauthorized_remove'],
  ['再来一份', 'fewer', 'unauthorized_remove'],
  ['他说一份就够了', 'fewer', 'negated'],
  ['不对，是奶茶', 'swapped', 'apply'],
  ['不是奶茶', 'swapped', 'unauthorized_swap'],
  ['来杯奶茶', 'swapped', 'unauthorized_swap'],
])('"%s" with the basket %s: %s', (said, change, expected) => {
  expect(verdict(said, change)).toBe(expected)
})

test('only an older server is asked again before it empties the basket', () => {
  expect(verdict('清空篮子', 'emptied', { v3: false })).toBe('confirm')
  expect(verdict('清空篮子', 'emptied')).toBe('apply')
})

test('算了 takes a dish back, and so does 不用了, unless it only declines the bill', () => {
  const answers = basketGot([], [fries()])
  const said = ['算了', '不用了，谢谢', '算了吧', '不用谢']
  expect(said.map((each) => verdict(each, 'fewer'))).toEqual(['apply', 'apply', 'apply', 'unauthorized_remove'])
  expect(verdict('算了', 'emptied', { answers })).toBe('apply')
  expect(verdict('不用了', 'emptied', { answers })).toBe('unauthorized_remove')
})

test('lines of one dish are summed, whatever their shape', () => {
  const before = [fries(), { item: 'fries', quantity: 2 }, { name: '汤' }, null, { qty: 3 }]
  expect(cartDiff(before, [fries(), TEA])).toEqual({
    removed: [
      { id: 'fries', from: 3, to: 1 },
      { id: '汤', from: 1, to: 0 },
    ],
    added: [{ id: 'tea', from: 0, to: 1 }],
    changed: true,
  })
})

test('new dishes are told by the first one’s plain name', () => {
  const ribs = { id: 'ribs', name: '羊排（大份）·辣', qty: 1 }
  expect(basketGot([fries()], [fries(), ribs])).toBe('好嘞，羊排我帮你拿到篮子里了，确认买单吗？')
  expect(basketGot([], [ribs, TEA])).toContain('羊排这几样')
  expect(basketGot([fries()], [TEA])).toBe('')
})

test('a way of dining that is refused is not chosen', () => {
  const said = ['打包带走', '不用打包，在店里吃', '别打包', '不用打包带走', '不在店里吃', '随便']
  expect(said.map(dineModeFrom)).toEqual(['takeout', 'dine_in', null, null, null, null])
})

test('promotions are dropped from the actions', () => {
  expect(withoutPromoActions([{ type: 'promo.inbox' }, null, { type: 'notice' }])).toEqual([{ type: 'notice' }])
})
