import { coverQuoted, PAIRED_QUOTES } from '../quotes'
import { RELATIVE } from '../relatives'
import { PARTICLE, POLITE } from '../smallWords'
import { type TimePhrase, TOLD_TIME } from '../times/findTimeWords'
import { timePhrasesOf } from '../times/joinTimeWords'
import { momentOf } from '../times/moment'

// A sentence in shorthand: one sign for each word that matters to an errand, and none for polite and small words. So
// 麻烦你明早七点叫我起床 is 时叫起, and the forms of errands are short patterns. What no list knows is a ？, which no form
// holds, except where free words belong, as behind 提醒我.

export interface Token {
  sign: string
  start: number
  end: number
  time?: TimePhrase
}

/** Until this hour the morning of today is still to come. */
export const DAWN = 5

/** The times: one with its hour, a morning or tomorrow, another part of today, another day, from now on, the past. */
function signOfTime(time: TimePhrase, now: Date): string {
  const { days, period = '', clock, minutesLater, ahead } = time
  if (ahead !== undefined && !clock) return '后'
  if (days === null || clock === null || minutesLater === null) return '？'
  if (minutesLater !== undefined) return '后'
  const isMorning = /[早晨]/.test(period)
  // 今天早上六点叫我我没起来, said at noon, and 今早把闹钟关了
  const isOver = clock ? (momentOf(time, now) ?? now) < now : isMorning && now.getHours() >= DAWN
  if (days !== undefined && (days < 0 || (days === 0 && isOver))) return '昨'
  if (days !== undefined && days > 1) return '期'
  if (clock) return '时'
  return isMorning || (days === 1 && !period) ? '明' : '日'
}

// ---- What people tell beside a request, and get up for

export const CHORE = '接人|接孩子|[做吃买]早[饭餐]|做饭|吃药'
const PLAN =
  `没事|开?(?:[早晚]|家长)?会|加班|考试|面试|出差|体检|复查|抽血|搬家|开学|放学|饭局|约了?人|${CHORE}|` +
  '看(?:球|日出)|降温|下[雨雪]|急?事|第一天|重要'
/** The day begins with these, so 早上六点叫我跑步 asks for the wake call. 八点叫我吃药 doesn't. */
const START =
  '上[早晚夜白]?班|值?[早晚夜]班|上学|早(?:读|课|操|自习)|上?网?课|出门|出发|旅[游行]|爬山|送[孩娃]子?|跑步|晨[跑练]|锻炼|健身|遛(?:弯儿?|狗)|赶?(?:飞机|火车|高铁|大巴|班车|早班机|早市)|机场|医院|学校|公司|单位'
const ACTIVITY = `(?:${START}|${PLAN})`
const FREE_DAY = '不用?(?:上班|上课|上学)|没早?[课班]|[轮调倒补]休|休[息班假]|歇[班着]|放假|请假|周末'
const STATE =
  '(?:太|好|很|真|有点)?(?:困|累|忙|冷|热|饿|难受)[死坏]?|睡不着|没睡[好醒]?|(?<!我)[早晚]点?睡|睡[过得][头死沉晚少]|[多补]睡会儿?|睡懒觉|没起来|起晚|喝多|熬夜|早点?起|觉少|今?天太晚'
const WORRY =
  '(?:怕|又|可|千万|别|不?要|让我|容易|不然|否则|省得|免得)*(?:迟到|起不来|误[点机车了]|睡过头?|来不及|赶不上|挨骂)|怕?忘[了记]?(?!.{0,2}提醒)[^，。□]{0,8}'
const GOES_TO_BED = '(?<!(?:提醒|催)我该?)(?:先|准备|洗洗|去)*(?:睡觉?|躺下|上床|洗澡|忙)去?[了啦]|去洗澡'
/** How to call, or be quiet until then: it changes nothing about the time. */
const TONE = [
  '(?:别|不要|甭)再?(?:(?:[吵烦]|打扰)(?:我|(?=[了，]|$))|说话|出声|催我(?=[了吧啊，]|$))|(?:让我)?安静(?:点儿?|些|一?会儿?|一下)|闭嘴|不说',
  // 轻一点, 叫得大声点, 声音小点, 音量别太大
  '(?:[叫喊响]得?)?(?:轻|小声?|大声?|温柔|柔和|慢|响|久)一?点儿?声?',
  '(?:声音|音量|动静|铃声)(?:(?:别|不要)?太?[大小轻响])一?点?儿?',
  '(?:轻轻|温柔|慢慢|轻声|用力|好好|使劲)地?(?:(?<!□.{2,3})[叫喊](?=，|$))?',
  '一定要叫醒我|(?<!□[你您]?)多叫[我几]*[遍次声]|(?<=，)叫[一两几][遍次声]就[行好]|[太那]么?大声',
  // 别叫得太急, 不要叫好几遍, 别吵着宝宝. 别太早 is about the time.
  '(?:别|不[要用])(?:[叫喊响]?得?(?:太|[那这]么|好几)[^早晚快提，□]{1,3}|(?:一直|老是?)[叫喊响]|[吵吓惊][^，□]{1,6})',
].join('|')

