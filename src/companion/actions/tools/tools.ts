import { applyExec, BODY_TOOLS, bodyMatter } from '@/companion/coach/bodyTools/bodyTools'
import { nextSeqLocal, slimFailLine } from '@/companion/coach/slimStore/slimStore'
import { isPhoneTool } from '@/companion/honesty/receipts'
import type { Fields } from '@/lib/shape'
import type { ExecItem, Tool, ToolRun, ToolTable } from '../toolRun'
import { cancelAlarm } from './cancelAlarm'
import { forgetNote, rememberNote } from './notes'
import { openOnPhone } from './openOnPhone'
import { chooseCall, chooseCity, chooseStyle } from './preferences'
import { setAlarm } from './setAlarm'

// What each tool of the server's companion does on the phone. None claims more than it confirmed,
// and a failure's line says what is still true and what to do.

const TOOLS = new Map<string, Tool>([
  ['set_alarm', setAlarm],
  ['cancel_alarm', cancelAlarm],
  ['remember_note', rememberNote],
  ['forget_note', forgetNote],
  ['set_city', chooseCity],
  ['set_call', chooseCall],
  ['set_pref', chooseStyle],
])

async function execOne(tool: string, args: Fields, result: Fields, run: ToolRun): Promise<ExecItem[]> {
  if (isPhoneTool(tool)) return openOnPhone(tool, args, result, run)
  if (BODY_TOOLS.includes(tool)) return applyExec(tool, args, result, run.user, run)
  // get_weather, start_bedtime and write_letter leave the phone nothing to do; nor does a tool it has never heard of.
  return TOOLS.get(tool)?.(args, result, run) ?? []
}

export const toolTable: ToolTable = {
  execOne,
  nextSeq: nextSeqLocal,
  bodyFailLine: (error, tool) => slimFailLine(error, bodyMatter(tool)),
}
