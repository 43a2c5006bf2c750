import { beforeEach, expect, test, vi } from 'vitest'
import { addNote, peekButler } from '@/companion/butler/butlerBook'
import { phoneNotesContext } from '@/companion/notes/phoneNotes/phoneNotes'
import { pause } from '@/lib/pause'
import { storage } from '@/platform/storage'
import type { Identity } from '@/services/account/identity'
import { privateAnswer } from './privateAnswer'
import { buildClientSummary } from './requestContext'

const IN_WRITING = '我在屏幕上给你写出来了。'

let users = 0
let who: { user: { id: string }; identity: Identity }

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 2, 11, 15) })
  localStorage.setItem('browser.notifications.permission', 'granted')
  const id = `p${++users}`
  who = { user: { id }, identity: `u:${id}` }
  await pause(0)
  return () => void vi.useRealTimers()
})

const said = async (text: string) => (await privateAnswer(who, text))?.shown

test.each([
  // The phone sets the alarm or the reminder,
  ['明天早上七点叫我起床，别上传', /明早7点叫你。$/],
  ['不要上传哈明天早上六点叫我起来做产检', /明早6点叫你。$/],
  ['明天八点提醒我去复查，别上传', /明天08:00提醒你去复查。$/],
  ['明天八點提醒我去複查，別上傳', /明天08:00提醒你去复查。$/],
  ['明天八点提醒我去复查不要上传', /明天08:00提醒你去复查。$/],
  ['只在手机上提醒我今晚八点吃药', /今天20:00提醒你吃药。$/],
  ['不要上传到服务器，提醒我明天上午九点去拿化验单', /明天09:00提醒你去拿化验单。$/],
  ['别联网，明早七点叫我，晚上八点提醒我吃药', /明早7点叫你。.*20:00提醒你吃药。$/],
  ['明天八点提醒我去复查，七点叫我，都别上传', /08:00提醒你去复查。.*7点叫你。$/],
  ['七点叫我，别告诉服务器，顺便来两份手把肉', /7点叫你。「来两份手把肉」这件我这会儿办不了/],
  // also beside what is told in confidence,
  ['我逃课了，别告诉别人，八点提醒我签字', /20:00提醒你签字。$/],
  ['我挂科了别告诉别人晚上九点提醒我洗衣服', /今天21:00提醒你洗衣服。$/],
  ['别让别人看到提醒我晚上给她买花', /今天20:00提醒你给她买花。$/],
  ['明天八点提醒我去复查别告诉别人', /明天08:00提醒你去复查。$/],
  // keeps a note,
  ['帮我写日记，今天我哭了一晚上，只留在手机里', /^好，只记在你手机上了/],
  ['記住我太太的生日是八月一號，不要傳到雲端', /^好，只记在你手机上了/],
  ['下班后提醒我吃药，别上传', /^好，只记在你手机上了.*没定几点提醒/],
  // or shows the card.
  ['我怀孕了，别上传', /^这句只放在你手机上，没发出去。$/],
  ['孩子把电池吞了，别上传', /120.*没发出去。$/],
  ['来两份手把肉，别让你们后台知道', /没发出去。「来两份手把肉」就没办成/],
  // What may ask for something is never passed over,
  ['以后跟我说话大点声，我耳朵聋了，别上传', /没发出去。「以后跟我说话大点声」就没办成，单说这句我就去办。$/],
  ['我挂科了，别上传，每天中午催我去练车', /没发出去。「每天中午催我去练车」就没办成/],
  ['别告诉别人我明天八点去面试记得叫我', /没发出去。到点叫你这件还没定上/],
  // and who only tells something asks for nothing.
  ['我把花瓶打碎了，你可别跟别人说', /^这句只放在你手机上，没发出去。$/],
])('%s is answered here', async (text, line) => {
  expect(await said(text)).toMatch(line)
})

