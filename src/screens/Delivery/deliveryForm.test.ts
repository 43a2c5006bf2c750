/*
 * Runs the form store through whole user actions and checks the fields, the status line and what
 * ends up in storage. The address book is the real one over the storage module, while the server
 * calls and the recorder are mocks that single tests override for one call. A test opens a form,
 * types or follows a user, then speaks or confirms. Storage is shared between forms, so tests that
 * depend on a book write it first.
 */
import { expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import type { HoldState } from '@/services/listening/holdToTalk'
import { bookKeyFor, changeBook, loadBook } from '@/services/ordering/addressBook'
import { createDeliveryForm } from './deliveryForm'

/**
 * Of this member the tests expect only the name in the form, and only where nothing else gives
 * one.
 */
const MEMBER = { id: '7', name: '牧民', phone: '138****8000', phone_full: '13800138000' }
/**
 * Both address keys hold the same text: the tests type address alone, and confirm has to return
 * addr as well.
 */
const ZHANG = { contact: '张三', phone: '13812345678', address: '阳光小区3号楼', addr: '阳光小区3号楼' }
const LI = { contact: '李四', phone: '13912345678', address: '幸福路88号院', addr: '幸福路88号院' }

/**
 * Reads the storage itself rather than through loadBook, so it shows what was really written. A
 * missing key counts as an empty book.
 */
const stored = async (user: { id: string } | null) => JSON.parse((await storage.get(bookKeyFor(user))) ?? '[]')
const keep = (user: { id: string } | null, ...book: object[]) => storage.set(bookKeyFor(user), JSON.stringify(book))
/**
 * Nothing awaits the loading that follow starts, so a short wait lets the stored book arrive.
 */
const settle = () => new Promise((resolve) => setTimeout(resolve, 5))

/**
 * By default the remote parser finds nothing and each address is in range, so a test sees what the
 * form makes of a sentence by itself.
 */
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
  // The text is queued for the next release before the button goes down. There is no move in
  // between, so the hold counts as a plain press and lift, and the returned state is the one after
  // filling.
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
  // Tests call state without its object, so getSnapshot must not depend on "this".
  return { effects, form, say, type, state: form.getSnapshot }
}

test('what is known fills empty fields: the last order, then the book, then the member', async () => {
  await keep(MEMBER, LI)
  const { form, state } = openForm()
  form.follow(MEMBER, null)
  await settle()
  expect(state()).toMatchObject({ contact: '李四', phone: LI.phone, address: LI.address })

  // A field typed into and emptied again counts as empty and may be filled. The last order has no
  // name here, and the member's name fills it, not 李四 from the stored book.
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
  // The range check is left open on purpose: the confirmation starts for the first user and is
  // answered only after the parser mock has switched to the member.
  effects.checkDeliveryRange.mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  effects.parseDeliveryRemote.mockImplementationOnce(async () => {
    form.follow(MEMBER, null)
    expect(state()).toMatchObject({ contact: '', phone: '', address: '', book: [], filling: false })
    return { ok: true, address: '别人家' }
  })
  const confirmed = form.confirm('delivery')
  await say('地址别人家')
  answer({ ok: true })
  // The late yes must not confirm or save anything for the new user; both books are compared below
  // to show it.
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

// Phone and address together make a door; the name doesn't. 张三丰 takes the place of 张三 at the same
// door, so five entries stay five. The same address with another phone is a new door, the sixth,
// and one 李四 falls out. The newest stands first.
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

// The input on the screen sets no limit, so confirm has to cut: 21 characters go in and 20 come
// out.
test('a name is cut where it is too long', async () => {
  const { form, type } = openForm()
  type({ ...ZHANG, contact: '张'.repeat(21) })
  expect(await form.confirm('shipping')).toMatchObject({ contact: '张'.repeat(20) })
})

// The meal can still be ordered, but saving a book that couldn't be read would replace 张三 with 李四
// alone. The mock is restored before the last check, because that check reads through the same
// function.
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

// Each row spoils one field of a valid form. The phone does have 11 digits, so its length alone
// isn't enough; the address has a road and a number but names no door clearly.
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
  // Both presses come before the first answer. They share one check and its refusal, so the server
  // is asked once.
  expect(await Promise.all([form.confirm('delivery'), form.confirm('delivery')])).toEqual([null, null])
  expect(effects.checkDeliveryRange).toHaveBeenCalledOnce()
  expect(state().status).toBe('这个地址超出配送范围了——可以到店自取，或问岚禾"原野鲜送"寄到家。')

  // A check that fails says nothing about the address, so the order goes on.
  effects.checkDeliveryRange.mockRejectedValueOnce(new Error('no network'))
  expect(await form.confirm('delivery')).toEqual(ZHANG)
})

