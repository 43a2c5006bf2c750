import { cutText } from '@/lib/text'
import { isQuestion, vocabulary } from './accounted'
import { hasBodyNumbers } from './bodyNumbers/bodyNumbers'
import { clauseBefore, clauseFrom, clausesOf } from './clauses'
import { cnToNum, NUMERAL } from './numerals'
import { anyOf } from './patterns'
import { RELATIVE } from './relatives'
import { TIME } from './times/alarmWords'
import { fmtWhen, parseWhen } from './times/when'

// What the butler is asked to keep: notes, people's yearly dates, and the user's city.

export interface ParsedNote {
  title: string
  /** Later than the moment of reading; null for a note without a time. */
  at: Date | null
  /** Times were named, but none could be taken: the answer must say that nothing will ring. */
  unclear?: true
}

export type PersonKind = '生日' | '结婚纪念日' | '纪念日'

export interface ParsedPerson {
  name: string
  kind: PersonKind
  month: number
  /** 1 to 31, whatever the length of the month. */
  day: number
}

export type ButlerIntent = 'note' | 'person' | null

export const BUTLER_ITEMS = Object.freeze([
  { key: 'wake', label: '叫醒', icon: 'alarm', ask: '你说吧，我听着呢。几点叫你？' },
  { key: 'note', label: '随手记', icon: 'notebook-outline', ask: '你说吧，我听着呢。要我记什么？' },
  { key: 'person', label: '重要的人', icon: 'cake-variant-outline', ask: '你说吧，我听着呢。谁的生日？几月几号？' },
  { key: 'weather', label: '天气', icon: 'weather-cloudy', ask: '你说吧，我听着呢。你在哪个城市？' },
] as const)

const TITLE_LENGTH = 60

export const REMIND_LEAD =
  /^(?:请|麻烦)?你?(?:帮我|给我)?(?:提醒我|提醒一下|记一下|记下来?|记[住着]|记个事[儿情]?|备忘|别忘了|别让我忘了|记得(?:提醒我)?)[,，:：\s]*/
const REMIND_WORDS = /(?<!的)提醒我|提醒一下|帮我记|记一下|别让我忘了|别忘了提醒|记得(?:提醒|[带买交去])/
const STOP_REMIND = /(?:别|不要|不用|不许|甭)(?:[再来总老是\s]|[每天]天|一直)*(?:叫醒|叫我|提醒|喊我)/
const PICKUP_TALK = /做好了?就?提醒|出餐|叫号|取餐/
const TASTE_OR_NAME_TALK = /不吃|不要?辣|少辣|过敏|忌口|减[肥脂]|控[糖盐]|低盐|素食|口味|[少无]糖|^(?!.*提醒).*叫我/

/** 你记得我吗 and 记住了 are talk about remembering. */
const SMALL_TALK = /^你?记[得住着下](?:了|(?!.{0,12}提醒).{0,12}(?<![好行以])[吗么])[。！!？?]?$/

/** 谢谢你提醒我, 你昨天提醒我了吗 and 要提醒我什么来着 speak of reminders, and ask for none. */
const ABOUT_REMINDING = anyOf(
  `(?:谢谢?|多谢|(?:多亏|幸亏|亏得|还好|幸好)[^，,。]{0,4}|(?<!那个)谁|昨[天晚]|前天|刚才|上[次回])(?:[叫让]?你|有没有|没有?|是不是|是|又|就|${TIME})*提醒`,
  '(?:没有?|(?<!要)不)提醒我|是提醒我.{0,30}的$|提醒了(?!解)|提醒我(?:了(?!解)|(?:那个)?(?:什么(?!时候)|啥)|[^，,。]{1,8}的那个)|你[^，,。]{0,6}会提醒我|(?<![帮给替让])我(?:[每天]天|老是?|总是?|经常|刚才?|已经|都|又)*提醒我',
)

/** 医生提醒我少吃盐, 他七点提醒我的. But 接孩子提醒我 is a request. */
const SOMEONE_REMINDS = anyOf(
  `(?:^|[，,。！!？?\\s了啊呢吧里说])(?:我[的们家]?)?(?:${RELATIVE}|[他她它]们?|[老小阿][\\u4e00-\\u9fa5]|同[事学]|朋友|领导|班?主任|老师|医生|大夫|护士|邻居|前台|` +
    '别人|有人|医院|学校|幼儿园|公司|单位|物业|社区|银行|手机|短信|微信|通知|群里?|天气预报){1,3}' +
    `(?:[又刚才总常老都也还会]|昨[天晚]|前天|[^，,。]{1,4}的时候|在?(?:[^，,。]?群|微信|电话|短信|消息|会|通知)[里上]|[发打来贴]{1,2}(?:短信|微信|消息|电话|通知|条)来?|${TIME})*提醒我`,
)

