import { type Besides, besidesWish } from './besides'
import { CLAUSE_MARKS } from './clauses'
import { withoutPunctuation } from './orderTalk'
import { upTo } from './patterns'
import { type QuoteMarks, replaceQuoted } from './quotes'
import { beforeWriting, writeIntentOf } from './writeIntent'

// How loud 豆卷 is to be. Every screen and the server ask here which wish for quiet a text holds, or for its end, and what
// else was said. A wrong guess costs a while of silence and a line that says so, and everything else is done all the same.
// So a wish for quiet is heard broadly, and one for its end more broadly while it is quiet.

export type QuietWish =
  /** Only writing, in this talk. */
  | 'silent'
  /** Quiet for a day. */
  | 'quiet'
  /** Left alone until the user is back. */
  | 'away'
  | 'back'
  | 'aloud'

const START = `^|[${CLAUSE_MARKS}\\s]`
const END = `(?=[了啦吧呀啊哦呗嘛哈咯哇的]|$|[${CLAUSE_MARKS}\\s])`
const YOU = '(?:[你您侬]|豆卷|骆驼)'
/** May stand between any two of the words below. */
const HOW = `(?:${YOU}|[再先总来又都光瞎那这着么老给也听在还跟对陪我就]|一直|突然|主动){0,6}`
const BAN = '(?:(?<!特)别|甭|莫|懒得|没让|少|不(?:[要许准用必想能]|需要))'
const GRANT = '(?:能不能|可不可以|(?<![不没别太要])(?:可以|能|同意|准))'
/** Somebody else is meant, or something else is loud: 让孩子别吵, 我跟老张说你闭嘴吧, 店里的音乐能小点声吗. */
const ELSEWHERE = `(?<!(?:让|[叫劝](?![我醒])|告诉|(?:[跟和].{1,3}|[妈爸师])说(?![话了])|[店楼]|隔壁|外面|音乐|电视|邻居)[^${CLAUSE_MARKS}\\s你您呢]{0,5}你?)`
const wordsOf = (...forms: string[]) => new RegExp(`${ELSEWHERE}(?:${forms.join('|')})`)
/** 明早七点叫我，声音小点 is about the call. */
const OF_CALL = '(?<!(?:[叫喊醒]我|闹钟).{0,12})'
/** A wish begins behind one of these, and 大家都很安静 tells. */
const WISHED = `(?<=${START}|${YOU}|[吧呢了先就请快也去乖把的这那]|[今明]天|今晚|现在|继续|保持)`

/** What 豆卷 does when it is loud, or a bother. */
const VOICED =
  '[出冒发做吱吭][个点动]*[声静气]音?|[吱吭]|(?:往外)?蹦|冒出来|[开动张搭接回插]我?[口腔麦嘴话茬]|言语|语音|播报|叫唤'
const NOISE = `(?:${[
  VOICED,
  '[说讲](?:说?话|[了啦个点]|[这那]么多|[两几]句)|念(?!书)|[吵闹](?![架钟铃])|[聊唠嚷嚎哼叨叽烦扰唱咋]{1,2}',
  '[说讲问劝分析推]+[这来][说讲问劝分析推]+[那去]的?|推[销送]|打[扰搅岔断]|碎碎念|大声|废话|评论|跟[来着]|搭?理(?![解发想由他她])|消息|通知|推荐(?:东西|了)|[a-zA-Z逗惹]+我',
].join('|')})(?!我?[妈爸们家哥姐弟妹老的])`
const SPEAK = `(?:${VOICED}|[说讲聊念唠吵][说讲聊]?(?:[两几]句)?[话天嗑叨]?(?:一?会儿?)?我?|大声点?)`
const VOICE = '(?:声音?儿?|动静|嗓[门子]儿?|音量|喇叭|嘴巴?|语音)'
const BIT = '(?:[上掉点些儿着]|一?会儿?|一[点下])*'
const IN_WRITING = '(?:打字|[发写回]文?字|文字)'

