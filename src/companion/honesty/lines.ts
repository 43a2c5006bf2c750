import { BEDTIME_STAYS_OFF, STAYS_OFF } from '@/companion/language/wakePlan/wakePlan'
import { withCall } from '@/companion/mascot/callForm'
import { appLabel } from '@/constants/otherApps'
import { fixedLine } from '@/lib/fixedLine'
import { digitsOf } from '@/lib/mobileNumber'
import type { DroppedClaim } from './binding'
import { APP_NAMES } from './claimWords'
import { clausePhoneType, phoneTypesOf } from './phoneTypes'
import { type ExecReceipt, isPhoneTool, type PhoneTool, type ReceiptBody } from './receipts'

// What the companion says in place of the model's words. The functions give their lines with the
// user's form of address in them.

export const TURN_FAIL_LINE = '这件事没办成，等会儿再跟我说一次。'

/** For an answer that was given up. The server may have done the thing, and who is told otherwise orders twice. */
export const GIVEN_UP_LINE = '前面那句太久没说完，我先停下了。要是有事没办成，再跟我说一次。'

/** For someone who has refused the AI. The request that was not sent has opened the window. */
export const NO_CONSENT_LINE = fixedLine(
  '没开豆卷 AI，这句我没发出去。想让我答，在弹出来的窗口点「好的，开始聊」，再说一遍。',
)

/** For an answer that passes over the request, and so sounds as if it were done. */
export const NOT_CALLED_LINE = '到点叫你这件还没定上，带上几点，单说一遍。'

const NO_RECEIPT_LINE = '那件手机这边没收到要办的单子，等会儿再跟我说一次。'

/** Names the topics of the claims that no receipt backed, as far as they are known; empty when there are no claims. */
export function noReceiptLine(dropped: readonly DroppedClaim[]): string {
  const topics = new Set(dropped.flatMap((claim) => (claim.why === 'no_receipt' ? [claim.topic] : [])))
  if (!topics.size) return ''
  const known = [...topics].filter(Boolean).join('、')
  return known ? known + NO_RECEIPT_LINE : TURN_FAIL_LINE
}

const ONE_DAY = /[今明][天早晚儿]|后天|(?:周|星期|礼拜)[一二三四五六日天末]|[\d一二三四五六七八九十][号日]/
const FROM_THEN_ON = /[天早晚儿一二三四五六日末号]起(?!床|来)|开始|以后|往后|天天|每[天周]|再也|永远/

/** For whoever asked for one morning or one evening off. */
export function staysOffLine(receipts: readonly ExecReceipt[], asked: string): string {
  const off = receipts.filter(({ tool, ok }) => ok && tool === 'cancel_alarm')
  if (!off.length || !ONE_DAY.test(asked) || FROM_THEN_ON.test(asked)) return ''
  return off.every(({ receipt }) => receipt?.kind === 'bed') ? BEDTIME_STAYS_OFF : STAYS_OFF
}

/** A short number, such as a service line, has nothing to hide. */
function maskPhone(text: string): string {
  const digits = digitsOf(text)
  return digits.length >= 7 ? `${digits.slice(0, 3)}****${digits.slice(-4)}` : digits
}

function whoOf(receipt: ReceiptBody): string {
  const number = maskPhone(receipt.to ?? '')
  const name = receipt.name?.trim()
  return name && number ? `${name}（${number}）` : name || number || '对方'
}

const PHONE_RECEIPT_LINES: Record<PhoneTool, (receipt: ReceiptBody) => string> = {
  open_app: ({ app }) => `${appLabel(app) || 'App'}打开了。`,
  navigate_to: ({ place }) => `地图打开了，${place?.trim() ? `去${place.trim()}，` : ''}照着走。`,
  shop_search: ({ app, query }) =>
    `${appLabel(app || 'jd')}搜好了${query?.trim() ? `：${query.trim()}` : ''}，你挑好自己下单。`,
  phone_call: (receipt) => `拨号界面开好了，打给${whoOf(receipt)}，点一下就通。`,
  phone_sms: (receipt) => `短信填好了，发给${whoOf(receipt)}，你看一眼点发送。`,
}

/** One line for each app that was opened just now. */
export const phoneReceiptLines = (receipts: readonly ExecReceipt[] = []): string[] =>
  receipts.flatMap(({ tool, ok, replay, receipt }) =>
    ok && !replay && isPhoneTool(tool) ? [withCall(PHONE_RECEIPT_LINES[tool](receipt ?? {}))] : [],
  )

const PHONE_MISS_LINES: Record<PhoneTool, (app: string) => string> = {
  navigate_to: () => '导航这件我没办上，你再说一次我马上给你开导航。',
  phone_call: () => '电话这件我没办上，你再说一次我马上给你拨。',
  phone_sms: () => '短信这件我没办上，你再说一次我马上给你填好。',
  shop_search: () => '搜索这件我没办上，你再说一次我马上给你搜。',
  open_app: (app) => `${app}这件我没办上，你再说一次我马上开。`,
}

/** The apology for claims that an app is open where no action came, once for each tool that is not in `exclude`. */
export function phoneMissLine(
  clauses: readonly string[] = [],
  userText = '',
  { exclude = [] }: { exclude?: readonly string[] } = {},
): string {
  const askedFor = phoneTypesOf({ text: userText })[0]
  const lines = new Map<PhoneTool, string>()
  for (const clause of clauses) {
    const type = clausePhoneType(clause) || askedFor
    if (!type || exclude.includes(type) || lines.has(type)) continue
    const app = (APP_NAMES.exec(clause) ?? APP_NAMES.exec(userText))?.[0] ?? '这个 App'
    lines.set(type, PHONE_MISS_LINES[type](app))
  }
  return withCall([...lines.values()].join(''))
}
