import type { ActionEnvelope } from '@/api/companion'
import type { ReceiptBody, RefusalReason } from '@/companion/honesty/receipts'
import { petText } from '@/companion/mascot/activity'
import { type Fields, textOf } from '@/lib/shape'
import type { Identity, Someone } from '@/services/account/identity'

// What the executor and its tool table know of each other.

/** The turn that an action came with. */
export interface TurnFacts {
  /** Grows with each turn, on whatever screen. */
  number: number
  user: Someone
  identity: Identity
  /** The user's words, against which some tools check their order. */
  text: string
  /** Asked just before another app would be opened: that never happens from the background. */
  inBackground(): boolean
}

export interface ToolRun extends TurnFacts {
  /** The action's id and its merge sequence, by which the body tools know their own earlier write. */
  eid?: string
  seq?: number
  /** An earlier attempt may have done the work already. */
  retry?: boolean
}

/** A line that is not `failed` leaves the action ok. Whatever is none of the first three is a card. */
export type ExecItem =
  { receipt: ReceiptBody } | { line: string; failed?: boolean } | { refusal: RefusalReason } | ActionEnvelope

export type Tool = (args: Fields, result: Fields, run: ToolRun) => Promise<ExecItem[]>

export interface ToolTable {
  /** Rejects only when a service fails in a way for which the tool has no line. */
  execOne(tool: string, args: Fields, result: Fields, run: ToolRun): Promise<ExecItem[]>
  /** A fresh merge sequence of the body record. */
  nextSeq(): number
  /** The body record's own words for what a tool threw, where it has some. */
  bodyFailLine(error: unknown, tool: string): string | null
}

/** The work was not done, and this is why. */
export const failure = (line: string): ExecItem[] => [{ line: petText(line), failed: true }]

/** The work was done, but something beside it was not. */
export const remark = (line: string): ExecItem => ({ line: petText(line) })

/** The first of the values that holds a text, trimmed. */
export const firstText = (...values: unknown[]): string =>
  values.map((value) => textOf(value).trim()).find(Boolean) ?? ''

/** The model's arguments and the server's values both give a field, and not the same. */
export function contradict(asked: unknown, resolved: unknown): boolean {
  const [one, other] = [firstText(asked), firstText(resolved)]
  return one !== '' && other !== '' && one !== other
}
