import { type ExecReceipt, execPayloadOf, isExecAction } from '@/companion/honesty/receipts'
import { DOUBLE_QUOTES, replaceQuoted } from '@/companion/language/quotes'
import { type Fields, fieldsOf, textOf } from '@/lib/shape'
import { shortened } from '@/lib/shortened'

// The short word of praise after something was really done, and when 豆卷 holds it back.

export interface SmallWin {
  tool: string
  line: string
}

const AMOUNT = /\d+(?:\.\d+)?\s*(?:kg|公斤|斤|千卡|大卡|卡|克|g)/gi
const NO_PRAISE = /(?:别|不要|不用|甭|少)再?(?:夸|表扬|庆祝|撒花|鼓掌|吹)|记[好下住]了?就行|不用(?:给我)?(?:奖励|徽章)/

function short(value: unknown, units: number): string {
  const text = textOf(value)
    .replace(/[\r\n]/g, '')
    .trim()
  return shortened(text, units)
}

function mealLine(args: Fields, result: Fields): string {
  const what = short(result.what || args.what, 12)
    .replace(AMOUNT, '')
    .trim()
  return what ? `记上了，${what}。吃饱了就好。` : '这顿记上了。'
}

function noteLine(args: Fields, result: Fields): string | null {
  const { name, kind } = fieldsOf(result.person)
  if (name) return `记下了：${short(name, 8)}的${short(kind || '日子', 6)}。`
  const title = short(result.title || args.title, 16)
  return title ? `记下了：${title}。` : null
}

export function smallWinLine(tool: string, args: Fields, result: Fields, ok: boolean): string | null {
  if (!ok) return null
  if (tool === 'mark_workout_done') return result.undo || args.undo ? null : '练完啦，今天这份算你的。'
  if (tool === 'log_meal') return mealLine(args, result)
  return tool === 'remember_note' ? noteLine(args, result) : null
}

/** The line for the first action that earns one and whose receipt says that it worked. */
export function smallWinFrom(
  actions: unknown[] = [],
  receipts: Pick<ExecReceipt, 'tool' | 'ok'>[] = [],
): SmallWin | null {
  const deeds = actions.filter((action) => isExecAction(action) && fieldsOf(action).payload).map(execPayloadOf)
  for (const [index, { tool, args, result }] of deeds.entries()) {
    const receipt = [receipts[index], ...receipts].find((each) => each?.tool === tool)
    const line = smallWinLine(tool, args, result, receipt?.ok === true)
    if (line) return { tool, line }
  }
  return null
}

export const noPraiseOf = (text: string): boolean =>
  NO_PRAISE.test(replaceQuoted(text, { ...DOUBLE_QUOTES, openEnded: true }, ''))
