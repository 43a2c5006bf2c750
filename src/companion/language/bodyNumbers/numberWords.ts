// Numbers are found here, never read, so these patterns are wider than the numerals that the parsers take.
// To stay linear, a number is only ever tried from its first character, and no two runs of blanks stand side by side.

export const everywhere = (...parts: string[]) => new RegExp(parts.join(''), 'gi')

/** Chinese keyboards also give full-width digits. The 千 of 千克 and 千万别 and the 百 of 百分之 count nothing. */
export const COUNTING = '(?:(?!三围|百分之|千[克卡万])[一二两三四五六七八九十百千０-９])'
export const NUMERAL = `(?:${COUNTING}|[零〇])`

/** A Chinese number, found whole or not at all. It never begins with 点, which is a word then: 重点, 点两斤羊肉. */
const CHINESE = `(?=${NUMERAL})(?<!${NUMERAL}点*)(?=[零〇点]*${COUNTING})(?:${NUMERAL}|点)+(?!${NUMERAL}|点)`
/** 65点5 is no time of day; 8点5分 is. */
export const ARABIC = String.raw`(?<!\d)\d+(?:[.．]\d+|点\d(?![\d分]))?`
export const NUMBER = `(?:${ARABIC}|${CHINESE})`
/** Before a unit, 65点5 can only be a decimal and 2千 only one number. */
export const AMOUNT = String.raw`(?:(?<!\d)\d+(?:[.．点]\d+)?(?:[百千]${NUMERAL}*)?|${CHINESE})\s*`

export const WEIGHT_UNITS = '公斤|千克|kg|斤'
/** Words that count things. */
export const MEASURE_WORDS = '[份杯块串瓶罐碗盒袋张片盘套扎箱条笼碟个根听只打]'
/**
 * A number right behind one of these is what the scale shows. 帮我称 without a 了 orders goods. The 一 of 称一下 may
 * have been set aside.
 */
export const WEIGHING = '(?<![名简昵自号俗])称(?:[完过好]?了|[的完过]|出来|(?<![帮给替]我称))(?:\\D{1,3}下)?|秤上?|上秤'
