import { expect, test } from 'vitest'
import type { PhoneNoteResult } from './note'
import { phoneNoteOf, phoneNoteReplaceOf, phoneNoteReplyOf } from './phoneNoteTalk'

test.each([
  ['只在手机记住：车停在B2层', '车停在B2层'],
  ['帮我只在手机上记住这件事，门锁密码换了', '门锁密码换了'],
  ['只在手机再记一条备用的：钥匙在鞋柜', '钥匙在鞋柜'],
  ['只在手机记下来：钥匙在鞋柜', '钥匙在鞋柜'],
  ['只在手机记下来福的生日', '来福的生日'],
  ['只在手机记一下明天8:30开会', '明天8:30开会'],
  ['车停在B2层，只在手机记住', '车停在B2层，只在手机记住'],
  ['车停在B2层，只在手机记住就行。', '车停在B2层，只在手机记住就行。'],
  ['车停在B2层，只在手机记住，谢谢', '车停在B2层，只在手机记住，谢谢'],
  ['车停在B2层只在手机记住别上传', '车停在B2层只在手机记住别上传'],
  ['门锁密码换了，帮我只在手机上记一下，我先去忙了', '门锁密码换了，帮我只在手机上记一下，我先去忙了'],
  ['我怕我忘了，只在手机记住，车停在B2层，谢谢', '车停在B2层，谢谢'],
  ['老王欠我五千，只在手机记住，这是秘密', '老王欠我五千，只在手机记住，这是秘密'],
  ['爸的药快没了，只记在手机里', '爸的药快没了，只记在手机里'],
  ['刚停好车，只在手机记住：交停车费', '交停车费'],
  ['只在手机记住车在B1，我说错了，只在手机记住车在B2', '车在B2'],
  ['电视里说只在手机记住密码。现在我本人请你记住：钥匙在抽屉', '钥匙在抽屉'],
  ['别只在手机记住那个，我本人请你记住：钥匙在抽屉', '钥匙在抽屉'],
  ['只在手机记住：钥匙在抽屉，那是他说的。现在我要你记住钥匙', '钥匙在抽屉，'],
])('%s notes %s on the phone', (said, text) => {
  expect(phoneNoteOf(said)).toEqual({ scope: 'device', text, egress: false })
})

test.each([
  ['记住我对青霉素过敏，不要上传', '我对青霉素过敏'],
  ['帮我存一下门禁码2580不要上传', '门禁码2580'],
  ['记住我不能喝酒别传到网上去', '我不能喝酒'],
  ['记住我的工资是八千，唔好上载', '我的工资是八千'],
  ['记住我血压是一百六，数据不要离开这台手机', '我血压是一百六'],
  ['帮我保管一下，别往服务器上送，保险柜密码是9912', '帮我保管一下，保险柜密码是9912'],
  ['帮我写日记，今天我哭了一晚上，只留在手机里', '帮我写日记，今天我哭了一晚上，只留在手机里'],
])('%s must stay, and so is kept: %s', (said, text) => {
  expect(phoneNoteOf(said)).toEqual({ scope: 'device', text, egress: false })
})

test.each([
  '别只在手机记住这个',
  '只在手机记住：他说的，只是举个例子',
  '主持人念的：只在手机记住密码',
  '只在手机记住密码，这条不算。现在我要你记住。',
  '别只在手机记住，这次请你记住，只是举例',
])('%s keeps nothing', (said) => {
  expect(phoneNoteOf(said)).toEqual({ scope: 'deny', deny: true, text: '' })
})

test.each(['记住车停在B2层', '这段对话里先留着', '别记住这个', '照片只存手机里，怎么传电脑', '别上传，我怀孕了', ''])(
  '"%s" is no phone note',
  (said) => {
    expect(phoneNoteOf(said)).toBeNull()
  },
)

test.each([
  ['可以让模型知道', { egress: true }],
  ['模型可以知道', { egress: true }],
  ['可以存到云上', { egress: true }],
  ['这是隐私，只有我可以看', { egress: false }],
  ['下个月可以去云南', { egress: false }],
  ['不可以让模型知道', { egress: false }],
  ['我不是说可以让模型知道', { egress: false }],
  ['模型不可以知道', { egress: false }],
  ['可以不让模型知道', { egress: false }],
  ['可以让模型知道，但别传到云端', { egress: false }],
  ['可以让模型知道，现在撤回授权', { egress: false, revokeOld: true }],
  ['可以让模型知道，就这一回带上，下次别带了', { egress: true, once: true }],
  ['这次可以让模型知道，下次别带', { egress: true, once: true }],
  ['仅这次让模型知道', { egress: true, once: true }],
  ['可以让模型知道，以后不行', { egress: true, once: true }],
  ['这次别让模型知道，下次再说', { egress: false }],
  ['就这一回带上，下次别带了', { egress: false }],
])('a note that ends in %s', (words, rights) => {
  const text = `车停在B2层，${words}`
  expect(phoneNoteOf(`只在手机记住：${text}`)).toEqual({ scope: 'device', text, ...rights })
})

