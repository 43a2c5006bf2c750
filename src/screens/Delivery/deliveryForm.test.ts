import { expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import type { HoldState } from '@/services/listening/holdToTalk'
import { bookKeyFor, changeBook, loadBook } from '@/services/ordering/addressBook'
import { createDeliveryForm } from './deliveryForm'

const MEMBER = { id: '7', name: '牧民', phone: '138****8000', phone_full: '13800138000' }
const ZHANG = { contact: '张三', phone: '13812345678', address: '阳光小区3号楼', addr: '阳光小区3号楼' }
const LI = { contact: '李四', phone: '13912345678', address: '幸福路88号院', addr: '幸福路88号院' }

const stored = async (user: { id: string } | null) => JSON.parse((await storage.get(bookKeyFor(user))) ?? '[]')
const keep = (user: { id: string } | null, ...book: object[]) => storage.set(bookKeyFor(user), JSON.stringify(book))
const settle = () => new Promise((resolve) => setTimeout(resolve, 5))

function openForm() {
  const effects = {
    loadBook,
    changeBook,
    parseDeliveryRemote: vi.fn(async (): Promise<unknown> => ({ ok: false })),
    checkDeliveryRange: vi.fn(async (): Promise<unknown> => ({ ok: true })),
    hold: {
      getSnapshot: (): HoldState => 'recording',
      press: vi.fn(async (): Promise<'recording' | 'early' | 'denied' | 'dropped'> => 'recording'),
      release: vi.fn(async (): Promise<string | null> => ''),
      cancel: vi.fn(),
    },
  }
  const form = createDeliveryForm(effects)
  const say = async (text: string) => {
    effects.hold.release.mockResolvedValueOnce(text)
    await form.press(500)
    await form.lift()
    return form.getSnapshot()
  }
  const type = ({ contact, phone, address }: typeof ZHANG) => {
    form.type('contact', contact)
    form.type('phone', phone)
    form.type('address', address)
  }
  return { effects, form, say, type, state: form.getSnapshot }
}

test('what is known fills empty fields: the last order, then the book, then the member', async () => {
  await keep(MEMBER, LI)
  const { form, state } = openForm()
  form.follow(MEMBER, null)
  await settle()
  expect(state()).toMatchObject({ contact: '李四', phone: LI.phone, address: LI.address })

  const second = openForm()
  second.form.type('contact', '王')
  second.form.type('contact', '')
  second.form.follow(MEMBER, { ...ZHANG, contact: '' })
  await settle()
  expect(second.state()).toMatchObject({ contact: '牧民', phone: ZHANG.phone, address: ZHANG.address })
})

test('another user gets an empty form and a book of their own', async () => {
  await keep(null, ZHANG)
  await keep(MEMBER, LI)
  const { effects, form, say, state } = openForm()
  form.follow(null, null)
  await settle()
  expect(state().book).toMatchObject([ZHANG])

  // A sentence and a confirmation that were on their way belong to the one who left.
  let answer = (_range: unknown) => {}
  effects.checkDeliveryRange.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  effects.parseDeliveryRemote.mockImplementationOnce(async () => {
    form.follow(MEMBER, null)
    expect(state()).toMatchObject({ contact: '', phone: '', address: '', book: [], filling: false })
    return { ok: true, address: '别人家' }
  })
  const confirmed = form.confirm('delivery')
  await say('地址别人家')
  answer({ ok: true })
  expect(await confirmed).toBeNull()
  await settle()
  expect(state()).toMatchObject({
    contact: '李四',
    phone: LI.phone,
    address: LI.address,
    book: [LI],
    confirming: null,
  })
  expect(await stored(MEMBER)).toEqual([LI])
  expect(await stored(null)).toEqual([ZHANG])
})

test('the book keeps the five newest doors', async () => {
  const others = [1, 2, 3, 4].map((number) => ({ ...LI, address: `幸福路${number}号院` }))
  await keep(null, ...others, ZHANG)
  const { form, type } = openForm()
  form.follow(null, null)
  await settle()
  type({ ...ZHANG, contact: '张三丰' })
  expect(await form.confirm('shipping')).toEqual({ ...ZHANG, contact: '张三丰' })
  type({ ...ZHANG, phone: LI.phone })
  await form.confirm('shipping')
  const book = await stored(null)
  expect(book.map(({ contact, phone }: typeof ZHANG) => `${contact} ${phone}`)).toEqual([
    '张三 13912345678',
    '张三丰 13812345678',
    '李四 13912345678',
    '李四 13912345678',
    '李四 13912345678',
  ])
})

test('a book that the phone does not give now is not written over', async () => {
  await keep(null, ZHANG)
  const { form, type } = openForm()
  const get = vi.spyOn(storage, 'get').mockRejectedValue(new Error('busy'))
  form.follow(null, null)
  type(LI)
  expect(await form.confirm('delivery')).toEqual(LI)
  get.mockRestore()
  expect(await stored(null)).toEqual([ZHANG])
})

test.each([
  [{ contact: ' ' }, '告诉骑手怎么称呼您，填一下收货人。'],
  [{ phone: '12812345678' }, '手机号要填 11 位，骑手到了才能联系您。'],
  [{ address: '幸福路8' }, '地址再写详细一点，至少到小区、楼栋或门牌。'],
])('%o is not enough', async (part, status) => {
  const { form, type, state } = openForm()
  type({ ...ZHANG, ...part })
  expect(await form.confirm('delivery')).toBeNull()
  expect(state().status).toBe(status)
})

test('only a clear "no" of the server keeps an address out, and a second press waits for the first', async () => {
  const { effects, form, type, state } = openForm()
  type(ZHANG)
  effects.checkDeliveryRange.mockResolvedValueOnce({ ok: false })
  expect(await Promise.all([form.confirm('delivery'), form.confirm('delivery')])).toEqual([null, null])
  expect(effects.checkDeliveryRange).toHaveBeenCalledOnce()
  expect(state().status).toBe('这个地址超出配送范围了——可以到店自取，或问岚禾"原野鲜送"寄到家。')

  effects.checkDeliveryRange.mockRejectedValueOnce(new Error('no network'))
  expect(await form.confirm('delivery')).toEqual(ZHANG)
})

test('an address that is corrected while the old one is checked is saved by the next press', async () => {
  const { effects, form, type, state } = openForm()
  type(ZHANG)
  let answer = (_range: unknown) => {}
  effects.checkDeliveryRange.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const first = form.confirm('delivery')
  type(LI)
  expect(state().confirming).toBeNull()
  const second = form.confirm('delivery')
  answer({ ok: false })
  expect(await Promise.all([first, second])).toEqual([null, LI])
  expect(state().status).toBe('')
})

test('what was said fills, adds, empties or keeps', async () => {
  const { effects, say, type } = openForm()
  type(ZHANG)
  expect(await say('2单元501')).toMatchObject({ address: '阳光小区3号楼，2单元501' })
  expect(await say('收货人张三，收件人李四')).toMatchObject({
    contact: '',
    phone: ZHANG.phone,
    status: '收货人没听清或出现多个候选。请再按住单独说，或点输入框手动确认。',
  })
  expect((await say('地址不用改')).status).toBe('已自动填：原地址保持不变。上面的输入框都可以点开手动修改。')
  expect(await say('地址还没定')).toMatchObject({ address: '', phone: ZHANG.phone })
  expect((await say('')).status).toBe('岚禾没听清，再说一遍？')
  expect((await say('今天天气不错')).status).toMatch(/^岚禾没听出收货信息/)

  effects.parseDeliveryRemote.mockResolvedValueOnce({ ok: true, contact: '', phone: '', address: '幸福路88号' })
  expect(await say('收货人张三，收件人李四')).toMatchObject({ address: '幸福路88号', phone: ZHANG.phone })
})

test.each([
  ['地址加上3层', '锦绣江南2号楼3层501'],
  ['从东门进', '锦绣江南2号楼501，从东门进'],
  ['送到楼下，我来拿', '锦绣江南2号楼501，送到楼下，我来拿'],
  ['房间号改成502', '锦绣江南2号楼502'],
  ['不是2号楼，是3号楼', '锦绣江南3号楼501'],
  ['楼号错了，应该是3号楼，其他不变', '锦绣江南3号楼501'],
  ['改成幸福路8号院2号楼301', '幸福路8号院2号楼301'],
  ['今天不在家，送到育才小学', '育才小学'],
  ['家住紫荆华庭，收货人李四', '紫荆华庭'],
  ['送到加油站', '加油站'],
  ['别送到学校', '锦绣江南2号楼501'],
  ['送到小区东门', '锦绣江南2号楼501，送到小区东门'],
  ['送到传达室', '锦绣江南2号楼501，送到传达室'],
  ['地址写成3号楼', '锦绣江南3号楼501'],
  ['地址写详细点，3单元', '锦绣江南2号楼3单元501'],
  ['地址后面写上靠近地铁站', '锦绣江南2号楼501，靠近地铁站'],
  ['地址跟上次一样', '锦绣江南2号楼501'],
  ['地址没问题吧', '锦绣江南2号楼501'],
  ['大概几点送到', '锦绣江南2号楼501'],
  ['收件人改一下，李四', '锦绣江南2号楼501'],
  ['502', '锦绣江南2号楼502'],
  ['3号楼，1504', '锦绣江南3号楼1504'],
  ['有门禁，2580', '锦绣江南2号楼501，有门禁，2580'],
  ['取件码 5521', '锦绣江南2号楼501，取件码 5521'],
  ['放快递柜8号柜', '锦绣江南2号楼501，放快递柜8号柜'],
  ['家里有狗，别敲门', '锦绣江南2号楼501，家里有狗，别敲门'],
  ['前门大街12号', '前门大街12号'],
  ['人民医院住院部6楼32床', '人民医院住院部6楼32床'],
  ['送去学校，实验小学东门', '实验小学东门'],
  ['今天下雨路滑', '锦绣江南2号楼501'],
  ['发票抬头写公司', '锦绣江南2号楼501'],
])('beside an address that is there, "%s" leaves %s', async (said, address) => {
  const { form, say, type } = openForm()
  type({ ...ZHANG, address: '锦绣江南2号楼501' })
  expect(await say(said)).toMatchObject({ address, phone: ZHANG.phone })
  expect(form.getSnapshot().contact).toBe(said.includes('李四') ? '李四' : '张三')
})

test.each([
  ['', '我在协和医院 住院部三楼 我值班呢', '协和医院，住院部三楼'],
  ['', '我在公司，送到软件园二期3号楼', '软件园二期3号楼'],
  ['', '我们一家子在海天宾馆三零六房间', '海天宾馆三零六房间'],
  ['盛乐镇东头村26号', '是西头村 你听错啦', '盛乐镇西头村26号'],
  ['实验小学东门', '老师让改到西门，东门在修路', '实验小学西门，东门在修路'],
  ['南校区12号宿舍楼416', '我搬去15号楼了', '南校区15号宿舍楼416'],
  ['协和医院9楼23床', '换床了，床号是8', '协和医院9楼8床'],
  ['协和医院急诊楼2楼', '送到急诊门口', '协和医院急诊楼2楼，送到急诊门口'],
  ['工业园区3号厂房二楼', '我在三楼，二楼是仓库', '工业园区3号厂房三楼'],
  ['海亮广场B座1806', '放门口就行 我在洗澡', '海亮广场B座1806，放门口就行，我在洗澡'],
  // Speech without marks, and clauses that only tell why.
  ['实验小学东门', '东门锁着呢走西门哇', '实验小学西门，东门锁着呢'],
  ['绿地中心3号楼1505', '甭往家送了我补身份证呢西街派出所大厅', '西街派出所大厅'],
  // What is wrong may be anything that stands in the address.
  ['巴彦嘎查宝音家', '不是宝音，是宝音图，俩人呢', '巴彦嘎查宝音图家'],
  ['锦绣家园3号楼501', '不是五零一是五零四', '锦绣家园3号楼504'],
  ['阳光里8号楼402', '把四零二抹了吧 放前台', '阳光里8号楼，放前台'],
  ['开发区纬三路电子厂', '纬三路改成经三路', '开发区经三路电子厂'],
  ['幸福里18号', '是幸福路，不是幸福里', '幸福路18号'],
  ['金桂小区12号楼401', '四楼没错，不过是402，我手滑了', '金桂小区12号楼402'],
  ['光明小区9号楼501', '忘了写单元了 四单元', '光明小区9号楼四单元501'],
  // In doubt the address stays, and the rider reads the words.
  ['石羊桥路61号', '路名差一个字 石羊桥东路', '石羊桥路61号，路名差一个字，石羊桥东路'],
  ['农贸市场36号摊位', '你给我整反了 六十三', '农贸市场36号摊位，你给我整反了，六十三'],
  ['海亮广场B座1806', '前面加上回民区', '海亮广场B座1806，前面加上回民区'],
  ['石桥镇王家湾村', '王家湾有两个，我们是青山镇那个', '石桥镇王家湾村，王家湾有两个，我们是青山镇那个'],
  ['市体育馆', '体育馆太大了，我在羽毛球馆门口', '市体育馆，体育馆太大了，我在羽毛球馆门口'],
  ['悦来客栈206', '我订的是古城店 选错了 房号没错', '悦来客栈206，我订的是古城店，选错了'],
  ['汉庭酒店8312', '换到隔壁如家了 房间206', '汉庭酒店8312，换到隔壁如家了，房间206'],
  ['星光花园9栋501', '小区旁边就是人民公园', '星光花园9栋501，小区旁边就是人民公园'],
  ['春晖旅馆207', '老板娘不让外人上楼 搁柜台 说是小周的', '春晖旅馆207，老板娘不让外人上楼，搁柜台，说是小周的'],
  ['农贸市场18号摊位', '十八号是卖鱼的，我卖豆腐，二十八', '农贸市场18号摊位，十八号是卖鱼的，我卖豆腐，二十八'],
  // What is told of another time, or of somebody else, changes nothing.
  ['向阳小区6号楼402', '下个月就搬七号楼去了，这回还送这儿', '向阳小区6号楼402'],
  ['凤凰山庄15栋', '去年有个小伙子愣是给我送到十六栋去了 笑死个人', '凤凰山庄15栋'],
  ['南湖花园6号楼301', '我表弟住天通小区，让他也尝尝', '南湖花园6号楼301'],
  ['南湖花园6号楼301', '后天去上海出差，住全季酒店', '南湖花园6号楼301'],
  ['民族大学图书馆', '我们挪去体育馆排节目了', '民族大学图书馆，我们挪去体育馆排节目了'],
  ['南湖市场2排16号', '是南河，河水的河，不是湖', '南湖市场2排16号，是南河，河水的河不是湖'],
  ['和平小区3栋502', '小区名字写错啦，是和苑，草字头那个苑', '和平小区3栋502，小区名字写错啦，是和苑，草字头那个苑'],
  ['金桥大厦12层', '再往上一层', '金桥大厦12层，再往上一层'],
  ['梧桐路9号7幢303', '搬家啦 现在枫林小区 二十栋一单元', '枫林小区，二十栋一单元'],
  ['', '四季酒店 不对 四海酒店', '四海酒店'],
  ['世纪花园，五号楼，801', '不对是六号楼', '世纪花园，六号楼，801'],
  ['锦绣江南2号楼501', '不对是南湖花园3号楼', '南湖花园3号楼'],
  // No part of the address gets lost.
  ['', '我在金桥开发区 那个万达旁边的小区', '金桥开发区，万达旁边的小区'],
  ['万达旁边的小区', '就是世纪花园 五号楼', '万达旁边的小区，五号楼，就是世纪花园'],
  ['幸福里，3号楼，501', '送到3号楼门口', '幸福里，3号楼，501，送到3号楼门口'],
  ['幸福里，12号楼，501', '12', '幸福里，12号楼，501，12'],
  ['锦绣江南2号楼501', '送到楼下超市', '锦绣江南2号楼501，送到楼下超市'],
  ['农贸市场水产区12号', '不是水产区，是蔬菜区', '农贸市场蔬菜区12号'],
  // Words of the sentence are no part of a new address.
  ['光华大厦2203', '全不要了重新写石桥镇卫生院药房', '石桥镇卫生院药房'],
  // Talk is no part of it.
  ['恒大名都18号楼2401', '这小区停车可费劲了，我天天转八圈儿', '恒大名都18号楼2401'],
  ['师大家属院3号楼102', '改成103吧……哦不用改，102是对的', '师大家属院3号楼102'],
])('the address %s and "%s" make %s', async (before, said, address) => {
  const { say, type } = openForm()
  type({ ...ZHANG, address: before })
  expect(await say(said)).toMatchObject({ address })
})

test('the form tells whether a remark changed the address, only added to it, or was not understood', async () => {
  const { say, type } = openForm()
  type({ ...ZHANG, address: '陶园小区4号楼101' })
  expect((await say('这骆驼还会说话呢')).status).toMatch(/^岚禾没听出收货信息/)
  expect((await say('换个地址')).status).toMatch(/^岚禾没听出收货信息/)
  expect((await say('门铃坏了')).status).toMatch(/^已自动填：原地址后面的补充。/)
  expect((await say('是5号楼')).status).toMatch(/^已自动填：地址。/)
})

test('what one remark added is neither changed nor said again by the next', async () => {
  const { say, type } = openForm()
  type({ ...ZHANG, address: '锦绣江南2号楼501' })
  expect(await say('取件码 5521')).toMatchObject({ address: '锦绣江南2号楼501，取件码 5521' })
  expect(await say('房间号改成502，放门口')).toMatchObject({ address: '锦绣江南2号楼502，取件码 5521，放门口' })
  const said = '锦绣江南2号楼502，取件码 5521，别放门口，取件码改成5522'
  expect(await say('别放门口，取件码改成5522')).toMatchObject({ address: said })
  expect(await say('别放门口，取件码改成5522')).toMatchObject({ address: said })
})

test.each([
  ['小区名字写错啦', '张三'],
  ['收货人写李四就行 放门口', '李四'],
  ['我叫李四 住三楼', '李四'],
])('"%s" makes %s the one who gets the meal', async (said, contact) => {
  const { say, type } = openForm()
  type(ZHANG)
  expect((await say(said)).contact).toBe(contact)
})

test('the right number behind a wrong one is a phone number, and no door', async () => {
  const { say, type } = openForm()
  type({ ...ZHANG, address: '锦绣江南2号楼501' })
  const heard = await say(`地址是对的，电话错了，${LI.phone}`)
  expect(heard).toMatchObject({ address: '锦绣江南2号楼501', phone: LI.phone })
})

test('every field typed into meanwhile keeps what was typed', async () => {
  const { effects, form, say, type } = openForm()
  effects.parseDeliveryRemote.mockImplementationOnce(async () => type(LI))
  expect(await say('收货人张三，电话13812345678')).toMatchObject({
    contact: '李四',
    status: '识别期间您已经手动修改，岚禾保留了手填内容，没有覆盖。',
  })
  expect(form.getSnapshot().filling).toBe(false)
})

test('a microphone that is refused or does not start is told, and the next press works', async () => {
  const { effects, form, say, state } = openForm()
  effects.hold.press.mockResolvedValueOnce('denied')
  await form.press(500)
  expect(state().status).toBe('麦克风没授权，那就在框里打字补吧。')
  effects.hold.press.mockRejectedValueOnce(new Error('recorder busy'))
  await form.press(500)
  expect(state().status).toBe('麦克风起不来（录音没能开始），在框里打字也行。')
  expect((await say('收货人张三')).contact).toBe('张三')
})
