import { type RewriteResult, tuningGet, tuningRollback } from '@/api/tuning'
import { errorText } from '@/lib/errorText'
import { fieldsOf, listOf } from '@/lib/shape'
import { createStore } from '@/lib/store'
import { reduceMotion } from '@/platform/reduceMotion'
import { type Identity, identityOf, type Someone } from '@/services/account/identity'
import { type CallChange, giveCallBack } from './callChange'
import { effectOf, UNDO_FAIL_TEXT46, undoCheck46 } from './checks'
import { applyRewriteResult, type RewriteApplyResult, setUiSpec } from './lookStore'
import { replayLines, type TerminalLine, terminalScript } from './terminal'

// The companion changed itself, or the look of the app, because the user asked for it in a chat.

/** The rewrite among a reply's actions, if there is one. */
export function rewriteActionOf(actions: unknown): RewriteResult | null {
  for (const action of listOf(actions)) {
    const { protocol, type, payload } = fieldsOf(action)
    const { v15, steps } = fieldsOf(payload)
    const counts = protocol === 'lanhe.actions.v1' && type === 'tuning.rewrite' && v15 === true && Array.isArray(steps)
    if (counts) return payload as RewriteResult
  }
  return null
}

/** The companion's closing line in the chat. */
export function rewriteFinalLine(
  { ok, from_label = '', to_label = '' }: RewriteResult,
  applied?: RewriteApplyResult | null,
): string | null {
  if (ok !== true) return null
  if (applied?.verified) return `${from_label} → ${to_label} ${effectOf(applied.client)}。`.replace(/^ → /, '')
  return applied?.line || '服务端改好了，手机这边还没核实，回首页看一眼。'
}

export interface UndoStatus {
  state: 'busy' | 'ok' | 'fail'
  text: string
}

export interface OpenRewrite {
  result: RewriteResult
  user: Someone
  /** Empty until the phone has taken the rewrite over. */
  lines: TerminalLine[]
  shown: number
  undo: UndoStatus | null
  call?: CallChange
}

const sheet = createStore<OpenRewrite | null>(null)

let hosted = false
/** Raised whenever the sheet opens or closes: steps that began before then change nothing any more. */
let opening = 0
let stopReplay = () => {}

export const isDone = ({ lines, shown }: OpenRewrite) => lines.length > 0 && shown >= lines.length

export const canUndo = (open: OpenRewrite) =>
  isDone(open) &&
  open.result.ok === true &&
  typeof open.result.previous_version === 'number' &&
  (!open.undo || open.undo.state === 'fail')

/** Gives a function that changes the rewrite now on the sheet. Once that is closed or replaced, it only gives false. */
function updater() {
  const mine = opening
  return (change: Partial<OpenRewrite>): boolean => {
    if (mine === opening) sheet.update((now) => now && { ...now, ...change })
    return mine === opening
  }
}

function begin(next: OpenRewrite | null) {
  stopReplay()
  opening++
  sheet.set(next)
  return updater()
}

async function replay(result: RewriteResult, user: Someone, applying: Promise<RewriteApplyResult>) {
  const update = begin({ result, user, lines: [], shown: 0, undo: null })
  const [{ client, call }, still] = await Promise.all([applying, reduceMotion.current().catch(() => false)])
  const lines = terminalScript(result, { client })
  if (!update({ lines, call, shown: still ? lines.length : 1 }) || still) return
  stopReplay = replayLines(lines.length, (shown) => update({ shown }))
}

interface ChatRewrite {
  user: Someone
  /** Who was signed in when the chat turn was made. */
  identity?: Identity
  onLine?: (line: string) => void
  /** Whether to replay it on the sheet: not for a user who has turned to something else. */
  onSheet?: boolean
}

/** Puts a rewrite on the phone, says so in the chat through `onLine`, and replays it on the sheet. */
export function showChatRewrite(
  result: RewriteResult | null | undefined,
  { user, identity, onLine, onSheet = true }: ChatRewrite,
): boolean {
  if (!result) return false
  const finish = async (): Promise<RewriteApplyResult> => {
    const applied = await applyRewriteResult(user, result, { identity }).catch(() => ({
      applied: false,
      verified: false,
      client: null,
      line: '手机这边没核实上，回首页看一眼。',
    }))
    const line = rewriteFinalLine(result, applied)
    try {
      if (line) onLine?.(line)
    } catch {
      // A chat that is gone takes no line; the rewrite holds all the same.
    }
    return applied
  }
  const applying = finish()
  // Another account's rewrite is not replayed: its undo would change the companion of this one.
  const own = !identity || identity === identityOf(user)
  if (onSheet && hosted && own) void replay(result, user, applying)
  return true
}

async function rollBack({ result, user, call = null }: OpenRewrite, version: number): Promise<UndoStatus> {
  const reply = await tuningRollback(version)
  if (reply.ok !== true) return { state: 'fail', text: `没撤成：${reply.reply || '服务端没确认'}` }
  const d = await tuningGet().catch(() => null)
  const check = undoCheck46({
    d,
    target: result.before_ui ?? result.previous_ui,
    undoneUi: result.ui,
    uiChanged: result.ui_changed ?? null,
    saved: d?.ui ? (await setUiSpec(user, d.ui, { version: d.version })) !== null : 'skip',
  })
  if (!check.ok) return { state: 'fail', text: UNDO_FAIL_TEXT46[check.reason] }
  giveCallBack(call)
  return { state: 'ok', text: `已撤回：现在是 ${d?.label || `v1.${reply.version}`}` }
}

/** The sheet on which a rewrite is replayed; `CocreateChatHost` draws it. */
export const rewriteSheet = {
  getSnapshot: sheet.getSnapshot,
  subscribe: sheet.subscribe,

  /** Rewrites are shown from now on, until the returned function is called. */
  host: () => {
    hosted = true
    return () => {
      hosted = false
      begin(null)
    }
  },

  /** Only hides it: what is under way goes on. */
  close: () => void begin(null),

  undo: async () => {
    const open = sheet.getSnapshot()
    const version = open?.result.previous_version
    if (!open || typeof version !== 'number' || !canUndo(open)) return
    const update = updater()
    update({ undo: { state: 'busy', text: `正在撤回到 v1.${version}…` } })
    const failed = (error: unknown): UndoStatus => ({ state: 'fail', text: `没撤成：${errorText(error)}` })
    update({ undo: await rollBack(open, version).catch(failed) })
  },
}
