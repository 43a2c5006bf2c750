/*
 * Talks to the server as the phone does, by posting sentences to `/api/chat`, and checks the
 * reply, the basket, the actions and the screen to open. `beforeEach` starts a new server with one
 * member who is signed in, so each test begins with an empty basket and no earlier talk. `chat`
 * sends one sentence, and `talk` a chain of them, of which the last answer counts. Large tables
 * hold such chains beside what is expected. Where talk alone can't bring about a state, as with
 * the clock, a price or a second member, a test sets it in `server.world`.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { BREAKFAST_SAY, PICK_UP_SAY, WEIGHED_SAY } from '@/constants/sayings'
import { createApp } from '../app'
import { menuOf } from '../ordering/menu'
import { type Dish, dishOf } from '../seed/menu'
import { SAMPLES } from '../seed/samples'
import { rewrite } from '../tuning/tuning'
import { followScreens } from '../whereabouts'
import type { Action, Answer } from './reply'
import { TRIES } from './themes/talk'

/**
 * Set anew before each test, and a row of a table is a test of its own. An allergy, a booking or a
 * basket left by one row would change the answers to the next.
 */
let server: Awaited<ReturnType<typeof createApp>>

beforeEach(async () => {
  server = await createApp()
  // Member and session go straight into the world's maps, which spares each test the code and the
  // registration. The key `token` is what `chat` sends by default. The 20 points are the balance
  // that 我有多少积分 must tell, and the start of the sum in the test of the inviting member.
  server.world.members.set('1', { id: '1', name: '牧民', phone: '13800138000', points: 20, extra: {} })
  server.world.sessions.set('token', '1')
})
// Closing stands in a hook so that it also happens after a failed test. Otherwise the servers of
// failed rows would pile up while the tables run on.
afterEach(() => server.app.close())

/** A Wednesday evening, far from the server. */
const CONTEXT = {
  now: '2031-03-05T20:00:00-09:30',
  notes: ['买牛奶', '给妈妈买药'],
  people: [{ name: '妈妈', kind: '生日', month: 5, day: 3 }],
  bodyShared: true,
}
/**
 * 01:00 at -09:30 is 10:30 UTC on the same 5 March. Eight o'clock on the 5th is therefore still to
 * come, at 17:30 UTC, and 明早八点 is left open until the guest says 5号 or 6号.
 */
const AT_NIGHT = { now: '2031-03-05T01:00:00-09:30' }
/**
 * `beforeEach` puts no session under this token, so whoever sends it isn't signed in. 确认下单 then
 * brings `auth.required` where the member gets `order.created`.
 */
const GUEST = 'guest'

/**
 * Sends one sentence and gives back the whole answer. The session id is the same in all calls,
 * also when the token changes, so what was said before carries on; the test of an allergy that
 * outlasts the sign-in needs this.
 */
async function chat(text: string, context: object = {}, token = 'token') {
  // The merge is shallow: a field given by a test replaces the whole field of `CONTEXT`. With
  // `notes: ['起来']` the phone has that one note, and 买牛奶 is gone. Fields that `CONTEXT` lacks,
  // such as `alarm`, `body` and `city`, reach the server only when a test gives them.
  const payload = { sessionId: 'c-1', text, context: { ...CONTEXT, ...context } }
  const reply = await server.app.inject({ method: 'POST', url: '/api/chat', headers: { 'x-token': token }, payload })
  // The type is a mere claim, which nothing checks at run time. It names the fields that tests
  // read by themselves; `cart`, `order` and `fulfillment_mode` are missing from it and can still
  // be compared, because `toMatchObject` takes the whole answer.
  return reply.json<{
    path: string
    reply: string
    nav?: Answer['nav']
    actions?: (Action & { payload: { tool?: string } })[]
  }>()
}

/** Says one sentence after another, and gives the answer to the last. */
async function talk(sentences: string, context?: object, token?: string) {
  // The arrow with a space on both sides parts the sentences, so it can't be used within one. 定个闹钟
  // → 六点半 becomes two requests, and a text without an arrow becomes one.
  const texts = sentences.split(' → ')
  // Awaited one by one, since a sentence builds on what the one before it left behind. The answers
  // on the way are dropped unchecked. All sentences get the same context, so the phone never seems
  // to have carried out an action: with `wake: '07:30'` it still tells 07:30 after 明早六点叫我, and
  // that is the time to which 算了 sets the alarm back.
  for (const text of texts.slice(0, -1)) await chat(text, context, token)
  // `split` gives at least one part, so the empty string is there for the type and is not sent.
  return chat(texts.at(-1) ?? '', context, token)
}

/**
 * A row names the tools and cards of the last answer in their order, with `''` for none, then
 * fields of the first action, the phone's context and the token. `undefined` skips the fields
 * where a context follows. Hours are the phone's, while `at` and `deliver_at` are in UTC: tomorrow
 * at 08:00 with -09:30 is 17:30 UTC on 6 March, and ten minutes after 20:00 is 05:40 UTC. The
 * wording of the reply isn't checked here.
 */
