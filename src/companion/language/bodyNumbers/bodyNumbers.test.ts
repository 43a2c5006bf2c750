import { expect, test } from 'vitest'
import { hasBodyNumbers, scrubBodyText } from './bodyNumbers'

test.each([
  ['我今天体重65.5公斤', '我今天体重〔体重〕'],
  ['我身高一米七五', '我身高〔身高〕'],
  ['我今年二十五一米七五', '我今年〔数〕〔身高〕'],
  ['我 175 CM', '我 〔身高〕'],
  ['体脂率20%', '体脂〔数〕'],
  ['百分之二十的体脂', '〔体脂〕'],
  ['腰围大概是二尺三', '腰围〔数〕〔数〕'],
  ['今天吃了2000大卡', '今天吃了〔热量〕'],
  ['体重65点5', '体重〔体重〕'],
  ['体重六十五点五', '体重〔数〕'],
  ['我现在重 130', '我现在重〔体重〕'],
  ['BMI：23.5，上次是24', 'BMI：〔数〕，上次是〔数〕'],
  ['今天称了65.5', '今天称了〔体重〕'],
  ['我瘦到一百二了', '我瘦到〔体重〕了'],
  ['我１３０斤', '我〔体重〕'],
  ['我140磅', '我〔体重〕'],
  ['吃了500kcal', '吃了〔热量〕'],
  ['称一下体重，130', '称一下体重，〔数〕'],
  ['我130斤一直没变', '我〔体重〕一直没变'],
  ['体重降了三个点', '体重降了〔数〕'],
  // No clock shows these.
  ['早上130斤晚上132', '早上〔体重〕晚上〔数〕'],
  ['体重降到65点5', '体重降到〔数〕'],
  ['体重到了130半个月没动', '体重到了〔数〕半个月没动'],
  // No piece of a number is left standing.
  ['吃了一千五百大卡', '吃了〔热量〕'],
  ['吃了1500.5大卡', '吃了〔热量〕'],
  ['我65点5公斤', '我〔体重〕'],
  ['六十五千克', '〔体重〕'],
  // Shopping, unless it is for the body or about oneself.
  ['我瘦了 买10斤大米', '我瘦了 买〔体重〕大米'],
  ['我胖了，来两斤羊肉', '我胖了，来〔体重〕羊肉'],
  ['想买东西，我130斤油腻', '想买东西，我〔体重〕油腻'],
  ['我原来130斤牛肉吃多了', '我原来〔体重〕牛肉吃多了'],
  ['买10斤大米，我65公斤', '买10斤大米，我〔体重〕'],
  ['我65公斤，来3份羊排，07:30或者晚上八点半送', '我〔体重〕，来3份羊排，07:30或者晚上八点半送'],
])('%s leaves as %s, also when masked twice', (text, masked) => {
  expect(scrubBodyText(text)).toBe(masked)
  expect(scrubBodyText(masked)).toBe(masked)
  expect(hasBodyNumbers(text)).toBe(true)
})

test.each([
  '',
  '我要3个包子',
  '帮我买10斤大米',
  '淘宝搜一下2米长的数据线',
  '来两斤羊肉',
  '我要一斤半羊排',
  '点两斤手把肉，送到3号楼502',
  '来两斤烤羊排和一斤手把肉',
  '手把肉来两斤',
  '奶豆腐（一斤）两份，半斤风干牛肉干，送到502',
  '加一米线',
  '称一下体重',
  '体重一直一点没变',
  '一周称两次体重',
  '口味重一点，送到3号楼502',
  '重点是送到502',
  '往前走500米到3栋',
  '多少千卡',
  '⟦货⟧买1斤油⟦货⟧和2斤梨',
  Array.from({ length: 30 }, (_, index) => `买${index + 1}斤大米`).join('，'),
])('%s holds no body number', (text) => {
  expect(scrubBodyText(text)).toBe(text)
  expect(hasBodyNumbers(text)).toBe(false)
})

test('a clock time beside a body word is not masked, but counts as a body number', () => {
  const text = '体重的事明早7点再说'
  expect(scrubBodyText(text)).toBe(text)
  expect(hasBodyNumbers(text)).toBe(true)
})