// Typing frees the form from the running check, so the second press starts its own. The refusal
// belongs to the old address: the first call gives null and leaves no message, while the second
// returns 李四.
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

// A proposed place must name something findable before it is confirmed, and a later proposal
// doesn't replace typed text. A picked card is taken at its word: 老张修车铺 has no number and was just
// proposed in the same words, yet it is confirmed.
test('a place that no rider finds is not confirmed, and takes nobody’s typed or picked address away', async () => {
  const { form, state, type } = openForm()
  form.propose({ ...ZHANG, address: '我们公司楼下' })
  expect(await form.confirm('delivery')).toBeNull()
  expect(state().status).toMatch(/^地址再写详细一点/)
  type(LI)
  form.propose({ address: '我们公司楼下' })
  expect(state().address).toBe(LI.address)
  const shop = { ...LI, address: '老张修车铺', addr: '老张修车铺', ts: 1 }
  form.propose({ address: shop.address })
  form.pick(shop)
  expect(await form.confirm('delivery')).toMatchObject({ address: shop.address })
})

// The sentences build on one another. A unit and door are joined to the address, two different
// names empty only the name, and an undecided address empties only the address. Silence and small
// talk get different messages.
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

  // The remote answer settles the address, but its empty phone doesn't erase the one in the form.
  effects.parseDeliveryRemote.mockResolvedValueOnce({ ok: true, contact: '', phone: '', address: '幸福路88号' })
  expect(await say('收货人张三，收件人李四')).toMatchObject({ address: '幸福路88号', phone: ZHANG.phone })
})

// A stands for the place: 15 ways of speaking, 4 places and 2 starting addresses make 120 forms. A
// second entry in a row is the note for the rider that has to stay behind the address.
test.each([
  ['A'],
  ['我家在A'],
  ['麻烦送到A，谢谢'],
  ['送到A就可以了'],
  ['地址写错了，应该是A'],
  ['地址错了，送到A'],
  ['旧地址不对，是A'],
  ['原来的地址不对，是A'],
  ['地址搞错了，应该是A'],
  ['我在公司，送到A吧'],
  ['我搬家了，现在住A'],
  ['我是李四 电话13812345678 送到A'],
  ['A，要是没人接电话就放门口', '要是没人接电话就放门口'],
  ['放前台，地址改成A', '放前台'],
  ['A放门口', '放门口'],
])('"%s" gives a whole address', async (way, hint = '') => {
  for (const place of ['阳光小区3号楼2单元501', '幸福路88号', '锦绣江南十八号楼', '人民医院住院部6楼32床']) {
    // A whole new address replaces the old one with all its notes, so 取件码5521 must be gone
    // afterwards.
    for (const before of ['', '南湖花园9号楼701，取件码5521']) {
      const { say, type } = openForm()
      type({ ...ZHANG, address: before })
      expect((await say(way.replace('A', place))).address).toBe(hint ? `${place}，${hint}` : place)
    }
  }
})

