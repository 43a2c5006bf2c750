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
const HOW = `(?:${YOU}|[再先总来又就都光瞎乱这那着么老只管给也听在还跟和对陪我俺]|耳边|一直|一个劲儿?){0,6}`
const BAN = '(?:(?<!特)别|甭|莫|不(?:[要许准用必想能]|需要)|没让|没(?:工夫|空|心思)|懒得|少(?=[给跟在来烦]))'
const GRANT = '(?:能不能|可不可以|(?<![不没别太]|不要)(?:可以|能|允许|同意|准))'

/** What 豆卷 does when it is loud, or a bother. */
const VOICED =
  '发?[出冒有][个点动]*[声静泡]音?|[吱吭做作发应][我一个]*[声气]|[吱吭]|(?:往外)?蹦(?!迪)|回个话|[开动张][口腔麦嘴]|言语|语音|播报'
/** 推这推那, 分析来分析去 */
const NAG = '[说讲问管劝分析推荐]{1,2}'
const NOISE = `(?:${[
  VOICED,
  '[说讲](?:说?话|[了啦个]|[这那]么多)|念(?!书)|[吵闹](?![架钟铃])|[聊唠嚷嚎哼叨叽嘟烦扰唱哔叭咧嘚哇咋噪嘀吼]{1,2}|叫唤|磨[叽蹭]|墨迹|碎碎念|逼逼',
  `${NAG}[这来]${NAG}[那去]的?|推销|推荐(?:东西)?${END}|弹(?!琴|钢)(?:东西)?(?:出来)?|打(?:[扰搅岔断]|广告)`,
  '捣乱|大声|放(?:声|音乐)|[搭接回插顶岔]我?[腔茬话嘴]|回复|废话|评论|跟[来着]|搭?理(?![解发想由])|[发蹦弹推来]?(?:消息|通知|推送)|(?:[a-zA-Z@]+|[逗惹缠哄])我',
].join('|')})(?!我?[妈爸们家哥姐弟妹老的])`
const SPEAK = `(?:${VOICED}|[说讲聊念唠吵][说讲聊]?[两几]?句?(?:[话天嗑叨]|一?会儿?)?我?|大声点?)`
const VOICE = '(?:声音?儿?|动静|嗓[门子]儿?|音量|喇叭|嘴巴?|语音)'

/** Whoever wants some for themselves asks 豆卷 for it, too: 我想静静. In 找个安静的位子 the word describes. */
const PEACE =
  '(?:安安?静静?|安生|(?<=保持)沉默|静(?:一?静|一?会儿?|下来|点)|清[静净]|消停|(?<=一个人)[待呆坐])[陪待坐]?(?!点?儿?的|[座位包角房]|地[方儿])'
const MODE = '(?:静音|静默|禁言|勿扰|免打扰|哑巴|(?:睡眠|休眠)模式)'
const HUSH = `(?:${[
  MODE,
  `悄(?:声|没声|悄)儿?点?${END}|肃静|老实[点待]|安分|shut ?up|[闭住]嘴|住口|[闭关]麦|收声|噤声|嘘|🤫|🤐|🔇|停一?停|暂停一下|[憋忍]着|收着点|装死`,
  '歇(?:歇嘴|会儿?吧)|退下|走开|离我远|(?:下[去班线]|休息|睡觉*)吧|(?:一边儿?|自[个己]儿?)(?:去$|待着|呆着|玩|凉快)|玩儿?去',
].join('|')})`
const IN_WRITING = '(?:打字|[发写回]字|文字)'
const WISHED = `(?<=${START}|${YOU}|[吧呢了先就请那快再都也去能乖后]|现在|今[天晚]|继续|保持|能否)`
const FOR_ME = '(?:我|[让给陪]我|自己|耳根|[只就]?[想要]|一个人|能[不否]能?|可以|麻烦|需要|请){0,5}'
const BIT = '(?:[上下掉了点些儿着]|一?会儿?|一[点些下])'
/** Somebody else is meant, or something else is loud: 让孩子别吵, 我跟老张说你闭嘴吧, 店里的音乐能小点声吗. */
const ELSEWHERE = `(?<!(?:让|[叫劝](?![我醒])|告诉|(?:[跟和].{1,3}|[妈爸师])说(?![话了])|[店楼]|隔壁|外面|音乐|电视|邻居)[^${CLAUSE_MARKS}\\s你您]{0,5}你?)`
/** 明早七点叫我，声音小点 is about the call. */
const OF_CALL = '(?<!(?:[叫喊醒]我|闹钟).{0,12})'

