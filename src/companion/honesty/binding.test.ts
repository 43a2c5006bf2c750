import { expect, test } from 'vitest'
import { bindSentences } from './binding'
import { gateReply } from './gate'
import { noReceiptLine, phoneMissLine, phoneReceiptLines } from './lines'
import type { ExecReceipt, ReceiptBody } from './receipts'

const did = (tool: string, receipt: ReceiptBody | null = null): ExecReceipt => ({ tool, ok: true, receipt })
const wake = (time: string) => did('set_alarm', { kind: 'wake', time })
const bed = (time: string) => did('set_alarm', { kind: 'bed', time })
const cancel = (kind: string) => did('cancel_alarm', { kind })
const NOTE = did('remember_note')
const BASKET_FILLED = did('basket', { dishes: ['手把肉'] })

/** "spoken", or else the missing topic or the other reason for the drop. */
test.each<[string, ExecReceipt[], string]>([
  ['闹钟定好了。', [], '闹钟'],
  ['闹钟定好了。', [wake('07:30')], 'spoken'],
  ['闹钟定好了。', [{ ...wake('07:00'), replay: true }], 'spoken'],
  ['闹钟定好了。', [{ ...wake('07:00'), ok: false, superseded: true }], '闹钟'],
  ['闹钟定好了。', [cancel('all')], '闹钟'],
  ['明早七点叫你。', [wake('07:00')], 'spoken'],
  ['明早七点叫你。', [wake('07:30')], '闹钟'],
  ['明早七点叫你。', [wake('19:00')], '闹钟'],
  ['明早七点叫你。', [bed('07:00')], '闹钟'],
  ['明早七点叫你。', [did('set_alarm')], 'spoken'],
  ['十点提醒你睡觉。', [did('set_alarm')], '闹钟'],
  ['晚上十二点提醒你睡觉。', [bed('00:00')], 'spoken'],
  ['晚上十二点提醒你睡觉。', [bed('12:00')], '闹钟'],
  ['夜里一点提醒你睡觉。', [bed('01:00')], 'spoken'],

  ['闹钟撤了。', [cancel('wake')], 'spoken'],
  ['闹钟删了。', [cancel('wake')], 'spoken'],
  ['闹钟删了。', [wake('07:00'), did('forget_note')], '闹钟'],
  ['闹钟关了。', [wake('07:00')], '闹钟'],
  ['闹钟关啦。', [wake('07:00')], '闹钟'],
  ['闹钟关啦。', [cancel('wake')], 'spoken'],
  ['闹钟停啦。', [cancel('wake')], 'spoken'],
  ['闹钟停啦。', [wake('07:00')], '闹钟'],
  ['闹钟暂停了。', [cancel('wake')], 'spoken'],
  ['闹钟从七点改到六点半啦。', [wake('06:30')], 'spoken'],
  ['闹钟从六点半改到七点啦。', [wake('06:30')], '闹钟'],
  ['叫醒取消了。', [cancel('bed')], '闹钟'],
  ['睡前提醒取消了。', [cancel('wake')], '闹钟'],
  ['闹钟和那条备忘都撤了。', [cancel('all')], '记事'],

  ['这顿饭记下了。', [did('log_meal')], 'spoken'],
  ['这顿饭记下了。', [NOTE], '这顿饭'],
  ['看天气的事记下了。', [did('get_weather')], '记事'],
  ['八点提醒你吃药。', [NOTE], 'spoken'],
  ['八点提醒你打给妈妈。', [NOTE], 'spoken'],
  ['八点提醒你吃药。', [did('log_meal')], '记事'],
  ['十点提醒你睡觉。', [NOTE], '闹钟'],
  ['记下了：周五和老王吃饭。', [NOTE], 'spoken'],
  ['记下了：明早七点叫你。', [NOTE], '闹钟'],
  ['明早七点叫你起来吃早饭。', [wake('07:00')], 'spoken'],
  ['明早七点叫你体重也记下了。', [wake('07:00')], '体重'],
  ['练完那条撤了。', [did('mark_workout_done')], 'spoken'],
  ['我给你记下了。', [did('log_meal')], 'no_topic'],
  ['我给你记下了。', [wake('07:00')], 'no_topic'],
  ['明早七点记下啦！', [wake('07:00')], 'no_topic'],
  ['买牛奶记下啦。', [wake('07:00'), BASKET_FILLED], '记事'],
  ['给你记下啦！', [BASKET_FILLED], 'no_topic'],
  ['手把肉记下啦！', [BASKET_FILLED], 'no_topic'],
  ['一斤羊排，不要辣，都记下啦！', [BASKET_FILLED], 'no_topic'],
  ['给妈妈打电话记下啦。', [BASKET_FILLED], '记事'],
  ['体重130斤记下啦。', [BASKET_FILLED], '体重'],
  ['买牛奶记下了。', [did('log_meal')], '记事'],
  ['买牛奶记下啦。', [NOTE], 'spoken'],
  ['一碗面记下啦。', [did('log_meal')], 'no_topic'],
  ['买三斤羊肉记下啦。', [NOTE], 'spoken'],
  ['周五和老王吃饭记下啦。', [NOTE], 'spoken'],
  ['体重和午饭都记下啦。', [NOTE], '体重'],

  ['买牛奶那条删了。', [NOTE], '记事'],
  ['买酸奶记下了。', [did('forget_note')], '记事'],
  ['八点提醒你删掉照片。', [NOTE], 'spoken'],
  ['那条删了不再提醒你。', [did('forget_note')], 'spoken'],

  ['微信打开了。', [did('open_app', { app: 'wechat' })], 'phone_templated'],
  ['地址记下了。', [did('navigate_to')], 'phone_templated'],
  ['短信已经设好了。', [], '短信'],
  ['都记住了。', [NOTE], 'no_topic'],
])('%s with %j: %s', (text, receipts, outcome) => {
  const { speak, dropped } = bindSentences([text], receipts)
  expect(speak).toEqual(outcome === 'spoken' ? [text] : [])
  expect(dropped.map((drop) => ('topic' in drop ? drop.topic : drop.why))).toEqual(
    outcome === 'spoken' ? [] : [outcome],
  )
})