// All rows start from 锦绣江南2号楼501. In "3号楼，1504" the building replaces 2号楼 and the door replaces
// 501; in "东区7栋" the building is replaced, while 东区 has no counterpart and goes behind. Wishes
// about the food are left out, notes for the rider are added.
test.each([
  // A part takes the place of the one like it.
  ['3号楼，1504', '锦绣江南3号楼1504'],
  ['502', '锦绣江南2号楼502'],
  ['502，不要香菜，放门口', '锦绣江南2号楼502，放门口'],
  ['房间号改成502', '锦绣江南2号楼502'],
  ['把501改成502', '锦绣江南2号楼502'],
  ['哎不对是502', '锦绣江南2号楼502'],
  ['不是2号楼，是3号楼', '锦绣江南3号楼501'],
  ['楼号错了，应该是3号楼，其他不变', '锦绣江南3号楼501'],
  ['地址写成3号楼', '锦绣江南3号楼501'],
  ['我搬去三号楼了', '锦绣江南三号楼501'],
  ['地址加上3层', '锦绣江南2号楼501，3层'],
  ['东区7栋', '锦绣江南7栋501，东区'],
  // Without a number, a place counts only as the new address.
  ['今天不在家，送到育才小学', '育才小学'],
  ['家住紫荆华庭，收货人李四', '紫荆华庭'],
  ['地址改成西头村', '西头村'],
  ['送到加油站', '加油站'],
  ['改成幸福路8号院2号楼301', '幸福路8号院2号楼301'],
  ['不对是南湖花园3号楼', '南湖花园3号楼'],
  ['前门大街12号', '前门大街12号'],
  ['盛乐镇 东头村26号', '盛乐镇东头村26号'],
  // Speech has few marks.
  ['不送家里了送到青山区富强路丽景苑5号楼2单元601他姓白', '青山区富强路丽景苑5号楼2单元601他姓白'],
  ['我搬家了现在住富强路12号院3号楼一楼东户', '富强路12号院3号楼一楼东户'],
  ['幸福路88号，阳光小区3号楼', '幸福路88号，阳光小区3号楼'],
  ['四季酒店 不对 四海酒店', '四海酒店'],
  ['到火车站了，5号楼', '锦绣江南2号楼501'],
  ['实验小学东门', '锦绣江南2号楼501'],
  ['别送到学校', '锦绣江南2号楼501'],
  ['后天去上海出差，住全季酒店', '锦绣江南2号楼501'],
  // What the rider is to know stands behind.
  ['从东门进', '锦绣江南2号楼501，从东门进'],
  ['送到楼下，我来拿', '锦绣江南2号楼501，楼下，我来拿'],
  ['送到小区东门', '锦绣江南2号楼501，小区东门'],
  ['有门禁，2580', '锦绣江南2号楼501，有门禁，2580'],
  ['取件码 5521', '锦绣江南2号楼501，取件码 5521'],
  ['地址没错，门禁码写错了，是2580', '锦绣江南2号楼501，门禁码改成2580'],
  ['放快递柜8号柜', '锦绣江南2号楼501，放快递柜8号柜'],
  ['家里有狗，别敲门', '锦绣江南2号楼501，家里有狗，别敲门'],
  ['别敲门宝宝睡着呢', '锦绣江南2号楼501，别敲门宝宝睡着呢'],
  ['地址不用改，放门口就行 我在洗澡', '锦绣江南2号楼501，放门口就行，我在洗澡'],
  // Anything else changes nothing.
  ['改成5号楼，算了', '锦绣江南2号楼501'],
  ['别把地址改成4号楼', '锦绣江南2号楼501'],
  ['你怎么把地址改成4号楼了', '锦绣江南2号楼501'],
  ['我对花生过敏，别放花生', '锦绣江南2号楼501'],
  ['我在公司，12楼', '锦绣江南2号楼501'],
  ['地址跟上次一样', '锦绣江南2号楼501'],
  ['地址没问题吧', '锦绣江南2号楼501'],
  ['送到锦绣江南2号楼', '锦绣江南2号楼501'],
  ['再往上一层', '锦绣江南2号楼501'],
  ['星期三18号', '锦绣江南2号楼501'],
  ['大概几点送到', '锦绣江南2号楼501'],
  ['收件人改一下，李四', '锦绣江南2号楼501'],
  ['今天下雨路滑', '锦绣江南2号楼501'],
  ['发票抬头写公司', '锦绣江南2号楼501'],
  ['谢'.repeat(500), '锦绣江南2号楼501'],
])('beside an address that is there, "%s" leaves %s', async (said, address) => {
  const { form, say, type } = openForm()
  type({ ...ZHANG, address: '锦绣江南2号楼501' })
  expect(await say(said)).toMatchObject({ address, phone: ZHANG.phone })
  // Reading an address must not disturb the name: it changes only in rows that say 李四, and 他姓白
  // stays a part of the address.
  expect(form.getSnapshot().contact).toBe(said.includes('李四') ? '李四' : '张三')
})

// Other starting addresses guard against rules that fit only the one above. 六号楼 replaces 五号楼 and
// keeps the commas and 801. In "改成103吧……哦不用改" the speaker takes the change back, so 102 stays.
test.each([
  ['', '我在公司，送到软件园二期3号楼', '软件园二期3号楼'],
  ['世纪花园，五号楼，801', '不对是六号楼', '世纪花园，六号楼，801'],
  ['梧桐路9号7幢303', '搬家啦 现在枫林小区 二十栋一单元', '枫林小区，二十栋一单元'],
  ['海亮广场B座1806', '放门口就行 我在洗澡', '海亮广场B座1806，放门口就行，我在洗澡'],
  ['星光花园9栋501', '小区旁边就是人民公园', '星光花园9栋501，小区旁边就是人民公园'],
  // What is told of another time, or of somebody else, changes nothing.
  ['向阳小区6号楼402', '下个月就搬七号楼去了，这回还送这儿', '向阳小区6号楼402'],
  ['凤凰山庄15栋', '去年有个小伙子愣是给我送到十六栋去了 笑死个人', '凤凰山庄15栋'],
  ['南湖花园6号楼301', '我表弟住天通小区，让他也尝尝', '南湖花园6号楼301'],
  ['恒大名都18号楼2401', '这小区停车可费劲了，我天天转八圈儿', '恒大名都18号楼2401'],
  ['师大家属院3号楼102', '改成103吧……哦不用改，102是对的', '师大家属院3号楼102'],
])('the address %s and "%s" make %s', async (before, said, address) => {
  const { say, type } = openForm()
  type({ ...ZHANG, address: before })
  expect(await say(said)).toMatchObject({ address })
})

