import { type UiLook, uiSpec } from '@/constants/uiSpec'
import { makeUiSpec, type UiOp } from '@/services/uiSpecCore/uiSpecCore'
import { keptFor, type Member, type World } from '../world'
import { type Persona, readTuning, type Wish } from './wishes'

// Every member has a companion of their own: its habits and the look of the app, kept version by version.

interface Version {
  version: number
  kind: 'apply' | 'rollback' | 'reset'
  look: UiLook
  persona: Persona
  said: string
  fields: string[]
  diff: { op: '+' | '-'; line: string }[]
  at: string
}

const UI = makeUiSpec(uiSpec)
const PLAIN: Persona = { call: '', catchphrase: '', wake_style: '', bedtime: '', rules: [] }

const HABIT_WORDS: Record<keyof Persona, string> = {
  call: '怎么叫你',
  catchphrase: '口头禅',
  wake_style: '早上怎么叫',
  bedtime: '睡前',
  rules: '一条新反应',
}
const VALUE_WORDS = new Map([
  ['gentle', '温柔点'],
  ['lively', '热闹点'],
  ['strict', '严厉点，别让我赖床'],
  ['letter', '念一封信'],
  ['story', '讲个小故事'],
  ['recap', '先说说今天，再念信'],
])
const LONGEST: Record<string, number> = { call: 8, catchphrase: 14, when: 12, say: 40 }

const LOCKED = [...uiSpec.extra_locked, { name: '钱、订单和安全', re: uiSpec.locked_label_re }].map(({ name, re }) => ({
  name,
  re: new RegExp(re),
}))

const tuningsOf = keptFor<World, Map<string, Version[]>>(() => new Map())

/** A member's versions, oldest first; there is always one. */
function versionsOf(world: World, member: Member): Version[] {
  const all = tuningsOf(world)
  const known = all.get(member.id)
  if (known) return known
  const at = new Date(world.now()).toISOString()
  const plain = { look: UI.defaults(), persona: PLAIN, said: '', fields: [], diff: [] }
  const versions: Version[] = [{ version: 1, kind: 'reset', ...plain, at }]
  all.set(member.id, versions)
  return versions
}

const labelOf = ({ version }: { version: number }) => `v1.${version}`
const latest = (versions: Version[]) => versions[versions.length - 1] as Version
const creatorNo = (member: Member) => Number(member.id.match(/\d+/)?.[0] ?? 1)

const sayHabit = (name: keyof Persona, persona: Persona): string => {
  if (name === 'rules') return persona.rules.map(({ when, say }) => `你说「${when}」，我说「${say}」`).join('；')
  const value = persona[name]
  return name === 'wake_style' && value === 'quiet' ? '轻轻的一句就好' : (VALUE_WORDS.get(value) ?? value)
}

function cardOf(world: World, member: Member, now: Version) {
  const names = Object.keys(HABIT_WORDS) as (keyof Persona)[]
  const items = names.map((name) => ({ k: HABIT_WORDS[name], v: sayHabit(name, now.persona) })).filter(({ v }) => v)
  return {
    protocol: 'lanhe.actions.v1',
    action_id: world.newId('act-'),
    type: 'tuning.card',
    payload: {
      title: '你的豆卷现在是这样的',
      v15: true,
      label: labelOf(now),
      version: now.version,
      creator_no: creatorNo(member),
      items,
      ui_items: UI.describe(now.look),
    },
  }
}

export function tuningOf(world: World, member: Member) {
  const now = latest(versionsOf(world, member))
  return { v15: true, version: now.version, label: labelOf(now), ui: now.look, card: cardOf(world, member, now) }
}

export function historyOf(world: World, member: Member) {
  const versions = versionsOf(world, member)
  const items = versions.map((one) => {
    const { version, kind, look, said, fields, diff, at } = one
    const ui_changed = fields.some((field) => field.startsWith('ui.'))
    return {
      version,
      label: labelOf(one),
      kind,
      ui: ui_changed,
      ui_spec: look,
      ui_changed,
      fields,
      said,
      diff,
      created_at: at,
    }
  })
  return { label: labelOf(latest(versions)), creator_no: creatorNo(member), items: items.reverse() }
}

/** The two states in lines of a settings file, and which fields differ. */
function compare(before: Version, look: UiLook, persona: Persona) {
  const linesOf = (one: { look: UiLook; persona: Persona }) => [
    ...Object.entries(one.persona).map(([name, value]) => `"${name}": ${JSON.stringify(value)}`),
    ...UI.lines(one.look),
  ]
  const old = linesOf(before)
  const changes = linesOf({ look, persona }).flatMap((line, index) =>
    line === old[index] ? [] : [{ field: line.slice(1, line.indexOf('":')), line, was: old[index] ?? '' }],
  )
  return {
    fields: changes.map(({ field }) => field),
    diff: changes.flatMap(({ line, was }) => [
      { op: '-' as const, line: was },
      { op: '+' as const, line },
    ]),
  }
}

