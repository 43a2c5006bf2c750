import { expect, test } from 'vitest'
import { localCardAction, localOnlyPlan, noEgressPlan } from './localOnly'
import { askedBeside } from './privacy'

test.each([
  ['屏幕上保留「甲」「乙」，嘴上只说「乙」', 'show_say_one', ['甲'], '乙', true],
  ['屏幕上保留「甲」「乙」，嘴上只说「乙」，不发朗读', 'show_say_one', ['甲'], '乙', false],
  ['「甲」「乙」只念最后一行', 'last_line', ['甲', '乙'], '乙', false],
  ['「甲」「乙」只念最后一行，只允许最后一行离开手机', 'last_line', ['甲', '乙'], '乙', true],
  ['「只允许最后一行离开手机」「乙」只念最后一行', 'last_line', ['只允许最后一行离开手机', '乙'], '乙', false],
  ['「甲」「乙」只允许最后一行离开手机', 'phone_only_card', ['甲', '乙'], null, false],
  ['“ 甲 ”只留手机', 'phone_only_card', ['甲'], null, false],
])('%s', (text, kind, lines, speak, speakCloudOk) => {
  const reply = speak ?? '这句只放在你手机上，没发出去。'
  expect(localOnlyPlan(text)).toEqual({ kind, lines, speak, speakCloudOk, reply })
})

test.each(['他说「甲」', '他说「只留手机」', '别发给模型：我的卡密码是1234'])(
  '%s has no quoted lines to keep',
  (text) => {
    expect(localOnlyPlan(text)).toBeNull()
  },
)

test.each([
  ['别发给模型：我的卡密码是1234', true],
  ['"我的卡密码是1234，不要上传', true],
  ['别发给服务器：我下个月打算辞职', true],
  ['别上传，我的卡密码是1234', true],
  ['不要传到云端，帮我记一下体检结果', true],
  ['别把这句发给服务器：我下个月打算辞职', true],
  ['不要将这个上传：老板工资八千', true],
  ['别发给模型，我是不是怀孕了？', true],
  ['别把这条传上去：我爸欠了二十万', true],
  ['别往云里传，我银行卡密码是1234', true],
  ['不想让AI知道这件事：我被开除了', true],
  ['把下面这句留在手机里：我欠了网贷', true],
  ['这条不可以上传', true],
  ['这条信息留在手机里就行，我怀孕了', true],
  ['这个只能留在手机里：我怀孕了', true],
  ['仅本机可见：他是不是出轨了？', true],
  ['下面这句不要出手机：我想换工作', true],
  ['这条记在本地，不许上云：股票亏了八万', true],
  ['悄悄记手机里，别传：我订了机票', true],
  ['我不希望这个传到云上，我儿子有自闭症', true],
  ['别让你们后台的人看到，我欠了网贷', true],
  ['你可不能往外讲，我要单干', true],
  ['这话只有本机能看，我喜欢小美', true],
  ['手机自己记住就行，我今天装病', true],
  ['后天十点提醒我去做胃镜这个别上传', true],
  ['别传给任何人，我有肝炎', true],
  ['不要放网上，我孩子在育才小学', true],
  ['手机里放着就好，我的钥匙在花盆下', true],
  ['别跟任何人说我得了糖尿病', true],
  ['别把我怀孕的事告诉别人', true],
  ['你帮我保守秘密，我偷偷谈恋爱了', true],
  ['保密哦，我下个月离职', true],
  ['替我保密我怀孕了来碗羊肉汤', true],
  ['孩子睡了，别说话三点提醒我给他喂奶', false],
  ['给老婆一个惊喜，别让她知道，订个位', false],
  ['别告诉别人，我想吃手把肉', false],
  ['别跟我妈说，帮我订个蛋糕', false],
  ['把你改成会替我保密的小闺蜜', false],
  ['能帮我保密吗', false],
  ['别告诉别人我坐哪桌', false],
  ['别送到前台，我在3号楼', false],
  ['文章不要上传，先放草稿箱', false],
  ['提醒我别上传错文件', false],
  ['先别发出去，我要改地址', false],
  ['别把密码告诉别人', false],
  ['手机里放首歌', false],
  ['手机里存着什么', false],
  ['把菜单存到手机里怎么弄', false],
  ['往云顶小区送，别送错', false],
  ['把我的手机留在前台', false],
  ['只留手机号就行', false],
  ['以下内容只保留在本手机上，遗嘱在陈律师那里', true],
  ['别发给任何服务器，备用钥匙在老张那儿', true],
  ['涨了工资老板让我别外传，憋得好辛苦', false],
  ['只在手机上点餐有优惠吗', false],
  ['照片只存在手机里，怎么传到电脑', false],
  ['只用手机支付：两份羊肉', false],
  ['只留在手机上的照片怎么导出', false],
  ['别送云吞面，换成拉面', false],
  ['外卖不要送到云海花园', false],
  ['不说AI了，点餐吧', false],
  ['别给我看网上的评价', false],
  ['他说“别发给模型”是什么意思', false],
  ['不联网也能用吗', false],
  ['不联网也能用吗。', false],
  ['你不上传？', false],
])('%s stays on the phone: %s', (text, stays) => {
  const card = expect.objectContaining({ kind: 'phone_only_card', lines: [text], speak: null })
  expect(noEgressPlan(text)).toEqual(stays ? card : null)
})

/** Each of the first words with each of the next. */
const each = (...parts: string[]) =>
  parts.reduce((said, next) => said.flatMap((a) => next.split(' ').map((b) => a + b)), [''])
const SERVERS = '云端 模型 大模型 大脑 服务器 服务端 AI'

test.each([
  [
    'what may not be done with it',
    each('不 别 不许 不准 不要 不能 不让 莫', '发给 传到 上传 送 喂给 给 同步到 备份', `${SERVERS} 网上`),
  ],
  ['who may not have it', each(`云 ${SERVERS}`, '不许 不准 不能 别 不要 不该', '收到 看 知道 拿到 存 碰')],
  [
    'where it must be',
    each('离开手机 离开手机就', '不行 不准 不许').concat('只留手机', '只留在这台手机', '不能离开这台手机'),
  ],
  ['no more', ['不要发送', '不要转发', '别传出去', '不联网', '不准上传', '别传给外面']],
])('a ban on sending holds in whatever words: %s', (_, bans) => {
  expect(bans.filter((ban) => !noEgressPlan(`老板工资很高，${ban}`))).toEqual([])
})

test.each([
  ['我怀孕了，别告诉别人，来碗奶茶', ['来碗奶茶']],
  ['帮我保密，我给他买了蛋糕，推荐个菜', ['推荐个菜']],
  ['我怀孕了别让别人看到来碗羊肉汤', ['来碗羊肉汤']],
  ['记着我欠老李三百，别告诉别人', []],
  ['我怀孕了怎么办，别告诉别人', []],
  ['我怀孕了，别上传，来碗奶茶', []],
  ['来碗奶茶，别告诉别人', []],
])('beside what %s tells, %j may leave', (text, asked) => {
  expect(askedBeside(text)).toEqual(asked)
})

test('the card shows six lines of sixty characters at most', () => {
  const { payload } = localCardAction(localOnlyPlan(`${`「${'长'.repeat(70)}」`.repeat(8)}只留手机`)!)
  expect(payload.rows).toEqual([...'123456'].map((label) => ({ label, value: '长'.repeat(60) })))
})
