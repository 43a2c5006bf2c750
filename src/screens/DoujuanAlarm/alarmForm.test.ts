import { expect, test } from 'vitest'
import { applyAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { createAlarmForm, stepped } from './alarmForm'

test.each([
  [55, 5, 55, 0],
  [0, -5, 55, 55],
  [52, 5, 55, 0],
  [3, -5, 55, 55],
  [32, 5, 55, 37],
  [23, 1, 23, 0],
])('%i stepped by %i on a dial up to %i is %i', (value, by, max, next) => expect(stepped(value, by, max)).toBe(next))

test('a change that the butler overtakes shows what is stored then; a focus meanwhile takes no outcome away', async () => {
  localStorage.setItem('browser.notifications.permission', 'granted')
  const form = createAlarmForm()
  const tap = form.change({ wakeOn: true, wakeHour: 7, wakeMinute: 5 })
  await applyAlarm({ wakeHour: 5, wakeMinute: 0 })
  await tap
  expect(form.getSnapshot().plan).toMatchObject({ wakeOn: true, wakeHour: 5, wakeMinute: 0 })

  const next = form.change({ wakeMinute: 10 })
  await Promise.all([form.open(), next])
  expect(form.getSnapshot()).toMatchObject({ plan: { wakeHour: 5, wakeMinute: 10 }, status: '已记住，到点豆卷叫你。' })
})
