import { NIGHT_FROM } from '@/constants/nightHours'
import { withdraw, withdrawAll } from '@/services/reminders/byKind'
import type { AlarmError, AlarmPlan, AlarmResult } from './plan'
import { bedtimes, idsOf, listOwn } from './schedules'
import { inTurn, readPlan, savePlan } from './state'

const INVITATION = {
  title: '豆卷',
  body: '主人，夜深了，要不要听一封信睡？想每天到点提醒，就在广场定个睡觉时间；不想要，忽略就好。',
  data: { once: true },
}

function nextNightfall(now: number): number {
  const at = new Date(now)
  at.setHours(NIGHT_FROM, 0, 0, 0)
  if (at.getTime() <= now) at.setDate(at.getDate() + 1)
  return at.getTime()
}

/** Cancels every invitation but the given one, or else the first that the phone holds. Gives the one kept. */
async function keepOnly(id?: string): Promise<string | undefined> {
  const listed = idsOf((await listOwn())?.once ?? [])
  const kept = id ?? listed[0]
  await withdrawAll(listed.filter((other) => other !== kept))
  return kept
}

const unsaved = (plan: AlarmPlan, error: Omit<AlarmError, 'step'>): AlarmResult => ({
  ...plan,
  errors: [{ step: 'save', ...error }],
})

async function invite(plan: AlarmPlan): Promise<AlarmResult> {
  const found = await keepOnly()
  const id = found ?? (await bedtimes.schedule(INVITATION, { type: 'date', at: nextNightfall(Date.now()) }))
  // The phone's list may have failed the first time, and hidden an older invitation.
  if (!found) await keepOnly(id)

  const placed = { ...plan, firstBedId: id }
  if (await savePlan({ ...placed, firstBedDone: true })) return { ...placed, firstBedDone: true, errors: [] }
  if (found) return unsaved(placed, { message: '首次睡前提醒已在系统里，但设置没存住', stuck: [id] })
  if (await withdraw(id)) return unsaved(plan, { message: '首次睡前提醒没存住，已撤回', rolled: [id] })
  return unsaved(placed, { message: '首次睡前提醒没存住，而且没撤回（系统里还有一条）', stuck: [id] })
}

/** Invites someone without a bedtime to set one: once ever, at nightfall. Never asks for the permission. */
export const ensureFirstBedtime = (): Promise<AlarmResult> =>
  inTurn(async () => {
    const { plan, failed } = await readPlan()
    const untouched = { ...plan, errors: [] }
    if (failed || plan.firstBedDone || plan.bedOn) return untouched
    if ((await bedtimes.ready({ ask: false })) !== 'ready') return untouched
    return invite(plan).catch(() => untouched)
  })