// ---- The words of errands

const BEDTIME_NAME =
  '(?:睡觉?|睡前|上床)的?(?:提醒(?!我)|闹[钟铃]|时间)|[叫喊催]我(?:睡觉?|上床)的(?:[那这][个条](?:提醒|闹[钟铃])?|提醒|闹[钟铃])'
/** Behind it the clause holds no other word. */
const ENDS = '(?=[吧啊哈呗哦呀]*(?:[，,。！!；;]|$))'
const CALL =
  '(?:[叫喊唤催]|招呼|吆喝)(?:一[下声])?醒?[我俺咱](?:们(?:[^，□]{0,3}(?:[两三四五六几][个口]人?|[俩仨]))?|俩)?(?:[一两几][下声次遍]|醒)?|把[我俺咱][们俩]?都?(?!吵)[叫喊弄]?(?:起来|醒)?|叫醒|[弄摇]醒[我俺咱]|(?<!就)[叫喊](?=[了吧，。！!]|$)|(?<=□[你您可得要再就给我]{0,4})闹[我俺]'
const REMINDS = '(?:别|不要)(?:让[我俺]忘[了记]?|忘[了记]?[让叫][我俺])'
/** What an alarm does, and not what it is for. */
export const OF_RINGING = '(?:一直|老是?|总是?|还在|正在|天天)*(?:响|吵死?人?|烦死?人|讨厌|闹心)(?:个不停|个没完)?'
/** 把叫醒关了. In 叫醒我 it is a call. */
const ALARM_NAME =
  '(?:叫醒|叫早|起床)的?(?:服务|提醒|闹[钟铃]|时间)|闹[钟铃]|叫早|(?<=[把将关停删消掉天日的])叫醒(?![我俺])|(?<=^|，)叫醒(?=[关停删取不])'

/**
 * At each place the first that fits is taken. The signs are the words' own characters, as 叫 for a call, 钟 for the alarm
 * and 提 for a reminder; 眠 is the bedtime reminder, 误 a slip of the tongue, 嫌 a complaint, 因 a reason, and 休 a day off.
 * 旁 changes nothing about a time, but may say that no alarm is to end: 又把闹钟关了.
 */
