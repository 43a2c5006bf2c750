import type { Token } from './signs'

// The forms of what can be asked of the phone, in the shorthand of `signs`.

export type Alarm = 'wake' | 'bed'

export type Said =
  /**
   * `isTold`: 七点起床 may as well tell of a plan. `isWrong`: the right time is still to come, as behind 七点叫我太早了.
   * `isNamed`: 赶飞机的闹钟
   */
  | { says: 'set'; alarm: Alarm; isTold?: true; isWrong?: true; isNamed?: true }
  /** `isBare`: 别叫我 may be for now. */
  | { says: 'off'; alarms: Alarm[]; isBare?: true }
  /** 闹钟别关 */
  | { says: 'keep' }
  /** 七点半, and 改成七点半, which `corrects` what was said before. */
  | { says: 'time'; corrects?: true }
  /** 不对 */
  | { says: 'slip' }
  /** `isCall`: 四点叫我看球 */
  | { says: 'note'; isCall?: true }
  | { says: 'remark'; isFreeDay?: true }

const DAY = '[明每都]*'
/** The free words of a note, up to the next request. */
const FREE = '(?:[^提时期后]|[时期后](?!提|叫(?!人)))*'

/** From top to bottom; the first counts with which the rest of the clause has a form, too. */
const FORMS = (
  [
    // 明早七点叫我起床, 七点提醒我起床, 提醒我七点起床, 定个七点的闹钟, 把闹钟改到七点
    [`误*${DAY}定?时${DAY}(?:叫(?![人因])起?|提起)|${DAY}[叫提]${DAY}时起`, { says: 'set', alarm: 'wake' }],
    [`[时期]钟定(?!时)|定期钟|定?每?时钟|${DAY}钟${DAY}定?时`, { says: 'set', alarm: 'wake' }],
    // 定个明早五点赶飞机的闹钟
    [`定${DAY}时?[因行人？]{1,10}[名钟]`, { says: 'set', alarm: 'wake', isNamed: true }],
    // 每天半夜三点叫我起来换药
    [`明?每${DAY}时叫起${FREE}`, { says: 'set', alarm: 'wake' }],
    // 十点提醒我睡觉, 提醒我十点睡觉, 睡觉提醒改到十点
    ['[每日]*时[提叫]睡|[每日]*[提叫]时睡|眠每?定?时|定?[每日]*时眠|睡定时', { says: 'set', alarm: 'bed' }],
    // 今晚八点提醒我吃药, 提醒我明天带伞, 记一下车停在B2层, 明天三点开会提醒我, 睡前提醒我吃药
    [
      `每*[时明日期后]?提${FREE}|我?记${FREE}|我?[时期][^提叫别后]+提$|[？因行休起睡每]{1,8}提${FREE}`,
      { says: 'note' },
    ],
    // 把所有闹钟都关了, 取消明天的闹钟, 把七点的闹钟关了, 闹钟不要了
    ['都钟都?关|钟都关|关都钟|(?:[起钟]眠|眠钟)都[关别]', { says: 'off', alarms: ['wake', 'bed'] }],
    ['关我?[每明时]*钟|关叫|明钟都关|[每明时]*(?:[叫唤]起?)?钟[关别](?![^我明])', { says: 'off', alarms: ['wake'] }],
    // 明天不用叫我, 明天休息别叫我, 别叫我起床, 三点不用叫我了, 明早别响
    ['(?:(?:[明每]都?)+|时)别[叫唤]起?|[明时]+钟?别响|别[明每]*[叫唤]起', { says: 'off', alarms: ['wake'] }],
    ['关眠|[每明日时]*眠都?[关别](?![^我明])|[每明日都]*别[提叫唤]睡', { says: 'off', alarms: ['bed'] }],
    ['别[叫唤]', { says: 'off', alarms: ['wake'], isBare: true }],
    ['定钟|(?<!.)钟(?!.)|叫(?![人因行])起?', { says: 'set', alarm: 'wake' }],
    // 七点太晚了, 别七点叫我, 把七点听成了八点
    ['时(?:叫起?)?嫌|钟?别定?时(?:[叫唤]起?)?|时?听时', { says: 'set', alarm: 'wake', isWrong: true }],
    ['误*定时', { says: 'time', corrects: true }],
    // 闹钟别关, 别设闹钟, 起床那件事不用你管
    ['别[定关][钟眠]|[钟眠]别关|[钟起]别管', { says: 'keep' }],
    // 我明天八点有会, 我老公六点起, 昨晚两点才睡
    ['我?明*我?休', { says: 'remark', isFreeDay: true }],
    ['(?:[我人明日期每昨时都]*[因行休])+|我?人[每明日]*时?[起睡]|日嫌|昨[^叫提钟眠定关别]*$', { says: 'remark' }],
    // 四点叫我看球, 十分钟后叫我
    [`每*[时期后]叫(?!人)${FREE}|明叫(?![人起行因])[^提时期后]${FREE}`, { says: 'note', isCall: true }],
    ['我?[明每日]*时起', { says: 'set', alarm: 'wake', isTold: true }],
    ['我?[明每日]*时睡', { says: 'set', alarm: 'bed', isTold: true }],
    // Mere talk behind a request: 六点叫我起床今天真是累死了. 早上你六点叫我我做梦呢 has none.
    ['(?<=(?<!明)[时期后]叫)我[^提叫钟眠定关别时]*$|(?<=叫起)[我人日明期昨][^提叫钟眠定关别时]*$', null],
    ['误+', { says: 'slip' }],
    ['[明每日]*时|[明每日]+', { says: 'time' }],
  ] satisfies [form: string, said: Said | null][]
).map(([form, said]) => [new RegExp(form, 'y'), said as Said | null] as const)

/** Cuts a clause into forms that follow each other without a gap. null: it holds something else. */
export function formsOf(clause: readonly Token[]): { said: Said | null; length: number }[] | null {
  const signs = clause.map(({ sign }) => sign).join('')
  const hopeless = new Set<number>()
  function from(start: number): ReturnType<typeof formsOf> {
    if (start === signs.length) return []
    if (hopeless.has(start)) return null
    for (const [form, said] of FORMS) {
      form.lastIndex = start
      const length = form.exec(signs)?.[0].length ?? 0
      const rest = length ? from(start + length) : null
      if (rest) return [{ said, length }, ...rest]
    }
    hopeless.add(start)
    return null
  }
  return from(0)
}
