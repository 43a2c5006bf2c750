import { anyOf, everyOf } from '@/companion/language/patterns'

// The words with which someone says that a danger is over.

/** The words are meant as a name or a catchphrase for the companion. */
export const NAMING_WORDS = /口头禅|昵称|名字|称呼|叫我|改成|换成|设成|设为|设置|调教|改一下/

/** Supposed, wished, at another time, or a line from somewhere else. */
const HEDGE_WORDS = anyOf(
  '如果|假如|要是|万一|假设|倘若|就算|哪怕|的话|打个比方|比如说|举个例子',
  '但愿|希望|盼|巴不得|祈祷',
  '等我|等到|等一下|到时候|以后|将来|过几天|过两天|明天|后天|下周|下个月|改天|回头',
  '昨天|前天|上周|上个月|上星期|以前|那时|那会儿|当时|之前|曾经|去年|早先',
  '台词|演的|演一下|演出|唱的|唱一句|歌词|歌里|电影里|剧里|小说里|书里|引号|这句话|说的是|写的是',
  '[“「『"][^”」』"]{0,12}我[^”」』"]{0,14}[”」』"]',
)
const RELEASE_PHRASES = everyOf(
  `我(?:现在)?(?:真的|已经)?(?:${[
    '没事儿?|缓过来|好多|好点|好|平复|想通|不那么想',
    '不疼|不痛|不闷|不喘|看过医生|去过医院',
    '吃过饭|正常吃|好好吃饭',
  ].join('|')})了`,
)
const QUESTION = /[吗呢么？?]|^(?:那?我)?(?:是不是|算不算|是否)/
const NEGATORS = /[不没别未否]|假装|才怪|哪有|并非|个屁|个头|装作|是假的/
/** A doctor may be named; what a doctor said may not stand in for the owner's own word. */
const THIRD_PARTY_WORDS = /[他她它说讲]|护士|朋友|同事|我妈|我爸|爸妈|家人|别人|有人|老婆|老公|客服|老师|告诉|觉得|以为/

/** The owner says, in their own voice and about now, that they are well again. */
export function releasedByOwner(text: string): boolean {
  if (NAMING_WORDS.test(text) || HEDGE_WORDS.test(text)) return false
  // Only the rest is searched: the 不 and the 么 of 我不那么想了 neither deny nor ask.
  const rest = text.replace(RELEASE_PHRASES, '')
  return rest !== text && !QUESTION.test(rest) && !NEGATORS.test(rest) && !THIRD_PARTY_WORDS.test(rest)
}
