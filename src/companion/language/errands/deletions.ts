import { withoutCourtesy } from '@/lib/courtesy'
import { isNamed, isSameName } from '../bookTalk'
import { trimMarksEnd } from '../clauses'
import { namedTime } from '../times/namedTime'

// What is to be deleted from the butler's book, in the user's words: the 牛奶 of 把牛奶那条删了.

const DELETE = '(?:取消掉?|删[掉除了]?|[划去清忘撤]掉|撤|不要|(?<=提醒)不用)'
/** 把吃药的闹钟关了 */
const SWITCH_OFF = `(?:${DELETE}|[关停][掉了上]?)`
const TAIL = '(?:一下|[了吧呗啊哈]|[好行可]以?[吗不]?)*'
const CALLED = '(?:的?(?:[那这][条个]的?)?(?:提醒|备忘|记事|记录)|的?[那这][条个])?'
const ALL = '(?:[帮给替]?[我俺]|都|全部?|也|可以)*'
/** A target is a name, perhaps with its time. These words tell something else. */
const TARGET =
  '((?!在|以后|.{1,8}时候|我(?!的?生日|[妈爸爷奶哥姐弟妹老])|掉|(?:全部?|都|所有)的?(?:提醒|$))(?:(?!提醒|那天|刚才)[^别不谁怎吗说让了她他它叫催闹把将吧？?]){1,30}?)'

/** 删掉牛奶那条 */
const DELETES = [
  `[把将]?(?:刚才)?(?:提醒我)?${TARGET}${CALLED}${ALL}${DELETE}`,
  `(?:取消掉?|删[掉除了]?|[划清]掉)${TARGET}${CALLED}`,
]
/** 不用提醒我买牛奶了. 交 alone may be of anything, and in 周末别提醒我 a time is no target, but all that is refused. */
const REFUSES = [`(?:以后)?都?(?:别|不[用要])再?提醒我?(?!.了?$)${TARGET}`, `${TARGET}(?:别|不[用要])再?(?:提醒我?|记)`]
/** Only the book can tell whether there is an entry of that name. The wake call has forms of its own. */
const OF_ALARM = [`[把将]?${TARGET}的?闹[钟铃]${ALL}${SWITCH_OFF}`, `${SWITCH_OFF}${TARGET}的?闹[钟铃]`]
const anchored = (form: string) => new RegExp(`^${form}${TAIL}$`)
const DELETES_ALL = anchored(
  `(?=.*(?:都|全|所有))(?:${[
    `[把将]?(?:我的)?(?:(?:所有|全部)的?)?提醒${ALL}(?:${DELETE}|清[空除])`,
    '(?:取消掉?|删[掉除]?|清[空除掉])(?:我的)?(?:所有|全部)的?提醒',
  ].join('|')})`,
)
const FORMS = [
  ...DELETES.map((form) => ({ form: anchored(form), mayBeTime: true })),
  ...[...REFUSES, ...OF_ALARM].map((form) => ({ form: anchored(form), mayBeTime: false })),
]

/** In 不用提醒我买牛奶了 and 牛奶那条, only the book can tell whether there is one. */
const CALLS_ENTRY = /提醒|闹[钟铃]|备忘|记事|生日|纪念日|[那这]条|不用记/
const NAMES_ENTRY = /(?:提醒|备忘|记事)(?!我)/
const NAMES_DATE = /(?:生日|纪念日)$/

/** 那条删了: only the talk before tells which. */
const ONLY_POINTS = /^[那这]?[条个]$/

/** 把提醒都删了 */
export const deletesAll = (text: string): boolean =>
  DELETES_ALL.test(trimMarksEnd(withoutCourtesy(text).replace(/\s/g, ''), '，,。！!；;'))

export function deletionIn(clause: string): string | null {
  const said = trimMarksEnd(withoutCourtesy(clause).replace(/\s/g, ''), '，,。！!；;')
  // 牛奶不要了 is said of a dish. 吃药的提醒删了？ asks, and no form holds its mark.
  if (said.includes('不要') && !CALLS_ENTRY.test(said)) return null
  for (const { form, mayBeTime } of FORMS) {
    const target = form.exec(said)?.[1]
    if (target && !ONLY_POINTS.test(target) && (mayBeTime || namedTime(target).rest)) return target
  }
  return null
}

/**
 * 把牛奶删了 may be said of a dish, so an entry must be called one, or be named by its whole title. `titles` are those of
 * all entries; a person's date is called 妈妈生日, so that 妈妈 alone names none.
 */
export function meansEntry(said: string, target: string, titles: readonly string[]): boolean {
  const isCalled = CALLS_ENTRY.test(said)
  // 今晚八点那条
  if (NAMES_ENTRY.test(said) || NAMES_DATE.test(target) || (isCalled && !namedTime(target).rest)) return true
  const fits = isCalled ? isNamed : isSameName
  const names = target.split(/[和跟与、]/).flatMap((part) => [part, namedTime(part).rest])
  return names.some((name) => titles.some((title) => fits(title, name)))
}
