import { cnToNum, NUMERAL } from '../numerals'

// People's yearly dates: 我妈的生日是五月三号.

export interface ParsedPerson {
  name: string
  kind: '生日' | '结婚纪念日' | '纪念日'
  month: number
  /** 1 to 31, whatever the length of the month. */
  day: number
}

const KIND = '生日|结婚纪念日|纪念日'
const DATE = `(${NUMERAL})月(${NUMERAL})[日号]?`
const NAME = '((?!记|提醒|别忘|不是|.{0,8}(?:谁|哪|[农阴]历)).{1,12}?)'
// In 提醒我的生日 the 我 is the name.
const REMEMBER = `(?:请|麻烦|你|[帮给][我俺]|记住|记一?下|别忘了|记得|提醒我(?!的|${KIND})|提醒(?=我)|[,，])*`
const BEHIND =
  '(?:[,，]?(?:到时候?|提前.{1,3}天|记得|别忘了|麻烦|[你帮给替我])*(?:提醒我?|记[住着下]?|记一下)?[了吧啊哦点]*)'

/** Each with the places of the name, the kind, the month and the day. */
const FORMS = (
  [
    // 我妈的生日是五月三号
    [`${NAME}的?(${KIND})[是在：:]?(?:每年)?的?${DATE}`, [1, 2, 3, 4]],
    // 五月三号是我妈的生日
    [`${DATE}是${NAME}的?(${KIND})`, [3, 4, 1, 2]],
    // 我哥八月八号过生日
    [`${NAME}${DATE}过?(${KIND})`, [1, 4, 2, 3]],
  ] as const
).map(([form, places]) => [new RegExp(`^${REMEMBER}${form}${BEHIND}$`), places] as const)

export function parsePerson(text: string): ParsedPerson | null {
  const said = text.replace(/[\s。！!]/g, '')
  for (const [form, places] of FORMS) {
    const found = form.exec(said)
    const [who, kind, monthWords, dayWords] = places.map((place) => found?.[place])
    const name = who?.replace(/^我的(?=.)/, '')
    const [month, day] = [cnToNum(monthWords), cnToNum(dayWords)]
    // A lone 的 is what 你的生日 leaves for a name.
    if (name && name !== '的' && month && day && month <= 12 && day <= 31) {
      return { name, kind: kind as ParsedPerson['kind'], month, day }
    }
  }
  return null
}
