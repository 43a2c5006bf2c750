import { expect, test } from 'vitest'
import { isAssent, PLACES_ORDER, placesOrder } from './placesOrder'

const PLAIN = '下单 确认下单 好了，下单吧 豆卷帮我下个单 就这些，帮我下单吧谢谢 可以下单了 提交订单 帮我下了吧 OK下单！'
const OTHER =
  '下单？ 可以下单吗 取消下单 我刚下单了 下单了 他下单 别下单 等会儿下单 帮我换下吧 打包下吧 拉下吧 用积分下单 下单两份薯条'

test.each(PLAIN.split(' '))('%s places the order, and the phone knows', (clause) => {
  expect([placesOrder(clause), PLACES_ORDER.test(clause)]).toEqual([true, true])
})

test.each(OTHER.split(' '))('%s places none', (clause) => {
  expect(placesOrder(clause)).toBe(false)
})

test.each([
  ['好嘞', true],
  ['就这两样，谢谢', true],
  ['好吗', false],
  ['算了', false],
])('%s is assent: %s', (clause, is) => {
  expect(isAssent(clause)).toBe(is)
})
