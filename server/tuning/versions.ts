import type { UiLook } from '@/constants/uiSpec'
import { keptFor, type Member, numberOfMember, type World } from '../world'
import { habitLines, habitsOf, olderHabitLines, type Persona, PLAIN, UI } from './habits'

// Every member has a companion of their own: its habits and the look of the app, kept version by version.

interface State {
  look: UiLook
  persona: Persona
}

export interface Version extends State {
  version: number
  kind: 'apply' | 'rollback' | 'reset'
  said: string
  at: string
}

interface Tunings {
  /** False plays an older server: members have habits but no look, and changes are listed in an older form. */
  v15: boolean
  /** By member, oldest first. */
  versions: Map<string, Version[]>
}

export const tuningsOf = keptFor<World, Tunings>(() => ({ v15: true, versions: new Map() }))

const timeIn = (world: World) => new Date(world.now()).toISOString()

/** There is always one: the companion as it was made. */
export function versionsOf(world: World, member: Member): Version[] {
  const all = tuningsOf(world).versions
  const versions = all.get(member.id) ?? [
    { version: 1, kind: 'reset', look: UI.defaults(), persona: PLAIN, said: '', at: timeIn(world) },
  ]
  all.set(member.id, versions)
  return versions
}

export const latestOf = (world: World, member: Member) => versionsOf(world, member).at(-1) as Version

export function addVersion(world: World, member: Member, next: Omit<Version, 'version' | 'at'>): Version {
  const made = { ...next, version: latestOf(world, member).version + 1, at: timeIn(world) }
  versionsOf(world, member).push(made)
  return made
}

export const labelOf = ({ version }: { version: number }) => `v1.${version}`

/** Two states as lines of a settings file: what went, what came, and with " " what stayed. */
export function diffOf(world: World, before: State, after: State) {
  const linesOf = ({ look, persona }: State) =>
    tuningsOf(world).v15 ? [...habitLines(persona), ...UI.lines(look)] : olderHabitLines(persona)
  const old = linesOf(before)
  return linesOf(after).flatMap((line, index) => {
    const was = old[index] ?? ''
    return line === was
      ? [{ op: ' ', line }]
      : [
          { op: '-', line: was },
          { op: '+', line },
        ]
  })
}

export function cardOf(world: World, member: Member) {
  const now = latestOf(world, member)
  const { v15 } = tuningsOf(world)
  const habits = habitsOf(now.persona)
  return {
    protocol: 'lanhe.actions.v1',
    action_id: world.newId('act-'),
    type: 'tuning.card',
    payload: {
      title: '你的豆卷现在是这样的',
      version: now.version,
      creator_no: numberOfMember(member),
      ...(v15
        ? { v15, label: labelOf(now), items: habits.filter(({ v }) => v), ui_items: UI.describe(now.look) }
        : { items: habits.map(({ k, v }) => ({ k, v: v || '默认' })) }),
    },
  }
}

export function tuningOf(world: World, member: Member) {
  const now = latestOf(world, member)
  const { v15 } = tuningsOf(world)
  return { version: now.version, card: cardOf(world, member), ...(v15 && { v15, label: labelOf(now), ui: now.look }) }
}

export function historyOf(world: World, member: Member) {
  const items = versionsOf(world, member).map((one, index, all) => {
    const { version, kind, look, said, at } = one
    const diff = diffOf(world, all[index - 1] ?? one, one).filter(({ op }) => op !== ' ')
    const fields = diff.filter(({ op }) => op === '+').map(({ line }) => /[\w.]+/.exec(line)?.[0] ?? '')
    const ui_changed = fields.some((field) => field.startsWith('ui.'))
    const ofLook = tuningsOf(world).v15 && { ui: ui_changed, ui_spec: look, ui_changed }
    return { version, label: labelOf(one), kind, ...ofLook, fields, said, diff, created_at: at }
  })
  return { label: labelOf(latestOf(world, member)), creator_no: numberOfMember(member), items: items.reverse() }
}

/** Goes back to what an older version was, as a new one. */
export function rollBack(world: World, member: Member, version: unknown) {
  const old = versionsOf(world, member).find((one) => one.version === version)
  if (!old) return { ok: false, reply: '没有这一版。' }
  const { look, persona } = old
  const now = addVersion(world, member, { kind: 'rollback', look, persona, said: `撤回到 ${labelOf(old)}` })
  return { ok: true, version: now.version, card: cardOf(world, member) }
}