const QUIET = [
  `${BAN}${HOW}${NOISE}|少说(?:[两一几]句|点|话)|不[想爱]听${END}`,
  `${WISHED}(?:${FOR_ME}${PEACE}(?!了)|(?:给我)?${HUSH})`,
  `${OF_CALL}(?:(?<=${START}|${YOU}|[了呢吧把这那的]|今天|现在)(?:${VOICE}|推送|通知)${upTo(4)}(?:[关闭停收歇免吵掐封零](?!紧)|[太好这么]大|(?<![太好越])[小低轻])${BIT}*|(?:[关闭停收]|[小低轻])${BIT}*(?:${VOICE}|(?<=${BIT})说)|(?<=${START}|${YOU})(?:轻[点些]儿?${END}|压低)|最小.{0,3}声音?)`,
  `(?<!${BAN}${HOW})(?:[只光就用回发]${HOW}[许准能要用]?${IN_WRITING}|${IN_WRITING}来?(?:[给就回聊吧]|告诉)|用写的|[用成]字(?!幕)|写(?:出来|上)就[行好成中]|写给我看)`,
  `^[太好真]吵|不聊了|${OF_CALL}别响|(?<=${START}|${YOU})吵[到着醒]我|${YOU}${HOW}(?:乖?先?去?睡|歇)|耳朵.{0,5}[吵茧]|不方便(?:听|外放|出声|语音)|没[带戴]耳机|我自?己?看字?就[行好成]`,
]
const ALOUD = [
  `${GRANT}${HOW}${SPEAK}${END}`,
  `(?:(?<![特个])别|甭|不[用要必]|用不着)${HOW}说?(?:${PEACE}|${MODE}|悄悄|憋|[忍闷压]着|${IN_WRITING}|小声|不${HOW}${NOISE})`,
  `(?<!${BAN})恢复(?:声音|出声)|(?:解除|取消|结束|关掉)(?:${MODE}|安静)(?:模式)?|(?:${MODE}|安静|封印)模?式?(?:解除|取消|结束|到期|关)`,
  '安静(?:[太好][久长]|够了)|太安静|(?:多|可以)[跟和陪]我[说聊]|多说[点些话]|(?:活泼|热闹)[点些](?!的)',
]
/** Out of the blue these mean something else. */
const ALOUD_AGAIN = [
  `${OF_CALL}(?:${VOICE}${upTo(3)}(?:张?开|恢复|[出回]来|大[点些一]|自由)|(?:打?开|恢复|放出|[切换]回|大点儿?|用|想听[见到]?)(?:[你您])?的?(?:${VOICE}|[说讲]话))`,
  `(?:随便|尽管|继续|接着|直接|就怎么)[说讲聊唠念吵]|该[说叫唠吵]就|(?<=${START}|${YOU}|都)[说讲念](?:出来|给我)|(?<![再头后天点])[说讲聊][吧呗呀嘛]|(?:正常|照常|平时|从前|以前|原来)(?:那样|一样)?[说讲聊]`,
  `(?<=${START}|(?<![跟和对])${YOU}|[快来呀啊]|跟我)(?:${VOICED}|[说讲]说?[两几]?句?话|唠嗑)(?:${END}|一声)`,
  `装哑巴|哑巴了|声音呢|(?<=${START}|${YOU}|怎么|咋|半天)没(?:动静|声音?)了|(?<=${START}|${YOU})说点(?:什么|啥)|解[封禁]|解放了|不算数|憋坏|理理我|[戴带]上?耳机了|(?:咋|怎么)${HOW}[不没]${HOW}${NOISE}`,
  `${YOU}${upTo(3)}(?:醒醒|开机|开工|上班)`,
  `(?<=${START}|${YOU}|[快就]|可以)(?:[回出过归]来(?:[吧陪聊]|跟我|上班)|上线|恢复?营业|恢复正常|继续吧)|可以[回出]来了`,
]
/** Whoever talks of its voice mostly has enough of it: 你话太多, 你讲话我脑壳痛. */
const OF_YOURS = `(?<![跟和对听给])${YOU}(?!${upTo(20)}(?:[吗啥谁]|什么|怎么|好听|甜|可爱|喜欢|闹钟))${upTo(5)}(?:[吵烦](?!架)|话[太真好]?[多密碎]|嗓[门子]|嘴巴?(?!严|${upTo(5)}紧)|不[说讲]话|[说讲]话${upTo(8)}[轻小低疼痛]${BIT}*声?)`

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

const wordsOf = (...forms: string[]) => new RegExp(`${ELSEWHERE}(?:${forms.join('|')})`)
const WORDS = {
  quiet: wordsOf(...QUIET),
  aloud: wordsOf(...ALOUD),
  aloudAgain: wordsOf(...ALOUD_AGAIN),
  ofYours: wordsOf(OF_YOURS),
}
/** What is left of a text is heard again, and may not take the wish back. */
const ALL = wordsOf(...ALOUD, ...QUIET, ...ALOUD_AGAIN, OF_YOURS)

function wishIn(text: string, isQuiet: boolean): QuietWish | null {
  if (AWAY.test(text)) return 'away'
  if (BACK.test(text)) return 'back'
  // 不用安静了 holds 安静, but 可以出声了，算了，继续安静 ends in quiet.
  const rest = text.replace(new RegExp(WORDS.aloud, 'g'), '※')
  const isAloud = rest !== text || (isQuiet && WORDS.aloudAgain.test(text))
  const [quiet] = WORDS.quiet.exec(rest) ?? (isAloud || isQuiet ? null : WORDS.ofYours.exec(rest)) ?? []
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