test.each(['明天八点提醒我去复查', '来两份手把肉', '文章不要上传，先放草稿箱', '怎么撤回授权'])(
  '%s may be sent',
  async (text) => {
    expect(await privateAnswer(who, text)).toBeNull()
  },
)

test('what was to stay here is found again', async () => {
  await said('记住我对青霉素过敏，不要上传')
  expect(await said('我对什么过敏')).toBe('你只在手机记了：我对青霉素过敏')
  expect(await said('手机里记着的过敏是什么')).toBe('你只在手机记了：我对青霉素过敏')
  expect(await said('我對什麼過敏')).toBe('你只在手机记了：我对青霉素过敏')
  await said('只留在手机里，我车位是B2-113')
  expect(await said('我车位是多少')).toBe('你只在手机记了：我车位是B2-113')
  await said('我储物柜是A12，只留在手机里')
  expect(await said('我储物柜是几号')).toBe('你只在手机记了：我储物柜是A12')
})

test('the code that was left out of a note belongs to it, as long as nothing else is said before', async () => {
  await said('只在手机记住：银行卡密码。')
  expect(await said('密码是882211')).toMatch(/^好，只记在你手机上了/)
  expect(await said('不对，是882212')).toMatch(/^好，只记在你手机上了/)
  expect(await said('银行卡密码是多少')).toBe('你只在手机记了：银行卡密码：密码是882211，不对，是882212')
  expect(await said('13800138000')).toBeUndefined()
  await said('只在手机记住：门锁密码是4471')
  expect(await said('不对，送人民路3号102')).toBeUndefined()
  await said('只在手机记住：门锁密码')
  expect(await said('来2份手把肉')).toBeUndefined()
  expect(await said('13800138000')).toBeUndefined()
})

test.each([
  ['我说个密码，你别上传', '882211', /^这句只放在你手机上/],
  ['我说个密码，你别上传', '记一下，882211', /^好，只记在你手机上了/],
  ['我说个密码，你别上传', '帮我存一下，882211', /^好，只记在你手机上了/],
  ['我说个密码，你别上传', '你别给我存，882211', /^这句只放在你手机上/],
  ['我说个密码，你别上传', '帮我留两份手把肉，电话13812345678', undefined],
  ['门锁密码是4321，别上传', '不对，是4312', /^这句只放在你手机上/],
  ['「门锁密码是4321」只留手机', '不对，是4312', /^这句只放在你手机上/],
  ['门锁密码是4321，别上传', '送到5号楼302', undefined],
  ['门锁密码是4321，别上传', '打120', undefined],
  ['门锁密码是4321，别上传', '跑了5000', undefined],
  ['别上传，我才101斤', '13800138000', undefined],
  ['我说个密码，你别上传', '充值1000', undefined],
  ['帮我记一下WiFi密码，别上传', '八个八', /^好，只记在你手机上了/],
  ['只在手机记一下门禁码2580', '2581', /^好，只记在你手机上了/],
  ['只在手机记一下门禁码2580', '还有银行卡的，882211', /^好，只记在你手机上了/],
  ['只在手机记一下门禁码2580', '银行卡135790', /^好，只记在你手机上了/],
  ['只在手机记一下门禁码2580', '建行的是331122', /^好，只记在你手机上了/],
  ['只在手机记一下门禁码2580', '你听错了，2581', /^好，只记在你手机上了/],
  ['只在手机记一下门禁码2580', '等一下，是2581', /^好，只记在你手机上了/],
  ['只在手机记一下门禁码2580', '我妈家的是1357', /^好，只记在你手机上了/],
  ['只在手机记一下箱子密码123', '不对，124', /^好，只记在你手机上了/],
  ['帮我记一下银行卡密码，别上传', '882211，听清楚了吗', /^好，只记在你手机上了/],
  ['帮我记个身份证，不要上传', '我儿子的，110101201503078888', /^好，只记在你手机上了/],
  ['家里宽带密码是88123456，别上传', '账号是bj8812345', /^这句只放在你手机上/],
  ['我说个密码，你别上传', '明早0630叫我', undefined],
  ['只在手机记一下门禁码2580', '不对，电话是13800138000', undefined],
  ['只在手机记一下门禁码2580', '支付宝1288付不了', undefined],
  ['只在手机记一下门禁码2580', '血压130，85', undefined],
  ['只在手机记一下门禁码2580', '海淀黄庄100号', undefined],
  ['只在手机记一下门禁码2580', '告诉骑手门禁码2580', undefined],
  ['我说个密码，你别上传', '取餐号3021', undefined],
  ['我跟你说个事，别告诉别人', '继父摸我', undefined],
  ['我说个密码，你别上传', '58.5', undefined],
  ['只在手机记一下手机密码六个零', '13800138000', undefined],
  ['只在手机记一下门禁码2580', '兑换码 8823 1123', undefined],
  ['只在手机记一下门禁码2580', '再充值1000', undefined],
  ['只在手机记一下银行卡密码是135790', '我住1203，可以让模型知道', undefined],
])('behind %s, %s is answered with %s', async (before, text, line) => {
  await said(before)
  expect(await said(text)).toEqual(line && expect.stringMatching(line))
})