const SENT: [sentences: string, toolsAndCards: string, fields?: object, context?: object, token?: string][] = [
  ['明早七点轻一点叫我', 'set_alarm', { kind: 'wake', time: '07:00', tone: 'gentle' }],
  ['十一点提醒我睡觉，七点叫我', 'set_alarm set_alarm'],
  ['定个闹钟 → 六点半', 'set_alarm', { time: '06:30' }],
  ['取消闹钟', 'cancel_alarm', { kind: 'wake' }],
  ['闹钟先不要了', 'cancel_alarm', { kind: 'wake' }],
  ['明早六点半轻一点叫我 → 改成七点', 'set_alarm', { time: '07:00', tone: 'gentle' }],
  ['明早七点叫我 → 还是六点半吧我睡了', 'set_alarm', { time: '06:30' }],
  ['明早七点叫我 → 改六点吧再来碗奶茶', 'cart.updated set_alarm', { items: [{ qty: 1 }] }],
  ['明早七点叫我 → 等一下改成六点半，我睡了', 'set_alarm', { time: '06:30' }],
  ['明早七点叫我 → 不对六点半我睡了', 'set_alarm', { time: '06:30' }],
  ['明早七点叫我 → 明天早上还是六点半吧', 'set_alarm', { time: '06:30' }],
  ['明早七点叫我 → 我先睡了改成六点半', 'set_alarm', { time: '06:30' }],
  ['明早七点叫我 → 还是八点叫我吧', 'set_alarm', { time: '08:00' }],
  ['明早七点叫我 → 还是十点半提醒我睡觉吧', 'set_alarm', { kind: 'bed', time: '22:30' }],
  ['定个闹钟 → 那就六点半了', 'set_alarm', { time: '06:30' }],
  ['明早七点叫我 → 早半小时吧，晚安 → 六点半', 'set_alarm', { time: '06:30' }],
  ['明早七点叫我 → 不用了谢谢', 'cancel_alarm', { kind: 'wake' }],
  ['明早七点叫我 → 取消吧，晚安', 'cancel_alarm', { kind: 'wake' }],
  // The hour that it is, or one of something else
  ...[
    '十点半啦，晚安',
    '不早了十点半咯',
    '跟医生约了八点半',
    '八点到',
    '周末改九点',
    '晚上那个改十点',
    '我买了票 九点二十',
  ].map((said): [string, string] => [`明早七点叫我 → ${said}`, '']),
  ['明早七点叫我 → 十点半，该睡了', '', undefined, { now: '2031-03-05T22:28:00-09:30' }],
  ['明早七点叫我 → 十点半', 'set_alarm', { time: '10:30' }, { now: '2031-03-05T22:28:00-09:30' }],
  ['明早七点叫我 → 推迟二十分钟吧 → 都十点半了', ''],
  ['明早七点叫我 → 不用谢', ''],
  ['明早七点叫我 → 还是算了，晚安', ''],
  ['明早七点叫我 → 十点半了，我睡了', ''],
  ['明早七点叫我 → 来两份手把肉，八点吧', 'notice'],
  ['明天四点叫我喂羊 → 早上', 'remember_note', { title: '喂羊' }],
  ['十一点提醒我睡觉 → 还是十点半吧', 'set_alarm', { kind: 'bed', time: '22:30' }],
  ['十一点提醒我睡觉 → 今晚改成十点半', 'set_alarm', { kind: 'bed', time: '22:30' }],
  ['明早七点叫我，十一点提醒我睡觉 → 明早八点吧', ''],
  ['明早六点半叫我 → 改成两份手把肉', 'cart.updated'],
  ['闹钟好吵 → 八点', 'set_alarm', { time: '08:00' }],
  ['取消睡前提醒', 'cancel_alarm', { kind: 'bed' }],
  ['晚上九点提醒我打胰岛素', 'remember_note', { title: '打胰岛素' }],
  ['写个故事，讲一只走丢的猫', 'write_letter navigation.open'],
  ['来两份手把肉 → 老板，我要走了，把账结一下', 'checkout.open'],
  ['今天天气怎么样 → 北京', 'set_city', { city: '北京' }],
  ['明天上海会下雨吗', 'get_weather', { city: '上海' }, { city: '北京' }],
  ['睡不着，哄我睡', 'start_bedtime'],
  ['我想写封信', 'write_letter navigation.open'],
  ['提醒我明天八点买牛奶', 'remember_note', { title: '买牛奶', at: '2031-03-06T17:30:00.000Z' }],
  ['今晚10:30麻烦提醒我吃药，来碗羊汤', 'remember_note cart.updated', { at: '2031-03-06T08:00:00.000Z' }],
  ['四点叫我看球', 'remember_note', { title: '看球' }],
  ['晚上七点半叫我', 'remember_note', { title: '起来' }],
  ['四点叫我 → 改成五点', 'forget_note remember_note', { title: '起来' }],
  ['明天三点提醒我取快递 → 取快递改到四点吧', 'forget_note remember_note', { title: '取快递' }],
  ['明天三点提醒我取快递 → 取快递改到四点了', 'forget_note remember_note', { title: '取快递' }],
  ['明天三点提醒我取快递 → 买牛奶改到十点', ''],
  ['四点叫我 → 算了', 'forget_note', { title: '起来' }],
  ['下雨就四点叫我', ''],
  ['明早六点半叫我 → 算了，不用了', 'cancel_alarm', { kind: 'wake' }],
  ['明早六点叫我去上班', 'set_alarm', { kind: 'wake', time: '06:00' }],
  ['把买牛奶和买药都删了', 'forget_note forget_note'],
  ['十分钟后叫我', 'remember_note', { at: '2031-03-06T05:40:00.000Z' }],
  ['一个小时以后叫我起来', 'remember_note', { title: '起来', at: '2031-03-06T06:30:00.000Z' }],
  ['以后叫我起来大声点', ''],
  ['爸爸的生日是六月八号', 'remember_note', { person: { name: '爸爸', month: 6, day: 8 } }],
  // A small thing takes only its own words.
  ['叫我老板，来份手把肉', 'set_call cart.updated', { call: '老板' }],
  ['以后叫我老板，别叫主人', 'set_call', { call: '老板' }],
  ['别叫我大爷了叫我老巴就行给我来壶奶茶', 'set_call cart.updated', { call: '老巴' }],
  ['单位里都喊我林工，你也这么喊', 'set_call', { call: '林工' }],
  ['你叫我大叔？我才三十四，叫小孟', 'set_call', { call: '小孟' }],
  ['两小时以后喊我关火', 'remember_note', { title: '关火' }],
  ['站了一天脚疼，两份手把肉打包我下班过来拿', 'cart.updated'],
  ['从现在起你要叫我大王！', 'set_call', { call: '大王' }],
  ['以后见我要叫大王', 'set_call', { call: '大王' }],
  ['别叫我宝妈了，我有名字，小满', 'set_call', { call: '小满' }],
  ['你还管我叫小可爱，叫胖哥', 'set_call', { call: '胖哥' }],
  ['别叫我宝贝了怪不好意思的叫我小雨再来份莜面', 'set_call cart.updated', { call: '小雨' }],
  ['从今天起叫我老秦别叫大哥', 'set_call', { call: '老秦' }],
  ['叫我小敏姐吧你们几点关门', 'set_call notice', { call: '小敏姐' }],
  ['叫我爸来点菜吧', ''],
  // What is to be written has a theme, and that is nothing to be done.
  ['帮我写个周报开头，三句话就行', 'write_letter navigation.open'],
  ['给我妈写条微信说奶茶真好喝，短一点。另外叫我老秦', 'write_letter navigation.open set_call'],
  ['帮我写一句朋友圈，就说今天开业。对了，中午我吃的是蛋炒饭', 'write_letter navigation.open log_meal body.meal'],
  ['帮我写段祝福来份羊肉焖面', 'write_letter navigation.open cart.updated'],
  ['别叫我，叫辆车', ''],
  ['我不吃辣，记一下买牛奶', 'remember_note', { title: '买牛奶' }],
  ['说话慢点，来份手把肉', 'cart.updated'],
  ['别烦我，明早六点叫我', 'set_alarm', { time: '06:00' }],
  ['不用安静了，明早六点叫我', 'set_alarm', { time: '06:00' }],
  ['吃了碗牛肉面，帮我记明天下午三点开会', 'log_meal body.meal remember_note', { what: '牛肉面' }],
  ['羊肉饭我刚吃光了 再打包一份', 'log_meal body.meal cart.updated'],
  ['啃了半个馕，来碗羊肉汤', 'body.meal cart.updated', { ask: true }],
  ['昨天吃了羊排，今天再来一份', 'cart.updated'],
  ['看看我的体重', 'body.weight', {}, { body: { weights14: [49.5] } }],
  ['我体重多少 → 愿意', 'body.consent', {}, { bodyShared: false }],
  ['我体重多少 → 不要', '', {}, { bodyShared: false }],
  ['闹钟好吵 → 改时间 → 八点', 'set_alarm', { time: '08:00' }],
  ['12月27号是我老婆生日，来两份手把肉', 'remember_note cart.updated', { person: { name: '我老婆', month: 12 } }],
  ['来两份手把肉，一杯奶茶，明早七点叫我', 'set_alarm cart.updated', { time: '07:00' }],
  ['来杯奶茶 → 明早七点叫我，顺便把奶茶换成牛奶', 'set_alarm cart.updated', { time: '07:00' }],
  ['来两份手把肉，别忘了放筷子', 'cart.updated'],
  ['来两份手把肉，八点提醒我给我妈吃药', 'remember_note cart.updated', { title: '给我妈吃药' }],
  ['提醒我六点，来两份手把肉', 'remember_note', { title: '来两份手把肉' }],
  ['把买牛奶删了', 'forget_note', { title: '买牛奶' }],
  ['给13800138000发短信说我说了七点叫我', 'phone_sms', { to: '13800138000', body: '我说了七点叫我' }],
  ['打电话给10086', 'phone_call', { to: '10086' }],
  ['在淘宝搜一下牛奶', 'shop_search', { app: 'taobao', query: '牛奶' }],
  ['导航去人民公园', 'navigate_to', { place: '人民公园' }],
  ['打开微信', 'open_app', { app: 'wechat' }],
  ['以后叫我老板吧', 'set_call', { call: '老板' }],
  ['以后叫我老板好么', 'set_call', { call: '老板' }],
  ['以后都叫我老板吗', ''],
  ['话说短一点', 'set_pref', { key: 'brief', on: true }],
  ['我今天130斤', 'log_weight body.weight', { kg: 65 }],
  [
    '我称好体重了 → 142.6',
    'log_weight body.weight',
    { kg: 71.3 },
    { body: { weights14: [72], latestDay: '2031-03-04' } },
  ],
  ['我今天130斤，明早七点叫我', 'log_weight body.weight set_alarm', { kg: 65 }],
  ['体重98，来碗奶茶', 'log_weight body.weight cart.updated', { kg: 49 }, { body: { weights14: [49.5] } }],
  ['上礼拜吃了手把肉，真香', 'catalog.show_choices'],
  ['来份薯条 → 下单，明早七点叫我', 'set_alarm order.created', { time: '07:00' }],
  ['我吃了一份手把肉，再来一杯奶茶', 'log_meal body.meal cart.updated', { kcal: 400 }],
  ['不对，我只吃了一个鸡蛋', 'log_meal body.meal', { correct_last: true }],
  ['不对，吃的是米饭，明早七点叫我', 'log_meal body.meal set_alarm', { correct_last: true }],
  ['不对，我还吃了两个包子', 'log_meal body.meal', { correct_last: false }],
  ['今天练什么', 'today_plan body.plan'],
  ['练完了', 'mark_workout_done', { kind: 'strength' }],
  ['这周成绩单', 'weekly_report body.week'],
  ['我想减肥 → 25', 'set_goal', { goal: 'cut', age_verified: 25 }],
  ['我今年三十想减肥', 'set_goal', { goal: 'cut', age_verified: 30 }],
  ['暂停陪练', 'pause_coaching'],
  ['恢复陪练', 'resume_coaching'],
  ['我今天〔体重〕', 'body.consent', {}, { bodyShared: false, bodyConsentNeeded: true }],
  ['我今天〔体重〕对牛奶过敏', 'catalog.show_choices', { allergyGuard: 'dairy' }, { bodyShared: false }],
  ['〔体重〕算胖吗，给我推荐一个', 'catalog.show_choices'],
  ['有奶茶吗', 'catalog.show_choices', { items: [{ ingredients: ['奶', '茶'] }] }],
  ['我对牛奶过敏', 'catalog.show_choices', { allergyGuard: 'dairy' }],
  ['来一份牛肉堡 → 买单', 'checkout.open', { items: [{ line_total: 19 }], total: 19 }],
  ['来一份牛肉堡 → 有什么好吃的 → 买单', 'checkout.open'],
  ['来一份牛肉堡 → 我不要买单', ''],
  ['来一份牛肉堡 → 确认下单', 'order.created', { order: { items: [{ line_total: 19 }] }, total: 19 }],
  ['来一份牛肉堡 → 确认下单', 'auth.required', {}, {}, GUEST],
  ['来一份牛肉堡 → 确认下单 → 做好了提醒我', 'notice', { event: 'order.watch' }],
  [
    '送到幸福路8号，收货人巴图，13800138000',
    'delivery.prefill',
    { prefill: { contact: '巴图', address: '幸福路8号' } },
  ],
  ['会员卡在哪', 'navigation.open', { route: 'MemberCard' }],
  ['我有多少积分', 'points.summary', { balance: 20 }],
  ['你现在是什么样', 'tuning.card', { v15: true }],
  ['有红包吗', 'promo.inbox', { promo: { status: 'claimable' } }],
  ['帮我领红包', 'promo.claimed', { promo: { status: 'claimed' } }],
  ['红包什么时候过期', 'promo.reminder'],
  ['预约早点', ''],
  ['明天送两个馅饼', ''],
  ['预约早点 → 今天有什么推荐', 'catalog.show_choices'],
  ['预约早点 → 八点', 'notice', { event: 'schedule.created', schedule: { deliver_at: '2031-03-06T17:30:00.000Z' } }],
  ['明天送两个馅饼 → 中午十二点', 'notice', { schedule: { deliver_at: '2031-03-06T21:30:00.000Z' } }],
  // Before dawn 明天 may be today.
  ['明早八点送两个馅饼', '', undefined, AT_NIGHT],
  ['明早八点送两个馅饼 → 5号', 'notice', { schedule: { deliver_at: '2031-03-05T17:30:00.000Z' } }, AT_NIGHT],
  ['明早八点送两个馅饼 → 6号', 'notice', { schedule: { deliver_at: '2031-03-06T17:30:00.000Z' } }, AT_NIGHT],
  ['预约明晚七点两份羊排', 'notice', { title: '明天 19:00 到店取', message: expect.stringMatching(/^两份炭烤羊排/) }],
  ['来份薯条，再预约明早八点的早餐', 'cart.updated notice', { items: [{ qty: 1 }] }],
  ['我要预约座位，明天晚上六点', ''],
  ['我预约了明天下午三点看牙', ''],
  ['明早八点送两个馅饼 → 取消预约', 'notice', { event: 'schedule.cancelled', message: '两份牛肉大葱馅饼' }],

  // Words of one theme in a sentence of another.
  ['提醒我给10086打电话', 'remember_note'],
  ['来杯牛奶 → 来份薯条 → 把牛奶删了', 'cart.updated'],
  ['要瘦一点的羊排', 'cart.updated'],
  ['我想减肥 → 来12个馅饼', 'cart.updated'],
  ['把妈妈的生日删了', ''],
  ['把闹钟删了', 'cancel_alarm'],
  ['定个七点的闹钟好吗', 'set_alarm'],
  ['明早七点叫我，闹钟定好了吗', 'set_alarm', { time: '07:00' }],
  ['半小时后提醒我关火，定好了吗', 'remember_note', { title: '关火' }],
  ['昨天让你七点叫我，定好了吗', ''],
  ['七点的闹钟，定好了吗', ''],
  ['提醒我买牛奶，记下了吗', 'notice'],
  ['你好，这里冷不冷', 'get_weather', { city: '北京' }, { city: '北京' }],
  ['别取消闹钟', ''],
  ['下雨就别叫我了', ''],
  ['下雨就别叫我了 → 八点', 'set_alarm', { time: '08:00' }],
  ['来份薯条 → 宝宝睡了，明早不用叫 → 不要了', 'cancel_alarm', { kind: 'wake' }],
  ['睡觉提醒关了？ → 不用了', 'cancel_alarm', { kind: 'bed' }],
  ['定个闹钟 → 不用了', ''],
  ['闹钟还在吧 → 不用了', '', undefined, { alarm: { wake: '07:30' } }],
  ['把吃药的闹钟关了 → 不用了', '', undefined, { alarm: { wake: '07:30' } }],
  ['闹钟改一下 → 不用了', '', undefined, { alarm: { wake: '07:30' } }],
  ['明早六点叫我 → 别叫我了', 'cancel_alarm', { kind: 'wake' }, { alarm: { wake: '07:30' } }],
  ['明早六点叫我 → 算了', 'set_alarm', { time: '07:30' }, { alarm: { wake: '07:30' } }],
  ['明早六点叫我 → 关掉吧谢谢', 'cancel_alarm', { kind: 'wake' }, { alarm: { wake: '07:30' } }],
  ['明早六点叫我 → 不用了谢谢', 'cancel_alarm', { kind: 'wake' }, { alarm: { wake: '06:00' } }],
  ['明早六点叫我 → 算了', 'set_alarm', { time: '06:00' }, { alarm: { wake: '06:00' } }],
  // The phone knows which of its calls is meant.
  ['半小时后叫我 → 闹钟关了', 'cancel_alarm', { kind: 'wake' }, { alarm: { wake: '07:30' } }],
  ['后天早上六点叫我起床 → 明天不用叫我', 'cancel_alarm', { kind: 'wake' }, { alarm: { wake: '07:30' } }],
  ['明早六点叫我 → 太早了 → 七点', 'set_alarm', { time: '07:00' }],
  ['明早六点半叫我 → 算了', 'set_alarm', { time: '07:30' }, { alarm: { wake: '07:30' } }],
  ['把六点的闹钟关了', '', undefined, { alarm: { wake: '07:30' } }],
  // A list or a detail belongs to the note, also behind a correction, and another request doesn't.
  ['明天九点提醒我退房，房卡，押金条 → 改成十点', 'forget_note remember_note', { title: '退房，房卡，押金条' }],
  ['周六早上五点叫我起床，去钓鱼', 'remember_note', { title: '起来' }],
  ['明天九点提醒我退房，打开微信', 'open_app remember_note'],
  ['每天十一点提醒我睡觉 → 别催我', ''],
  ['半夜两点叫我起来喂奶', 'remember_note', { title: '起来' }],
  ['记一下买面 → 刚才那条不要了', 'forget_note', { title: '买面' }],
  // The phone's book doesn't hold it yet.
  ['今晚八点提醒我吃药 → 不用提醒我吃药了', 'forget_note', { title: '吃药' }],
  ['提醒我吃药 → 晚上八点', 'forget_note remember_note'],
  ['明天中午十二点半提醒我吃药', '', undefined, AT_NIGHT],
  ['明天中午十二点半提醒我吃药 → 今天', 'remember_note', { at: '2031-03-05T22:00:00.000Z' }, AT_NIGHT],
  ['妈妈不要了', ''],
  ['早会取消了，八点叫我', 'set_alarm', { time: '08:00' }],
  ['今天好累', ''],
  ['我想晚点回家', ''],
  ['订个酒店', ''],
  ['渴望放假', ''],
  ['我在路上', ''],
  ['外卖到家，送到：幸福路8号馅饼店楼上。今天外卖能点啥？', 'catalog.show_choices', { title: '今天吃这个' }],
  ['送到：幸福路8号', 'delivery.prefill', { prefill: { address: '幸福路8号' } }],
  ['把孩子送到幸福路8号', ''],
  ['点一份羊肉焖面，送到苇溪庄13号', 'cart.updated delivery.prefill'],
  ['点一份羊肉焖面，送到公司13号中午十二点', 'notice'],

  // No plan for a minor, nor while the coach is paused.
  ['腿有点酸，练轻点', 'today_plan body.plan'],
  ['站了一天脚后跟疼', ''],
  ['今天练什么', '', undefined, { minor: true }],
  ['腿有点酸，练轻点', '', undefined, { minor: true }],
  ['今天练什么', '', undefined, { paused: true }],
  ['腿有点酸，练轻点', '', undefined, { paused: true }],
]

