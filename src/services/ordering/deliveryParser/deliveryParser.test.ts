import { expect, test } from 'vitest'
import { mergeDeliveryAddress, type ParsedDeliverySpeech, parseDeliverySpeech } from './deliveryParser'

const NOTHING: ParsedDeliverySpeech = {
  contact: '',
  contactMentioned: false,
  phone: '',
  phoneMentioned: false,
  address: '',
  addressAction: 'none',
  addressMode: 'append',
}

/** What was said, with everything that follows from the values that are given. */
const heard = (given: Partial<ParsedDeliverySpeech>): ParsedDeliverySpeech => ({
  ...NOTHING,
  contactMentioned: Boolean(given.contact),
  phoneMentioned: Boolean(given.phone),
  addressAction: given.address ? 'apply' : 'none',
  addressMode: given.address ? 'replace' : 'append',
  ...given,
})

const phone = '13812345678'
const phoneMentioned = true
const contactMentioned = true
const addressMode = 'append'

test.each<[string, Partial<ParsedDeliverySpeech>]>([
  [
    '收货人张三，电话13812345678，地址阳光小区3号楼2单元501',
    { contact: '张三', phone, address: '阳光小区3号楼2单元501' },
  ],
  ['我叫李四 手机一三八一二三四五六七八 送到幸福路88号', { contact: '李四', phone, address: '幸福路88号' }],
  ['电话138 1234 5678 收件人王五 家住和平街5号院', { contact: '王五', phone, address: '和平街5号院' }],
  ['手机号码：139 8765 4321，我的地址是幸福路88号2单元', { phone: '13987654321', address: '幸福路88号2单元' }],
  ['电话13812345678三号楼二单元', { phone, address: '三号楼二单元', addressMode }],
  ['电话138123456783号楼，收货人张三', { contact: '张三', phoneMentioned }],
  ['3号楼2单元', { address: '3号楼2单元', addressMode }],
  ['送到后打电话', { address: '到了打电话', addressMode }],
  ['请帮我送到门口', { address: '门口', addressMode }],
  ['把外卖送到公司前台', { address: '公司前台' }],
  ['地址不对，改成幸福花园8栋', { address: '幸福花园8栋' }],
  ['不是3号楼是5号楼', { address: '5号楼' }],
  ['不是3号楼，是5号楼', { address: '5号楼', addressMode }],
  ['原来的地址不对，是幸福花园8栋', { addressAction: 'clear' }],
  ['地址还没定', { addressAction: 'clear' }],
  ['先不填地址', { addressAction: 'clear' }],
  ['不知道送哪', { addressAction: 'clear' }],
  ['别送到这个地址了', { addressAction: 'clear' }],
  ['地址不用改', { addressAction: 'keep' }],
  ['还是原来的地址', { addressAction: 'keep' }],
  ['手机号我忘了', { phoneMentioned }],
  ['13812345678错了', { phoneMentioned }],
  ['姓名张三，手机13812345678错了，地址幸福路1号', { contact: '张三', phoneMentioned, address: '幸福路1号' }],
  ['电话13812345678或者13912345678', { phoneMentioned }],
  ['一三八一二三四五六七八', { phone }],
  ['电话138  1234 5678', { phoneMentioned }],
  ['1381234', { phoneMentioned }],
  ['收货人张三，收件人李四', { contactMentioned }],
  ['收货人张三或者李四，电话13812345678', { contactMentioned, phone }],
  ['收货人不是张三，是李四', { contact: '李四' }],
  ['收货人改成李四', { contact: '李四' }],
  ['我是张三，电话13812345678', { contactMentioned, phone }],
  ['张三 13812345678 阳光小区', { phone, address: '张三 阳光小区' }],
  [' \n ', {}],

  // A correction belongs to the field that it corrects.
  ['手机号改成13912345678', { phone: '13912345678' }],
  ['手机号改成13912345678，3号楼2单元', { phone: '13912345678', address: '3号楼2单元', addressMode }],
  ['手机号换了，改成13912345678', { phone: '13912345678' }],
  ['电话不对，应该是13912345678', { phone: '13912345678' }],
  ['电话不对', { phoneMentioned }],
  ['手机号不是13812345678，是13912345678，3号楼', { phoneMentioned, address: '3号楼', addressMode }],
  ['收货人错了，改成李四，3号楼', { contact: '李四', address: '3号楼', addressMode }],
  ['收货人改成李四 地址幸福路8号', { contact: '李四', address: '幸福路8号' }],
  ['电话不用改，姓名也不变，地址改成幸福路8号', { address: '幸福路8号' }],
  ['麻烦把收货人改成李四', { contact: '李四' }],
  ['把地址改到幸福路8号', { address: '幸福路8号' }],
  ['改一下地址，幸福花园8栋', { address: '幸福花园8栋' }],
  ['地址不对，改成幸福花园8栋，放门口。', { address: '幸福花园8栋，放门口' }],
  ['不是3号楼是5号楼。', { address: '5号楼' }],
  [
    '地址阳光小区3号楼，不是临街那栋，是里面那栋，到了打电话',
    { address: '阳光小区3号楼，不是临街那栋，是里面那栋，到了打电话' },
  ],
  ['地址阳光小区3号楼，不是临街那栋，是里面那栋', { address: '阳光小区3号楼，不是临街那栋，是里面那栋' }],
  ['不是3号楼，是5号楼，到了打电话', { address: '不是3号楼，是5号楼，到了打电话', addressMode }],

  // What stays as it is changes no field.
  ['地址和电话都不用改', { addressAction: 'keep' }],
  ['收货人和地址不变', { addressAction: 'keep' }],
  ['电话、地址跟收货人都还是原来的', { addressAction: 'keep' }],
  ['收货人和地址都不变，电话改成13912345678', { phone: '13912345678', addressAction: 'keep' }],

  // "When it is there" is no place, and a place is no moment.
  ['送到了给我打电话', { address: '到了给我打电话', addressMode }],
  ['送到之后打电话', { address: '到了打电话', addressMode }],
  ['送到了放门口', { address: '到了放门口', addressMode }],
  ['送到之后按门铃', { address: '到了按门铃', addressMode }],
  ['麻烦送到以后放在门口的鞋柜上，别打扰邻居', { address: '到了放在门口的鞋柜上，别打扰邻居', addressMode }],
  ['送到了放小区门口', { address: '到了放小区门口', addressMode }],
  ['外卖送到了找不到就打电话', { address: '到了找不到就打电话', addressMode }],
  ['送到了没有零钱就扫码', { address: '到了没有零钱就扫码', addressMode }],
  ['送到了打电话，地址幸福路88号', { address: '到了打电话，幸福路88号' }],
  ['地址阳光小区3号楼，送到时打电话', { address: '阳光小区3号楼，到了打电话' }],
  ['送到时代广场', { address: '时代广场' }],
  ['送到幸福路88号没有门禁', { address: '幸福路88号没有门禁' }],
  ['把外卖送到后门', { address: '后门' }],
  ['到了打电话不用敲门', { address: '到了打电话不用敲门', addressMode }],
  ['3号楼，到了叫我一声，电话一下', { address: '3号楼，到了叫我一声，电话一下', addressMode }],

  // A name beside the number is the receiver's, and no place is.
  ['送到幸福路88号，张三，13812345678', { contact: '张三', phone, address: '幸福路88号' }],
  ['送到幸福路88号，13812345678，李女士收', { contact: '李女士', phone, address: '幸福路88号' }],
  ['送到幸福路88号，陆家嘴，13812345678', { phone, address: '幸福路88号，陆家嘴' }],
  ['送到幸福路88号，13812345678，姜不要', { phone, address: '幸福路88号，姜不要' }],
  ['送到幸福路88号，幺三八，零零幺三，八洞洞两', { phone: '13800138002', address: '幸福路88号' }],
  ['送到幸福路88号1501，138 1234 5678，高家堡', { phone, address: '幸福路88号1501，高家堡' }],

  // What was taken out ends the field before it.
  ['收货人张三 13812345678 阳光小区3号楼2单元501', { contact: '张三', phone, address: '阳光小区3号楼2单元501' }],
  ['收货人欧阳  娜娜，电话13812345678', { contact: '欧阳 娜娜', phone }],
  ['收货人改成欧阳  娜娜', { contact: '欧阳娜娜' }],
  ['我叫李四 手机号码是 +86 138 1234 5678', { contact: '李四', phone }],
  ['我的电话是13812345678，然后送到金桥小区东门', { phone, address: '金桥小区东门' }],
  ['电话13812345678，麻烦帮我把外卖送到幸福路88号。', { phone, address: '幸福路88号' }],
])('%s', (said, expected) => {
  expect(parseDeliverySpeech(said)).toEqual(heard(expected))
})

test.each([
  ['阳光小区3号楼', '3号楼2单元', '阳光小区3号楼2单元'],
  ['阳光小区3号楼', '放门口', '阳光小区3号楼，放门口'],
  ['幸福路8', '8号', '幸福路8，8号'],
  ['阳光小区3号楼2单元', '2单元', '阳光小区3号楼2单元'],
  ['3号楼', '阳光小区3号楼', '阳光小区3号楼'],
  ['', '，放门口。', '放门口'],
  ['，阳光小区；', '；3号楼', '阳光小区，3号楼'],
])('"%s" and "%s"', (old, add, merged) => {
  expect(mergeDeliveryAddress(old, add)).toBe(merged)
})

test('a text of any length is read at once', () => {
  const parts = [' ', '电话', '电话13812345678', '一', '不要', '地址不对', '请 ', '收货人 ', '张三 ', '，', '\n']
  const started = performance.now()
  for (const part of parts) {
    const long = part.repeat(50_000 / part.length)
    parseDeliverySpeech(`${long}x`)
    parseDeliverySpeech(`电话13812345678${long}x`)
  }
  // Two seconds or so on a slow machine; a pattern that runs away takes minutes.
  expect(performance.now() - started).toBeLessThan(15_000)
})