const WORDS: [sign: string, words: string][] = [
  // A question; 别叫了, said to whoever rings or shouts; 把提醒我遛狗的删了 and 你提醒我了, which ask for no reminder.
  [
    '？',
    '(?<![吗吧么不好行成中了])[？?]|(?<=[删除消掉]了吧?)[？?]|[别甭莫]再?[叫喊](?=[了吧，]|$)|[把将](?=.?提醒我)|谢谢你(?=[^，]{3})|你?提醒我了(?![解结])|[定设]了|[是对]吧(?=$|[，,？?])|再[定设订来开弄加增添上]',
  ],
  // 明天再把闹钟关了 is for later, 六点有闹钟 tells, and 闹钟没问题吧 asks.
  ['？', '(?<=□)再(?=[把将关删取])|有(?=个?闹[钟铃])|(?<=(?:^|[，,卷])闹[钟铃])(?:没问题|可以|[行成])[吗么吧]'],
  ['，', '[，,。！!？?；;]+|…+|然后|顺便|另外|[哦啊]?对了|(?:这会儿|现在)先?(?=[给来帮点])'],
  ['，', '(?<!^|，)(?:哎[呀哟]|唉)|了(?=□+(?!□|的闹)|[把将]|[你您]?[帮替给]我|[你您]记)'],
  // 开会的闹钟 and 吃药闹钟 are no wake call.
  ['名', `(?<=(?:^|[，把])${ACTIVITY}|${ACTIVITY}的)闹[钟铃]`],
  ['眠', BEDTIME_NAME],
  ['钟', ALARM_NAME],
  // 两点别让我忘了取车, 九点别忘了让我吃药
  ['提', `(?<=^|□|，)(?:${REMINDS})|(?:别|不要)让[我俺]忘[了记]?${ENDS}`],
  // 帮我记着，钥匙在鞋柜里, and not 十二点半抢票，帮我记着，别忘了
  ['记', '[你您]?[帮替给]我记[着住][，,：:](?=[^，]{4})(?![你别只但不]|我(?<=□.*)|[^，]*(?:[叫喊]|提醒))'],
  // 十二点半抢票，响一下就行
  ['提', '(?<=^|，)[你您]?[帮替给]我?记[着住]点?儿?[喽了啊]?(?=，|$)'],
  ['提', '(?<=^|，|□[你您可得要再就给我]{0,4})[响吱][一两几]?[下声]'],
  ['提', `[你您]?提醒[我俺](?:一[下声]|下${ENDS})?|提醒一下我?|[定设加]个?提醒`],
  // 半小时后提醒关火, 九点给我提个醒. 提醒孩子 is for others.
  ['提', `(?<=□|记得)(?:提醒(?![我俺你他她它大了过的]|${RELATIVE})|(?:提示|通知)[我俺])|提个醒`],
  [
    '记',
    '帮我记(?=□)|(?:[你您]?[帮给替]我|[你您])?记(?:(?:一下|下来|下(?!来))[，,：:]?|着点(?:儿|(?=□))|[住着个](?!，|点儿?$|$))(?![了吗没就])|备忘(?:一下)?|(?:记得|别忘了)(?=[带买交拿])',
  ],
  // 闹钟别太响 is about the alarm itself.
  ['旁', `(?<!闹[钟铃])(?:${TONE})|又|最近|的?时候|大概|该(?:[叫响][还也就]得?)?|[吧了](?=[？?])`],
  // 把一直响的闹钟关了, 关掉我刚定的闹钟. 我的闹钟停了 tells.
  [
    '',
    `(?:${OF_RINGING}|(?:我?刚[才刚]?|已)[定设加]|[定设]过|(?<=[把将]|[关取删停][掉消]?)我)的(?=闹[钟铃])|新的?(?=闹[钟铃])`,
  ],
  // 九点可得提醒我, 六点你催我出门
  [
    '',
    `(?<=□)(?:[你您]多|[你您可准得要再就狂猛]|一定|必须|千万|记得|再来|想着|照样|[响打]铃|震(?:动|一下)|[给帮]我)+(?=${CALL}|提个?醒|${REMINDS}|[响吱])|(?<=^|，)(?:[你您]?[可就]?得(?=${CALL})|(?:不过|但是?|可是)(?=□))|[你您](?=(?:${CALL})${ENDS}|□)|我(?:想要?|需?要)(?=[你您个]?□|[定设订])|(?<=^|，)[你您](?=每)|${POLITE}`,
  ],
  // 五点叫我我要去钓鱼
  ['行', '(?<=[叫喊催]醒?我|[叫喊]起来)(?:我去|我?(?:还|也|就)?[要得有怕想])(?:起来|[^，□来点买份]){1,12}(?=，|$)'],
  ['因', '(?<=[定设]个?□+的闹[钟铃])[^，□吗没了]{2,8}(?=，|$)'],
  // 七点叫我起床给孩子做早饭
  ['因', '(?<=起[床来])[去做赶送给喂上背写练跑读洗带接][^，□吗怎的了]{1,8}(?=，|$)'],
  // 闹钟七点来不及, 你七点叫我我也起不来
  ['嫌', '(?:(?<=闹[钟铃]□*)会?|(?<=[叫喊]我)我?[也会]+)(?:迟到|起不来|来不及|赶不上)'],
  ['因', [GOES_TO_BED, WORRY, STATE].join('|')],
  ['休', FREE_DAY],
  // 你六点叫我的 tells of a call. Only 不用叫我了 asks for something.
  ['唤', `(?:${CALL})(?=(?:起[来床])?(?:[的了](?!闹|服务)|过(?![去来])|[叫喊]?得))`],
  ['叫', CALL],
  ['响', '(?<=别|不[要用])响(?=[了吧，]|$)'],
  ['起', '起[床来身]|(?<=[叫喊]我)醒来|(?<!从□+)起(?=$|[，了吧□])'],
  ['睡', '(?:早点|上床)*(?:睡觉?|躺下|上床)'],
  ['昨', '刚|上[次回]'],
  ['嫌', '太[早晚]了?|(?<=□)不行'],
  ['听', '[听当记]成了?'],
  ['误', '(?<=，|对了)是(?=□)|不(?:对|是?(?=[，,]))|[说讲]错了?|错了|[哦啊]不|口误|算了|干脆|还是'],
  [
    '定',
    '[改调换挪]整?[到成为]|改(?=□)|(?:推迟?|提前)到|[定设订][置定到成在为上好]?|增加|添加|创建|新建|[来开弄加上](?=[个一])',
  ],
  ['关', '不要(?=闹[钟铃])|取消掉?|(?:先|暂时)?[关停删撤]闭?[掉除]?|去掉|[移清]除'],
  ['别', '别|不[用要必]|不需要|不是|用不着|甭|莫|不(?=[叫喊][我俺]?了)'],
  ['管', '你?[管办](?=，|$)'],
  ['每', '每(?:[天日]|个?月?(?=□))|天天|以后|往后|从今'],
  ['都', '都|全部?|所有'],
  ['行', START],
  ['因', PLAN],
  ['人', `[我俺]?的?(?:${RELATIVE}|老板|领导|客户|同[事学]|朋友|老师)`],
  ['我', '[我俺咱]们?'],
  ['', PARTICLE],
]
const WORD = new RegExp(`${WORDS.map(([, words]) => `(${words})`).join('|')}|[^]`, 'g')

