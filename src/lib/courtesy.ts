// What people put around a request without changing it: 嗯那个麻烦你明早七点叫我就行了谢谢 is 明早七点叫我.

/** Words at the end, and what stands before them where they say something after all. */
const BEHIND: [words: string, isMeant: RegExp][] = [
  // 来一份就行了 wants no more than one, and 要是八点起就好了 is a wish.
  ['就(?:[行好]|可以)了?', /[\d半一两二俩三四五六七八九十][份个碗杯瓶盒张串块盘斤壶]$|要是|如果|能/],
  // Behind a mark they are answered.
  ['麻烦[你您]?了|辛苦[你您]?[了啦]|拜托[你您]?了|谢谢[你您啦了啊]*', /[，,]$/],
  ['[，,]?嗯?就这样吧?|没别的了|[，,](?:没了|快点啊?)|[呗哦嗯]', /^$/],
  // Only an errand is asked for so: 现在下单可以吗 orders nothing, and 问老板行不行 is to be asked.
  ['[好行]吗|可以吗|好不好|行不行?', /^(?!.*(?:叫|提醒|记|闹钟|起床|删|送到))|(?<!请)问|[看试]/],
  // 能七点叫我吗 is polite. 闹钟关了吗 is a question.
  ['[吗么不]', /^(?![^，,]{0,6}(?:能|可以|麻烦).*(?:叫|提醒|记|闹钟|起床|删|送到))/],
]
const ENDS = BEHIND.map(([words, isMeant]) => [new RegExp(`^(..+?)(?:${words})[。！!？?]*$`), isMeant] as const)
/** 跟妈妈说谢谢, 发微信：麻烦你了, 暗号是嗯嗯, 还花呗 */
const IS_TEXT = /说|告诉|回复|[：:“"]|[是成借花嗯回]$/
const BEFORE =
  /^(?:嗯|哎(?![呀哟])|麻烦[你您]|请问|不好意思|[你您]好|小?豆卷|对了|然后|(?:我[想要]|先|再|请|麻烦|那[个就]?|[你您]?能|可以|能不能|可不可以|[帮给替][我俺]|[你您])+(?=取消|[把将关删清划撤]|记一?下|提醒我|改[成到]))(?![，,])\s*/

export function withoutPoliteEnd(text: string): string {
  for (const [words, isMeant] of ENDS) {
    const before = words.exec(text)?.[1]
    if (before && !isMeant.test(before) && !IS_TEXT.test(before)) return withoutPoliteEnd(before)
  }
  return text
}

/** The words of a request without the courtesies at both ends. */
export function withoutCourtesy(said: string): string {
  const text = withoutPoliteEnd(said.trim())
  const rest = text.replace(BEFORE, '')
  return rest && rest !== text ? withoutCourtesy(rest) : text
}
