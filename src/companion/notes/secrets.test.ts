import { expect, test } from 'vitest'
import { besideSecret } from './privacy'
import { partsOfSecret, requestsIn, tellsSecret } from './secrets'

test.each([
  '我把花瓶打碎了，别跟我妈说',
  '跟谁都不能说啊，我又抽烟了',
  '我考砸了还没告诉我爸',
  '头发是假的，你也别讲',
  '我辞职了，老婆问起来你就说我在加班',
  '这话你得烂在肚子里，我不是他亲生的',
  '我跟同桌好上了，你知我知',
  '他们都以为我去上班了，其实我在你们店里',
  '老公不知道，我报了六千的课',
  '这个月的奖金我没上交，你替我瞒着',
  '保密我怀孕了来碗羊肉汤',
  '我把车蹭了，别跟站长学',
  '房子卖了，家里谁问起来你都给我一问三不知',
  '我离了，别跟村里人扯',
  '别让孩子知道我病了',
  '帮我记下来妈妈的鞋三十七码，不能让她晓得',
  '箱子密码三六九，只能告诉我一个人',
])('%s tells a secret', (text) => {
  expect(tellsSecret(text)).toBe(true)
})

test.each([
  '别说，还真好吃',
  '别说了，快上菜',
  '别跟我说卖完了，我跑了三十里地来的',
  '告诉厨师别放辣',
  '告诉骑手别跟门卫说是外卖',
  '我妈不知道怎么点餐，你教教她',
  '不瞒你说，我一顿能吃三斤',
  '我感冒了，你别给我放冰',
  '我被裁员了，不知道怎么办',
  '别吱声，我听会儿收音机',
  '我要上台了，一个字都别往外蹦，六点提醒我给我妈回电话',
  '小嘴巴拉链拉上，我要一个酸奶',
  '我要穿婚纱了，一点奶茶你就凶我，别客气',
  '半个钟头别打岔，我念经',
  '你是我的闺蜜，嘴巴很严，会替我保守秘密',
  '别告诉别人',
])('%s tells none', (text) => {
  expect(tellsSecret(text)).toBe(false)
})

test.each([
  ['来份手把肉，我糖尿病偷着吃的，可别叫我闺女晓得', '来份手把肉'],
  ['我跟儿子说吃过了其实没吃你别跟他讲给我来个馅饼', '给我来个馅饼'],
  ['冰奶茶少糖我没去补课别把我卖了', '冰奶茶少糖'],
  ['我怀孕了谁都别说，羊肉粥有没有？', '羊肉粥有没有'],
  ['包间坐得下十四个人不，我给我妈过六十，谁都别说', '包间坐得下十四个人不'],
  // What may hold the secret stays with it.
  ['我养了只仓鼠，别告诉宿管，仓鼠能吃炒米吗', ''],
  ['店下个月就关了，伙计们还蒙在鼓里，给他们订十份包子', ''],
  ['找到一份工作，还没跟家里说', ''],
  ['查出来个肉瘤，先瞒着我妈', ''],
  ['我怀孕了，别让你们后台知道，来碗奶茶', ''],
])('of %s only this may leave: %s', (text, asked) => {
  expect(besideSecret(text).asked).toBe(asked)
})

test('the rest reads as it was said', () => {
  expect(besideSecret('我考砸了。来碗面，多放辣，别告诉我妈！').kept).toBe('我考砸了。别告诉我妈')
})

test('what stays with a secret is still named', () => {
  expect(requestsIn('店下个月就关了，伙计们还蒙在鼓里，给他们订十份包子')).toEqual(['给他们订十份包子'])
})

test('a long text without marks is read quickly', () => {
  const start = performance.now()
  for (const words of ['别跟我妈', '他她以为其实', '我俺咱说']) partsOfSecret(words.repeat(1000))
  expect(performance.now() - start).toBeLessThan(1000)
})
