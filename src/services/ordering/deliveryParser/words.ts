// What the steps of the parser share. Every pattern here and beside it must stay linear on a long
// text: blanks only ever stand before something that is no blank, and open-ended runs have a limit.

/** At one position the words are tried in this order, so a longer phrase stands before its parts. */
export const any = (...words: string[]) => `(?:${words.join('|')})`

export const CONTACT_LABELS = any(
  '收件人',
  '收货人',
  '联系人',
  '我的名字',
  '姓名',
  // 小区名字 is nobody's.
  '(?<![店路街区村楼司]的?)名字',
  '我叫(?!来了|的)',
  // "叫我一声" and "叫我下楼" ask for a call, they name nobody.
  '叫我(?!一[声下]|[下出开来去取拿])',
)
export const PHONE_LABELS = any(
  '备用手机号',
  '主手机号',
  '备用电话',
  '主电话',
  '手机号码',
  '手机号',
  '联系电话',
  '联系号码',
  '电话号码',
  // "到了打电话，不用敲门" says nothing about the number.
  '(?<!打|打个)电话',
  '手机',
)
export const ADDRESS_LABELS = any(
  '我的收货地址',
  '我的详细地址',
  '我的地址',
  '我家地址',
  '我的住址',
  '我家住在',
  '家住',
  '我住在',
  '收货地址',
  '详细地址',
  '配送地址',
  '地址',
  '住址',
  '送到',
  '送至',
  '送往',
  '住在',
)
export const UNIT_WORDS = any('号', '栋', '幢', '单元', '室', '楼', '院', '门', '层')

/** For use inside a character class. */
export const MARKS = String.raw`，,。；;、\n\r`

/** Where a clause begins, with the mark and the blanks before it. */
export const CLAUSE_START = String.raw`(?:^|[，,。；;、]|(?<!\s)\s)\s*`

/**
 * Where a spoken field ends; looked at, not consumed. Two blanks in a row are the trace of a part
 * that was taken out before.
 */
export const fieldEnd = (...labels: string[]) => String.raw`(?=\s*(?:${any(...labels)}|$)|[${MARKS}]|\s\s)`

/** Takes the place of a part that was taken out: nothing moves, so positions found earlier stay valid. */
export const blanked = (part: string): string => ' '.repeat(part.length)

export const blankRange = (text: string, start: number, length: number): string =>
  text.slice(0, start) + ' '.repeat(length) + text.slice(start + length)

export const blankMatch = (text: string, match: RegExpMatchArray | null): string =>
  match ? blankRange(text, match.index ?? 0, match[0].length) : text