/** These are no times, though the hour of getting up would be one, and so would a weekend's day. */
const NO_TIME = new RegExp(`${BEDTIME_NAME}|${ALARM_NAME}|(?<=天)周末|周末(?=休息)|放假(?=了)|开学|第一天`, 'g')

/** In 到时候再说 it is no time to ring. */
const REFERS = new RegExp(
  `(?:${TOLD_TIME})(?=[你您可得要再记一定，\\s]*(?:[给帮]我|[狂猛])*(?:${CALL}|提个?醒|${REMINDS}|[响吱]))`,
  'g',
)

/** What asks, orders or tells on has one of these. */
const NO_FACT =
  '，,。！!？?；;□我你您了来点加要买讲唱放订查写打拍看帮给叫喊别不只没吃喝吗呢么啥哪谁几多怎谢好太真单账份碗杯串肉排茶饼汤饭'
/** A note goes on to the end of its sentence: 记一下周四十点口腔科，张大夫, 记一下物业欠我工钱，一共三百二. */
const GOES_ON = new RegExp(`(?<=记(?:一?下|[住着])[^。！!？?]*)[，,]+(?=[^${NO_FACT}]{2,}(?:[，,。！!]|$))`, 'g')

export function signsOf(said: string, now: Date): Token[] {
  // Quoted words ask for nothing, and may be what is to be noted.
  const text = coverQuoted(said, PAIRED_QUOTES).replaceAll('□', '※')
  const found = timePhrasesOf(
    text.replace(NO_TIME, (words) => '※'.repeat(words.length)),
    now,
  )
  const refers = [...text.matchAll(REFERS)]
    .map(
      ({ 0: words, index: start }): TimePhrase => ({ start, end: start + words.length, minutesLater: null, ahead: 0 }),
    )
    .filter(({ start, end }) => !found.some((time) => time.start < end && time.end > start))
  const phrases = [...found, ...refers].sort((a, b) => a.start - b.start)
  const tokens: Token[] = []
  let covered = ''
  for (const { start, end } of phrases) covered += text.slice(covered.length, start) + '□'.repeat(end - start)
  covered += text.slice(covered.length)
  // Speech has spaces for marks.
  covered = covered
    .replace(/(?<=[一-龥])(?<![就到成为是])\s+(?=[一-龥□])|(?<=□)\s+(?=[别我不怕要])/g, (gap) =>
      '，'.repeat(gap.length),
    )
    .replace(GOES_ON, (gap) => ' '.repeat(gap.length))
  for (const match of covered.matchAll(WORD)) {
    const start = match.index
    if (match[0] === '□') {
      const time = phrases.find((phrase) => phrase.start === start)
      if (time) tokens.push({ sign: signOfTime(time, now), start, end: time.end, time })
      continue
    }
    const known = match.slice(1).findIndex((words) => words !== undefined)
    const sign = known < 0 ? '？' : WORDS[known]![0]
    if (sign) tokens.push({ sign, start, end: start + match[0].length })
  }
  return tokens
}