const asksForNote = (said: string) =>
  (REMIND_LEAD.test(said) || REMIND_WORDS.test(said)) &&
  ![SMALL_TALK, ABOUT_REMINDING, SOMEONE_REMINDS].some((talk) => talk.test(said))

/** 提醒我五点去拿，算了我自己记着; but 提醒我把账算了 asks for a note. */
const TAKEN_BACK = /(?<![账帐钱])算了(?:没事|吧)?[。！!]?$|提醒.{0,40}[，,。…—\s]算了(?![账帐一])/

/** A weight is for the coach, which asks for consent first; 别提醒我了 asks for the opposite of a note. */
const isNeverKept = (said: string) => !said || hasBodyNumbers(said) || STOP_REMIND.test(said) || TAKEN_BACK.test(said)

const KIND = '生日|结婚纪念日|纪念日'
// In 提醒我的生日 the 我 is the name.
const REMEMBER = `记住|记一下|记下|别忘了|记得|提醒我(?!的|${KIND})|提醒(?=我)`
const LEADING_REMEMBER = new RegExp(`^(?:${REMEMBER})`)
const PERSON_DATE = new RegExp(
  `^(?:(?:请|麻烦)?你?(?:帮我)?(?:${REMEMBER}){1,2}|帮我|你)?[,，]*` +
    `(.{1,12}?)的?(${KIND})[是在：:]?(?:每年)?的?(${NUMERAL})月(${NUMERAL})`,
)

/** 我哥八月八号过生日, 八月八号是我哥生日 */
const DATE_FIRST = new RegExp(
  `(${NUMERAL}月${NUMERAL}[日号])(?:过|是(.{1,8}?)的?)?(${KIND})(?=$|[，,。！!]|你?[帮给]我记|记|别忘)`,
)

const personDateIn = (text: string) =>
  isQuestion(text) ? null : PERSON_DATE.exec(text.replace(/\s/g, '').replace(DATE_FIRST, '$2$3$1'))

export function butlerIntent(text: string): ButlerIntent {
  const said = text.trim()
  if (isNeverKept(said)) return null
  if (personDateIn(said)) return 'person'
  if (PICKUP_TALK.test(said) || TASTE_OR_NAME_TALK.test(said)) return null
  return asksForNote(said) ? 'note' : null
}

const SPOKEN_CORRECTION = /^(.*?)(?:听写|[听写说])?[错岔歪成]了(?:应该)?是(.{1,12})$/

/** In 明天买牛奶听错了是牛肉 the right words replace as many characters at the end of the wrong ones. */
function corrected(title: string): string {
  const [, wrong = '', right] = SPOKEN_CORRECTION.exec(title) ?? []
  return right ? cutText(wrong, Math.max(0, wrong.length - right.length)) + right : title
}

/** The 麻烦你在 of 麻烦你在明天提醒我 goes with it, and so does the 叫我一声 of 九点叫我一声提醒我收衣服. */
const ASKING =
  /(?:(?:麻烦|请)你?|你)?[在到]?\s{0,4}(?:[叫喊]我(?:一[声下])?[，,]?|[帮给]我)?(?:提醒我(?:一下(?!午))?|提醒一下|记一下|可?别忘了)/g
/** What a clause holds beside courtesies. */
const saidIn = vocabulary('晚安|爱你|别忘了')
const POLITE_END = /(?:谢谢[你啦了]?|拜托了?|[好行成中](?:吗|不[好行成中]?)|可以吗|(?<![酒网水])吧|[啊哈哦噢呀吗])+$/
/** 每天 stays: the confirmation tells that the note rings only once. */
const EVERY = /(?:每|隔)(?:[天日晚早年]|.{0,3}(?:小时|钟头|分钟|天)|个?(?:周|星期|礼拜|月)[^\s提]{0,4})\s*$/
/** 交, 去拿 and 给他打电话 say nothing without the words before the request. */
const NEEDS_MORE = /^(?:再?去|把[它他她])?.(?:一下|[上掉回])?$|[他她它]|[这那][个件]?事?$/

