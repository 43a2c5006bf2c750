import { anyOf } from '@/companion/language/patterns'

// The fixed words by which a reply's sentences are told apart. No pattern here has two open-ended
// repeats that could share the same characters: a reply may be long, and is read at every repaint.

/**
 * 闹钟关掉啦 claims as much as 闹钟关掉了: the words below are held against a text that says only 了. But 记住啦 is
 * mostly a friendly answer to 我不吃辣. Withheld, it would leave the user without any.
 */
export const plainly = (text: string): string => text.replace(/(?<!记住)[啦喽咯]/g, '了')

/** Up to `most` characters of the same clause. */
export const gap = (most: number, least = 0) => `[^，。！!？?]{${least},${most}}`

/** The same, but over commas too. */
const gapInSentence = (most: number) => `[^。！!？?]{0,${most}}`

/** Finished-work words that keep a sentence a claim even when it ends with a question mark. */
export const FIRM_DONE_WORDS = anyOf(
  '妥了|弄妥|排妥|办妥|设妥|弄好了|排好了|办好了|搞定|安排好了',
  '已设|已定|已记|已[给为帮]你[设定记]|设置?好|定好|改好了|定上了|排上了',
  '记下了|记上了|记住了|记好了',
  '撤了|撤掉了|取消了|删了|删掉了|关了|关掉了',
)

export const DONE_WORDS = anyOf(
  FIRM_DONE_WORDS.source,
  '留住了|留好了|存好了|已保存|保存了|存下了|留在你?手机[上里]了|存进你?手机',
  '收进了?(你的?)?(手机)?书签|书签里?(去掉|删掉?)了|已删除|删除了|删好了|取消好了',
  '妥当了|已经设|已经定|已经记|记着呢',
  `城市${gap(4)}[换改设][成为到]`,
  `闹钟${gap(4)}[定设排改调停][掉好上]?了(?=[哦哈呀]?(?:[，。！!～~\\s]|$))`,
  '会喊你|准点[喊叫]|到点[我俺]?[会就]?[喊叫][你醒]|喊你起',
  '点叫你|叫你。|叫你$|叫你起|叫醒你|会叫你|提醒你|会提醒',
)

/** 改好了 and 搞定 name nothing, and so mean what the user has asked for. */
export const BARE_DONE_WORDS =
  /^(?:[好行嗯]的?|都|也|已经?|[给帮替]你|主人)*(?:(?:[改换调挪推划弄办整设定记存删去关停排加]|取消|安排|设置)(?:[好妥上掉完到]了?|了)|搞定了?|妥了|记着呢|会?[叫喊]你|不再?[叫喊]你?了)[。！!～~\s，,]*$/

/** Words of something that the phone keeps or does. */
export const TOPIC_WORDS = anyOf(
  '书签|[这那]一?封|封信',
  '闹钟|叫你|叫醒|提醒|睡觉|已设|设好|定好',
  '记事|备忘|随手记|记一下|记下|记上|记住|记好|生日|纪念日|忘',
  '体重|称|账|吃的|饭|练|目标',
  '撤|删|关|城市',
)

export const OFFER_WORDS = anyOf(
  '要不要|需不需要|是不是要|要不我|要不咱',
  '要我|让我|我(可以|能|来)|帮你|替你',
  '你愿意|愿不愿意|可以不|可以吗|好吗|行吗|好不好|怎么样|如何|成不|中不|行不',
  '咱们?先?把|[俺我]们?先把',
)

export const ASK_LEAVE_WORDS = /合不合适|合适吗|合适不|可不可以|能不能|妥不妥|行么|好么|先问问|问一下|问问你|征求/

export const QUESTION_END = /[?？]$|[吗不没呢么嘛][。!！]?$/

export const WAIT_WORDS = anyOf(
  '只是在?问|先问问|问一下|征求',
  '还没有?(开始)?(安排|[设定排办动])|[就我俺]先等',
  `没答应${gapInSentence(4)}[就先]?等`,
  `说可以${gapInSentence(3)}[我俺]?[才再]去?办`,
)

export const SHALL_I_WORDS = /要不要|需不需要|要不我|要不咱/

export const SOFT_END = /[呀啊呢呗吧嘛]$/

/** The companion acts only after the user agrees. */
export const CONSENT_FIRST = anyOf(
  `你\\s*(一[句声]\\s*)?(点头|说行|说好|说可以|可以|同意|答应|愿意|开口|发话)(了|的话|之后)?${gapInSentence(3)}[我俺]?[再就才](开始)?(动手|安排|[办设定弄做])`,
  `[没不](听到|听见|等到|得到)?你?(点头|同意|答应|说行)${gapInSentence(3)}[我俺]?先?就?不会?[办动设定弄]`,
  '([吗么不]|成不成|行不行|好不好|可不可以)[，,]',
)

export const DONE_MARK = /已|[好过上下住掉完]了|了([，,。！!？?\s]|$)/

export const WAKE_WORDS = /叫醒|闹钟|喊你|喊醒|叫你(?!称)/

export const CLOCK_MARK = /[\d零〇一二两三四五六七八九十]\s*[点:：]/

export const ASKS_FOR_TIME = /几点|什么时候|要不要|需不需要/

/** What others close or switch off, and what the companion can. */
export const CLOSING_PLACES = /店|厨房|门|灯/
export const ALARM_OR_REMINDER = /闹钟|闹铃|叫醒|叫你|喊你|起床|提醒/

/** 什么都, 哪儿都 and 谁都 mean "anything", "anywhere" and "anyone": they ask nothing. */
export const ASK_CLAUSE_WORDS = anyOf(
  '[?？]$|吗|多少|哪(?![儿里]?都)|什么(?!都)|谁(?!都)',
  '请提供|提供一下|告诉我|发我|说一下|要先|先告诉|需要你',
  '还没有|没有[^，,。]{0,8}(号码|电话|地址|手机号)',
)

export const APP_NAMES = /微信|抖音|支付宝|京东|淘宝|高德|美团|拼多多|百度地图/

export const ANY_APP = 'App|APP|应用'

export const PHONE_DONE_WORDS = anyOf(
  `[给帮替]你${gap(2)}(打开|开好|拉起)`,
  `打开${gap(6)}了|开好了|拉起来了|已经?打开`,
  '拨号(界面|页)',
  `短信${gap(6)}(填好|写好|准备好|弄好)`,
  `(开始|已经?)导航|导航${gap(4)}(开好|开始|打开)`,
  '搜好了|搜出来了|给你搜了',
)

export const PHONE_OBJECT_WORDS = anyOf(APP_NAMES.source, ANY_APP, '短信|拨号|导航|地图|搜')
