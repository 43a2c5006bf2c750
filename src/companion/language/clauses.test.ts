import { expect, test } from 'vitest'
import { withPausesMarked } from './clauses'

test.each([
  ['别烦了 叫我老马 来份薯条', '别烦了，叫我老马，来份薯条'],
  ['一宿没睡 七点二十叫我', '一宿没睡，七点二十叫我'],
  ['刚跑完五公里 七十一公斤 好累', '刚跑完五公里，七十一公斤，好累'],
  ['叫我糖糖就好～羊肉汤里放香菜吗', '叫我糖糖就好，羊肉汤里放香菜吗'],
  // These go on behind the blank.
  ['来份奶 茶', '来份奶 茶'],
  ['羊肉串 十串', '羊肉串 十串'],
  ['三点～五点不在家', '三点～五点不在家'],
  ['体重 65 公斤', '体重 65 公斤'],
  ['送到 阳光小区 3号楼', '送到 阳光小区 3号楼'],
  ['我妈60 我34', '我妈60，我34'],
  ['WiFi密码 lanhe 客厅', 'WiFi密码 lanhe 客厅'],
])('%s', (said, marked) => expect(withPausesMarked(said)).toBe(marked))
