import { DEFAULT_CALL } from '@/companion/mascot/mascotRules'
import { COMBINED_RULES, findLockedRule, TUNING_RULES } from '@/companion/persona/rules/locks'
import { tuningSpec } from '@/constants/tuningSpec'
import { bjDate } from '@/lib/bjDate'
import type { UiOp } from '@/services/uiSpecCore/uiSpecCore'
import type { Member, World } from '../world'
import { fitHabits, habitsOf, type Persona, type Problem, UI } from './habits'
import { addVersion, cardOf, diffOf, labelOf, latestOf, tuningsOf, type Version, versionsOf } from './versions'
import { ABOUT_WAKING, readTuning, type Wish } from './wishes'

// A member's own companion is rewritten by what they say. Each part of a paragraph is taken or refused on its own.

export { type Persona, PLAIN } from './habits'
export { historyOf, latestOf, rollBack, tuningOf, tuningsOf } from './versions'
export { readTuning } from './wishes'

type Refused = Problem & { text: string }

const WAKE_CHOICES = `早上我只会这几种叫法：${Object.values(tuningSpec.wake_styles).join(' / ')}`
/** More changes than these are counted, not recited. */
const MOST_TOLD = 4

const wishesSomething = ({ ops, persona }: Wish) => ops.length > 0 || Object.keys(persona).length > 0

/** Whether a sentence of a chat asks to change the companion or the look of the app. */
export const asksForTuning = (text: string): boolean => readTuning(text).some(wishesSomething)

function problemOf(wish: Wish, v15: boolean): Problem | null {
  const lock = findLockedRule(wish.said, v15 ? COMBINED_RULES : TUNING_RULES)
  if (lock) return { reason: `${lock}是${v15 ? '锁着' : '锁死'}的`, locked: true }
  if (wishesSomething(wish) && (v15 || !wish.ops.length)) return null
  return { reason: ABOUT_WAKING.test(wish.said) ? WAKE_CHOICES : '这个我还没学会改', locked: false }
}

/** What the wishes would change in a version. */
function grant(wishes: Wish[], before: Version, v15: boolean) {
  const refused: Refused[] = []
  const asked = new Map<UiOp, string>()
  let wished: Partial<Persona> = {}
  for (const wish of wishes) {
    const habits = problemOf(wish, v15) ?? fitHabits(wish.persona)
    if ('reason' in habits) refused.push({ text: wish.said, ...habits })
    else {
      wished = { ...wished, ...habits }
      for (const op of wish.ops) asked.set(op, wish.said)
    }
  }
  const { next, applied, dropped } = UI.applyOps(before.look, [...asked.keys()])
  refused.push(...dropped.map(({ op, reason, locked }) => ({ text: asked.get(op) ?? '', reason, locked })))

  const old = habitsOf(before.persona)
  const newHabits = habitsOf({ ...before.persona, ...wished }).filter(({ v }, index) => v !== old[index]?.v)
  const changed = [...newHabits.map(({ k, v }) => `${k}：${v}`), ...applied.map((change) => UI.sayApplied(change))]
  return { look: next, wished, changed, refused, lookChanged: applied.length > 0 }
}

const editsToday = (world: World, member: Member) =>
  versionsOf(world, member).filter(({ kind, at }) => kind === 'apply' && bjDate(at) === bjDate(world.now())).length

/** The work log: each step with the time that passed since the one before. */
function createLog() {
  const steps: { name: string; ok: boolean; ms: number; note?: string; lines: string[] }[] = []
  let since = performance.now()
  const add = (name: string, { ok = true, note, lines = [] }: { ok?: boolean; note?: string; lines?: string[] }) => {
    steps.push({ name, ok, ms: Math.round(performance.now() - since), note, lines })
    since = performance.now()
  }
  return { steps, add }
}

/**
 * Changes a member's companion by what they said, and tells each step. `usedCall` is the form of address that the phone
 * uses, if it tells: a wish for another one is a change, also when the last version holds that already.
 */
export function rewrite(world: World, member: Member, text: string, usedCall = '') {
  const { v15 } = tuningsOf(world)
  const before = latestOf(world, member)
  const call = usedCall === DEFAULT_CALL ? '' : usedCall || before.persona.call
  const used = { ...before, persona: { ...before.persona, call } }
  const log = createLog()

  const wishes = readTuning(text)
  log.add('读懂这段话', { note: `听出 ${wishes.length} 件事` })
  const { look, wished, changed, refused, lookChanged } = grant(wishes, used, v15)
  const lines = refused.map(({ text, reason, locked }) => `✗ ${locked ? '🔒 ' : ''}${text} —— ${reason}`)
  log.add('核对哪些能改', { ok: !refused.length, lines })
  const next = { look, persona: { ...used.persona, ...wished } }
  // The older screen shows the whole file, the newer one only what differs.
  const diff = diffOf(world, used, next).filter(({ op }) => !v15 || op !== ' ')

  const told = (now: Version, reply: string) => ({
    ok: now !== before,
    reply,
    steps: log.steps,
    diff: now === before ? [] : diff,
    changed: now === before ? [] : changed.map((line) => ({ line })),
    refused,
    version: now.version,
    previous_version: before.version,
    ...(v15 && { v15, from_label: labelOf(before), to_label: labelOf(now) }),
  })
  if (!changed.length) return told(before, refused[0] ? `这次没改：${refused[0].reason}。` : '现在就是这样的，不用改。')
  const { editsPerDay } = tuningSpec.limits
  if (editsToday(world, member) >= editsPerDay) return told(before, `今天已经改了 ${editsPerDay} 次，明天再来吧。`)

  const persona = { ...before.persona, ...wished }
  const now = addVersion(world, member, { kind: 'apply', look, persona, said: text })
  log.add('动手改', { note: `改了 ${changed.length} 处` })
  return {
    ...told(now, changed.length > MOST_TOLD ? `改好了 ${changed.length} 处。` : `改好了：${changed.join('；')}。`),
    ...(v15 && { ui_changed: lookChanged }),
    ...(lookChanged && { ui: look, previous_ui: before.look }),
    card: cardOf(world, member),
  }
}