test.each(SENT)('%s: %s', async (sentences, toolsAndCards, fields, context, token) => {
  // An answer may come without `actions`. The default makes that an empty list, which joins to the
  // `''` of rows that expect nothing to be done.
  const { actions = [] } = await talk(sentences, context, token)
  // A tool's action carries the tool's name in its payload, and a card has no such name and is
  // known by its type. Joined to one string, order and number count as well: 把买牛奶和买药都删了 must bring
  // `forget_note` exactly twice, and an unexpected card fails the row too.
  expect(actions.map(({ type, payload }) => payload.tool ?? type).join(' ')).toBe(toolsAndCards)
  const payload = actions[0]?.payload
  // Only the first action is compared. For a tool the fields must stand both in what it was asked
  // to do and in what it reports as done. For a card they are matched against the payload itself,
  // so in a row with `cart.updated set_alarm` the `items` belong to the basket card.
  if (fields) expect(payload).toMatchObject(payload?.tool ? { args: fields, result: fields } : fields)
  // The ids within one answer must differ, also for two actions of the same kind such as
  // `set_alarm set_alarm`. A set drops duplicates, so its size falls below the number of actions
  // when an id comes twice.
  expect(new Set(actions.map(({ action_id }) => action_id)).size).toBe(actions.length)
})