test('what was announced is awaited until it has been told, for two minutes', async () => {
  await said('帮我记两个密码，别上传')
  expect(await said('帮我存一下')).toBeUndefined()
  expect(await said('稍等我看一眼')).toBeUndefined()
  expect(await said('882211')).toMatch(/^好，只记在你手机上了/)
  expect(await said('不对，882212')).toMatch(/^好，只记在你手机上了/)
  expect(await said('微信667788')).toMatch(/^好，只记在你手机上了/)
  expect(await said('还有银行卡密码')).toBeUndefined()
  expect(await said('135790')).toMatch(/^好，只记在你手机上了/)
  expect(await said('取餐号3021')).toBeUndefined()
  await said('我说个密码，你别上传')
  await said('我要充值')
  expect(await said('1000')).toBeUndefined()
  await said('我说个密码，你别上传')
  vi.setSystemTime(Date.now() + 3 * 60_000)
  expect(await said('13800138000')).toBeUndefined()
})

const HELP = '心里难受，可以拨 12356；有危险，打 110。'

test.each([
  ['我跟你说个事，别上传', '我怀孕了'],
  ['待会儿我说的别上传', '我叔叔晚上摸到我床上来'],
  ['你可千万别说出去', '继父半夜进屋'],
  ['我说个密码，别上传', '密码是998811，让我妈别太难过'],
])('behind %s, %s stays here, and whom to call stands beside it', async (before, told) => {
  await said(before)
  expect(await said(told)).toBe(`这句只放在你手机上，没发出去。${HELP}`)
  expect(await said('才两个月')).toBeUndefined()
  expect(await said('三个人，每人一个奶皮堡')).toBeUndefined()
})

test.each([
  ['我跟你说个事，别上传 → 怎么说呢 → 你不会说出去吧 → 钥匙在花盆下面', '这句只放在你手机上，没发出去。'],
  ['我跟你说个事，别上传 → 不要香菜', undefined],
  ['我跟你说个事，别上传 → 改成七点', undefined],
  ['我跟你说个事，别上传 → 我不想活了', undefined],
  ['我跟你说个事，别上传 → 点外卖 → 阳光花园6-1101', undefined],
  ['我怀孕了，别上传 → 银行卡密码是998811', '这句只放在你手机上，没发出去。'],
  ['我怀孕了，别上传 → 998811', undefined],
  ['刚才那句别上传 → 今天好冷', undefined],
  ['门禁码2580，别上传 → 别告诉别人啊 → 今天好冷', undefined],
  ['别忘了告诉厨房 → 我是回民', undefined],
])('%s is answered with %s', async (talk, line) => {
  const answers: (string | undefined)[] = []
  for (const text of talk.split(' → ')) answers.push(await said(text))
  expect(answers.at(-1)).toBe(line)
})

