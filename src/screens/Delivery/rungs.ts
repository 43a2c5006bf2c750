import { cnToNumber } from '@/companion/language/numerals'
import { spokenDigits } from '@/lib/mobileNumber'

// An address is a ladder: a place with a name, a building, a unit, a floor, a room or a bed. Here its rungs are found and
// changed one by one, whether their numbers are words or digits. What a number or a side stands before in the address
// itself, as the 号摊 of 18号摊, is a rung too.

const DIGIT = '[A-Za-z0-9０-９]'
const NUMERAL = '[零〇幺一二两三四五六七八九十百]'
export const NUMBER = `(?:${DIGIT}+|${NUMERAL}+)`
const SIDE = '[东南西北前后正侧新老旧]'
const WHICH = `(?:${NUMBER}|${SIDE})`
/** These may be added to an address, too. 8号柜 and 3号窗口 are none. */
export const RUNG = `${NUMBER}(?:号(?:院|楼|宿舍楼|房)|单元|[栋幢座层楼期区室房床排队组班]|号(?!\\p{L}))|[东南西北][区户]`
const ROOM = [
  `(?<!${DIGIT})(?=[A-Za-z]*[0-9０-９])${DIGIT}{3,5}(?!${DIGIT})`,
  `(?<!${NUMERAL})[零〇幺一二三四五六七八九]{3,}(?!${NUMERAL})`,
].join('|')

/** Words that count the same rung; the empty one is for 501 without 室. */
const SAME: string[][] = [
  ['号楼', '号宿舍楼', '栋', '幢', '座'],
  ['层', '楼'],
  ['室', '号房', '房', ''],
]

/** A pattern of whatever may be a rung of this address. */
export function rungsLike(address: string): string {
  const own = [...address.matchAll(new RegExp(`${WHICH}(?=(号?(?!${NUMERAL})\\p{Script=Han}{1,2}))`, 'gu'))]
  const units = own
    .flatMap(([, unit = '']) => [unit, unit.slice(0, -1)])
    .filter((unit) => unit && !/^[号单]$/.test(unit))
  return [RUNG, ROOM, ...units.map((unit) => `第?${WHICH}${unit}`)].join('|')
}

/** 三零一 and 二十一 as 301 and 21 */
export const inDigits = (text: string): string =>
  text.replace(new RegExp(`${NUMERAL}+`, 'g'), (number) =>
    /[十百]/.test(number) ? String(cnToNumber(number) ?? number) : spokenDigits(number),
  )

const replaced = (address: string, at: number, old: string, now: string) =>
  address.slice(0, at) + (/\d/.test(old) ? inDigits(now) : now) + address.slice(at + old.length)

/** The address with this rung in the place of the last one of its kind, or without that; null when it has none. */
export function withRung(address: string, rung: string, isGone = false): string | null {
  const [, which = '', unit = ''] = new RegExp(`^第?(${WHICH})?(.*)$`).exec(rung) ?? []
  const units = SAME.find((words) => words.includes(unit)) ?? [unit]
  const pattern = units.includes('')
    ? `(?:${DIGIT}{3,}|${NUMERAL}{3,})(${units.join('|')})(?!${DIGIT}|${NUMERAL}|[号栋幢单座层楼期区床排队组班弄])`
    : `${new RegExp(SIDE).test(which) ? SIDE : NUMBER}(${units.join('|')})(?![院楼房])`
  // 前门大街 begins with no gate.
  const old = [...address.matchAll(new RegExp(`(?<=.)${pattern}`, 'g'))].pop()
  if (!old) return null
  const [all, oldUnit = ''] = old
  // 15号楼 is the 15号宿舍楼 where there was a 12号宿舍楼, and 502 the 502室.
  const now = which + (oldUnit.endsWith(unit.slice(-1)) ? oldUnit : unit)
  return replaced(address, old.index, all, isGone ? '' : now)
}

/**
 * The address with a bare number in the place of the one that it corrects: one that was named beside it, or one that looks
 * like it, as 36 and 5 look like 63 and 15; null when that isn't sure.
 */
export function withNumber(address: string, number: string, beside: string): string | null {
  const now = inDigits(number)
  const others: string[] = inDigits(beside).match(/\d+(?![\d号栋幢座单层楼期区床排队组班])/g) ?? []
  const sorted = (text: string) => [...text].sort().join('')
  const isWrong = (old: string) =>
    old !== now &&
    ((old.length === now.length && others.includes(old)) ||
      (/[反少漏岔错]/.test(beside) && (sorted(old) === sorted(now) || isNearly(old, now))))
  const [old, ...more] = [...address.matchAll(new RegExp(NUMBER, 'g'))].filter(([text]) => isWrong(inDigits(text)))
  return old && more.length === 0 ? replaced(address, old.index, old[0], number) : null
}

/** A name holds none of the words that make a sentence. */
export const NAME = /^[^我你他这那就在到去从把给有没不了进出过走送找等是叫隔旁附，\d]{3,8}$/

/** The kinds of names, of which an address has one each. */
const NAMES = ['路|街|巷|大道', '小区|园|苑|庭|府|城|湾', '村|镇|嘎查|苏木']
const AFTER_NAME = '省市区县旗盟镇乡村路街巷道号'

/**
 * The address with this name in the place of the one of its kind; null when it has none. Unless that `isSaid`, the two
 * must be nearly the same: 石羊桥东路 is 石羊桥路, heard better.
 */
export function withName(address: string, name: string, isSaid: boolean): string | null {
  const kind = NAME.test(name) && NAMES.find((words) => new RegExp(`.(?:${words})$`).test(name))
  const old = kind && new RegExp(`(?<=^|[${AFTER_NAME}])[^${AFTER_NAME}\\d]{1,6}?(?:${kind})`).exec(address)
  return old && (isSaid || isNearly(old[0], name)) ? replaced(address, old.index, old[0], name) : null
}

/** One character is another or new. */
function isNearly(old: string, now: string): boolean {
  const from = [...now].findIndex((sign, at) => sign !== old[at])
  const isOne = now.length > 1 && (old.length === now.length || old.length === now.length - 1)
  return isOne && old.slice(from + old.length - now.length + 1) === now.slice(from + 1)
}
