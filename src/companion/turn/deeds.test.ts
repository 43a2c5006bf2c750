import { expect, test } from 'vitest'
import { exec } from '@/companion/actions/phone.testing'
import { WEIGHT_NOT_HEARD } from '@/companion/coach/rules/spokenWeight'
import { carryOut } from './deeds'

const GUEST = { user: null, identity: 'guest' } as const
const told = async (tool: string, args: object, ...claims: string[]) => {
  localStorage.clear()
  localStorage.setItem('browser.notifications.permission', 'granted')
  return (await carryOut([exec(tool, tool, args)], claims, GUEST, '')).followUp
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

test('a done deed is told in the vaguest words, if there are no others', async () => {
  expect(await told('mark_workout_done', {}, '记下啦！')).toBe('记下啦！')
  expect(await told('mark_workout_done', {}, '今天练完了。', '搞定啦！')).toBe('今天练完了。')
  expect(await told('log_weight', {}, '搞定啦！')).toBe(WEIGHT_NOT_HEARD)
  expect(await told('set_alarm', { kind: 'wake', time: '07:00' }, '定好啦！')).toBe('定好啦！')
  expect(await told('mark_workout_done', {}, '定好啦！')).toBe('')
})
