import { ADDRESS_LABELS, any } from './words'

const { raw: r } = String

export type AddressAction = 'apply' | 'clear' | 'keep' | 'none'
export type AddressMode = 'append' | 'replace'

const POLITE = r`(?:(?:麻烦|请|帮我|给我|替我)\s*){0,3}`
/** "送到后打电话" is about the moment, "送到后门" about the place. */
const ON_ARRIVAL = r`(?:[之以]后|了|的时候|[后时](?=\s*(?:$|[，,。；;、再就请麻帮给跟和打电联通喊叫发放搁别不先按敲记直微短我您你])))`
const CARRY = new RegExp(
  r`^(?:(?:然后|那|嗯|呃|哦|就)\s*)?${POLITE}(?:把(?:外卖|东西|餐)?\s*)?[送递拿带]\s*[到去至](?!${ON_ARRIVAL}|门口)\s*`,
)
const ARRIVAL = new RegExp(r`(?<=^|[\s，,。；;、])(?:然后)?${POLITE}等?(?:外卖|东西|餐)?送到${ON_ARRIVAL}\s*`, 'g')
/** What the rider is to do there, up to the next pause. */
const INSTRUCTION = /^(?:到了|到达后)[^\s，,。；;、]+/

const CHANGE = any('而是', '是', '改成', '改为', '换成', '改到', '换到', '改送到')
const WRONG_THEN = new RegExp(
  r`地址\s*(?:[说填写]\s*)?(?:不对|错了|不要了|不能用|作废|改了|换了|不用了|[改换]一下)\s*(?:[，,。；;]\s*)?${CHANGE}\s*`,
)
const NOT_THIS = /不是|不要|别送到/
const BUT_THIS = new RegExp(r`${CHANGE}\s*(?=\S)`)
const STARTS_BUT_THIS = new RegExp(r`^\s*${CHANGE}\s*(?=\S)`)
const CHANGED = any('改成', '改为', '换成', '改到', '换到', '改送到')

/** "改成…" or "改一下地址，…" */
const BEGINNING = new RegExp(r`^(?:${CHANGED}|[改换]一?[下个]地址[，,]?)\s*`)

const LABEL = new RegExp(
  r`(?<=^|[\s，,。；;、])${POLITE}${ADDRESS_LABELS}\s*(?:${any(CHANGED, '就是', '是在', '在', '是', '为')}\s*)?(?:[:：]\s*)?`,
  'g',
)

const NUMERAL = '[A-Za-z0-9０-９一二两三四五六七八九十百零〇幺么]'
const FRAGMENT = new RegExp(
  r`^(?:(?:请|麻烦|帮我|给我|不是)\s*)?${any(
    `${NUMERAL}+(?:号院|期|号楼|栋|幢|单元|室|层|座|号)`,
    '[东南西北]区|门牌',
    r`(?:放[到在]?\s*)?(?:前台|保安室|门口|门外|楼下|大厅|取餐柜|快递柜|地下|地上)`,
    r`(?:别|不要)\s*按门铃`,
    r`(?:到(?:达后|达|了)?\s*)?(?:给我)?(?:打电话|电话|联系我)`,
  )}`,
)
const PLACE = /[省市县旗盟路街巷镇村]|胡同|小区|[花公]园|大厦|公寓|广场|酒店|商场/
const UNIT = new RegExp(r`(?<!${NUMERAL})${NUMERAL}+\s*(?:[号栋幢室楼院门层座期]|单元)|门牌`)

const UNSURE = any(
  '没有(?!电梯|门[禁铃牌]|保安|人)',
  '还没',
  '没定',
  '未定',
  '不知道',
  '不清楚',
  '不确定',
  '没想好',
  '忘了',
  '记不清',
  '待定',
  '不填',
)
const WHERE = any('地址', '送到', '送哪', '哪里', '哪儿')
const CLEARED = [
  r`${UNSURE}[^，,。；;]{0,12}${WHERE}|${WHERE}[^，,。；;]{0,12}${UNSURE}`,
  r`(?:不填|不要填|别填)\s*(?:这个)?地址`,
  r`(?:别|不要)\s*送到\s*(?:(?:这个|该|原来|旧)\s*)?地址了?(?:[，,。；;、\n\r]|$)`,
  r`地址\s*(?:(?:[说填写]\s*)?(?:不对|错了|不要了|不能用|作废|改了|换了)|不用了|别用了)`,
].map((pattern) => new RegExp(pattern))
const KEPT =
  /地址\s*[也都]?(?:不用改|不要改|别改|不要换|别换|就用原来的|还是原来的|还是原地址|没变|不变)|(?:还是|用)\s*(?:原来的?|这个)\s*地址/