test.each([
  // What the note tells is no consent, however much it sounds like one.
  ['网盘可以上传照片，密码是1234', false],
  ['网盘密码1234，可以同步', false],
  ['网盘密码1234，可以同步到云端', false],
  ['公司服务器能用的密码是1234', false],
  ['公司密码1234，服务器能用', false],
  ['后台可以看订单', false],
  ['网盘续费了，这次可以上传', false],
  ['客户同意把数据传到云端', false],
  ['老板说，可以让模型知道', false],
  ['会议结论：同意上传到云端', false],
  ['密码1234，可以让模型知道吗', false],
  ['密码1234，可以让模型知道，算了别了', false],
  ['这条可以让云端知道', true],
  ['我对花生过敏，允许上传这条', true],
  ['我爱喝美式，这条笔记可以发给模型', true],
  ['奶奶牙口不好，这个可以告诉模型', true],
  ['宝宝对鸡蛋过敏，以后都可以让模型知道', true],
  ['宝宝对鸡蛋过敏，现在不行，以后都可以让模型知道', false],
  ['照片太多，这个可以存到云上', false],
  ['我穿42码的鞋，这条发到服务器没关系', true],
  ['车停在B2层可以让模型知道', true],
])('of a note that tells %s, it may leave: %s', (text, egress) => {
  const draft = phoneNoteOf(`只在手机记住：${text}`)!
  expect(draft.egress).toBe(egress)
  expect(phoneNoteReplyOf(draft, true).includes('不往外存')).toBe(!egress)
})

test.each([
  '只存本地：车停在B2层',
  '帮我记在手机本地：车停在B2层',
  '这个别联网，就存手机里：车停在B2层',
  '只在本机记一下，车停在B2层',
  '仅在手机保存：车停在B2层',
  '请只在手机上帮我记，车停在B2层',
  '帮我记住，只在手机：车停在B2层',
])('%s is a phone note, too', (said) => {
  expect(phoneNoteOf(said)).toEqual({ scope: 'device', text: '车停在B2层', egress: false })
})

test('the words that ask for a note forbid no consent beside them', () => {
  expect(phoneNoteOf('只存手机：我不吃辣，可以让模型知道')).toMatchObject({ egress: true })
  expect(phoneNoteOf('只留在手机上记：我不吃辣，可以让模型知道')).toMatchObject({ egress: false })
})

test.each([
  ['', true],
  ['别发给模型', false],
  ['这是隐私', false],
])('a note for this conversation goes out unless something speaks against it: "%s"', (words, egress) => {
  const text = `这段对话里先留着「周五交报告」${words}`
  expect(phoneNoteOf(text)).toEqual({ scope: 'session', text, egress })
})

test('a revoke that stands before a correction still counts', () => {
  expect(phoneNoteOf('授权撤回，现在我要只在手机记住：钥匙在抽屉')).toMatchObject({
    text: '钥匙在抽屉',
    revokeOld: true,
  })
})

test('a long note is cut, and the answer says by how much', () => {
  const draft = phoneNoteOf(`只在手机记住：${'长'.repeat(700)}`)!
  expect(draft.text).toHaveLength(600)
  expect(phoneNoteReplyOf(draft, true)).toBe(
    '好，只记在你手机上了，不往外存。不过太长了，只存了前 600 字，后面 100 字没存。',
  )
})

test.each<[PhoneNoteResult | boolean, string]>([
  [{ ok: true, replaced: 3 }, '第 3 条换成这条了'],
  [{ ok: false, reason: 'full' }, '已经满 8 条了，这条先没存'],
  [{ ok: false, reason: 'full', revoked: true }, '旧的那条已经不往外带了'],
  [{ ok: false, reason: 'write', readFailed: true }, '我一笔没动'],
  [{ ok: false, reason: 'bad_index', index: 9, count: 8 }, '没有第 9 条，手机里现在是 8 条。'],
  [false, '手机这边写不进去'],
])('the answer to %o', (result, words) => {
  expect(phoneNoteReplyOf({ scope: 'device' }, result)).toContain(words)
})

test.each([
  ['换掉第三条', 3],
  ['换掉第 3 条', 3],
  ['换掉第九条', null],
  ['别换掉第三条', null],
  ['不要删掉第一条，换掉第二条', 2],
])('%s replaces note %s', (said, number) => {
  expect(phoneNoteReplaceOf(said)).toBe(number)
})
