import type { PhoneTool } from '@/companion/honesty/receipts'
import type { Fields } from '@/lib/shape'
import { type Opener, runPhoneAction } from '../phoneLinks'
import { type ExecItem, failure, type ToolRun } from '../toolRun'

/** An app that jumped up over whatever the user has turned to would be a fright, if the system allowed it at all. */
const opensNothing: Opener = () => Promise.reject(new Error('in the background'))

export async function openOnPhone(tool: PhoneTool, args: Fields, result: Fields, run: ToolRun): Promise<ExecItem[]> {
  const action = await runPhoneAction(tool, args, result, run.inBackground() ? opensNothing : undefined)
  if (!action.ok) return failure(action.line)
  return [{ receipt: { kind: 'phone', tool, opened: action.opened, ...action.content } }]
}