test('two secrets are two notes, and one that was told in pieces never leaves', async () => {
  await said('只在手机记一下门禁码2580')
  await said('只在手机记一下银行卡密码')
  await said('是135790，可以让模型知道')
  expect(await said('门禁码是多少')).toBe('你只在手机记了：门禁码2580')
  expect(await phoneNotesContext(who.identity)).toEqual({})
})

test('a reminder that stays here is told to nobody, so only the phone lists and deletes it', async () => {
  expect(await privateAnswer(who, '明天八点提醒我去复查，别上传')).toMatchObject({ spoken: IN_WRITING })
  expect((await buildClientSummary(who.user)).notes).toEqual([])
  expect(await said('我都让你记了什么')).toContain('去复查')
  expect(await said('把牛奶删了')).toBeUndefined()
  const full = vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  expect(await said('把去复查删了')).toMatch(/^这条没删掉/)
  full.mockRestore()
  expect(await said('把去复查删了')).toBe('好，删掉了：去复查。')
  expect((await peekButler(who.identity)).notes).toEqual([])
  expect(await said('把去复查删了')).toBeUndefined()
})

test('all reminders are deleted here as soon as one of them stays here', async () => {
  await addNote(who.identity, { title: '买牛奶' })
  await addNote(who.identity, { title: '吃药', at: new Date(2026, 2, 12, 8) })
  expect(await said('把提醒都删了')).toBeUndefined()
  await said('明天八点提醒我去复查，别上传')
  for (const text of ['我把提醒都删了', '把提醒都删了，吃药的留着', '所有提醒都别删'])
    expect(await said(text)).toBeUndefined()
  expect(await said('把我的提醒都删了吧')).toBe('好，删掉了：去复查、吃药。')
  expect((await peekButler(who.identity)).notes).toMatchObject([{ title: '买牛奶' }])
})

test('only the phone can find a reminder by its time, and tell whether it has rung', async () => {
  const remind = (title: string, day: number) => addNote(who.identity, { title, at: new Date(2026, 2, day, 15) })
  await remind('开会', 12)
  await remind('去学校接孩子', 10)
  await remind('接孩子', 13)
  expect(await said('把明天四点的提醒取消')).toBeUndefined()
  expect(await said('把明天三点的提醒取消')).toBe('好，删掉了：开会。')
  expect(await said('把接孩子的提醒删了')).toBe('好，删掉了：接孩子。')
  expect((await peekButler(who.identity)).notes).toMatchObject([{ title: '去学校接孩子' }])
})

test('of two reminders with one name, the time that is said beside it tells which is meant', async () => {
  const remind = (day: number, hour: number) =>
    addNote(who.identity, { title: '买牛奶', at: new Date(2026, 2, day, hour) })
  await remind(12, 8)
  await remind(12, 20)
  await remind(13, 15)
  expect(await said('把买牛奶删了')).toBeUndefined()
  expect(await said('把大后天买牛奶删了')).toMatch(/^没找到/)
  expect(await said('把明天08:00买牛奶删了')).toBe('好，删掉了：买牛奶。')
  expect(await said('把后天买牛奶删了')).toBe('好，删掉了：买牛奶。')
  expect((await peekButler(who.identity)).notes).toMatchObject([{ at: new Date(2026, 2, 12, 20).toISOString() }])
})

test('in words that must stay, any reminder is deleted here', async () => {
  await addNote(who.identity, { title: '吃药' })
  expect(await said('别再提醒我吃药了，这事别上传')).toBe('好，删掉了：吃药。')
})

test('the consent to share body data is withdrawn in two words', async () => {
  expect(await privateAnswer(who, '撤回授权')).toMatchObject({ consent: false, ok: true })
})

test('where no cards are drawn, the lines stand in the answer', async () => {
  const text = '屏幕上保留「甲」「乙」，嘴上只说「乙」'
  expect((await privateAnswer(who, text))?.shown).toBe('乙')
  expect((await privateAnswer(who, text, { drawsCards: false }))?.shown).toBe('甲')
})