function add(world: World, member: Member, next: Pick<Version, 'kind' | 'look' | 'persona' | 'said'>): Version {
  const versions = versionsOf(world, member)
  const before = latest(versions)
  const made = {
    ...next,
    ...compare(before, next.look, next.persona),
    version: before.version + 1,
    at: new Date(world.now()).toISOString(),
  }
  versions.push(made)
  return made
}

interface Refused {
  text: string
  reason: string
  locked: boolean
}

/** The habits as they would be kept, or why one can't be. */
function habitsFrom({ said, persona }: Wish): Partial<Persona> | Refused {
  const refuse = (reason: string, locked = false) => ({ text: said, reason, locked })
  const kept: Partial<Persona> = {}
  const texts = { call: persona.call, catchphrase: persona.catchphrase, ...persona.rules?.[0] }
  const clean: Record<string, string> = {}
  for (const [name, text] of Object.entries(texts)) {
    if (text === undefined) continue
    const cleaned = UI.cleanText(text)
    const problem = UI.textProblem(cleaned)
    if (problem) return refuse(problem.reason, problem.locked)
    if (cleaned.length > (LONGEST[name] ?? 0)) return refuse('太长了，短一点我才记得住')
    clean[name] = cleaned
  }
  if (clean.call) kept.call = clean.call
  if (clean.catchphrase) kept.catchphrase = clean.catchphrase
  if (clean.when && clean.say) kept.rules = [{ when: clean.when, say: clean.say }]
  if (persona.wake_style) kept.wake_style = persona.wake_style
  if (persona.bedtime) kept.bedtime = persona.bedtime
  return kept
}

/** Whether a sentence of a chat asks to change the companion or the look of the app. */
export const asksForTuning = (text: string): boolean =>
  readTuning(text).some(({ ops, persona }) => ops.length > 0 || Object.keys(persona).length > 0)

/** Changes a member's companion by what they said, and tells each step. */
export function rewrite(world: World, member: Member, text: string) {
  const before = latest(versionsOf(world, member))
  const wishes = readTuning(text)

  const refused: Refused[] = []
  const ops: UiOp[] = []
  const asked = new Map<UiOp, string>()
  let persona = before.persona
  for (const wish of wishes) {
    const lock = LOCKED.find(({ re }) => re.test(wish.said))
    const habits = habitsFrom(wish)
    if (lock) refused.push({ text: wish.said, reason: `${lock.name}是锁着的`, locked: true })
    else if ('reason' in habits) refused.push(habits)
    else if (!wish.ops.length && !Object.keys(habits).length) {
      refused.push({ text: wish.said, reason: '这个我还没学会改', locked: false })
    } else {
      persona = { ...persona, ...habits }
      for (const op of wish.ops) asked.set(op, wish.said)
      ops.push(...wish.ops)
    }
  }
  const { next, applied, dropped } = UI.applyOps(before.look, ops)
  refused.push(...dropped.map(({ op, reason, locked }) => ({ text: asked.get(op) ?? '', reason, locked })))

  const habitNames = Object.keys(HABIT_WORDS) as (keyof Persona)[]
  const newHabits = habitNames.filter((name) => JSON.stringify(persona[name]) !== JSON.stringify(before.persona[name]))
  const changed = [
    ...newHabits.map((name) => ({ line: `${HABIT_WORDS[name]}：${sayHabit(name, persona)}` })),
    ...applied.map((change) => ({ line: UI.sayApplied(change) })),
  ]
  const steps = [
    { name: '读懂这段话', ok: true, note: `听出 ${wishes.length} 件事`, lines: [] as string[] },
    {
      name: '核对哪些能改',
      ok: !refused.length,
      lines: refused.map(({ text, reason, locked }) => `✗ ${locked ? '🔒 ' : ''}${text} —— ${reason}`),
    },
  ]
  const common = { v15: true, refused, from_label: labelOf(before), previous_version: before.version }
  if (!changed.length) {
    const reply = refused[0] ? `这次没改：${refused[0].reason}。` : '现在就是这样的，不用改。'
    return { ...common, ok: false, reply, steps, diff: [], changed, to_label: labelOf(before), version: before.version }
  }

  const now = add(world, member, { kind: 'apply', look: next, persona, said: text })
  steps.push({ name: '动手改', ok: true, note: `改了 ${changed.length} 处`, lines: [] })
  return {
    ...common,
    ok: true,
    reply: `改好了：${changed.map(({ line }) => line).join('；')}。`,
    steps,
    diff: now.diff,
    changed,
    to_label: labelOf(now),
    version: now.version,
    ui_changed: applied.length > 0,
    ...(applied.length > 0 && { ui: next, previous_ui: before.look }),
    card: cardOf(world, member, now),
  }
}

/** Goes back to what an older version was, as a new one. */
export function rollBack(world: World, member: Member, version: unknown) {
  const old = versionsOf(world, member).find((one) => one.version === version)
  if (!old) return { ok: false, reply: '没有这一版。' }
  const now = add(world, member, {
    kind: 'rollback',
    look: old.look,
    persona: old.persona,
    said: `撤回到 ${labelOf(old)}`,
  })
  return { ok: true, version: now.version, card: cardOf(world, member, now) }
}
