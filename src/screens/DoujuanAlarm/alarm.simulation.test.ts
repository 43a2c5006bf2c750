import { onPhones, type SimulatedPhone } from '@testing/simulatedPhone'
import { expect, test } from 'vitest'
import type { AlarmPatch, AlarmPlan } from '@/companion/alarms/alarmPlan/alarmPlan'
import type { Notifications, ScheduledNotification } from '@/platform/contract'

// The real alarm service under the screen and under the butler's voice, in the hands of someone who taps
// quickly and kills the app, on a phone whose storage and schedules fail now and then.

const PLAN_KEY = 'lanhe:doujuan-alarm:v1'
/** Longer than everything that can be under way takes. */
const REST_MS = 20_000

/** The system's side of notifications; it outlasts the app. */
function createSystem({ reach, trouble }: SimulatedPhone) {
  const schedules = new Map<string, ScheduledNotification>()
  let ids = 0
  const calls: Partial<Notifications> = {
    permission: async () => ({ granted: true, canAskAgain: true }),
    scheduled: () => reach(0).then(() => [...schedules.values()]),
    cancel: (id) => reach(trouble.storage * 2).then(() => void schedules.delete(id)),
    async schedule(content, trigger) {
      await reach()
      const id = `n${++ids}`
      schedules.set(id, { id, content, trigger })
      return id
    },
  }
  const ringing = (kind: string) =>
    [...schedules.values()].flatMap(({ content, trigger }) =>
      content.data?.kind === kind && trigger.type === 'daily' ? `${trigger.hour}:${trigger.minute}` : [],
    )
  return { calls, ringing: () => ({ bed: ringing('bedtime'), wake: ringing('wake') }) }
}

const timesIn = (plan: AlarmPlan) => ({
  bed: plan.bedOn ? [`${plan.bedHour}:${plan.bedMinute}`] : [],
  wake: plan.wakeOn ? [`${plan.wakeHour}:${plan.wakeMinute}`] : [],
})

function troubleFor({ trouble, pick }: SimulatedPhone) {
  trouble.storage = pick([0.02, 0.06, 0.12])
  trouble.droppedWrites = pick([0, 0.1])
}

const launch = <App>(phone: SimulatedPhone, system: ReturnType<typeof createSystem>, load: () => Promise<App>) =>
  phone.start(async () => {
    Object.assign((await import('@/platform/notifications')).notifications, system.calls)
    return load()
  })

async function onTheScreen(phone: SimulatedPhone) {
  const { below, chance, pick, note, fault, pass } = phone
  const system = createSystem(phone)
  const open = () => launch(phone, system, async () => (await import('./alarmForm')).createAlarmForm())
  let form = await open()
  /** Every change since the screen last showed an outcome. */
  let wished: AlarmPatch = {}
  /** What was told as set, and not switched off since. Whatever fails, and whenever the app is killed, it rings. */
  let standing: ('wake' | 'bed')[] = []

  function tap(patch: AlarmPatch) {
    note(`tap ${JSON.stringify(patch)}`)
    wished = { ...wished, ...patch }
    standing = standing.filter((kind) => patch[`${kind}On`] !== false)
    const mine = wished
    void form.change(patch).then(() => {
      if (wished === mine && form.getSnapshot().trouble) wished = {}
    })
  }

  async function rest() {
    await pass(REST_MS)
    const { plan, status, trouble } = form.getSnapshot()
    note(`shown ${JSON.stringify(plan)} ${status}`)
    if (trouble) expect(status).not.toBe('')
    else expect(system.ringing()).toEqual(timesIn(plan))
    expect(plan).toMatchObject(wished)
    wished = {}
    checkStanding()
    if (!trouble) standing = (['wake', 'bed'] as const).filter((kind) => plan[`${kind}On`])
  }

  function checkStanding() {
    for (const kind of standing) if (system.ringing()[kind].length === 0) fault(`the ${kind} alarm is gone`)
  }

  troubleFor(phone)
  for (let round = 0; round < 25; round++) {
    for (let taps = 1 + below(4); taps > 0; taps--) {
      const kind = pick(['wake', 'bed'])
      const time = { [`${kind}Hour`]: below(24), [`${kind}Minute`]: below(60) }
      tap(chance(0.66) ? { [`${kind}On`]: true, ...time } : { [`${kind}On`]: chance(0.33) })
      await pass(below(160))
      // A finger never falls between an answer and its showing.
      await pass(0)
      checkStanding()
    }
    if (chance(0.15)) {
      wished = {}
      form = await open()
      void form.open()
    }
    await rest()
  }

  // Once the phone is well again, one more change sets everything right.
  Object.assign(phone.trouble, { storage: 0, droppedWrites: 0 })
  tap({ wakeOn: true })
  await rest()
  expect(form.getSnapshot().status).toBe('已记住，到点豆卷叫你。')
}

async function byVoice(phone: SimulatedPhone) {
  const { below, chance, pick, note, fault } = phone
  const system = createSystem(phone)
  const open = () => launch(phone, system, () => import('@/companion/butler/butlerVoice/butlerVoice'))
  let butler = await open()

  troubleFor(phone)
  for (let round = 0; round < 25; round++) {
    const hour = 7 + below(4)
    const { text, kind, time } = pick([
      { text: `明早${hour}点叫我起床`, kind: 'wake', time: `${hour}:0` },
      { text: `晚上${hour}点提醒我睡觉`, kind: 'bed', time: `${hour + 12}:0` },
      { text: '关掉闹钟', kind: 'wake', time: null },
      { text: '别再提醒我睡觉了', kind: 'bed', time: null },
    ] as const)
    const other = kind === 'wake' ? 'bed' : 'wake'
    const otherWasSet = JSON.parse(phone.disk.get(PLAN_KEY) ?? '{}')[`${other}On`] && system.ringing()[other].length > 0
    const answering = butler.butlerVoice(text)
    if (chance(0.1)) {
      await phone.pass(below(200))
      butler = await open()
      continue
    }

    await phone.pass(REST_MS)
    const { line, mood } = (await answering)!
    const after = system.ringing()
    note(`${text} → ${line} ${JSON.stringify(after)}`)
    if (mood === 'thinking') continue
    if (time ? !after[kind].includes(time) : after[kind].length > 0) fault('told as done')
    if (after[kind].length > 1 && !line.includes('没撤掉')) fault('two ring, without a word')
    if (otherWasSet && after[other].length === 0) fault('the other reminder is gone, without a word')
  }
}

test('the phone rings as the screen says, or the screen says that it does not', () => onPhones(40, onTheScreen), 60_000)

test('what the butler confirms is what the phone holds', () => onPhones(20, byVoice), 60_000)
