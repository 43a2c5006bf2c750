import { trimMarksEnd } from '../clauses'
import { coverQuoted, PAIRED_QUOTES } from '../quotes'
import { TIME } from './alarmWords'

const FOR_ME = '(?:帮我|给我|替我)?'
const AFTER_CONNECTIVE = '打开|开一下|记|定|叫我|查|搜|买|发|打电话|打给|导航|提醒'
const AFTER_COMMA =
  '叫我|提醒我睡|打开|导航|打电话|打给|发短信|查(?:一下)?天气|定(?:一?个)?闹钟|给[^，,。]{1,6}(?:打电话|发短信)'
/** Where the next task begins: 七点叫我，然后帮我查天气; 七点叫我，打开淘宝. */
const TASK_BREAK = new RegExp(
  `(?:再|然后|还有|顺便|另外|并且|接着)\\s*${FOR_ME}(?:${AFTER_CONNECTIVE})|[，,；;]\\s*${FOR_ME}(?:${AFTER_COMMA})`,
)

const TIMES = new RegExp(TIME, 'g')

/** In 七点叫我，两点再提醒我取快递 the last time is the next task's. */
function withoutNextTime(task: string): string {
  const last = Math.max(...['，', ',', '；', ';'].map((mark) => task.lastIndexOf(mark)))
  return last > 0 &&
    !task
      .slice(last + 1)
      .replace(TIMES, '')
      .trim()
    ? task.slice(0, last)
    : task
}

/** The first of several tasks asked for in one breath. Nothing inside quotes is cut. */
export function firstTaskOf(text: string): string {
  const end = coverQuoted(text, PAIRED_QUOTES).search(TASK_BREAK)
  return trimMarksEnd(end < 0 ? text : withoutNextTime(text.slice(0, end)), '，,；;、').trim()
}