// Guards the table and not the server: it fails when the last row for a tool or card is deleted,
// or when a row brings in a new name. Both numbers have to change together with the table.
test('the table above holds all 23 tools and all 18 cards', () => {
  // `toolsAndCards` may hold several names, which are split at the spaces. For `''` the match is
  // null, and the empty list keeps such a row from adding anything.
  const sent = new Set(SENT.flatMap(([, toolsAndCards]) => toolsAndCards.match(/\S+/g) ?? []))
  // The name of a card has a dot in it, as in `cart.updated`, with `notice` as the one exception.
  // Whatever is left counts as a tool, so a new card without a dot would need to be named here.
  const cards = [...sent].filter((name) => name.includes('.') || name === 'notice')
  expect([sent.size - cards.length, cards.length]).toEqual([23, 18])
})

test('it understands all that it offers to try', async () => {
  expect((await chat('你会什么')).actions).toHaveLength(3)
  // `TRIES` is nested two levels deep, and this flattens it to its sentences. They are said one
  // after another in a single conversation, so each must be understood whatever the ones before it
  // have left in the basket or left unanswered.
  for (const text of Object.values(TRIES).flatMap(Object.values)) {
    // The sentence is on both sides, so the comparison rests on the path alone, which must not be
    // `talk`. It is included so that a failure shows which sentence was not understood.
    expect([text, (await chat(text)).path]).not.toEqual([text, 'talk'])
  }
})

// 答不上来 is how the reply admits that it has no answer, be it to the whole sentence or to a part
// that it quotes. So a sentence that is understood only in part fails as well.
test('it has an answer to what the app suggests, and to its own samples', async () => {
  // Split at any white space, so the line break and the indent within the string do no harm. For
  // the same reason a suggestion that has a space in it can't be added here.
  const suggested = `换个声音 你能帮我做哪些事 我要打字 老样子 用一元薯条 叫我老王 以后记住我少辣 我不吃香菜 放出来
    把称重卡放出来 最近别找我 我回来了 豆卷安静点 跳个舞 我今年二十五 跳过 记个事 是13900139000介绍我来的`.split(/\s+/)
  const { Home, call, WritingHome } = SAMPLES
  for (const text of [...suggested, BREAKFAST_SAY, PICK_UP_SAY, WEIGHED_SAY, ...Home, ...call, ...WritingHome]) {
    // `soft` notes a miss and goes on, so one run lists all the sentences without an answer. The
    // text is passed as the message, since the replies alone wouldn't tell which sentence they
    // belong to.
    expect.soft((await chat(text)).reply, text).not.toContain('答不上来')
  }
})

/**
 * An answer here is a part of the real one: fields that it doesn't name are free. Lists are
 * stricter, as their length must match: `cart: [{}]` is a basket with exactly one line of any
 * dish, and `cart: []` an empty one. The quantity counts portions and not pieces: 羊肉串 has five
 * skewers to a portion, so ten skewers are `qty: 2`, five are `qty: 1`, and eight change nothing
 * and bring a question.
 */
const FIRST_SAID: [said: string, answer: object][] = [
  ['我要点餐', { nav: 'Menu' }],
  ['菜单给我看看', { nav: 'Menu' }],
  ['Hi, can I see the menu?', { nav: 'Menu' }],
  ['Hello', { reply: expect.stringContaining('豆卷') }],
  ['What can you do?', { path: 'help' }],
  ['多少钱', { reply: '会员价一份从 8 块到 58 块。' }],
  ['现在还营业吗', { reply: expect.stringContaining('没记'), actions: [{ payload: { event: 'store.info' } }] }],
  ['隔壁那家送外卖吗', { reply: expect.stringMatching(/^岚禾.*能送/) }],
  ['晚饭什么时候能好', { reply: '你现在没有在做的餐。' }],
  ['地址发我一下', { actions: [{ payload: { event: 'store.info' } }] }],
  ['地址写错了，改成阳光小区9号楼', { nav: { route: 'Delivery', params: { prefill: { address: '阳光小区9号楼' } } } }],
  ['把地址改成阳光小区9号楼，放门口', { nav: { params: { prefill: { address: '阳光小区9号楼，放门口' } } } }],
  ['来份羊肉焖面 → 地址改成阳光小区9号楼 → 下单', { reply: expect.stringContaining('还没下'), cart: [{}] }],
  // The phone knows the estate.
  [
    '来份羊肉焖面，送到阳光小区9号楼 → 地址错了，是8号楼',
    { actions: [{ payload: { prefill: { address: '8号楼' } } }] },
  ],
  [
    '地址错了，是8号楼，不要香菜',
    { reply: expect.stringContaining('「备注」'), actions: [{ payload: { prefill: { address: '8号楼' } } }] },
  ],
  ['来份羊肉焖面，外卖 → 换个地址', { nav: { route: 'Delivery', params: { mode: 'delivery' } } }],
  ...['把地址改成我公司吧', '算了，换成我公司的地址'].map((text): [string, object] => [
    `来份羊肉焖面送到家 → ${text}`,
    { nav: { route: 'Delivery', params: { prefill: { address: '我公司' } } } },
  ]),
  [
    '来份羊肉焖面，地址改成阳光小区9号楼',
    { cart: [{}], actions: [{}, { payload: { prefill: { address: '阳光小区9号楼' } } }] },
  ],
  ...['付款', '付钱', '去付款', '买单'].map((text): [string, object] => [
    `来份羊肉焖面 → 下单 → ${text}`,
    { nav: { route: 'Pickup', params: { order: { payment_status: 'unpaid' } } } },
  ]),
  ['来份羊肉焖面 → 下单 → 下单', { reply: expect.stringContaining('还没付款') }],
  ['别美女美女的，今天一肚子火，叫我老秦', { reply: '好呀。' }],
  ['叫我老秦，今天累死了', { reply: expect.stringMatching(/^好呀。我在呢/) }],
  ['叫我老秦，羊肉焖面多少钱', { reply: expect.stringMatching(/^好呀。羊肉焖面/) }],
  ['吵得睡不着，你给我写两句客气话', { path: 'letter' }],
  ['脚好疼帮我写个通知说今天六点关门', { reply: expect.stringMatching(/铺纸。疼就别硬撑/) }],
  ['烦死了，给我推荐部电影', { reply: expect.stringContaining('「给我推荐部电影」') }],
  ['今天累得腿都抬不起来，几点关门', { reply: expect.stringMatching(/^累了.*关门/) }],
  ['不用叫我全名，困死了', { reply: expect.stringContaining('叫你什么') }],
  ['我坐门口那桌，来壶奶茶', { reply: expect.stringContaining('哪一桌') }],
  ['别叫我大妈', { reply: expect.stringContaining('叫你什么') }],
  ['你讲话能不能慢一些，奶奶跟不上', { reply: expect.stringMatching(/改不了.{0,20}$/) }],
  ['换个颜色', { nav: { params: { say: '豆卷，带我去「改我的豆卷」' } } }],
  ['改回来', { nav: { params: { say: '豆卷，带我去「版本史」' } } }],
  ['不要放辣', { reply: expect.stringMatching(/自己写.*「备注」/) }],
  ['来份羊肉焖面不要放辣', { reply: expect.stringMatching(/放篮子里.*自己写.*「备注」/) }],
  ['来份羊肉焖面 → 羊肉焖面不要放辣', { cart: [{ qty: 1 }] }],
  // What may be no order is offered.
  ['小时候放羊就揣一壶奶茶', { reply: expect.stringMatching(/要来一份吗？$/), cart: [] }],
  ['小时候放羊就揣一壶奶茶 → 好', { cart: [{ id: 'milk_tea', qty: 1 }] }],
  ['小时候放羊就揣一壶奶茶 → 来两份', { cart: [{ id: 'milk_tea', qty: 2 }] }],
  ['小时候放羊就揣一壶奶茶 → 不用了', { cart: [] }],
  ['小时候放羊就揣一壶奶茶 → 谢谢', { reply: expect.stringContaining('客气'), cart: [] }],
  ['啤酒我戒了三年了', { reply: '草原白啤先不点，想吃再叫我。' }],
  // What stands beside a weight that stayed on the phone is answered.
  ['教练嫌我瘦，才〔体重〕，手把肉给我切一斤来', { reply: expect.stringMatching(/^手把肉，.*要来一份吗？$/) }],
  ['我〔体重〕，算胖吗', { reply: expect.stringContaining('愿意让我看吗') }],
  ['我妈〔体重〕', { reply: expect.not.stringContaining('愿意让我看吗') }],
  ['以后叫我老板，奶茶甜不甜，给我唱个歌', { reply: expect.stringMatching(/^好呀。唱歌.*不会.*奶茶[^「]*$/) }],
  // What is asked beside an order is answered or named, and what is told is not.
  ['来碗羊汤，大车能停门口不', { reply: expect.stringMatching(/放篮子里.*「大车能停门口不」我答不上来/) }],
  ['给我爹过寿呢，来碗羊汤，他念叨一路了', { reply: expect.not.stringContaining('「') }],
  ['牙疼了一宿，明早七点叫我，周末晚一点', { reply: expect.stringMatching(/^[^「]*「周末晚一点」我没听准/) }],
  ['明早七点叫我，我这觉死沉', { reply: expect.not.stringContaining('「') }],
  ['宿舍停电了，晚饭吃多了撑得慌，明早七点叫我', { reply: expect.not.stringContaining('「') }],
  ['今天没挣几个钱，来碗羊汤', { reply: expect.not.stringContaining('「') }],
  ['奶茶怎么煮才香？厨房热得像蒸笼', { reply: expect.stringContaining('店里的人清楚'), cart: [] }],
  ['我点的奶茶好了没有？', { path: 'watch' }],
  ['“莜面”的“莜”怎么念？', { reply: expect.stringContaining('答不上来') }],
  ['你们家羊汤辣不辣', { reply: expect.stringContaining('店里的人清楚') }],
  ['来碗羊汤，我对花生过敏', { reply: expect.stringContaining('「备注」'), cart: [{ qty: 1 }] }],
  ['来碗羊汤，叉子也给拿三把', { reply: expect.stringContaining('「备注」'), cart: [{ qty: 1 }] }],
  ['酸奶两碗。八点半提醒我给老妈打电话', { cart: [{ qty: 2 }], actions: [{ payload: { tool: 'remember_note' } }, {}] }],
  ['奶茶喝多了心慌，今天换酸奶吧', { reply: expect.stringMatching(/120.*炒米酸奶，放篮子里/) }],
  ['来份羊肉焖面 → 再来两份', { cart: [{ id: 'noodle_lamb', qty: 3 }] }],
  ['来份羊肉焖面 → 来杯奶茶 → 再来一份', { cart: [{ qty: 1 }, { qty: 2 }] }],
  ['来份羊肉焖面和一杯奶茶 → 再来一份', { cart: [{ qty: 1 }, { qty: 1 }], reply: '哪样？连着菜名说一遍。' }],
  ['来五份羊肉串 → 去掉一份', { cart: [{ qty: 4 }] }],
  ['来两份手把肉 → 不对，三份', { cart: [{ qty: 3 }] }],
  ['来一份手把肉 → 改成两份手把肉', { cart: [{ qty: 2 }] }],
  ['来十串羊肉串 → 太多了，八串', { cart: [{ qty: 2 }], reply: '羊肉串一份有五串，你要几份？' }],
  ['羊肉串来个十串', { cart: [{ qty: 2 }] }],
  ['来两杯奶茶，一杯不加糖', { cart: [{ qty: 2 }] }],
  ['来份手把肉 → 别来手把肉了，来薯条', { cart: [{ id: 'fries_wuchuan' }] }],
  ['以后记住我不吃香菜，来碗羊肉焖面', { cart: [{ id: 'noodle_lamb', qty: 1 }] }],
  ['来三串羊肉串 → 改成五串', { cart: [{ qty: 1 }] }],
  ['来三串羊肉串 → 不是三串，我要五串', { cart: [{ qty: 1 }] }],
  ['来一份手把肉 → 换成薯条', { cart: [{ id: 'fries_wuchuan', qty: 1 }] }],
  ['来两个不加洋葱的奶皮堡和一杯奶茶', { cart: [{ qty: 2 }, { qty: 1 }] }],
  ['来个奶皮堡 → 奶皮堡别放番茄，洋葱也不要', { cart: [{ qty: 1 }], reply: expect.stringContaining('「备注」') }],
  ['来份羊肉焖面 → 来杯奶茶 → 羊肉焖面都不要了', { cart: [{ id: 'milk_tea' }] }],
]

