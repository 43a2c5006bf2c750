import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ApiError } from '@/api/request'
import type { HoldState } from '@/services/listening/holdToTalk'
import { createRegisterFlow, phoneIn } from './registerFlow'

const MEMBER = { id: '1', token: 't', opening: { founder_no: 12, founder_rate: 0.85, fries: 'claimed' as const } }

function open() {
  const effects = {
    sendCode: vi.fn(async (_phone: string): Promise<{ retry_after_seconds?: number }> => ({})),
    registerUser: vi.fn(async (..._given: unknown[]) => MEMBER),
    loginDone: vi.fn(async () => {}),
    hold: {
      getSnapshot: (): HoldState => 'recording',
      press: vi.fn(async (): Promise<'recording' | 'early' | 'denied' | 'dropped'> => 'recording'),
      release: vi.fn(async () => ''),
      cancel: vi.fn(),
    },
    speak: vi.fn(),
    leave: vi.fn(),
  }
  const flow = createRegisterFlow(effects)
  const enter = async (text: string) => {
    flow.type(text)
    await flow.submitTyped()
  }
  return { effects, flow, enter, state: flow.getSnapshot, last: () => flow.getSnapshot().lines.at(-1)?.text }
}

const refused = (message: string, wait = 0) => new ApiError(message, 'REFUSED', 429, wait)

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test.each([
  ['13800138000', '13800138000'],
  ['+86 138-0013-8000', '13800138000'],
  ['幺三八，零零幺三，八洞洞两', '13800138002'],
  ['我念一下，13812345678', '13812345678'],
  ['一一一二三四五六七八九', '11123456789'],
  ['1380013800', null],
  ['你好', null],
])('%s is the number %s', (text, phone) => {
  expect(phoneIn(text)).toBe(phone)
})

test('a number and its code make a member, and the screen leaves by itself', async () => {
  const { effects, flow, enter, state, last } = open()
  await enter('13800138000')
  expect(state()).toMatchObject({ step: 'code', mode: 'keyboard', countdown: 60, busy: false, text: '' })
  expect(last()).toBe('验证码已发到 138****8000，5 分钟内有效。收到后输入 6 位数字，再点确认。')

  flow.typeReferrer('13900139000')
  await enter('12 34 56')
  expect(effects.registerUser).toHaveBeenCalledWith('13800138000', '123456', '牧民8000', '13900139000')
  expect(last()).toBe(
    '成了！你现在是岚禾会员。开业福利：你是第 12 位会员，永久8.5折；开业福利：送你一份草原现切薯条，下单车里有薯条自动免一份。先看看今天吃啥？',
  )
  vi.advanceTimersByTime(1800)
  expect(effects.leave).toHaveBeenCalledOnce()
})

test.each([['13800138000'], ['1390013900']])('the referrer %s does not count', async (referrer) => {
  const { effects, flow, enter } = open()
  await enter('13800138000')
  flow.typeReferrer(referrer)
  await enter('123456')
  expect(effects.registerUser.mock.lastCall?.[3]).toBeUndefined()
})

test.each([
  [{}, 60],
  [{ retry_after_seconds: 0 }, 60],
  [{ retry_after_seconds: 5 }, 5],
])('a sent code %o may be asked for again after %i s', async (answer, seconds) => {
  const { effects, enter, state } = open()
  effects.sendCode.mockResolvedValue(answer)
  await enter('13800138000')
  expect(state().countdown).toBe(seconds)
  vi.advanceTimersByTime(seconds * 1000)
  expect(state().countdown).toBe(0)
})

// The code may have been asked for before the app was closed.
test.each([
  ['发得太快了', 42, 'code', '发得太快了。短信已经收到的话，直接输入里面的 6 位数字，再点确认。'],
  ['今天发得太多了', 3600, 'phone', '出岔子了：今天发得太多了。再试一次。'],
  ['手机号不对', 0, 'phone', '出岔子了：手机号不对。再试一次。'],
])('%s, for %i s: the next step is the %s', async (message, wait, step, told) => {
  const { effects, enter, state, last } = open()
  effects.sendCode.mockRejectedValueOnce(refused(message, wait))
  await enter('13800138000')
  expect(last()).toBe(told)
  const text = step === 'phone' ? '13800138000' : ''
  expect(state()).toMatchObject({ countdown: wait, step, busy: false, text })
})

test('refusals are told', async () => {
  const { effects, flow, enter, last } = open()
  await enter('13800138000')
  await flow.confirmRegister('12345')
  expect(last()).toBe('请输入短信里的 6 位验证码。')
  expect(effects.registerUser).not.toHaveBeenCalled()
  effects.registerUser.mockRejectedValueOnce(refused('验证码不对'))
  await flow.confirmRegister('123456')
  expect(last()).toBe('验证码不对。再对一下验证码？')
  effects.registerUser.mockRejectedValueOnce(refused('试得太多了', 30))
  await flow.confirmRegister('123456')
  expect(last()).toBe('试得太多了')
  effects.registerUser.mockRejectedValueOnce(new TypeError('Failed to fetch') as never)
  await flow.confirmRegister('123456')
  expect(last()).toBe('网络连不上。再对一下验证码？')
})

test('speech that failed, was not understood, or was not allowed', async () => {
  const { effects, flow, state, last } = open()
  await flow.release()
  expect(last()).toBe('岚禾没听清，再念一遍？')
  effects.hold.release.mockRejectedValueOnce(refused('太吵了'))
  await flow.release()
  expect(last()).toBe('没听成（太吵了），再试一次，或者点键盘打字。')
  effects.hold.release.mockClear()
  flow.cut()
  expect(last()).toBe('号码念到一半断了，没发出去。再念一遍？')
  expect([effects.hold.release.mock.calls.length, effects.hold.cancel.mock.calls.length]).toEqual([0, 1])
  effects.hold.press.mockResolvedValueOnce('early')
  await flow.press()
  expect(last()).toBe('要一直按住再念号码，念完再松手。')
  expect(state().mode).toBe('voice')
  effects.hold.press.mockResolvedValueOnce('denied')
  await flow.press()
  expect(last()).toBe('麦克风没授权，那就打字输吧。')
  expect(state().mode).toBe('keyboard')
})

test('after closing nothing is said, and the screen does not leave a second time', async () => {
  const { effects, flow, enter, state } = open()
  await enter('13800138000')
  await enter('123456')
  const { length } = state().lines
  effects.speak.mockClear()
  flow.close()
  flow.changePhone()
  vi.advanceTimersByTime(5000)
  expect(state().lines).toHaveLength(length)
  expect(effects.speak).not.toHaveBeenCalled()
  expect(effects.leave).not.toHaveBeenCalled()
  expect(effects.hold.cancel).toHaveBeenCalled()
})