test.each<[string, ExecReceipt[], string?]>([
  ['提醒我买牛奶，来两份手把肉', [BASKET_FILLED], '记事'],
  ['提醒我买牛奶，来两份手把肉', [BASKET_FILLED, NOTE]],
  ['明早七点叫我，八点半提醒我带钥匙', [wake('07:00')], '记事'],
  ['吃了一碗面，提醒我买牛奶', [did('log_meal')], '记事'],
  ['十一点提醒我睡觉，来两份手把肉', [BASKET_FILLED], '闹钟'],
  ['明早七点叫我，十一点提醒我睡觉', [wake('07:00'), bed('23:00')]],
  ['来两份手把肉，做好了提醒我', [BASKET_FILLED]],
  ['谢谢你提醒我，来两份手把肉', [BASKET_FILLED]],
])('都记下啦 hides no reminder that was not kept: %s with %j, missing %s', (asked, receipts, missing = '') => {
  const { dropped } = bindSentences(['都记下啦！'], receipts, [], asked)
  expect(noReceiptLine(dropped).split('那件')[0]).toBe(missing)
})

test('of a claim about two things, the one that was done is spoken and the other is owned up to', () => {
  const claims = ['我给你记下了：明天买牛奶，还有体重也记上了。', '闹钟定好了，另外，城市也记下了。', '明早七点叫你。']
  const { speak, dropped } = bindSentences(claims, [NOTE, did('set_city')])
  expect(speak).toEqual(['我给你记下了：明天买牛奶。', '另外，城市也记下了。'])
  expect(noReceiptLine(dropped)).toBe('体重、闹钟那件手机这边没收到要办的单子，等会儿再跟我说一次。')
})

