import { anyOf } from '@/companion/language/patterns'
import { gateSentences, isCompletionSpeech } from './claims'
import { ANY_APP, APP_NAMES } from './claimWords'
import { execPayloadOf, isExecAction, isPhoneTool, type PhoneTool } from './receipts'

// Which of the tools that open other apps a turn asks for, and which clauses belong to them.

export type PhoneRules = readonly (readonly [PhoneTool, RegExp])[]

export const firstPhoneType = (rules: PhoneRules, text: string): PhoneTool | '' =>
  rules.find(([, words]) => words.test(text))?.[0] ?? ''

/** The words by which the user or the reply asks for a phone action. */
const PHONE_REQUEST_PATTERNS: PhoneRules = [
  ['navigate_to', /导航|地图|怎么走|带我去|路线/],
  ['phone_call', /打电话|打给|拨号|拨打|拨给/],
  ['phone_sms', /短信|发给/],
  ['shop_search', /京东|淘宝|拼多多|帮我买|买个|买点|搜一下|搜搜|下单/],
  [
    'open_app',
    anyOf(
      `(打开|开一下|开个|拉起)[^，,。]{0,4}(${APP_NAMES.source}|${ANY_APP})`,
      `(微信|抖音|支付宝|高德|美团|拼多多|${ANY_APP})[^，,。]{0,4}(打开|开好|开了)`,
    ),
  ],
]

const CLAUSE_TYPE_ORDER: PhoneRules = [
  ['navigate_to', /导航|地图|路线|怎么走/],
  ['phone_sms', /短信/],
  ['phone_call', /拨号|拨打|打给|电话/],
  ['shop_search', /搜|购物|下单|买(?!单)/],
  ['open_app', anyOf(APP_NAMES.source, ANY_APP, '打开|开好|启动|拉起')],
]

const NUMERAL = '[\\d一二三四五六七八九十两百零〇]'

/** The 到 of 10到15度 leads to no place. */
const RANGE_PATTERN = anyOf(`${NUMERAL}\\s*[到至~-]\\s*${NUMERAL}`, `到\\s*${NUMERAL}+\\s*[度℃点分号岁块元]`)

const RECIPIENT_WORDS = /打给|发给|拨给|号码|电话|短信|收件人|手机号|\d{7}/

const PHONE_TAIL_RULES: Record<PhoneTool, (clause: string) => boolean> = {
  navigate_to: (clause) =>
    /目的地|地址|导航|地图|路线|怎么走/.test(clause) || (/[去到往]/.test(clause) && !RANGE_PATTERN.test(clause)),
  phone_call: (clause) => RECIPIENT_WORDS.test(clause),
  phone_sms: (clause) => RECIPIENT_WORDS.test(clause),
  shop_search: (clause) => /搜|京东|淘宝|拼多多|下单|买(?!单)/.test(clause),
  open_app: (clause) => APP_NAMES.test(clause) || /打开|开好|启动/.test(clause),
}

/** The clause belongs to an action of one of these tools. */
export const isPhoneTail = (types: readonly string[], clause: string): boolean =>
  types.some((type) => isPhoneTool(type) && PHONE_TAIL_RULES[type](clause))

export const clausePhoneType = (clause: string): PhoneTool | '' => firstPhoneType(CLAUSE_TYPE_ORDER, clause)

const distinctPhoneTools = (names: readonly unknown[]): PhoneTool[] => [...new Set(names.filter(isPhoneTool))]

/** The phone tools that the actions run, that a `say` event announces, or that the text asks for. */
export function phoneTypesOf({
  text = '',
  tools = [],
  actions = [],
}: {
  text?: string
  tools?: readonly unknown[]
  actions?: readonly unknown[]
}): PhoneTool[] {
  return distinctPhoneTools([
    ...actions.filter(isExecAction).map((action) => execPayloadOf(action).tool),
    ...tools,
    ...PHONE_REQUEST_PATTERNS.filter(([, words]) => words.test(text)).map(([tool]) => tool),
  ])
}

export interface Expectation {
  /** The phone tools known to be called for. */
  types?: readonly string[]
  /** The end event named `types`: nothing is left to guess. */
  exact?: boolean
  /** Lines that the turn already withholds. */
  held?: readonly string[]
}

/** The phone tools that a turn expects. Until the end event names them, the reply's own claims count too. */
export function turnPhoneTypes({
  types = [],
  held = [],
  reply = '',
  exact = false,
}: Expectation & { reply?: string }): PhoneTool[] {
  if (exact) return distinctPhoneTools(types)
  const claims = gateSentences(reply)
    .map((sentence) => sentence.trim())
    .filter(isCompletionSpeech)
  return phoneTypesOf({ tools: types, text: [...held, ...claims].join('') })
}
