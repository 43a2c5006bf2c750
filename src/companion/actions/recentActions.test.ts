import { expect, test } from 'vitest'
import { exec } from './phone.testing'
import { noteAction, noteReceipts, recentActionsFor } from './recentActions'

const NOON = Date.parse('2026-03-01T12:00:00Z')

const labels = (identity: string, now = NOON) => recentActionsFor(identity, now).map(({ label }) => label)

test('each identity keeps its last six, for just under 15 minutes', () => {
  for (let n = 0; n < 7; n++) noteAction('u:1', { name: 'dance', label: `舞${n}` }, NOON + n)
  expect(labels('u:1', NOON + 7)).toEqual(['舞1', '舞2', '舞3', '舞4', '舞5', '舞6'])
  expect(recentActionsFor('u:1', NOON + 5 + 900_000)).toEqual([
    { name: 'dance', ok: true, label: '舞6', at: '2026-03-01T12:00:00.006Z' },
  ])
  expect(labels('guest')).toEqual([])
})

test('receipts are paired with the exec actions; a replay adds nothing and a failure tells what is worth telling', () => {
  const actions = [
    { type: 'notice' },
    exec('a', 'set_alarm', { time: '07:00' }),
    exec('b', 'log_meal'),
    exec('c', 'remember_note', {}, { title: '一二三四五六七八九十一二三四' }),
    exec('d', 'log_weight'),
  ]
  noteReceipts(
    'u:2',
    actions,
    [
      { tool: 'set_alarm', ok: false, superseded: true },
      { tool: 'log_meal', ok: true, replay: true },
      { tool: 'remember_note', ok: true },
      { tool: 'log_weight', ok: false, reason: 'ledger_write' },
    ],
    NOON,
  )
  noteAction('u:2', { name: 'set_alarm', ok: false, label: '定睡前提醒 22:30', reason: 'permission' }, NOON)
  expect(labels('u:2')).toEqual([
    '定叫起床 07:00没成：被后面那下改掉了',
    '记事「一二三四五六七八九十一二…」',
    '记体重没成',
    '定睡前提醒 22:30没成：没通知权限',
  ])
})
