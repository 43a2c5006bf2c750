import type { RewriteResult } from '@/api/tuning'
import { fieldsOf, listOf, numberOf, textOf } from '@/lib/shape'
import { type ClientVerifyResult, effectOf } from './checks'

// A rewrite of the companion, replayed as if it were typed into a terminal.

export interface TerminalLine {
  /** What the line is, which decides how it is drawn. */
  k: 'cmd' | 'step' | 'stepbad' | 'ok' | 'bad' | 'info' | 'plus' | 'minus' | 'ship'
  t: string
}

const LINE_MS = 85
/** A shorter step would read "0.0s". */
const NOTABLE_MS = 50

const seconds = (ms: number) => `${(ms / 1000).toFixed(1)}s`

const marked = (text: string): TerminalLine => ({
  k: text.startsWith('✓') ? 'ok' : text.startsWith('✗') ? 'bad' : 'info',
  t: text,
})

/** The entries of a list that came from outside. */
const entries = (list: unknown) => listOf(list).map(fieldsOf)

/** What was added, removed and left as it was. */
export const diffLines = (diff: unknown): TerminalLine[] =>
  entries(diff).map(({ op, line }) => ({
    k: op === '+' ? 'plus' : op === '-' ? 'minus' : 'info',
    t: `${textOf(op)} ${textOf(line)}`,
  }))

/**
 * The lines of the replay: what the server did, what changed, and what the phone found when it looked.
 * `from` is the version that the user started from, when the result does not name it.
 */
export function terminalScript(
  result: RewriteResult,
  { client, from, waitMs }: { client?: ClientVerifyResult | null; from?: string; waitMs?: number } = {},
): TerminalLine[] {
  const start = textOf(result.from_label) || from
  const told: string[] = []
  const lines: TerminalLine[] = [{ k: 'cmd', t: `$ doujuan rewrite${start ? ` --from ${start}` : ''}` }]

  for (const { name, ok, ms, note, lines: more } of entries(result.steps)) {
    const took = numberOf(ms) ?? 0
    const words = listOf(more).map(textOf)
    lines.push({
      k: ok === false ? 'stepbad' : 'step',
      t: `▸ ${textOf(name)}${took >= NOTABLE_MS ? `  ${seconds(took)}` : ''}`,
    })
    if (note) lines.push({ k: 'info', t: textOf(note) })
    lines.push(...words.map(marked))
    told.push(...words)
  }
  lines.push(...diffLines(result.diff))
  for (const { line } of entries(result.changed)) {
    const text = textOf(line)
    if (!told.some((words) => words.includes(text))) lines.push({ k: 'ok', t: `✓ ${text}` })
  }
  if (!told.some((words) => words.startsWith('✗'))) {
    for (const { text, reason, locked } of entries(result.refused)) {
      lines.push({ k: 'bad', t: `✗ ${locked ? '🔒 ' : ''}${textOf(text)} —— ${textOf(reason)}` })
    }
  }

  if (waitMs) lines.push({ k: 'info', t: `一共用了 ${seconds(waitMs)}` })
  if (client) lines.push({ k: client.ok ? 'step' : 'stepbad', t: '▸ 手机端核实' }, ...client.lines.map(marked))
  if (result.ok && client?.ok) {
    const versions = [start, textOf(result.to_label)].filter(Boolean).join(' → ')
    lines.push({ k: 'ship', t: `${versions} ${effectOf(client, '已生效')}`.trim() })
  }
  return lines
}

/** Shows one more line at a time; the first is there already. Gives a function that stops it. */
export function replayLines(count: number, show: (shown: number) => void): () => void {
  let shown = 1
  const timer = setInterval(() => {
    if (shown < count) show(++shown)
    if (shown >= count) clearInterval(timer)
  }, LINE_MS)
  return () => clearInterval(timer)
}