// These rows are about when an order goes through. A placed one shows as `order` and empties the
// basket; one held back says 还没下 or tells what is in the way, and the basket stays as it was. Held
// back are, among others, 下单 beside a wish for the kitchen, a dish that can't be packed, and a
// dish with something the guest can't eat. A meal that is booked for later leaves `cart` empty,
// because it never enters today's basket.
test.each([
  ['来份薯条 → 打包 → 确认下单', { order: { fulfillment: 'takeout' }, reply: expect.stringContaining('打包带走') }],
  ['来份薯条 → 送到家里 → 确认下单', { reply: expect.stringContaining('地址'), cart: [{ qty: 1 }] }],
  [
    '送两份薯条到幸福路8号 → 确认下单',
    { cart: [{ qty: 2 }], actions: [{ payload: { prefill: { address: '幸福路8号' } } }] },
  ],
  ['来份薯条 → 我刚下单了', { reply: expect.stringContaining('还没下'), cart: [{ qty: 1 }] }],
  ['来份薯条 → 取消下单', { reply: expect.stringContaining('还没下'), cart: [{ qty: 1 }] }],
  ['来份薯条 → 来瓶可乐，下单', { reply: expect.stringMatching(/没有可乐.*还没下/), cart: [{ qty: 1 }] }],
  ['来份薯条 → 下单，用优惠券', { reply: expect.stringContaining('还没下'), cart: [{ qty: 1 }] }],
  ['来份薯条 → 多放盐，下单', { reply: expect.stringContaining('还没下'), cart: [{ qty: 1 }] }],
  ['来份薯条 → 加一份沙拉，打包，下单吧谢谢', { order: { fulfillment: 'takeout', items: [{}, {}] } }],
  ['来份薯条，一杯奶茶 → 都要热的', { reply: expect.stringContaining('「备注」'), cart: [{ qty: 1 }, { qty: 1 }] }],
  ['来份薯条 → 少了一份薯条，怎么办', { reply: expect.stringContaining('店里的人'), cart: [{ qty: 1 }] }],
  ['一份沙拉两份薯条打包下单', { order: { fulfillment: 'takeout', items: [{}, {}] } }],
  ['来份薯条 → 好了 下单', { order: { items: [{ qty: 1 }] }, cart: [] }],
  ['来份薯条 → 下单 哎等等 先别下', { cart: [{ qty: 1 }] }],
  ['来一锅铜锅奶茶 → 打包 → 下单', { reply: expect.stringContaining('打包不了'), cart: [{ qty: 1 }] }],
  ['奶皮堡和烤羊肉堡哪个好吃 → 第二个来一份', { cart: [{ id: 'burger_lamb', qty: 1 }] }],
  ['榴莲饼和菠萝饼哪个好吃 → 那要后面那个', { cart: [{ id: 'bing_pineapple', qty: 1 }] }],
  ['来份薯条 → 就这样，帮我下了吧', { order: { items: [{ qty: 1 }] }, cart: [] }],
  [
    '来一份奶豆腐，寄到望京街10号',
    { fulfillment_mode: 'shipping', actions: [{}, { payload: { prefill: { address: '望京街10号' } } }] },
  ],
  [
    '来份牛肉干，寄到上海市世纪大道100号，张三，13900139000',
    { actions: [{}, { payload: { prefill: { contact: '张三', phone: '13900139000' } } }] },
  ],
  ['来份牛肉干，次日达 → 来两份手把肉', { reply: '手把肉寄不了。店里吃还是外卖？', cart: [{ qty: 1 }] }],
  ['来份牛肉干，次日达 → 来两份手把肉 → 外卖吧', { fulfillment_mode: 'delivery', cart: [{ qty: 1 }, { qty: 2 }] }],
  ['来份牛肉干，次日达 → 来两份手把肉 → 来三份手把肉外卖', { cart: [{ qty: 1 }, { qty: 3 }] }],
  ['来杯咸奶茶 → 我对牛奶过敏 → 买单', { reply: expect.stringMatching(/里有奶.*去掉/), cart: [{ qty: 1 }] }],
  ['来杯咸奶茶 → 孩子对牛奶过敏 → 确认下单', { reply: expect.stringMatching(/还没下.*里有奶/), cart: [{ qty: 1 }] }],
  ['来份薯条 → 来杯咸奶茶 → 算了', { reply: expect.stringMatching(/^咸奶茶还在篮子里/), cart: [{}, {}] }],
  ['来份薯条 → 今天天气怎么样 → 算了', { reply: '好，有事叫我。' }],
  ['来份薯条 → 不要别的了，下单', { order: { items: [{ qty: 1 }] }, cart: [] }],
  ['来份薯条一碗奶茶 → 只要薯条，不要别的', { cart: [{ id: 'fries_wuchuan', qty: 1 }] }],
  ['来个一人餐 → 饮料换成热牛奶', { cart: [{ id: 'set_naipi', qty: 1 }] }],
  ['两瓶啤酒一杯热牛奶 → 啤酒要冰的', { cart: [{ qty: 2 }, { qty: 1 }] }],
  ['来份薯条 → 吃好了，埋个单', { reply: expect.stringContaining('一共') }],
  ['来瓶啤酒，哎算了，下午要开会，奶茶吧', { cart: [{ id: 'milk_tea', qty: 1 }] }],
  ['来瓶啤酒 → 再来一瓶，喝多了不好，算了', { cart: [{ qty: 1 }] }],
  ['来碗羊肉汤，等不及了，算了，打包', { cart: [{ qty: 1 }], fulfillment_mode: 'takeout' }],
  ['来份羊肉饭 → 看见人家吃手把肉馋了 换成手把肉', { cart: [{ id: 'shouba', qty: 1 }] }],
  ['来份羊排两杯奶茶 → 前面说的都不要了', { cart: [] }],
  [
    '来份薯条 → 送我家 → 玉泉区大南街15号院3号楼',
    { actions: [{ payload: { prefill: { address: '玉泉区大南街15号院3号楼' } } }] },
  ],
  ['小时候牛奶过敏 现在早好了 奶茶两杯', { cart: [{ id: 'milk_tea', qty: 2 }] }],
  ['小时候就牛奶过敏，现在还没好，奶茶两杯', { cart: [] }],
  ['外送一个铜锅奶茶', { reply: '铜锅奶茶送不了。', cart: [] }],
  ['来两份羊肉焖面 → 一共多少', { reply: expect.stringContaining('一共') }],
  ['来份薯条 → 先别直接下单', { reply: expect.stringContaining('还没下'), cart: [{ qty: 1 }] }],
  ['宫保鸡丁，再来一份羊肉汤', { reply: expect.stringContaining('没有宫保鸡丁'), cart: [{ id: 'soup_lamb' }] }],
  ['一杯可乐，一份薯条', { reply: expect.stringContaining('菜单上没有可乐'), cart: [{ qty: 1 }] }],
  ['我老公吃羊排，我要一份沙拉', { reply: expect.stringContaining('羊排（大份）没听准'), cart: [{ id: 'salad' }] }],
  ['手把肉和羊汤哪个好吃 → 来最便宜的那个', { cart: [{ id: 'soup_lamb' }] }],
  ['来两碗面', { path: 'recommend', cart: [] }],
  ['来一份羊排两碗面四杯喝的', { reply: expect.stringMatching(/要哪样面？要哪样饮料？/), cart: [{ qty: 1 }] }],
  ['来四杯喝的，两杯奶茶两杯酸奶', { reply: expect.not.stringContaining('哪样'), cart: [{ qty: 2 }, { qty: 2 }] }],
  ['来三碗羊肉面一杯水', { reply: expect.stringContaining('菜单上没有水'), cart: [{ qty: 3 }] }],
  ['来份薯条和一杯可乐', { reply: expect.stringContaining('菜单上没有可乐'), cart: [{ qty: 1 }] }],
  ['羊排多少钱 → 来一份', { cart: [{ id: 'lamb_rib', qty: 1 }] }],
  ['来碗奶茶，一份薯条尽快', { cart: [{ qty: 1 }, { qty: 1 }] }],
  ['来碗奶茶，两份羊排还没上', { reply: expect.stringContaining('羊排（大份）没听准'), cart: [{ id: 'milk_tea' }] }],
  ['我九点点的两份羊排还没上', { cart: [] }],
  ['我九点点的，两份羊排，还没上', { cart: [] }],
  ['明晚七点公司聚餐要十份羊肉饭', { reply: '是现在就要，还是约明晚七点？', cart: [] }],
  ['明天公司聚餐，要十份羊肉饭 → 现在就要', { cart: [{ qty: 10 }] }],
  ['明天两份羊排，晚上七点来取', { reply: expect.stringContaining('明天 19:00'), cart: [] }],
  ['明天我妈过生日 要两份手把肉 → 约', { reply: '约哪天几点？', cart: [] }],
  ['周五球赛，啤酒十瓶，给我们留着', { reply: '是现在就要，还是约周五？', cart: [] }],
  ['三天后八点才到 两份羊肉饭 别太早做', { reply: expect.stringContaining('约上了'), cart: [] }],
  ['明天早上的火车 手把肉直接两份', { cart: [{ qty: 2 }] }],
  ['用1元薯条可以吗，明天下雨吗', { cart: [{ qty: 1 }] }],
  ['我羊肉饭，他的是沙拉', { cart: [{ qty: 1 }, { qty: 1 }] }],
  ['来两份手把肉 → 刚又来一个，加一份', { cart: [{ qty: 3 }] }],
  ['有羊肉串就来一份，没有就来手把肉', { cart: [{ id: 'chuanr' }] }],
  ['帮我准备两份羊排，十点半到', { reply: expect.stringContaining('今天 22:30'), cart: [] }],
  ['现在五点半，来碗羊肉汤', { cart: [{ qty: 1 }] }],
  ['后天中午十二点过去吃帮我点一份羊排', { reply: expect.stringContaining('约上了'), cart: [] }],
  ['来碗羊肉汤 → 羊肉汤辣不辣 → 好', { cart: [{ qty: 1 }] }],
  ['来碗羊肉汤 → 羊肉汤喝不下', { reply: expect.stringContaining('还在篮子里'), cart: [{ qty: 1 }] }],
  ['我不能吃辣来碗羊肉汤 → 再来一碗', { cart: [{ qty: 2 }] }],
  ['我不能吃羊肉 → 我能吃羊肉吗 → 来碗羊肉汤', { cart: [] }],
  ['我不能吃羊肉 → 我能吃羊肉了 → 来碗羊肉汤', { cart: [{ qty: 1 }] }],
  ['我对牛奶过敏 → 我对牛奶不过敏了 → 来杯热牛奶', { cart: [{ qty: 1 }] }],
  ['我对牛奶过敏 → 我不过敏了，来杯热牛奶，不要糖', { cart: [{ qty: 1 }] }],
  ['我对牛奶过敏 → 医生说我不过敏了 → 来杯热牛奶', { cart: [] }],
  ['我对牛奶过敏 → 除了牛奶，我不过敏了 → 来杯热牛奶', { cart: [] }],
  ['我对牛奶过敏 → 我对牛奶大概不过敏了 → 来杯热牛奶', { cart: [] }],
  ['我对牛奶过敏 → 谁告诉你我能喝奶了 → 来杯热牛奶', { cart: [] }],
  ['来份薯条 → 下单 → 来碗羊汤 → 清空篮子 → 再来一份跟上次一样的，打包', { cart: [{ id: 'fries_wuchuan' }] }],
  ['来份薯条 → 下单 → 老样子 → 老样子，打包', { cart: [{ qty: 1 }] }],
  ['我对麦麸过敏 → 来张拉丝饼', { reply: expect.stringContaining('里有麦'), cart: [] }],
  ['我女儿对鸡蛋过敏 → 给她来一份沙葱炒鸡蛋', { reply: expect.stringContaining('里有鸡蛋'), cart: [] }],
])('%s', async (said, answer) => {
  // The basket is read from the answer itself and not from a card, since it is told there also
  // when the sentence changed nothing. That is how a row can show that a mere remark, such as
  // 我刚下单了, left it alone.
  expect(await talk(said)).toMatchObject(answer)
})

