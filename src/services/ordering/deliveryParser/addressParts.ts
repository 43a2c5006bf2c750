import { mergeDeliveryAddress } from './deliveryParser'

// An address is a place with a name and parts behind it, each a number with its unit: 3号楼, 2单元, 501.

const DIGIT = '[A-Za-z0-9０-９]'
const NUMERAL = '[零〇幺一二两三四五六七八九十百]'
const NUMBER = `(?:第?(?:${DIGIT}+|${NUMERAL}+)|[东南西北](?=区))`
/** 501 and 五零一 need no unit. */
const BARE = `(?<!${DIGIT})[A-Za-z]?\\d{3,5}(?!${DIGIT})|(?<!${NUMERAL})[零〇幺一二三四五六七八九]{3,5}(?!${NUMERAL})`
const ROOM = '号房|室|房间'
/** Each holds the words that count the same thing. */
const UNITS = ['期', '区', '号院', '号楼|号宿舍楼|栋|幢|座', '单元', '层|楼', ROOM, '号', '号摊位', '床', '排', '组']

/** A pattern of one part. */
export const PART = `(?:${NUMBER}(?:${UNITS.join('|')})|${BARE})`

/** 3号楼501, whatever the rider is to know besides. */
export const isPartial = (address: string): boolean => new RegExp(`^(?:${PART})+(?:[，,]|$)`).test(address)

/** The address with these parts, each in the place of the last one of its kind. */
export function withParts(address: string, parts: string[]): string {
  let next = address
  let added = ''
  for (const part of parts) {
    const units = UNITS.find((words) => new RegExp(`^${NUMBER}(?:${words})$`).test(part)) ?? ROOM
    const kind = `${NUMBER}(?:${units})(?![院楼房])${units === ROOM ? `|(?:${BARE})(?!\\p{L})` : ''}`
    const old = [...next.matchAll(new RegExp(kind, 'gu'))].pop()
    if (old) next = next.slice(0, old.index) + part + next.slice(old.index + old[0].length)
    // 3号楼2单元 goes on where the address ends with 3号楼.
    if (!old || (!added && next.endsWith(part))) added += part
  }
  return mergeDeliveryAddress(next, added)
}