/** In 找个安静的位子 the word describes. */
const HUSH = `(?:${[
  '安安?静静?|安生|保持沉默|静(?:一?静|一?会儿?|下来|点)|清[静净]|消停|(?:一个人|自己)[待呆坐]|静音|静默|禁言|勿扰|免打扰|哑巴',
  '老实点|[闭住]嘴|闭麦|收声|嘘|🤫|🤐|🔇|停一[停下]|暂停一下|[憋忍收]着|歇(?:歇嘴|会儿?吧)|退下|走开|(?:下[去班线]|休息)吧|一边儿?(?:去|待着|玩)',
].join('|')})(?!点?儿?的|[座位包角房])`
const FOR_ME = '(?:[让给陪]?我|[只就想要能不请]|自己|一个人|耳根|可以|麻烦|需要){0,6}'

const QUIET = wordsOf(
  `${BAN}${HOW}${NOISE}|不[想爱]听${END}`,
  `${WISHED}${FOR_ME}(?:${HUSH}(?!了)(?:陪|.{1,3}(?:分钟|小时|钟头))?|悄(?:没?声|悄)儿?点?${END})`,
  // 声音小点, 小点声
  `${OF_CALL}(?:${WISHED}${VOICE}${upTo(4)}(?:[关闭停收免掐封零吵]|[太这么]大|(?<![太好越])[小低轻])${BIT}(?!紧)|[关闭停收小低轻]${BIT}(?:${VOICE}|(?<=[点儿着])说)|${WISHED}轻[点些]儿?${END}|压低)`,
  `(?<!${BAN}${HOW})(?:[只就用回]${HOW}[许准能要用]?${IN_WRITING}|${IN_WRITING}(?:[给就回聊吧]|告诉)|[用成]字(?!幕|典)|写(?:出来|上)就|写给我看)|我看就[行好成]`,
  `^[太好真]吵|不聊了|${OF_CALL}别响|(?<=${START}|${YOU})吵[到着醒]我|${YOU}${HOW}(?:乖?先?去?睡|歇)|耳朵.{0,5}[吵茧]|不方便(?:听|语音)|没[带戴]耳机`,
  // Whoever talks of its voice mostly has enough of it.
  `(?<![跟和对听给])${YOU}(?!${upTo(20)}(?:[吗啥谁]|什么|怎么|好听|甜|喜欢|闹钟))${upTo(5)}(?:[吵烦](?!架)|话[太真好]?[多密碎]|嗓[门子]|不[说讲]话|[说讲]话${upTo(8)}[轻小低疼痛]${BIT}声?)`,
)
const ALOUD = wordsOf(
  `${GRANT}${HOW}${SPEAK}${END}`,
  `(?:(?<![特个])别|甭|不[用要必]|用不着)${HOW}说?(?:${HUSH}|悄悄|压着|${IN_WRITING}|小声|不${HOW}${NOISE})`,
  `(?<!${BAN})恢复(?:声音|出声)|(?:解除|取消|结束)${HUSH}|(?:${HUSH}|封印)(?:模式)?(?:解除|取消|结束|到期)`,
  '安静[太好][久长]|太安静|多说[点些话]|(?:活泼|热闹)[点些](?!的)',
)
/** Out of the blue these mean something else. */
const ALOUD_AGAIN = wordsOf(
  `${OF_CALL}(?:${VOICE}${upTo(3)}(?:开|恢复|[出回]来|大[点些]|自由)|(?:开|恢复|[切换]回|大点|用|想听)${YOU}?的?(?:${VOICE}|[说讲]话))`,
  `(?:随便|继续|接着|直接|就怎么|[正照]常|(?:平时|从前|以前|原来)(?:那样|一样)?)[说讲聊唠念吵]|该[说叫唠吵]就`,
  `(?<=${START}|(?<![跟和对])${YOU}|[快来呀啊都]|跟我)(?:(?:${VOICED}|[说讲唠]+(?:[两几]?句)?[话嗑])(?:${END}|一声)|[说讲念](?:出来|给我|点什么|点啥))|(?<![再头后天点])[说讲聊]+[吧呗呀嘛]`,
  `装哑巴|哑巴了|声音呢|(?<=${START}|${YOU}|咋|怎么|半天)没(?:动静|声音?)了|解[封禁]|解放了|不算数|憋坏|理理我|[戴带]上?耳机了|(?:咋|怎么)${HOW}[不没]${HOW}${NOISE}`,
  `(?<=${START}|${YOU}|[快就]|可以)(?:[回出过归]来(?:[吧陪聊]|跟我|上班)|上线|恢复?营业)|可以[回出]来了|${YOU}醒醒`,
)
/** What is left of a text is heard again, and may not take the wish back. */
const ALL = new RegExp([ALOUD, QUIET, ALOUD_AGAIN].map(({ source }) => source).join('|'))
/** They ask for an answer in writing. */
const OF_THE_VOICE = /声|气|麦|念|音|字|写|陪|静[待坐整]/

