import { expect, test } from 'vitest'
import { exec } from '@/companion/actions/phone.testing'
import { WEIGHT_NOT_HEARD } from '@/companion/coach/rules/spokenWeight'
import { carryOut } from './deeds'

const GUEST = { user: null, identity: 'guest' } as const
const NO_ALARM = '闹钟那件手机这边没收到要办的单子，等会儿再跟我说一次。'

test.each([
  ['set_call', { call: '老板' }, '记住了，以后会叫你老板。', '记住了，以后就叫你老板。'],
  ['log_weight', {}, '体重记下了。', WEIGHT_NOT_HEARD],
  ['remember_note', {}, '这件事记下了。', '这件事没办成，等会儿再跟我说一次。'],
])('the phone’s own words on %s stand for its claim, and for no other', async (tool, args, claim, line) => {
  const told = async (...claims: string[]) => (await carryOut([exec(tool, tool, args)], claims, GUEST, '')).followUp
  localStorage.clear()
  expect(await told(claim)).toBe(line)
  localStorage.clear()
  expect(await told(claim, '闹钟关掉啦。')).toBe(line + NO_ALARM)
})
