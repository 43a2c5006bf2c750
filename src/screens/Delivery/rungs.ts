import { cnToNumber } from '@/companion/language/numerals'
import { spokenDigits } from '@/lib/mobileNumber'

// An address is a ladder: a place with a name, a building, a unit, a floor, a room or a bed. Here its rungs are found and
// changed one by one, whether their numbers are words or digits. What a number or a side stands before in the address
// itself, as the 号摊 of 18号摊, is a rung too.

const DIGIT = '[A-Za-z0-9０-９]'
export const NUMERAL = '[零〇幺一二两三四五六七八九十百]'
export const NUMBER = `(?:${DIGIT}+|${NUMERAL}+)`
const SIDE = '[东南西北前后正侧新老旧]'
const WHICH = `(?:${NUMBER}|${SIDE})`
/** These may be added to an address, too. 8号柜 and 3号窗口 are none. */
export const RUNG = `${NUMBER}(?:号(?:院|楼|宿舍楼|房)|单元|[栋幢座层楼期区室房床排队组班]|号(?!\\p{L}))|[东南西北][区户]`
const ROOM = [
  `(?<!${DIGIT})(?=[A-Za-z]*[0-9０-９])${DIGIT}{3,5}(?!${DIGIT})`,
  `(?<!${NUMERAL})[零〇幺一二三四五六七八九]{3,}(?!${NUMERAL})`,
].join('|')

/** From the top down, words that count the same rung; the empty one is for 501 without 室. */
const LADDER: string[][] = [
  ['区'],
  ['期'],
  ['号楼', '号宿舍楼', '栋', '幢', '座'],
  ['单元'],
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

/** The last rung of an address that one of these words counts. 前门大街 begins with no gate. */
const lastOf = (address: string, units: string[], which: string) =>
  [
    ...address.matchAll(
      units.includes('')
        ? new RegExp(`(?<=.)(?:${DIGIT}{3,}|${NUMERAL}{3,})(${units.join('|')})(?![\\p{L}\\d])`, 'gu')
        : new RegExp(`(?<=.)${which}(${units.join('|')})(?![院楼房])`, 'g'),
    ),
  ].pop()

/** The address with this rung in the place of the last one of its kind, or above those that it leads to; null when it has none. */
export function withRung(address: string, rung: string, isGone = false): string | null {
  const [, which = '', unit = ''] = new RegExp(`^第?(${WHICH})?(.*)$`).exec(rung) ?? []
  const step = LADDER.findIndex((words) => words.includes(unit))
  const old = lastOf(address, LADDER[step] ?? [unit], new RegExp(SIDE).test(which) ? SIDE : NUMBER)
  if (old) {
    const [all, oldUnit = ''] = old
    // 15号楼 is the 15号宿舍楼 where there was a 12号宿舍楼, and 502 the 502室.
    const now = isGone ? '' : which + (oldUnit.endsWith(unit.slice(-1)) ? oldUnit : unit)
    return address.slice(0, old.index) + (/\d/.test(all) ? inDigits(now) : now) + address.slice(old.index + all.length)
  }
  const below = step < 0 || isGone ? [] : LADDER.slice(step + 1).map((units) => lastOf(address, units, NUMBER)?.index)
  const at = below.find((index) => index !== undefined)
  return at === undefined ? null : address.slice(0, at) + rung + address.slice(at)
}
