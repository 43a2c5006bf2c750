/*
 * Runs `withoutAddress` over sentences that ask for a meal to be brought or posted, and over
 * others that merely mention a place or refuse it.
 */
import { expect, test } from 'vitest'
import { menu } from '../seed/menu'
import { withoutAddress } from './address'
import { formulas } from './formula'

const { dish } = formulas(menu)

test.each([
  ['两份羊肉饭，尽快送到花园街23号', '外送', '花园街23号'],
  ['两份羊肉饭六点前送到国际中心C座801', '外送', '国际中心C座801'],
  ['我走不开，帮我送到协和医院住院部', '外送', '协和医院住院部'],
  ['来份薯条，送过去，花园街23号，到了打电话', '外送', '花园街23号，到了打电话'],
  ['来份薯条 送到花园街23号 老人腿脚不好 敲门多等会儿', '外送', '花园街23号，敲门多等会儿'],
  ['来斤炒米，寄给我爸，地址石家庄市中山路8号', '走快递', '石家庄市中山路8号'],
  ['来斤炒米，快递到张江路100号', '走快递', '张江路100号'],
  ['来份薯条，送到我们公司', '外送', '我们公司'],
  ['今天送到公司，来份薯条', '外送', '公司'],
  ['来份薯条，送我妈家', '外送', '我妈家'],
  ['我还在单位呢，来份薯条送过来', '外送', '单位'],
  ['来份薯条，送到9号楼，别送到8号楼', '外送', '9号楼'],
  ['送薯条吗', '', undefined],
  ['来份薯条，送到三号座', '', undefined],
  ['来份薯条，别送到花园街23号', '', undefined],
  ['昨天送到花园街23号的汤洒了', '', undefined],
  ['来份薯条，我把孩子送到实验小学', '', undefined],
  ['来份薯条，等会儿我送到花园街23号', '', undefined],
])('%s: %s %s', (said, way, place) => {
  const { text, address } = withoutAddress(said, dish)
  // The way is read back from the text, where it took the place of the address. `''` and
  // `undefined` mean that nothing was taken out.
  expect([/外送|走快递/.exec(text)?.[0] ?? '', address?.address]).toEqual([way, place])
})
