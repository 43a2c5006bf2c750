import { expect, test } from 'vitest'
import { type GateOptions, type GateResult, gateReply } from './gate'

const WECHAT = '好嘞，已经给你打开微信了，去看看吧。'

test.each<[string, GateOptions, Partial<GateResult>]>([
  [
    '好的，闹钟定好了，明早七点叫你。还有别的吗？',
    {},
    { shown: '好的。还有别的吗？', done: ['闹钟定好了。', '明早七点叫你。'] },
  ],
  ['今天天气不错，适合散步。\n带把伞, OK?', {}, { shown: '今天天气不错，适合散步。\n带把伞, OK?' }],
  ['好嘞，闹钟定好了！闹钟定好了！', {}, { shown: '好嘞！', done: ['闹钟定好了！'] }],
  ['体重记下啦，闹钟停掉啦，早点睡觉。', {}, { shown: '早点睡觉。', done: ['体重记下啦。', '闹钟停掉啦。'] }],
  ['闹钟停了也别睡过头，你爱吃辣我记住啦。', {}, { shown: '闹钟停了也别睡过头，你爱吃辣我记住啦。' }],
  ['闹钟定好了你什么都不用管', {}, { done: ['闹钟定好了你什么都不用管。'] }],
  ['厨房九点就关了，早点来。', {}, { shown: '厨房九点就关了，早点来。' }],
  ['明天的天气我记住了。', {}, { shown: '明天的天气我记住了。' }],

  // 定好了 and a time name nothing: the user's words tell what they are about.
  ['八点半。定好了。', {}, { shown: '八点半。', done: ['定好了。'] }],
  ['好的，七点半的也加上了。', { asksPhone: true }, { shown: '好的。', done: ['七点半的也加上了。'] }],
  ['明早六点。换好了。', { asksPhone: true }, { shown: '明早六点。', done: ['换好了。'] }],
  ['明早六点，放心。', { asksOfKept: true }, { shown: '放心。', done: ['明早六点。'] }],

  [WECHAT, { released: true }, { shown: '好嘞，去看看吧。', miss: ['已经给你打开微信了，'] }],
  [WECHAT, { exact: true }, { shown: '好嘞，去看看吧。', miss: ['已经给你打开微信了，'] }],
  [WECHAT, { types: ['open_app'] }, { shown: '好嘞，去看看吧。', tails: ['已经给你打开微信了，'] }],
  ['好，去人民公园，你在哪？', { types: ['navigate_to'] }, { shown: '好，你在哪？', tails: ['去人民公园，'] }],
  ['好，明天买牛奶记下了。', { types: ['shop_search'] }, { shown: '好。', done: ['明天买牛奶记下了。'] }],

  // In a held line it is enough to name the work, whether or not the reply holds the line.
  ['我看看，闹钟的事交给我。', {}, { shown: '我看看，闹钟的事交给我。' }],
  ['我看看，闹钟的事交给我。', { held: ['闹钟的事交给我'] }, { shown: '我看看。', done: ['闹钟的事交给我。'] }],
  ['好。', { held: ['', '稍等，闹钟的事交给我'] }, { shown: '好。稍等。', done: ['闹钟的事交给我。'] }],
  ['稍等，马上好。', { held: ['稍等。'] }, { shown: '稍等，马上好。' }],
])('%s with %j', (reply, options, expected) => {
  expect(gateReply(reply, options)).toEqual({ shown: '', done: [], tails: [], miss: [], ...expected })
})
