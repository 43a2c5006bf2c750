// What people put around a request without changing it: 嗯那个麻烦你明早七点叫我就行了谢谢 is 明早七点叫我.

/** Only an errand may be asked for: 现在下单可以吗 orders nothing. */
const ERRAND =
  '(?:[叫喊]醒?我|提醒|记|(?<![定设].{0,2})闹[钟铃]|起床|取消|删|[划去撤退]掉|退了|(?<!手)把|[改换]成|送到)'
const NO_ERRAND = `^(?!.*${ERRAND})`
const AMOUNT = '[\\d半一两二俩三四五六七八九十][份个碗杯瓶盒张串块盘斤壶]'
/** 来一份就行了 and 来一份羊排就行了 want no more than one in all. Whatever else stands before it may ask for one more. */
const LIMITS = `${NO_ERRAND}(?:.*${AMOUNT}|(?:[嗯那就来要点，,\\s]|其实|算了(?=${AMOUNT})|吃不[完了下])*${AMOUNT}[^，,\\s送在带打外放下]{2,8})$`
/** Words at the end, and what stands before them where they say something after all. */
const BEHIND: [words: string, isMeant: RegExp][] = [
  // 要是八点起就好了 is a wish.
  ['就(?:[行好成中]|可以)了?', new RegExp(`${LIMITS}|要是|如果|能|送到$`)],
  // Behind a mark they are answered.
  ['(?:麻烦|辛苦|劳驾)[你您]?[了啦]|(?:多谢|感谢|谢了|谢谢)[你您了]?(?:小?豆卷)?', /[，,]$/],
  ['[，,]?(?:拜托[你您]?了?|嗯?[就先]这样吧?)|没别的了|[，,](?:没了|快点)|(?<![花借])呗|[哦嗯]', /^$/],
  // 问老板行不行 and 看看行不行 are to be done.
  ['(?:可不可以|好不好|好么|行不行?)[？?]*', new RegExp(`${NO_ERRAND}|(?<!请)问|看[看一下]|试[试一下]`)],
  ['(?:[好行成][吗嘛]|可以[吗不])[？?]*', new RegExp(NO_ERRAND)],
]
const PARTICLES = '[啊哈啦嘛]*[。！!]*$'
const ENDS = BEHIND.map(([words, isMeant]) => [new RegExp(`^(..+?)(?:${words})${PARTICLES}`), isMeant] as const)
/** 跟妈妈说谢谢, 发微信：麻烦你了, 暗号是嗯嗯, 太麻烦了, but not 7:30 */
const IS_TEXT = /说|告诉|回复|(?<!\d)[：:]|[“"]|发个$|[是成嗯回太真很]$/
/** 能提醒我告诉老师请假吗 is polite. 闹钟关了吗 and 能告诉我记了什么吗 are questions. */
const POLITE_QUESTION = new RegExp(
  `^(?=.*${ERRAND})([^，,]{0,6}(?:能|可以|麻烦)(?!.{0,3}(?:说|告诉)).+?)(?:[好行成]|可以)?[吗么不][？?]*${PARTICLES}`,
)

const GREETING =
  '嗯|哎(?![呀哟])|[啊哦]?对了|然后|不好意思|劳驾|拜托|帮个?忙|麻烦[你您]|请问|(?:请|麻烦)(?=[你您帮给叫])|那(?=[你您请麻])'
/** 我想睡觉, 我要两份 and 豆卷是谁 say something. 我要取消闹钟 says no more than 取消闹钟. */
const ASKING =
  '(?:哈喽|[你您]好[啊呀]?|小?豆卷|请问|我[想要]|先(?![关停别不]|把闹[钟铃][关停])|再|还有|顺便|请|麻烦|那[个就]?|能|可以|能不能|可不可以|[帮给替][我俺]|[你您])+(?=取消|[把将关删清划撤]|记一?下|提醒我|改[成到]|不用提醒|别再?提醒我(?!了?$)|送到|地址)|(?:能不能|可不可以|可以|能)(?=[^，,]*(?:叫|提醒)我)'
const BEFORE = new RegExp(`^(?:${GREETING}|${ASKING})(?![，,])\\s*(?=..)`)

export function withoutPoliteEnd(text: string): string {
  for (const [words, isMeant] of ENDS) {
    const before = words.exec(text)?.[1]
    if (before && !isMeant.test(before) && !IS_TEXT.test(before)) return withoutPoliteEnd(before)
  }
  const [, request] = POLITE_QUESTION.exec(text) ?? []
  return request ? withoutPoliteEnd(request) : text
}

/** Nobody says a longer request, and a long row of thanks would keep everybody waiting. */
const LONGEST = 200

/** The words of a request without the courtesies at both ends. */
export function withoutCourtesy(said: string): string {
  if (said.length > LONGEST) return said.trim()
  const text = withoutPoliteEnd(said.trim())
  const rest = text.replace(BEFORE, '')
  return rest !== text ? withoutCourtesy(rest) : text
}