// An empty address stays empty. A question about the door code is no note, unlike the statement
// 有门禁，2580 in the table above.
test.each(['跟上次一样', '地址跟上次一样', '今天下雨', '有门禁吗'])('"%s" is no address', async (said) => {
  const { say } = openForm()
  expect(await say(said)).toMatchObject({ address: '', status: expect.stringMatching(/^岚禾没听出收货信息/) })
})

// The status has to match what happened: 换个地址 names no new place, 门铃坏了 is added behind, and 是5号楼
// replaces 4号楼.
test('the form tells whether a remark changed the address, only added to it, or was not understood', async () => {
  const { say, type } = openForm()
  type({ ...ZHANG, address: '陶园小区4号楼101' })
  expect((await say('这骆驼还会说话呢')).status).toMatch(/^岚禾没听出收货信息/)
  expect((await say('换个地址')).status).toMatch(/^岚禾没听出收货信息/)
  expect((await say('门铃坏了')).status).toMatch(/^已自动填：原地址后面的补充。/)
  expect((await say('是5号楼')).status).toMatch(/^已自动填：地址。/)
})

// 房间号 changes the door 501 and leaves the digits of the pickup code alone. The corrected code is
// added in the speaker's words, not written over 5521, and saying the same again adds nothing.
test('what one remark added is neither changed nor said again by the next', async () => {
  const { say, type } = openForm()
  type({ ...ZHANG, address: '锦绣江南2号楼501' })
  expect(await say('取件码 5521')).toMatchObject({ address: '锦绣江南2号楼501，取件码 5521' })
  expect(await say('房间号改成502，放门口')).toMatchObject({ address: '锦绣江南2号楼502，取件码 5521，放门口' })
  const said = '锦绣江南2号楼502，取件码 5521，别放门口，取件码改成5522'
  expect(await say('别放门口，取件码改成5522')).toMatchObject({ address: said })
  expect(await say('别放门口，取件码改成5522')).toMatchObject({ address: said })
})

// 名字 after 小区 is the name of a place, so 张三 stays. In the other rows the words after 李四, such as
// 就行 or 住三楼, must not become part of the name.
test.each([
  ['小区名字写错啦', '张三'],
  ['收货人写李四就行 放门口', '李四'],
  ['收货人写李四就可以了', '李四'],
  ['我叫李四 住三楼', '李四'],
])('"%s" makes %s the one who gets the meal', async (said, contact) => {
  const { say, type } = openForm()
  type(ZHANG)
  expect((await say(said)).contact).toBe(contact)
})

// The number comes bare after the remark that the phone is wrong; its 11 digits must not replace
// 501.
test('the right number behind a wrong one is a phone number, and no door', async () => {
  const { say, type } = openForm()
  type({ ...ZHANG, address: '锦绣江南2号楼501' })
  const heard = await say(`地址是对的，电话错了，${LI.phone}`)
  expect(heard).toMatchObject({ address: '锦绣江南2号楼501', phone: LI.phone })
})

// The mock types while the sentence is being parsed and resolves to undefined, so an answer
// without fields has to be borne too. Text typed before a sentence may be changed by it; text
// typed during it wins.
test('every field typed into meanwhile keeps what was typed', async () => {
  const { effects, form, say, type } = openForm()
  effects.parseDeliveryRemote.mockImplementationOnce(async () => type(LI))
  expect(await say('收货人张三，电话13812345678')).toMatchObject({
    contact: '李四',
    status: '识别期间您已经手动修改，岚禾保留了手填内容，没有覆盖。',
  })
  expect(form.getSnapshot().filling).toBe(false)
})

// The form has to catch the recorder's error, or the await here would throw. No lift follows the
// failed presses, yet the next full press and lift must fill the name.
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
