import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { applyAlarm, verifyAlarmPlans } from '@/companion/alarms/alarmPlan/alarmPlan'
import { nextNumber } from '@/companion/alarms/messageNumbers'
import { peekButler } from '@/companion/butler/butlerBook'
import { pause } from '@/lib/pause'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { remindAt, runSkill } from './runSkill'

const REFUSED = new Error('refused')
const FAILED = '这一步没办成，等会儿再试一次。'
const WAKE_AT_SEVEN = { do: 'set_wake', hour: 7, minute: 0 }

const allowNotifications = (answer: string) => localStorage.setItem('browser.notifications.permission', answer)
beforeEach(() => allowNotifications('granted'))
afterEach(() => vi.restoreAllMocks())

/** What was said to its end and where it led, in that order. */
const run = (...steps: unknown[]) => runAsked(nextNumber(), steps)

async function runAsked(number: number, steps: unknown[]) {
  const heard: string[] = []
  const { left } = await runSkill(
    { recipe: { steps } },
    {
      identity: 'u:1',
      number,
      stale: () => false,
      say: (line) => pause(1).then(() => heard.push(line)),
      navigate: (route, params) => heard.push([route, ...Object.keys(params ?? {})].join()),
    },
  )
  return left ? [...heard, 'left'] : heard
}

const ringing = async () => (await verifyAlarmPlans()).plans?.wake.map(({ hour, minute }) => `${hour}:${minute}`)

test('each line is spoken to its end; a failed step goes on, a page ends the run', async () => {
  const skipped = [null, { do: 'pay' }, { do: 'open_page', page: 'Register' }]
  const never = { do: 'say', text: '再见' }
  expect(await run({ do: 'say' }, ...skipped, { do: 'voice_order' }, { do: 'open_page', page: 'Menu' }, never)).toEqual(
    [FAILED, '主人想吃点啥？跟我说。', 'Menu', 'left'],
  )
  expect(await run({ do: 'weather' }, { do: 'read_article' }, never)).toEqual([
    expect.stringContaining('哪个城市'),
    'WritingHome,bedtime',
    'left',
  ])
})

test('without a voice the steps still do their work', async () => {
  const steps = [{ do: 'voice_order' }, { do: 'memo', title: '买奶' }]
  const context = { identity: 'u:2', number: nextNumber(), stale: () => false, navigate: () => {} } as const
  await runSkill({ recipe: { steps } }, { ...context, say: () => Promise.reject(REFUSED) })
  expect((await peekButler('u:2')).notes).toMatchObject([{ title: '买奶' }])
})

test.each([
  [{ in_minutes: 30, at: '09:00' }, new Date(2026, 0, 5, 8, 0)],
  [{ at: '07:31' }, new Date(2026, 0, 5, 7, 31)],
  [{ at: '07:30' }, new Date(2026, 0, 6, 7, 30)],
  [{}, null],
])('at 07:30, %o', (step, at) => expect(remindAt(step, new Date(2026, 0, 5, 7, 30))).toEqual(at))

test('a reminder is promised only when the phone holds it', async () => {
  const tea = { do: 'remind', title: '喝茶', in_minutes: 5 }
  const noTimes = [{ in_minutes: -5 }, { in_minutes: 1e30 }, { in_minutes: 0, at: '25:00' }]
  expect(await run(tea, ...noTimes.map((time) => ({ ...tea, ...time })))).toEqual([
    expect.stringMatching(/^好，.天 \d\d:\d\d提醒主人喝茶。$/),
    ...noTimes.map(() => FAILED),
  ])
  allowNotifications('denied')
  expect(await run(tea)).toEqual(['记下了：喝茶。通知没打开，到点叫不了你（记下了）'])

  allowNotifications('granted')
  vi.spyOn(storage, 'set').mockImplementation(async () => {})
  expect(await run(tea)).toEqual([expect.stringContaining('「喝茶」没记上')])
  vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)
  expect(await run(tea)).toEqual([expect.stringContaining('撤不掉了，到点可能还会响')])
})

test('a wake call is told as set only when it will ring at that time', async () => {
  allowNotifications('denied')
  expect(await run(WAKE_AT_SEVEN)).toEqual([expect.stringMatching(/^叫醒没定上——手机没给岚禾通知权限/)])
  allowNotifications('granted')
  expect(await run({ do: 'set_wake', hour: 6, minute: 45 })).toEqual(['明早06:45豆卷叫主人起床。'])

  vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)
  expect(await run(WAKE_AT_SEVEN)).toEqual([expect.stringMatching(/^明早07:00.*06:45的旧的没撤掉/)])
  expect(await ringing()).toEqual(['6:45', '7:0'])
})

test('a wake call that the phone took but does not list is not promised', async () => {
  vi.spyOn(notifications, 'scheduled').mockResolvedValue([])
  expect(await run(WAKE_AT_SEVEN)).toEqual([expect.stringMatching(/^叫醒没定上/)])
})

test.each([{}, { hour: 7 }, { hour: 24, minute: 0 }, { hour: 7.5, minute: 0 }, { hour: null, minute: null }])(
  'a wake step with %o leaves the alarm alone',
  async (time) => {
    await applyAlarm({ wakeOn: true, wakeHour: 6, wakeMinute: 30 })
    expect(await run({ do: 'set_wake', ...time })).toEqual([FAILED])
    expect(await ringing()).toEqual(['6:30'])
  },
)

test('newer words on the wake call stand, however late the step comes', async () => {
  const number = nextNumber()
  await applyAlarm({ wakeOn: true, wakeHour: 8, wakeMinute: 0 })
  expect(await runAsked(number, [WAKE_AT_SEVEN])).toEqual([])
  expect(await ringing()).toEqual(['8:0'])
})
