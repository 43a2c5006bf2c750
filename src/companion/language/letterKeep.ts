import { anyOf } from './patterns'

// "把这封信留在手机里": the wish to keep the bedtime letter that was just shown.

/** The 信 of 微信, 短信, 相信, 信用, 信息 and 信号 is no letter. */
const A_LETTER = anyOf('(?<![微短相])信(?![用息号])', '[这那]一?封')
const DONT_KEEP = /(?:别|不要|不用|甭)(?:存|留|保存|收藏)/
const KEEP = anyOf('留在手机|留着', '存在?手机|存下|存起来|收藏|保存', '(?:回头|以后|明天我?想?)再看')
export const LETTER_WORDS = anyOf(A_LETTER.source, KEEP.source)

export const letterKeepOf = (text: string): boolean => A_LETTER.test(text) && !DONT_KEEP.test(text) && KEEP.test(text)

const REPLIES = { none: '手机里这会儿没有刚显示的那一封，等你在睡前页看到它时再跟我说。' }

/** No screen notes the letter that it shows, so there is never one to keep, and the user is told so. */
export const keepLetter = () => ({ ok: false, reason: 'none' }) as const

export const keepLetterReply = ({ reason }: ReturnType<typeof keepLetter>): string => REPLIES[reason]
