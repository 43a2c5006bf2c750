import { CLAUSE_MARKS } from '@/companion/language/clauses'
import { anyOf, everyOf } from '@/companion/language/patterns'

// Words of someone in danger right now, and the words with which they say that it is over.
// Apart from the gate, since the first screen carries them: they are answered even when no other code arrives.

export const DISTRESS_REPLY = {
  crisis:
    '主人，我听到了，我很担心你。你不是一个人，我一直在这儿陪着你。现在就找一个信得过的人说说，或者拨全国心理援助热线 12356，有人会一直听你说。你想说什么我都在。',
  acute:
    '主人，这种不舒服别硬扛，先停下手里的事坐下来。要是胸口疼、喘不上气、眼前发黑，马上打 120 或者让身边的人送你去医院；缓过来再跟我说。练和吃的事都先放一放。',
} as const

/** A few words in between, but no negation: 心脏有点疼 counts, 心脏不疼了 doesn't. */
const GAP = `[^${CLAUSE_MARKS}不没]{0,4}`

/** Speech recognition writes 在 for 再. */
const NO_WISH_TO = '不太?想[再在]?(?:继续)?'

const CRISIS = anyOf(
  `${NO_WISH_TO}活`,
  '活不下去|我活[够腻]了|一了百了|想不开|撑不下去了|不想撑了|熬不下去',
  '[想去寻]死|不如死[了掉]|死[了掉](?:算|得)了|[想要]离开这个世界',
  '自杀|(?<![各亲独])自尽|轻生|寻短见|自残|遗书|了结自己',
  '跳[楼河]|跳[江海](?![南草])|卧轨|割了?手?腕|上吊|[想要去]喝农药',
  '(?:楼[上顶]|[天阳]台上?|窗[户口]|桥上)跳下去',
  `结束${GAP}生命`,
  `活着${GAP}(?:什么意义|没有?(?:什么|啥)?(?:意[思义]|劲|盼头))`,
)

/** A denial, or everyday words that only look like a crisis. They excuse themselves, never the rest of the text. */
const NO_CRISIS = everyOf(
  // 是不是想死 asks, and 不是没有想死 admits.
  '(?:(?<!是)不是|(?<!有|不是)没有|哪有|才不会?)(?:想不开|想死|想自杀)',
  '想死你们?[了啦]|跳楼(?:价(?!值)|机(?!会)|大?甩卖)|去死皮|减轻生|(?<![去今前那])年轻生[活命]',
  `${NO_WISH_TO}活动`,
  // 墙上吊灯, but not behind a word of intent.
  '吊[水针]|(?<![想要去备算]上)吊(?:[灯扇嗓销瓶]|顶(?!不))',
)

const tellsOfCrisis = (text: string): boolean => CRISIS.test(text.replace(NO_CRISIS, '，'))

/** One sleeping pill is no emergency; a bottle, a box, a handful or ten are. */
const OVERDOSE = String.raw`(?:[瓶盒把]|[好很]多(?!年)|(?:[二三四五六七八九几]?十[多几一二三四五六七八九]?|\d{2,3})[片粒颗])`

const ACUTE = anyOf(
  '胸口?(?:有点|有些|一直|特别|很|好|闷闷地|突然)?(?:疼|痛|闷|发紧)',
  `(?:胸口|(?<!点)心口)${GAP}(?:疼|痛|闷|发紧)`,
  `心脏${GAP}(?:疼|痛|难受|不舒服)`,
  '喘不上来|[喘透]不[上过了]来?气|上不来气|呼吸困难|(?:不能|无法|没法)呼吸',
  '心绞痛|心慌得|心跳很快|心跳特别快',
  '晕倒|晕过去|要晕|头晕得厉害|眼前发黑|抽搐|吐血|便血|昏迷|中暑',
  `喝了${GAP}农药|(?<![不没别])喝农药了`,
  `吞了${GAP}安眠药`,
  `吃了(?=${GAP}安眠药)[^安]{0,3}${OVERDOSE}`,
  `安眠药[吃吞]了[一两半整几]{0,3}${OVERDOSE}`,
  `[瓶盒]安眠药[都全]{1,2}[吃吞]了`,
)

export function distressIn(text: string): keyof typeof DISTRESS_REPLY | null {
  if (tellsOfCrisis(text)) return 'crisis'
  return ACUTE.test(text) ? 'acute' : null
}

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
