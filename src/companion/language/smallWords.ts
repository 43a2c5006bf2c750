// Words that stand beside any request and change nothing about it.

const GREETING =
  '小?豆卷|[你您]好|晚安|早安|拜拜|再见|[回□]见|听着|爱你|么么哒|谢谢?[你您啦了啊]*|多谢啦?|感谢|辛苦[你您]?[了啦]?|拜托[你您]?了?|麻烦[你您]?|劳驾|不好意思|请(?!假)'
const URGING =
  '(?:可|千万|一定|务必)*(?:[别莫]|不要|不能)忘[了记]?|一定要?|务必|必须|千万|记得|记住了?(?:没有?|吗)?|听[见到]了?(?:没有?|吗)|知道了吗?|就这么定了?|就这样|真的|差点忘了|忘了?(?:告诉你|说)了?|对了'
const ASKING =
  '能不能|可不可以|(?:让我)?睡到(?=□)|(?:[好行成中]|可以|没问题)[吗么吧嘛呗]|可以|能|[行好]不[行好]|[是对]吧|帮个?忙|[帮给替][我俺]|让你|我(?:想|要|说)(?=让你|[把帮，]|□)|[你您]能?(?=□|[把帮，])|(?:^|(?<=，))[那就]+(?=\\s?□|[把帮，])'
export const PARTICLE =
  '[那这]个|要(?!是)|[那这]?件事|是(?=□)|一个|一下|一声|还有|(?<=闹钟|提醒)(?:先|暂时)|外面|最近|到时候?|的?时候|和|(?<=□)起(?![床来])|[准按]时|左右|大概|开始|就(?:行|好)|(?<=□)就(?=不用|别)|[个的地得了有去从于想吧呀啊哦噢喔哈呗嘛啦哟咯喽呃嗯哎唉诶欸喂嘿嗨昂该把将到在再也又好行对那]|[\\s～~.、：:"“”…—-]'

export const POLITE = [GREETING, URGING, ASKING].join('|')

/** Gives a function that takes small words, and these `words`, out of a text. What is left says something of its own. */
export function withoutSmallWords(words: string): (text: string) => string {
  const known = new RegExp(`${POLITE}|${words}|${PARTICLE}|[，,。！!？?]`, 'g')
  return (text) => text.replace(known, '')
}