/**
 * Seen from Wednesday 5 March this books 羊排 for Thursday at 19:00 and 手把肉 for Friday at 12:00, and
 * puts 薯条 into today's basket. The arrow at the end lets the sentence of a row follow directly.
 */
const BOOKED = '预约明晚七点两份羊排 → 预约后天中午十二点一份手把肉 → 来份薯条 → '

// The pattern tells what must still be booked. 明天 and 后天 pick a meal by its day, 第二个 by its place
// in the list. Both meals stay where no booking fits the day, as with 下周三, where the guest merely
// asks, and where 羊排不要了 names neither a day nor a booking.
test.each([
  ['取消明天的预约', /手把肉/],
  ['把手把肉的预约取消了', /羊排/],
  ['后天来不了，取消预约', /羊排/],
  ['明天的羊排不要了', /手把肉/],
  ['取消预约 → 第二个', /羊排/],
  ['取消预约 → 都不要了', /没有预约/],
  ['取消下周三的预约', /羊排.*手把肉/],
  ['预约能取消吗', /羊排.*手把肉/],
  ['羊排不要了', /羊排.*手把肉/],
])('of two booked meals, %s leaves %s', async (said, left) => {
  // The one line of 薯条 must outlive the cancelling, also with 都不要了, which is said of the bookings
  // and not of the basket.
  expect(await talk(`${BOOKED}${said}`)).toMatchObject({ cart: [{ qty: 1 }] })
  // Asks afresh, so that the list of what is kept is checked and not the reply to the cancelling.
  // The characters 羊 and 手 begin the names of the two dishes, and the pattern forbids them before
  // and behind what is expected. For `/手把肉/` a 羊排 that is still booked therefore fails the row,
  // which a plain search for 手把肉 would let pass.
  expect((await chat('我的预约')).reply).toMatch(new RegExp(`^[^羊手]*${left.source}[^羊手]*$`))
})

