/*
 * Turns untyped server replies into the typed records that the rest of the persona code reads.
 * Small converters replace a value of the wrong shape with undefined, an empty text or an empty
 * list, and the exported functions build whole records from them. The tuner runs each reply
 * through one of these before handing it on. Looks are the exception and pass through unchecked.
 */
import type {
  DiffLine,
  RewriteResult,
  RollbackReply,
  TuningCard,
  TuningState,
  TuningVersion,
  VersionHistory,
} from '@/api/tuning'
import { type Fields, fieldsOf, isFields, listOf, numberOf, textOf } from '@/lib/shape'

// The server's records of a user's own companion, shaped so that screens can draw them without a check.
// Looks pass as they are: the look's own rules judge them.

const text = (value: unknown) => textOf(value) || undefined
/**
 * Zero survives because only null is replaced; numeric text such as '4' comes out as 4.
 */
const number = (value: unknown) => numberOf(value) ?? undefined
const flag = (value: unknown) => (typeof value === 'boolean' ? value : undefined)
/**
 * Items that aren't objects are dropped rather than turned into blank rows, so a list can come out
 * shorter than it was sent.
 */
const entries = (list: unknown): Fields[] => listOf(list).filter(isFields)

const rowsOf = (list: unknown) => entries(list).map(({ k, v }) => ({ k: textOf(k), v: textOf(v) }))

/**
 * An unknown op becomes a space, so the line is still shown but counts as neither added nor
 * removed. The share card, which takes '+' lines alone, then skips it.
 */
const diffOf = (list: unknown): DiffLine[] =>
  entries(list).map(({ op, line }) => ({ op: op === '+' || op === '-' ? op : ' ', line: textOf(line) }))

/**
 * A value that isn't an object means no card. An object always yields a payload whose two lists
 * can be mapped without a check, even when the other fields are undefined.
 */
function cardOf(value: unknown): TuningCard | null {
  if (!isFields(value)) return null
  const { title, label, version, creator_no, items, ui_items, waitlist } = fieldsOf(value.payload)
  return {
    payload: {
      title: text(title),
      label: text(label),
      version: number(version),
      creator_no: number(creator_no),
      items: rowsOf(items),
      ui_items: rowsOf(ui_items),
      waitlist: text(waitlist),
    },
  }
}

/** null for an answer that holds no record, such as the sign-in page of a hotel's network. */
export function recordOf(value: unknown): TuningState | null {
  const { v15, version, label, ui, card } = fieldsOf(value)
  // A version alone is enough to make a record, and version 0 counts because the test is against
  // null. So {} gives null, while { version: '4' } gives a record with version 4.
  if (!(v15 || label || ui || card) && numberOf(version) === null) return null
  return { v15: v15 === true, version: number(version), label: text(label), ui, card: cardOf(card) }
}

/**
 * The whole result is ok only on a literal true, but a step is ok unless it says false. A reply
 * with neither ok nor words would come out here as a plain failure, so the tuner rejects it
 * beforehand.
 */
export function resultOf(value: unknown): RewriteResult {
  const given = fieldsOf(value)
  return {
    ok: given.ok === true,
    v15: given.v15 === true,
    reply: textOf(given.reply),
    steps: entries(given.steps).map(({ name, ok, ms, note, lines }) => ({
      name: textOf(name),
      ok: ok !== false,
      ms: number(ms),
      note: text(note),
      lines: listOf(lines).map(textOf),
    })),
    diff: diffOf(given.diff),
    changed: entries(given.changed).map(({ line }) => ({ line: textOf(line) })),
    refused: entries(given.refused).map((one) => ({
      text: textOf(one.text),
      reason: textOf(one.reason),
      locked: Boolean(one.locked),
    })),
    from_label: text(given.from_label),
    to_label: text(given.to_label),
    version: number(given.version),
    previous_version: number(given.previous_version),
    ui: given.ui,
    ui_changed: flag(given.ui_changed),
    before_ui: given.before_ui,
    previous_ui: given.previous_ui,
    card: cardOf(given.card),
  }
}

/**
 * A missing ok reads as false, so an empty reply never passes for a finished rollback.
 */
export function rollbackOf(value: unknown): RollbackReply {
  const { ok, reply, version, card } = fieldsOf(value)
  return { ok: ok === true, reply: text(reply), version: number(version), card: cardOf(card) }
}

/**
 * Missing ids and versions must stay undefined, not become '' or 0: the badge count uses their
 * absence to tell which items can't be repeats. A kind outside the three becomes undefined and is
 * counted neither as an apply nor as a rollback.
 */
const versionOf = (given: Fields): TuningVersion => ({
  version: number(given.version),
  label: text(given.label),
  kind: (['apply', 'rollback', 'reset'] as const).find((kind) => kind === given.kind),
  ui: given.ui,
  ui_spec: given.ui_spec,
  ui_changed: flag(given.ui_changed),
  fields: listOf(given.fields).map(textOf),
  said: text(given.said),
  diff: diffOf(given.diff),
  created_at: text(given.created_at),
  event_id: text(given.event_id),
  task_id: text(given.task_id),
  id: text(given.id),
  at: text(given.at),
})

export function historyOf(value: unknown): VersionHistory {
  const { label, creator_no, items } = fieldsOf(value)
  return { label: text(label), creator_no: number(creator_no), items: entries(items).map(versionOf) }
}

/**
 * An empty label falls through to the version: 4 gives "v1.4", and no version gives "v1.0".
 */
export const labelOf = ({ label, version }: { label?: string; version?: number }): string =>
  label || `v1.${version ?? 0}`