/** What is to be done: the words behind the request. Why, and what else there is to tell, stays out. */
function errandIn(text: string, isUnclear: boolean): string {
  const asked = text.search(ASKING)
  if (asked < 0) return text
  const before = text.slice(0, asked)
  const [own = '', ...later] = clausesOf(text.slice(asked).replace(ASKING, '')).filter((clause) => saidIn(clause))
  const errand = own.trim().replace(POLITE_END, '')
  // 记一下这个，我的密码是0923 goes on with what is to be kept.
  const told = later.filter((clause) => !text.includes('提醒') || !/^\s*我|[了的]\s*$/.test(clause))
  if (!errand || NEEDS_MORE.test(errand)) return [before, errand, ...told].join('')
  const when = isUnclear ? clauseBefore(text, asked) : EVERY.exec(before)?.[0]
  return [when, errand, ...told.map((clause) => clause.replace(/^记得/, ''))].join('')
}

/** 上车以后提醒我报平安, 路过超市提醒我买盐: the phone can't tell when that is. */
function hasOccasion(text: string): boolean {
  const asked = text.indexOf('提醒我')
  const before = asked > 0 ? saidIn(clauseBefore(text, asked)) : ''
  return !!before && (!!saidIn(clauseFrom(text, asked + 3)) || /时候?$|[前后]$/.test(before))
}

export function parseNote(text: string, now = new Date()): ParsedNote | null {
  const said = text.trim()
  if (isNeverKept(said) || !asksForNote(said)) return null

  const { at, rest, unclear } = parseWhen(said.includes('提醒我') ? said : said.replace(REMIND_LEAD, '提醒我'), now)
  // 九点提醒我吃药十点提醒我泡脚 asks for two notes.
  if (unclear && said.split('提醒我').length > 2) return null
  const errand = errandIn(rest, !!unclear).replace(/[\s,，。！!？?]/g, '')
  const title = corrected(errand.replace(/^(?:的|我?[要得该])/, ''))
  if (!title || /^[我俺你他她它]们?$/.test(title)) return null
  // Nothing would ring for a time that has passed.
  const isOpen = unclear || (at && at <= now) || (!at && hasOccasion(said))
  return { title: cutText(title, TITLE_LENGTH), at: isOpen ? null : at, ...(isOpen && { unclear: true }) }
}

export function parsePerson(text: string): ParsedPerson | null {
  const [, who = '', kind, monthWords, dayWords] = personDateIn(text) ?? []
  const name = who.replace(/^我的(?=.)/, '').replace(LEADING_REMEMBER, '')
  const month = cnToNum(monthWords)
  const day = cnToNum(dayWords)
  // A lone 的 is what 你的生日 leaves for a name.
  if (!name || name === '的' || !month || !day || month > 12 || day > 31) return null
  return { name, kind: kind as PersonKind, month, day }
}

const WEATHER_TALK = /天气|怎么|什么|今天|明天|下雨|冷不冷|几度/
const NO_ANSWER = /^不|算了|不用了|不知道|不想说|跳过|随便|你猜|好的|谢谢/
/** No place's name holds these: 提醒我买盐, 有点饿了. */
const OTHER_TALK = /[我你吃喝买想帮叫睡饿累困吗]|提醒|记[得住下一]|了$/
const PLACE = /^([\u4e00-\u9fa5]{2,8}?)[市县区]?$/

/** The city of an utterance that is a bare place name; else the empty text. */
export function cityFrom(text: string): string {
  const place = text
    .replace(/[\s，。！？!?,.]/g, '')
    .replace(/^我?(?:住|人|现在)?在/, '')
    .replace(/[呢啊呀吧]$/, '')
    .replace(/的天气$/, '')
  if ([WEATHER_TALK, NO_ANSWER, OTHER_TALK].some((talk) => talk.test(place))) return ''
  return PLACE.exec(place)?.[1] ?? ''
}

export const NO_REMINDER = '没定几点提醒，想定就再说一遍。'

export function noteConfirm({ title, at, unclear }: ParsedNote, format: (at: Date) => string = fmtWhen): string {
  if (!at) return `好，记下了：${title}。${unclear ? NO_REMINDER : ''}`
  // A note rings once. Who said 每天 would rely on it tomorrow as well.
  const once = title.includes('每') ? '只提醒这一次，下回要再跟我说。' : ''
  return `好，记下了，${format(at).replace(' ', '')}提醒你${title}。${once}`
}

export const personConfirm = ({ name, kind, month, day }: ParsedPerson): string =>
  `好，记下了，${name}的${kind}是${month}月${day}号，提前三天和一天提醒你。`

/** For a date that was kept while its reminders could not be set. */
export const personUnreminded = ({ name, kind, month, day }: Omit<ParsedPerson, 'kind'> & { kind: string }): string =>
  `记下了，${name}的${kind}是${month}月${day}号。通知没开，到时候叫不了你。`

export const noteReminderText = ({ title }: { title: string }): string => `主人，该${title}了。豆卷记着呢。`