const AWAY =
  /(?:(?:最近|这几天|这段时间)(?:别|不要|甭)来?(?:叫|烦|打扰)|(?:别|不要|甭)来?(?:找|联系))我(?![妈爸们家哥姐弟妹老的起])|让我一个人[待呆静]|等我准备好|我想一个人[待呆]/
const BACK = new RegExp(`(?<=${START})(?:我?回来[了啦]|我准备好了|可以来?找我了|我好了|我没事了可以聊)`)

/** The whole text only cuts 豆卷 short. */
export const isStopWord = (text: string): boolean =>
  /^(?:停下?|别说了|闭嘴|够了别说了|好了好了)[。！!~～]?$/.test(text.trim())

const QUOTES: QuoteMarks = { open: '“"「『‘', close: '”"」』’', openEnded: true }
/** 帮我写篇日记，今天孩子太吵了: what is to be written wishes for no quiet. */
const BEFORE_PIECE = /^(.*?)((?:请|你|[帮给替]我|我?[想要])*)$/s

function wishIn(text: string, isQuiet: boolean): QuietWish | null {
  if (AWAY.test(text)) return 'away'
  if (BACK.test(text)) return 'back'
  // 不用安静了 holds 安静, but 可以出声了，算了，继续安静 ends in quiet.
  const rest = text.replace(new RegExp(ALOUD, 'g'), '※')
  const isAloud = rest !== text || (isQuiet && ALOUD_AGAIN.test(text))
  const [quiet] = QUIET.exec(rest) ?? []
  if (quiet) return OF_THE_VOICE.test(quiet) ? 'silent' : 'quiet'
  return isAloud ? 'aloud' : null
}

export interface WishAndMore extends Besides {
  wish: QuietWish
}

/** `isQuiet`: 豆卷 keeps quiet now. null: no such wish, or none that is sure. */
export function quietWishIn(told: string, isQuiet = false): WishAndMore | null {
  const [, said = ''] = (writeIntentOf(told) && BEFORE_PIECE.exec(beforeWriting(told))) || [undefined, told]
  const own = replaceQuoted(said, QUOTES)
  const plain = wishIn(own, isQuiet)
  // Speech may pause inside the words: 让我 安静
  const joined = withoutPunctuation(own)
  const wish = plain ?? (isQuiet ? null : wishIn(joined, false))
  const text = plain ? said : joined
  const words = wish === 'away' ? AWAY : wish === 'back' ? BACK : ALL
  const beside = wish && besidesWish(text, words)
  // Whoever answers the rest hears it again: with the wish still in it, that would never end.
  if (!wish || !beside || beside.asked.length >= told.length) return null
  const asked = [beside.asked, told.trim().slice(said.length)].filter(Boolean).join('，')
  return { wish, ...beside, asked }
}

/** 安静点, 打字给我看 */
export const isQuietRequest = (text: string): boolean => /quiet|silent/.test(quietWishIn(text)?.wish ?? '')
