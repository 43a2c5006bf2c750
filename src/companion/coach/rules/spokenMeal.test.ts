import { expect, test } from 'vitest'
import { spokenMeal } from './spokenMeal'

test.each([
  ['羊肉饭我刚吃光了，再打包一份', '羊肉饭我刚吃光了，', '再打包一份'],
  ['一个人干掉半个西瓜，现在还能喝奶茶不', '一个人干掉半个西瓜，', '现在还能喝奶茶不'],
  ['中午那碗羊肉面我吃完了，记一下', '中午那碗羊肉面我吃完了，记一下', ''],
  ['刚吃了碗面，记一下，明天三点开会', '刚吃了碗面，', '记一下，明天三点开会'],
  ['吃了碗面三点提醒我开会', '吃了碗面', '三点提醒我开会'],
  ['来杯奶茶，自己蒸的蛋，吃了', '自己蒸的蛋，吃了', '来杯奶茶，'],
  ['你可以出声了晌午吃了半碗炒米', '晌午吃了半碗炒米', '你可以出声了'],
  // The food need not be known.
  ['晚上就啃了根黄瓜', '晚上就啃了根黄瓜', ''],
  ['一大碗麻辣烫下肚，舒坦', '一大碗麻辣烫下肚，', '舒坦'],
  ['早饭酸奶加一把蓝莓', '早饭酸奶加一把蓝莓', ''],
  ['奶奶包的粽子干掉仨', '奶奶包的粽子干掉仨', ''],
])('%s: eaten is “%s”, and “%s” is left', (text, words, beside) => {
  expect(spokenMeal(text)).toMatchObject({ words, beside, isPast: false })
})

test('the number behind a food counts it', () => {
  expect(spokenMeal('奶茶喝了三碗了')?.meal).toMatchObject({ what: '奶茶×3' })
})

test.each([
  '太好吃了',
  '你吃了没',
  '想吃羊肉面了',
  '等我吃完了再说',
  '羊肉饭吃完半小时提醒我吃药',
  '把药吃了',
  '吃了亏',
  '狗把我的包子吃了，再来俩',
  '提拉米苏被室友吃了',
  '活干完了，来碗汤',
  '早上菜市场人真多',
  '中午酒店退房',
  '馅饼退掉，换两张拉丝饼',
  '中午两份羊肉饭送到公司',
  '想死你们家的牛肉干了',
  // An order is no meal, though it may sound done with.
  '手把肉来一份就完了',
  '羊肉饭一个饿得我手都哆嗦了',
  '给我整一份沙拉，一顿解决',
  '弄两份手把肉我俩分了',
])('%s tells of no meal', (text) => expect(spokenMeal(text)).toBeNull())