const ALARM = wake('07:00')
const WEIGHT = did('log_weight')

test.each<[string, ExecReceipt[], string, string?]>([
  ['闹钟定好了，早点睡觉。', [ALARM], '闹钟定好了。'],
  ['体重记下了，离目标更近了。', [WEIGHT], '体重记下了。'],
  ['辛苦啦，好好吃饭，闹钟定好了，你也早一点睡觉。', [ALARM], '闹钟定好了。'],
  ['体重记下了，晚饭也少吃点，还有记得早点睡觉。', [WEIGHT], '体重记下了。'],
  ['搞定啦，离目标更近了。', [WEIGHT], ''],
  ['微信打开了，聊完早点睡觉。', [did('open_app', { app: 'wechat' })], ''],
  ['体重记下了，离目标更近了。', [], '', '体重'],
  ['这事交给我，早点睡觉。', [], '', '闹钟'],
  ['闹钟定好了，体重也一样，早点睡觉。', [ALARM], '闹钟定好了。', '体重'],
  ['闹钟定好了，还有体重，离目标更近了。', [ALARM], '闹钟定好了。', '体重'],
  ['体重记下了，七点闹钟响，好好吃饭。', [WEIGHT], '体重记下了。', '闹钟'],
  ['闹钟定了，体重记了，早点睡觉。', [ALARM], '闹钟定了。', '体重'],
  ['体重记下了，闹钟交给我，早点睡觉。', [WEIGHT], '体重记下了。', '闹钟'],
  ['体重记下了，闹钟关掉啦', [WEIGHT], '体重记下了。', '闹钟'],
  ['体重记下了，陪练暂停了，马上到目标啦。', [WEIGHT], '体重记下了。', '陪练'],
  ['体重记下了，闹钟这就给你关。', [WEIGHT], '体重记下了。', '闹钟'],
])('friendly words deny no deed, and hide none: %s with %j', (reply, receipts, spoken, denied = '') => {
  const { done } = gateReply(reply, { held: [reply], types: receipts.map(({ tool }) => tool), exact: true })
  const { speak, dropped } = bindSentences(done, receipts)
  expect([speak.join(''), noReceiptLine(dropped).split('那件')[0]]).toEqual([spoken, denied])
})

test.each<[ExecReceipt, string?]>([
  [did('open_app', { app: 'wechat' }), '微信打开了。'],
  [{ ...did('open_app', { app: 'wechat' }), replay: true }],
  [{ ...did('open_app'), ok: false }],
  [did('navigate_to', { place: ' 公司 ' }), '地图打开了，去公司，照着走。'],
  [did('shop_search', { app: null, query: '奶茶' }), '京东搜好了：奶茶，你挑好自己下单。'],
  [did('phone_call', { to: '138-0013-8000' }), '拨号界面开好了，打给138****8000，点一下就通。'],
  [did('phone_call', { to: '955880', name: '银行' }), '拨号界面开好了，打给银行（955880），点一下就通。'],
  [did('phone_sms'), '短信填好了，发给对方，你看一眼点发送。'],
])('%j is told as %s', (receipt, line) => {
  expect(phoneReceiptLines([receipt])).toEqual(line ? [line] : [])
})

test('each missed phone action is apologised for once', () => {
  const clauses = ['导航开好了，', '地图打开了，', '拨号界面开好了。']
  const call = '电话这件我没办上，你再说一次我马上给你拨。'
  expect(phoneMissLine(clauses)).toBe(`导航这件我没办上，你再说一次我马上给你开导航。${call}`)
  expect(phoneMissLine(clauses, '', { exclude: ['navigate_to'] })).toBe(call)
  expect(phoneMissLine(['弄好了'], '打开抖音')).toBe('抖音这件我没办上，你再说一次我马上开。')
  expect(phoneMissLine(['弄好了'])).toBe('')
})
