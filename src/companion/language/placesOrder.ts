// The words that place an order, and those that fill it. The server takes the former only where they are said plainly, and
// the phone knows by them which message may have placed one. The first screen's script holds this file, so it stays small
// and imports nothing.

const ORDER = '下个?订?单|(?:确认|提交)订单|下了?吧'
const ASSENT =
  '(?:好|行|嗯|对|ok|可以|没问题|就这(?:[些样个俩仨]|[两几三]样|么定)|先这样|没别的|够|谢|多谢|麻烦|辛苦|快点|尽快|请|小?豆卷|老板)[的了]?'
const PARTICLE = '[吧啊呀哦喔噢哈啦嘞咯呗你您]'
const URGING = '我[要想]?|[帮给替]我|那个?|就|先|再|现在|马上|直接|快|赶[紧快]|确[认定]'

const NOTHING_BUT_ASSENT = new RegExp(`^(?:${ASSENT}|${PARTICLE})+$`, 'i')
const PLAIN_ORDER = new RegExp(
  `^(?:${ASSENT}|${PARTICLE}|${URGING})*(?:(?:${ORDER})(?:${PARTICLE}|谢|就[行好]|(?<=可以下单)了)*)+$`,
  'i',
)
/** Finds these words anywhere. Another server may take 买单 for an order, too. */
export const PLACES_ORDER = new RegExp(`${ORDER}|结账|买单`)

const wordsOf = (clause: string) => (/[?？]/.test(clause) ? '' : clause.replace(/[^\p{L}\p{N}]/gu, ''))

/** 好嘞, 就这两样, 谢谢: beside an order these change nothing. */
export const isAssent = (clause: string): boolean => NOTHING_BUT_ASSENT.test(wordsOf(clause))

/** The clause as a whole asks for the order. 我刚下单了, 下单？ and 取消下单 don't. */
export const placesOrder = (clause: string): boolean => PLAIN_ORDER.test(wordsOf(clause))

const AMOUNT = '\\s*[\\d一二两三四五六七八九十半]+\\s*[份碗串杯盘壶]'
/** 来两份手把肉, 来份手把肉, 羊肉串再加五串 */
export const ORDERS_DISHES = new RegExp(`(?:[来要点加上]|给我)(?:${AMOUNT}|[份碗串杯盘壶])`)
