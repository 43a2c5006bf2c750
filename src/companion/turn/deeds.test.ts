import { expect, test, vi } from 'vitest'
import { exec } from '@/companion/actions/phone.testing'
import { nextNumber } from '@/companion/alarms/messageNumbers'
import { peekButler } from '@/companion/butler/butlerBook'
import { NOT_CALLED_LINE } from '@/companion/honesty/lines'
import { BASKET } from '@/companion/honesty/receipts'
import { WEIGHT_NOT_HEARD } from '@/companion/language/spokenWeight/spokenWeight'
import { notifications } from '@/platform/notifications'
import { carryOut } from './deeds'

/** What was said, and what the answer claims. */
const replyTo = (said: string, ...claims: string[]) => ({
  said: () => said,
  claims: () => claims,
  shown: () => '好嘞。',
})
const GUEST = { user: null, identity: 'guest' } as const
const told = async (tool: string, args: object, ...claims: string[]) => {
  localStorage.clear()
  localStorage.setItem('browser.notifications.permission', 'granted')
  return (await carryOut([exec(tool, tool, args)], replyTo('', ...claims), GUEST)).followUp
}
const NO_ALARM = '闹钟那件手机这边没收到要办的单子，等会儿再跟我说一次。'

test.each([
  ['set_call', { call: '老板' }, '记住了，以后会叫你老板。', '记住了，以后就叫你老板。'],
  ['log_weight', {}, '体重记下了。', WEIGHT_NOT_HEARD],
  ['remember_note', {}, '这件事记下了。', '这件事没办成，等会儿再跟我说一次。'],
])('the phone’s own words on %s stand for its claim, and for no other', async (tool, args, claim, line) => {
  expect(await told(tool, args, claim)).toBe(line)
  expect(await told(tool, args, claim, '闹钟关掉啦。')).toBe(line + NO_ALARM)
})

test('记下啦 may tell of an alarm, but not where a note was asked for', async () => {
  const wake = exec('wake', 'set_alarm', { kind: 'wake', time: '07:00' })
  localStorage.setItem('browser.notifications.permission', 'granted')
  const followUp = async (said: string) =>
    (await carryOut([wake], replyTo(said, '记下啦！', '明早七点叫你～。'), GUEST)).followUp
  expect(await followUp('明早七点叫我')).toBe('明早七点叫你～。')
  expect(await followUp('明早七点叫我，记一下买牛奶')).toMatch(/^明早七点叫你～。记事那件手机这边没收到/)
})

test('都记下啦 is not said of the basket alone when a call was asked for too', async () => {
  const basket = { tool: BASKET, ok: true, receipt: { dishes: ['手把肉'] } }
  const followUp = async (said: string) => (await carryOut([], replyTo(said, '都记下啦！'), GUEST, [basket])).followUp
  expect(await followUp('以后叫我老板，来两份手把肉')).toBe('都记下啦！')
  expect(await followUp('来两份手把肉，明早七点叫我')).toMatch(/^闹钟那件手机这边没收到/)
})

test.each([
  ['明天不用叫我了', true],
  ['明早七点别叫我起床', true],
  ['周六的闹钟取消吧', true],
  ['取消闹钟', false],
  ['明天起不用叫我了', false],
  ['明天开始别叫我起床了', false],
])('%s: that the daily call stays off is said: %s', async (said, isSaid) => {
  const off = exec(said, 'cancel_alarm', { kind: 'wake' })
  const { followUp } = await carryOut([off], replyTo(said, '闹钟关掉了。'), GUEST)
  expect(followUp).toBe(`闹钟关掉了。${isSaid ? '每天的叫醒会一直关着，要叫再跟我定一次。' : ''}`)
})

test.each([
  ['两点开球，提前五分钟喊我', true],
  ['明早七点叫我', true],
  ['睡过头了，没人叫我', false],
  ['来两份手把肉，做好了叫我', false],
  ['晚安，明早叫我', true],
  ['明天几点叫我', false],
  ['明早会叫我吗', false],
])('%s: an answer that passes over a call is no yes: %s', async (said, isNamed) => {
  expect((await carryOut([], replyTo(said), GUEST)).followUp).toBe(isNamed ? NOT_CALLED_LINE : '')
})

test('a call that is set is never told as not set, and another is', async () => {
  const followUp = async (said: string, ...claims: string[]) =>
    (await carryOut([], replyTo(said, ...claims), GUEST)).followUp
  await told('set_alarm', { kind: 'wake', time: '07:00' })
  for (const said of ['记得叫我哦', '晚安，明早叫我', '明早七点叫我']) expect(await followUp(said)).toBe('')
  for (const said of ['明早八点叫我', '今晚记得叫我']) expect(await followUp(said)).toBe(NOT_CALLED_LINE)
  const muted = vi.spyOn(notifications, 'isMuted').mockResolvedValue(true)
  for (const said of ['记得叫我哦', '几点叫我']) expect(await followUp(said)).toMatch(/^「豆卷闹钟」在手机里设成了静音/)
  expect(await followUp('晚安', '明早七点叫你。')).toMatch(/^明早七点叫你。「豆卷闹钟」在手机里设成了静音/)
  for (const said of ['菜好了会叫我吗', '优惠券快过期了会提醒我吗', '我老婆叫我带点吃的，有啥'])
    expect(await followUp(said)).toBe('')
  muted.mockRestore()
})

test('a story is no answer to who wants to be woken', async () => {
  const story = exec('story', 'start_bedtime', {})
  expect((await carryOut([story], replyTo('睡不着，明早七点叫我'), GUEST)).followUp).toContain(NOT_CALLED_LINE)
})

test('a done deed is told in the vaguest words, if there are no others', async () => {
  expect(await told('mark_workout_done', {}, '记下啦！')).toBe('记下啦！')
  expect(await told('mark_workout_done', {}, '今天练完了。', '搞定啦！')).toBe('今天练完了。')
  expect(await told('log_weight', {}, '搞定啦！')).toBe(WEIGHT_NOT_HEARD)
  expect(await told('set_alarm', { kind: 'wake', time: '07:00' }, '定好啦！')).toBe('定好啦！')
  expect(await told('mark_workout_done', {}, '定好啦！')).toBe('')
})

test('a reminder that is called off before its answer comes is not kept, in whatever order the answers come', async () => {
  localStorage.setItem('browser.notifications.permission', 'granted')
  const at = new Date(Date.now() + 86_400_000).toISOString()
  const remind = (number: number, title: string) =>
    carryOut([exec(title + number, 'remember_note', { title }, { at })], replyTo(`明天提醒我${title}`), {
      ...GUEST,
      number,
    })
  const callOff = (number: number, title: string) => carryOut([], replyTo(`不用提醒我${title}了`), { ...GUEST, number })
  const titles = async () => (await peekButler('guest')).notes.map(({ title }) => title)

  const [power, callsOffPower, rent, callsOffRent, plants] = Array.from({ length: 5 }, nextNumber) as [
    number,
    number,
    number,
    number,
    number,
  ]
  await remind(power, '交电费')
  await callOff(callsOffPower, '电费')
  await callOff(callsOffRent, '交房租')
  await remind(rent, '交房租')
  await remind(plants, '浇花')
  // The server has told this one of what was there before, and leaves it alone.
  await callOff(nextNumber(), '浇花')
  expect(await titles()).toEqual(['浇花'])
  await remind(nextNumber(), '交电费')
  expect(await titles()).toEqual(['交电费', '浇花'])
})
