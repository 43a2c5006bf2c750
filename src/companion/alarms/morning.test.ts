import { expect, test } from 'vitest'
import { askedBehindAwake, morningHello, morningOpening, morningReply, toneFromArgs, toneIn } from './morning'

const may = (day: number, hour: number, minute = 0) => new Date(2026, 4, day, hour, minute).getTime()
const gentle = (at?: number) => ({ tone: 'gentle' as const, toneNote: '小点声', at })

test.each([
  [may(3, 23, 10), may(4, 6, 50), '你昨晚说小点声，'],
  [may(4, 1), may(4, 6, 50), '你昨晚说小点声，'],
  [may(3, 11), may(4, 6, 50), '按你上次选的叫法'],
  [may(3, 12, 30), may(4, 9), '按你上次选的叫法'],
])('only a tone chosen last night is told as last night’s (%#)', (at, now, words) => {
  expect(morningHello(gentle(at), now)).toContain(words)
})

const alarm = { wakeOn: true, wakeId: 'w2', wakeHour: 7, wakeMinute: 0 }

test.each([
  [{ fromNotif: true, notifId: 'w1' }, 'old', '现在这条07:00的约定'],
  [{ fromNotif: true, notifId: 'w1', alarm: null }, 'unknown', '还没核清'],
  [{ fromNotif: true, notifId: 'w2' }, 'normal', '慢慢醒'],
  [{ alarm: { ...alarm, wakeOn: false } }, 'not_set', '主人早，我在。'],
  [{ now: may(4, 8, 30) }, 'normal', '慢慢醒'],
  [{ now: may(4, 8, 31) }, 'late', '主人早，我在。'],
  [{ now: may(4, 14) }, 'normal', '慢慢醒'],
])('the morning opens with %o as %s', (morning, status, words) => {
  const opening = morningOpening({ alarm, now: may(4, 7), ...morning })
  expect(opening).toEqual({ status, hello: expect.stringContaining(words) })
})

test.each([
  ['我已经起来了，别催了', true],
  ['电视里他说“我醒了”，现在我本人起来了', true],
  ['还没起床呢', false],
  ['醒了，可是还在犯困', false],
  ['他说“我起来了”', false],
  ['他说“我起来了', false],
  ['他说“别睡”就起来了，现在我还没醒', false],
  ['小声叫我是哪天定的', false],
])('%s says that the user is up: %s', (text, up) => {
  expect(morningReply(text)).toEqual(up ? { kind: 'awake', line: '好，那我不催了。', stop: true } : null)
})

test.each([
  ['起床了提醒我十点半开会', '提醒我十点半开会'],
  ['别催了，十分钟后再叫我', '十分钟后再叫我'],
  ['起来了，来两份奶皮堡', '来两份奶皮堡'],
  ['起来了明天赶飞机五点叫我', '明天赶飞机，五点叫我'],
  ['别叫了，明天才上班，九点再叫我', '九点再叫我'],
  ['起来了，后天考试，九点提醒我复习', '九点提醒我复习'],
  ['闹钟响了我就起来了', ''],
  ['起来了不用叫我了', ''],
  ['你六点半叫我我就起来了', ''],
  ['起来了，你七点叫我挺准的', ''],
])('behind "I am up", %s asks for "%s"', (text, asked) => expect(askedBehindAwake(text)).toBe(asked))

test('a question about the gentle call is answered with the day, as far as it is known', () => {
  expect(morningReply('小声叫我是哪天定的', { pref: gentle(may(3, 22)) })).toEqual({
    kind: 'pref_date',
    line: '好。轻声叫你这个习惯是5月3日那次选的。',
    stop: false,
  })
  expect(morningReply('我起来了，别当成你真叫醒过我', { pref: gentle() })).toEqual({
    kind: 'pref_not_event',
    line: '好，我不催了。轻声叫你这个习惯我只记得是上次选的，具体哪天查不到。这是你选的叫法，不代表那天我真叫醒过你。',
    stop: true,
  })
})

const SOFT = { tone: 'gentle', toneNote: '轻一点' }

test.each([
  ['明早七点叫我，正常叫就行', { tone: 'normal' }],
  ['别轻轻的，大声叫我', { tone: 'normal' }],
  ['明早七点叫我', null],
  ['明早轻点叫我', SOFT],
  ['明早轻点叫我，别太大声', SOFT],
  ['', SOFT],
])('the model says gentle and the user "%s"', (text, pref) => {
  expect(toneFromArgs({ tone: 'gentle', toneNote: ' 轻\n一点' }, text)).toEqual(pref)
})

test.each([
  ['明早七点叫我，轻一点', '轻一点'],
  ['明早七点叫我，别叫得太急', '别叫得太急'],
  ['明早八点叫我，声音小点，别吵着宝宝', '声音小点'],
  ['明早七点叫我，我要去轻食店', undefined],
  ['明早七点叫我，慢点吃早饭', undefined],
])('%s asks for a call that is "%s"', (text, toneNote) => {
  expect(toneIn(text)).toEqual(toneNote ? { tone: 'gentle', toneNote } : null)
})
