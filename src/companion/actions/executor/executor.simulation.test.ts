import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { test } from 'vitest'
import type { Notifications } from '@/platform/contract'
import { exec } from '../phone.testing'
import type { CompanionRunResult } from './executor'

// One turn's actions arrive again and again, in overlapping runs, on a phone that is slow, refuses, loses its
// answers and is switched off in the middle. Executor, ledger, alarms, notes and body record are the real ones.

const ACTIONS = [
  exec('alarm', 'set_alarm', { time: '07:00' }),
  exec('weight', 'log_weight', { kg: 60 }),
  // A second weight of the day replaces the first, so only a meal shows an entry that was written twice.
  exec('meal', 'log_meal', { what: '牛肉面' }),
  exec('note', 'remember_note', { title: '买牛奶' }),
]
const TOOLS = 'set_alarm,log_weight,log_meal,remember_note'
/** About as long as a run of all four takes. */
const RUN_MS = 600

/** The browser's list of notifications outlasts a restart as the phone's does; the way to it is made slow. */
async function load({ reach }: SimulatedPhone) {
  const { notifications } = await import('@/platform/notifications')
  const { schedule, scheduled, cancel } = notifications
  Object.assign(notifications, {
    permission: async () => ({ granted: true, canAskAgain: false }),
    schedule: (...order) =>
      reach()
        .then(() => schedule(...order))
        .finally(() => reach(0)),
    scheduled: () => reach(0).then(scheduled),
    // A phone that refuses to cancel leaves an old alarm standing, and the user is told. That is another story.
    cancel: (id) => reach(0).then(() => cancel(id)),
  } satisfies Partial<Notifications>)
  return { scheduled, run: (await import('./executor')).runCompanionActions }
}

async function play(phone: SimulatedPhone) {
  const { trouble, disk, below, fault } = phone
  const count = (key: string, list: string): number => JSON.parse(disk.get(`${key}:guest`) ?? '{}')[list]?.length ?? 0
  const entries = () => ({
    log_weight: count('lanhe_slim_v1', 'weights'),
    log_meal: count('lanhe_slim_v1', 'meals'),
    remember_note: count('lanhe_butler_v1', 'notes'),
  })

  function check({ receipts }: CompanionRunResult) {
    phone.note(JSON.stringify(receipts))
    if (receipts.map(({ tool }) => tool).join() !== TOOLS) fault('not one receipt for each action, in order')
    for (const [tool, stored] of Object.entries(entries())) {
      // A retried note is there twice until its twin is removed, which a failing storage may refuse.
      if (stored > 1 && tool !== 'remember_note') fault(`${tool} wrote twice`)
      if (!stored && receipts.some((receipt) => receipt.tool === tool && receipt.ok)) fault(`${tool} is told, not kept`)
    }
    return receipts
  }

  localStorage.clear()
  const storageIsSound = phone.seed % 2 === 0
  trouble.storage = storageIsSound ? 0 : phone.pick([0.03, 0.1])
  for (let launch = 0; launch < 4; launch++) {
    const { run } = await phone.start(() => load(phone))
    for (let arrival = 0; arrival < 3; arrival++) {
      void phone.wait(below(RUN_MS / 3)).then(async () => check(await run(ACTIONS)))
    }
    await phone.pass(below(RUN_MS))
  }

  trouble.storage = 0
  const { run, scheduled } = await phone.start(() => load(phone))
  const runThrough = async () => (await Promise.all([run(ACTIONS), phone.pass(10 * RUN_MS)]))[0]
  const receipts = check(await runThrough())
  // Checked only at the end: a retry replaces the alarm, and for a moment there is none.
  const alarms = (await scheduled()).filter(({ content }) => content.data?.kind === 'wake').length
  if (receipts[0]?.ok && alarms !== 1) fault(`told as set, with ${alarms} alarms`)
  const counts = [alarms, ...Object.values(entries())]
  if (storageIsSound && counts.some((stored) => stored !== 1)) fault(`not one of each: ${counts}`)

  const before = JSON.stringify([...disk])
  const again = await runThrough()
  const replayed = again.receipts.every(({ ok, replay }, index) => replay && ok === receipts[index]?.ok)
  if (!replayed || again.lines.length || JSON.stringify([...disk]) !== before) fault('what had ended ran again')
}

test('one alarm, one weight, one meal, one note', () => onPhones(30, play), 600_000)