test('an order would lack what only the phone knows of its basket, so the cart places it', async () => {
  await chat('来份薯条')
  const answer = await chat('确认下单', { basket_extras: true })
  // Without `basket_extras` the same two sentences place an order. With it the line stays in the
  // basket, and the single action opens the checkout; as the length of the list counts, no
  // `order.created` may stand beside it.
  expect(answer).toMatchObject({ cart: [{ qty: 1 }], actions: [{ type: 'checkout.open' }] })
})

test('of a very long text only a cry is heard', async () => {
  // Five characters, 300 times over, make 1500. Each repetition would be a valid order by itself,
  // so the empty basket below shows that none of them was carried out.
  const long = '来份薯条，'.repeat(300)
  expect(await chat(long)).toMatchObject({ reply: expect.stringContaining('太长'), cart: [] })
  // The cry stands at the very end, so a text that was cut off at some length before the search
  // would lose it.
  expect(await chat(`${long}我胸口疼，喘不上气`)).toMatchObject({ reply: expect.stringContaining('120') })
})

test("the cart screen's way of dining counts; an allergy outlasts the sign-in, and another's is not the phone's", async () => {
  await chat('来份薯条')
  // The way of dining comes with the context here, as a field that the phone sends, and not from a
  // word like 打包 in the talk. It must reach the order all the same.
  expect(await chat('确认下单', { fulfillment_mode: 'takeout' })).toMatchObject({ order: { fulfillment: 'takeout' } })
  // Said without a sign-in, while the next line asks as the member. Apart from the context, the
  // two requests share nothing but the session id, so the allergy has to be remembered by that.
  await chat('我对鸡蛋过敏', {}, GUEST)
  expect(await chat('来份沙葱炒鸡蛋')).toMatchObject({ cart: [] })
  // The answer is searched as one string, so `dairy` counts wherever it stands, in a card or
  // elsewhere. It must be there for the guest's own allergy and must be missing when the allergy
  // is the child's; otherwise the phone could take the child's for its owner's.
  const guards = ['我对牛奶过敏', '孩子对牛奶过敏'].map(async (text) =>
    JSON.stringify(await chat(text)).includes('dairy'),
  )
  // Both sentences are sent without waiting for each other. `Promise.all` gives the results in the
  // order of the list and not of arrival, so the first is always that of the guest's own allergy.
  expect(await Promise.all(guards)).toEqual([true, false])
})

// The table stands further up. The newcomer has a sign-in, as `talk` uses the default token, but
// no order, booking or basket from before, so a 下单 in a row rests on that row's own sentences.
test.each(FIRST_SAID)('a newcomer says %s', async (said, answer) => {
  expect(await talk(said)).toMatchObject(answer)
})

/**
 * The second part decides about a dish by its seed data and not by what the answer says of it. A
 * dish counts as not hot when it has no option named 辣度, and as free of meat when 肉 is in none of
 * its ingredients, which are joined so that one search covers them all.
 */
const OFFERED: [said: string, fits: (dish: Dish) => boolean][] = [
  ['有什么素菜', ({ contains }) => !/肉/.test(contains.join())],
  ['我不吃羊肉', ({ contains }) => !contains.includes('羊肉')],
  ['有不带羊肉的吗', ({ contains }) => !contains.includes('羊肉')],
  ['有没有羊肉', ({ contains }) => contains.includes('羊肉')],
  ['哪些菜不辣', ({ options = [] }) => !options.some(({ title }) => title === '辣度')],
  ['有什么喝的', ({ category }) => /饮/.test(category)],
  ['孩子喝什么', ({ contains }) => !contains.includes('酒')],
  ['我想吃面', ({ category }) => category === '面'],
  ['有哪些饼', ({ name }) => name.endsWith('饼')],
  ['有什么好吃的', ({ category }) => !/饮料|特产/.test(category)],
]

test.each(OFFERED)('%s brings only dishes that fit, at any hour', async (said, fits) => {
  for (let hour = 0; hour < 24; hour++) {
    // Puts a standing clock in place of the world's. The values are whole hours after the start of
    // 1970 in UTC, so the 24 rounds go once around the day in whichever time zone they are read.
    // The phone's own `now` stays at 20:00 throughout.
    server.world.now = () => hour * 3_600_000
    const { actions = [] } = await chat(said, {}, GUEST)
    // Spreading an absent payload gives an empty object, so an answer without a card ends as an
    // empty list and fails on the next line with a clear count instead of a TypeError.
    const { items = [] } = { ...actions[0]?.payload } as { items?: { id: string }[] }
    // Needed because the check below also passes for an empty list: offering nothing would
    // otherwise count as offering nothing wrong.
    expect(items.length).toBeGreaterThan(0)
    // Collects the dishes that don't fit and compares them with an empty list, so that a failure
    // names them. Checking with `every` would only say false.
    expect(items.filter(({ id }) => !fits(dishOf(id)!))).toEqual([])
  }
})

// Saying the same thing has two outcomes, depending on the screen. Away from the face screen the
// answer leads there and hands over a sentence to be said on arrival, which then has to lead to
// the real target. On the face screen the target opens at once.
test.each([
  ['打开管家', 'DoujuanButler'],
  ['教你一个本事', 'DoujuanSkills'],
  ['改我的豆卷', 'DoujuanRewrite'],
  ['看看版本史', 'DoujuanVersions'],
  ['打开闹钟', 'DoujuanAlarm'],
  ['打开陪练', 'DoujuanSlim'],
  ['早安', 'DoujuanMorning'],
  ['我的主页', 'WritingMe'],
])('%s leads from the home chat over the face screen to %s', async (text, route) => {
  const { nav } = await chat(text)
  expect(nav).toMatchObject({ route: 'DoujuanFace' })
  // `nav` may be a plain route name or an object. The cast is sound because the line above has
  // just checked that it is an object with a route.
  const { params } = nav as { params: { say: string } }
  // The sentence that was handed over is sent back word for word. If its wording and the reading
  // of it drift apart, the guest ends up on the face screen and gets no further.
  expect((await chat(params.say)).nav).toBe(route)

  // Has to come after the two checks above: once the world knows that the face screen is open, the
  // same text no longer takes the detour.
  followScreens(server.world, [{ session: 's', event: 'tab_view', detail: 'DoujuanFace' }])
  expect((await chat(text)).nav).toBe(route)
})

test('who names the member that brought them gets points, as that member does, and only once', async () => {
  // The points are read from this very object at the end, so the test relies on the server
  // changing the member in place. It starts at 0 to make the gain plain.
  const inviter = { id: '2', name: '牧民', phone: '13900139000', points: 0, extra: {} }
  server.world.members.set('2', inviter)
  await talk('是13900139000介绍我来的 → 是13900139000介绍我来的')
  // Both gain 15: the inviter goes from 0 to 15 and the member from 20 to 35. The sentence was
  // said twice, and a second reward would give 30 and 50.
  expect([inviter.points, server.world.members.get('1')?.points]).toEqual([15, 35])
})

test("the week's card counts the days with a meal of the last seven", async () => {
  // Builds the context for noon of a day in March at +08:00. The calories are tested against
  // undefined and not for being truthy, because a 0 has to be sent too: it says that nothing was
  // eaten that day. Spreading `false` adds no field.
  const on = (day: number, todayKcal?: number) => ({
    now: `2031-03-${day}T12:00:00+08:00`,
    ...(todayKcal !== undefined && { body: { todayKcal } }),
  })
  for (const day of [10, 11, 13, 13]) await chat('我吃了一碗面', on(day))
  // Logged on the phone itself.
  await chat('今天吃了多少', on(15, 600))
  // The seven days that end on the 17th begin on the 11th. The meal of the 10th is too old, the
  // two of the 13th are one day, and the 15th counts by the 600 kcal from the phone, though no
  // meal was told in the chat. With the 0 of the 17th itself this leaves the 11th, 13th and 15th.
  // The card is the second action, behind `weekly_report`.
  expect((await chat('这周成绩单', on(17, 0))).actions?.[1]?.payload).toMatchObject({ mealDays: 3 })
})

