import { type Fields, fieldsOf, textOf } from '@/lib/shape'

// The two papers of one deed: the server's order to the phone, and the phone's word on what it did.

/** The tools that open another app or page. */
export const PHONE_TOOLS = ['phone_sms', 'phone_call', 'shop_search', 'navigate_to', 'open_app'] as const

export type PhoneTool = (typeof PHONE_TOOLS)[number]

export const isPhoneTool = (tool: unknown): tool is PhoneTool => PHONE_TOOLS.includes(tool as PhoneTool)

export interface CompanionExecPayload {
  tool: string
  /** The model's arguments. */
  args: Fields
  /** What the server made of them. */
  result: Fields
}

/** Whether an entry of a reply's actions asks the phone to do something. All others are cards. */
export const isExecAction = (action: unknown): boolean => fieldsOf(action).type === 'companion.exec'

/** What is missing or of the wrong shape counts as empty. */
export function execPayloadOf(action: unknown): CompanionExecPayload {
  const payload = fieldsOf(fieldsOf(action).payload)
  return { tool: textOf(payload.tool), args: fieldsOf(payload.args), result: fieldsOf(payload.result) }
}

/** In a receipt: the server has changed the basket in the same turn. */
export const BASKET = 'basket'

/** What a tool did. Each tool fills in its own fields. */
export interface ReceiptBody {
  /** Alarms: "wake", "bed", or "all" for a cancel. The phone tools: "phone". */
  kind?: string
  /** "07:30" */
  time?: string
  /** The alarm was set or cancelled, but its way of waking was not. */
  tone?: 'unsaved' | 'not_cleared'

  tool?: string
  /** The address that opened. */
  opened?: string
  app?: string | null
  place?: string | null
  query?: string | null
  to?: string | null
  name?: string | null
  body?: string | null

  /** The dishes of a changed basket. */
  dishes?: string[]

  paused?: boolean
  remind?: string
}

/** Why an action was not even tried. overtaken: the user has said something newer about it. */
export type RefusalReason = 'conflict' | 'ledger_unknown' | 'ledger_write' | 'overtaken'

/** What the phone really did for one action. */
export interface ExecReceipt {
  tool: string
  ok: boolean
  receipt?: ReceiptBody | null
  /** The result of an earlier run of the same action; nothing ran now. */
  replay?: true
  reason?: RefusalReason
  /** A later alarm action of the same turn overrode this one; `ok` is false then. */
  superseded?: true
}