export interface HeardAddress {
  address: string
  addressAction: AddressAction
  /** "append" for a detail such as a building or an instruction. */
  addressMode: AddressMode
}

/** `text` is the sentence without phone and recipient; `said` is all of it but the parts that stay unchanged. */
export function hearAddress(text: string, said: string, stays: boolean): HeardAddress {
  const address = tidyAddress(text)
  const corrects = new RegExp(CHANGED).test(text) || text.split(/[，,。]/).some(isCorrection)
  const keeps = stays || KEPT.test(said)
  const clears = !corrects && !keeps && CLEARED.some((pattern) => pattern.test(said.replace(ARRIVAL, '')))

  const isFragment = FRAGMENT.test(address) || INSTRUCTION.test(address)
  // "到了放小区门口" names no other place.
  const hasPlace = PLACE.test(address.replace(INSTRUCTION, ''))
  const isAddress = corrects || new RegExp(ADDRESS_LABELS).test(said) || hasPlace || isFragment || UNIT.test(address)
  if (!address || clears || keeps || !isAddress) {
    return { address: '', addressAction: clears ? 'clear' : keeps ? 'keep' : 'none', addressMode: 'append' }
  }
  return { address, addressAction: 'apply', addressMode: isFragment && !corrects && !hasPlace ? 'append' : 'replace' }
}

function isCorrection(clause: string): boolean {
  const at = clause.search(NOT_THIS)
  return at >= 0 && clause.includes('是', at + 2)
}

/** The address in what was said, without lead-ins, labels and stray marks. */
function tidyAddress(text: string): string {
  const said = withoutEdges(squeezed(text)).replace(CARRY, '')
  return withoutEdges(squeezed(correctedPart(said).replace(ARRIVAL, '到了').replace(BEGINNING, '').replace(LABEL, '')))
}

/** What a correction puts in the place of the old address; the whole text when nothing is corrected. */
function correctedPart(text: string): string {
  const wrong = WRONG_THEN.exec(text)
  const after = wrong ? text.slice(wrong.index + wrong[0].length) : ''
  if (after) return after

  // 不是3号楼是5号楼, or with a mark between the two. Where more follows, it explains the way and corrects nothing.
  const [last = '', beforeLast = ''] = text.split(/[，,。；;\n\r]/).reverse()
  const not = last.search(NOT_THIS)
  const answers = NOT_THIS.test(beforeLast) && STARTS_BUT_THIS.test(last)
  const clause = answers ? last : not < 0 ? '' : last.slice(not + 2)
  const but = BUT_THIS.exec(clause)
  if (!but) return text
  const part = clause.slice(but.index + but[0].length)
  // "阳光小区，不是3号楼，是5号楼" takes back the building, not the estate.
  return PLACE.test(text.slice(0, text.search(NOT_THIS))) && !PLACE.test(part) ? text : part
}

/** A run of marks shrinks to its last one, a run of blanks to one blank. */
const squeezed = (text: string) =>
  text.replace(/[\s，,。；;、:：]+/g, (run) => {
    const marks = run.replace(/\s/g, '')
    if (!marks) return run.length > 1 ? ' ' : run
    const mark = marks.slice(-1)
    return mark + (run.endsWith(mark) ? '' : ' ')
  })

/** Only for squeezed texts: on a long run of blanks this pattern would be slow. */
const withoutEdges = (text: string) => text.replace(/^[\s，,。；;、:：]+|[\s，,。；;、:：]+$/g, '')

/** Longer than any address that fits into the form. */
const LONGEST_OVERLAP = 200

/** The form's address with a dictated detail added. */
export function mergeDeliveryAddress(old: string, add: string): string {
  const before = withoutMarks(old)
  const after = withoutMarks(add)
  if (!before) return after
  if (!after || before.includes(after)) return before
  if (after.includes(before)) return after
  for (let length = Math.min(before.length, after.length, LONGEST_OVERLAP); length >= 2; length--) {
    if (before.endsWith(after.slice(0, length))) return before + after.slice(length)
  }
  return `${before}，${after}`
}

function withoutMarks(text: string): string {
  const isEdge = (at: number) => /[\s，,。；;、:：]/.test(text.charAt(at))
  let start = 0
  let end = text.length
  while (start < end && isEdge(start)) start++
  while (end > start && isEdge(end - 1)) end--
  return text.slice(start, end)
}