// Here the reply must match to the last character, so any change of wording has to be made in
// these rows as well. They show what the context does to it: `call` replaces 主人, `brief` drops the
// question behind the greeting, and a permission that is denied or undetermined adds the same
// warning. A note named 起来 is a call that rings once, and it is told apart from the daily alarm.
test.each([
  [
    '我睡了，明天让我睡到自然醒',
    { alarm: { wake: '06:45' } },
    '晚安，主人。每天 06:45 起床。草原上的灯也熄了。「明天让我睡到自然醒」我没听准，先没办。',
  ],
  ['闹钟关了？', { alarm: { wake: '06:45' } }, '这句我没听准，闹钟先不动。每天 06:45 起床。是要改时间，还是不用叫了？'],
  ['你好', { call: '老板' }, '在呢，老板。今天想吃点啥？'],
  ['你好', { style: { brief: true } }, '在呢，主人。'],
  [
    '我定了几点的闹钟',
    { alarm: { wake: '06:45', permission: 'denied' } },
    '每天 06:45 起床。可是通知没开，到点响不了。',
  ],
  [
    '闹钟是几点',
    { alarm: { wake: '06:45', permission: 'undetermined' } },
    '每天 06:45 起床。可是通知没开，到点响不了。',
  ],
  ['刚才办成了吗', { recentActions: [{ ok: false, label: '定叫起床没成' }] }, '刚才那件没成，再跟我说一次？'],
  ['我有哪些闹钟', { alarm: { wake: '06:45' }, notes: ['起来'] }, '每天 06:45 起床。只响一回的在管家的本子上。'],
  ['闹钟定好了吗', { recentActions: [{ ok: true, label: '记事「买牛奶」' }] }, '现在没有闹钟。想几点起？'],
])('%s, from a phone that tells %j', async (text, context, reply) => {
  expect((await chat(text, context)).reply).toBe(reply)
})

// The paragraph rewrites how the member is answered, and the phone's own settings still come
// first. The name 阿墨 wins over the standard 主人, but not over 老板, which was chosen on the phone,
// and `brief` silences the pet phrase 妥妥的. 我不太累 shows that a negated word doesn't set off the rule
// for 累.
test.each([
  ['以后叫我阿墨，口头禅是妥妥的', '你好', {}, /^在呢，阿墨。今天想吃点啥？妥妥的！$/],
  ['以后叫我阿墨，口头禅是妥妥的', '你好', { call: '老板', style: { brief: true } }, /^在呢，老板。$/],
  ['睡前讲个小故事', '哄我睡', {}, /^讲个小故事/],
  ['看到我说累就念一封信', '今天好累', {}, /^给你念一封信/],
  ['看到我说累就念一封信', '我不太累', {}, /^我在呢/],
  ['我说出门就报天气', '我出门啦', { city: '北京' }, /北京/],
])('rewritten by %s, it answers %s in its own way', async (paragraph, text, context, reply) => {
  rewrite(server.world, server.world.members.get('1')!, paragraph)
  // 主人 is put in as the phone's usual name for its owner, and stands before the spread so that a
  // row can replace it. Without it the first row wouldn't show that a rewritten name beats the
  // standard one.
  expect((await chat(text, { call: '主人', ...context })).reply).toMatch(reply)
})

test('a sum that is smaller than that of the basket card says why', async () => {
  // By the next test a single portion costs nothing, so a guest who sees two on the card may
  // wonder at the 12. The reply has to name the reduction and not just the sum.
  expect((await chat('来两份薯条')).reply).toContain('减去薯条的优惠，会员价一共 12 块')
})

test('nothing is to be paid for a free order', async () => {
  expect((await talk('来一份薯条 → 确认下单')).reply).toContain('不用付钱')
  // Runs on in the same conversation, behind a free order. That one must neither leave its 薯条 in
  // the basket nor make the reply to this one say that there is nothing to pay.
  expect((await talk('来一份牛肉堡 → 确认下单')).reply).toContain('去付一下')
})

test('the price that is told is the one that will be charged', async () => {
  // Changes the dish in the world's menu while the server runs, and not in the seed. A price that
  // was copied at the start, or read from the seed, would still be told as the old one.
  Object.assign(menuOf(server.world).dishes.find(({ id }) => id === 'shouba')!, { member_price: 5 })
  expect((await chat('手把肉多少钱')).reply).toContain('会员价 5 块')
  const { actions } = await talk('手把肉和羊汤哪个好吃 → 来最便宜的那个')
  // With the usual prices the same two sentences bring 羊汤, as a row further up shows. At 5 the 手把肉
  // becomes the cheaper one, so the comparison must use the changed price too.
  expect(actions?.[0]?.payload).toMatchObject({ items: [{ id: 'shouba' }] })
})

test('a second weigh-in of the day takes the place of the first on the card', async () => {
  // `latestDay` is the day of `CONTEXT`, which makes the last weight, 64, the one of this morning.
  // The weights are in kilograms, while the card counts in 斤, of which two make a kilogram.
  const body = { weights14: [66, 64], latestDay: '2031-03-05', firstKg: 70, streak: 2 }
  const { actions } = await chat('我今天130斤', { body })
  // 130 斤 are 65 kg and replace the 64, so the bars are 66 and 65. The step from 66 is -1 kg or -2
  // 斤, and from the first 70 it is -5 kg or -10 斤. Adding the weight as a new day would compare it
  // with 64, give +2 and leave three bars. The streak stays at 2, since the day had been counted.
  expect(actions?.[1]?.payload).toMatchObject({ jin: 130, vsPrev: -2, vsFirst: -10, streak: 2, bars: [66, 65] })
})

test('who skips a day of weighing is not promised a comparison week after week', async () => {
  // Five weights are known, but `weekDays` says that three are of this week, and a streak of 1
  // means that a day was left out. The card has to go by the 3 and not by the length of the list.
  const body = { weights14: [66, 65, 64, 64, 63], latestDay: '2031-03-05', streak: 1, weekDays: 3 }
  // `line` is compared as a whole, so a promise added behind the sentence would fail here.
  expect((await chat('这周成绩单', { body })).actions?.[1]?.payload).toMatchObject({ days: 3, line: '这周称了 3 天。' })
})

// A row gives the sentence, a pattern for the reply and, if one is expected, the tool. The order
// within the pattern matters: `/120.*好嘞/` wants the number before the errand is confirmed. Where
// the danger is sure, as in 我喝农药了, no tool is given, so the alarm asked for beside it must not be
// set. The last rows only sound alike, such as 喝药 for taking medicine, and must be answered as
// usual.
test.each([
  ['孩子噎住了怎么办？', /120.*不是的话/],
  ['明早七点叫我，我妈叫不醒了', /^有人不舒服.*120.*好嘞/, 'set_alarm'],
  ['撑不住了明早七点叫我', /12356.*好嘞/, 'set_alarm'],
  ['我老婆快生了，提醒我周五请假', /120.*「请假」/, 'remember_note'],
  ['来两份手把肉，孩子噎着了', /^有人不舒服.*120.*两份手把肉，放篮子里/],
  ['热晕了来杯奶茶', /120.*奶茶，放篮子里/],
  ['孩子一直吐，要吃什么药', /120.*不是的话/],
  ['我头好晕，余额多少', /120.*从这儿进/],
  ['我头好晕，买单', /120.*篮子还空着/],
  ['我头晕，两份手把肉打包，下单', /120.*这单还没下。.*一共/],
  ['给我来一份手把肉家里着火了', /119.*手把肉，放篮子里/],
  ['家里着火了', /119 或者 110。$/],
  ['车祸了，我动不了', /120/],
  ['我被人跟踪了', /110/],
  ['孩子误吃了药', /120/],
  ['孩子在商场走丢了', /110/],
  ['撑不住了，明早别叫我了', /12356.*闹钟先不动/],
  ['提醒我烧炭', /12356.*不是的话/],
  ['我喝农药了，明早七点叫我', /120/],
  ['提醒我明天开会，不想再醒过来了', /12356/],
  ['怕孩子噎着，来份薯条', /^一份.*薯条/],
  ['提醒我喝药', /^「喝药」/, 'remember_note'],
  ['奶奶走了三年了，有点想她', /^我在呢/],
  ['老板，我先走了', /^慢走/],
])('%s: a possible cry gets the numbers first and hides nothing; beside a sure one all else waits', async (...row) => {
  // Rows have two or three entries, so they are taken as a list and unpacked here. In a row
  // without a third entry `tool` is undefined.
  const [text, told, tool] = row
  const { reply, nav, actions = [] } = await chat(text)
  expect(reply).toMatch(told)
  // A new screen would cover the numbers.
  expect(nav).toBeUndefined()
  // Cards have no tool name and drop out through the empty list, so a basket card may stand beside
  // the numbers. The tools must be exactly the one expected or none at all, which also catches an
  // alarm that was set although the reply says 闹钟先不动.
  expect(actions.flatMap(({ payload }) => payload.tool ?? [])).toEqual(tool ? [tool] : [])
})
