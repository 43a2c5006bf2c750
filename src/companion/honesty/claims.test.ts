import { expect, test } from 'vitest'
import { isAskClause, isCompletionSpeech, isOfferQuestion, isPhoneClaim } from './claims'
import { isPhoneTail, phoneTypesOf, turnPhoneTypes } from './phoneTypes'
import { hasDeviceTopic, hasServerTopicOnly, topicGroupsOf } from './topics'

test.each([
  ['', 'talk'],
  ['要不要我帮你定个七点的闹钟？', 'offer'],
  ['我先问问你，明早几点叫你？', 'offer'],
  ['你点头我再定七点的闹钟，我来办', 'offer'],
  ['要我打开微信吗？', 'offer'],
  ['闹钟定好了，明早七点叫你。', 'claim'],
  ['七点的闹钟已经定好了，要不要再加一个？', 'claim'],
  ['明早七点叫你', 'claim'],
  ['今天真冷。微信打开了。', 'claim'],
  ['明早几点叫你？', 'talk'],
  ['厨房九点就关了。', 'talk'],
  ['店里十点关了，闹钟也关了。', 'claim'],
  ['出门的提醒关了。', 'claim'],
  ['城市换成北京啦。', 'claim'],
])('%s is %s', (text, kind) => {
  expect([isOfferQuestion(text), isCompletionSpeech(text)]).toEqual([kind === 'offer', kind === 'claim'])
})

test('an app is claimed open only by a statement', () => {
  expect(['微信打开了', '微信打开了吗。', '要我打开微信吗？', '窗户打开了'].filter(isPhoneClaim)).toEqual([
    '微信打开了',
  ])
})

test.each([
  ['想吃什么', true],
  ['好不好？ ', true],
  ['我没有她的号码', true],
  ['闹钟定好了你什么都不用管', false],
  ['哪儿都不用去', false],
  ['谁都不会吵你', false],
  ['什么都有你要哪个', true],
])('%s asks: %s', (clause, asks) => {
  expect(isAskClause(clause)).toBe(asks)
})

test.each([
  ['城市记下了', ['city']],
  ['体重62公斤记下了', ['weight']],
  ['今天练完了，记下了', ['note', 'workout']],
  ['十点提醒你睡觉', ['alarm']],
  ['提醒你睡觉再提醒你关窗', ['alarm', 'note']],
  ['提醒你关窗再提醒你睡觉', ['alarm']],
])('%s is about %j', (text, groups) => {
  expect(topicGroupsOf(text).map(({ id }) => id)).toEqual(groups)
})

test('the weather is the server’s matter, unless the clause names more', () => {
  const clauses = ['天气不错', '看天气定闹钟', '真不错']
  expect(clauses.filter(hasServerTopicOnly)).toEqual(['天气不错'])
  expect(clauses.filter(hasDeviceTopic)).toEqual(['看天气定闹钟'])
})

test('the 到 of a range leads to no place', () => {
  const clauses = ['气温10到15度', '升到二十度', '去人民公园']
  expect(clauses.filter((clause) => isPhoneTail(['navigate_to'], clause))).toEqual(['去人民公园'])
})

test('phone tools are gathered from actions, announcements and words, each once', () => {
  const actions = [
    null,
    { type: 'notice', payload: { tool: 'phone_sms' } },
    { type: 'companion.exec', payload: { tool: 'open_app' } },
  ]
  expect(phoneTypesOf({})).toEqual([])
  expect(phoneTypesOf({ actions, tools: ['phone_call', 'set_alarm'], text: '打给妈妈，再导航回家' })).toEqual([
    'open_app',
    'phone_call',
    'navigate_to',
  ])
})

test('until the end event a reply’s claims tell what to expect, its other sentences don’t', () => {
  const turn = { types: ['phone_call'], reply: '短信填好了。地图上看很近。' }
  expect(turnPhoneTypes(turn)).toEqual(['phone_call', 'phone_sms'])
  expect(turnPhoneTypes({ ...turn, exact: true })).toEqual(['phone_call'])
})
