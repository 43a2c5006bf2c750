import { anyOf, everyOf } from '../patterns'

// The word lists of `ownerAge.ts`. Runs of small words have a limit, so that no pattern runs away on a long text.

const runOf = (words: string) => String.raw`(?:${words}|\s){0,12}`

const NUMERAL = '[一二两三四五六七八九十]'
/** Whole or not at all: the 3 of 30斤 is no age. */
const AGE = String.raw`(\d{1,3}(?!\d)|${NUMERAL}{1,3}(?!${NUMERAL}))`
const YEARS = String.raw`\s*周?岁`
const UNITS = '[点斤天周个分号月块元米]|公斤|kg|厘米|cm'
const START_MARK = String.raw`[，。,;；！!？?\s]`
const AT_START = `(?<=^|${START_MARK})`

export const AGE_NUMBER = anyOf(String.raw`\d|${NUMERAL}`)
export const AGE_MENTION = anyOf(
  AGE + YEARS,
  String.raw`(?:快要?|马上|将近|差不多|大概|就要|明年|估计)\s*${AGE}(?!\s*(?:${UNITS}))`,
)

/** Speech comes without commas; one belongs behind each of these. */
export const MISSING_COMMA = everyOf(
  '(?:[说报记]岔了|[说报记搞]错了|口误了?|改口了?)(?![，,。！!？?])',
  '岁(?=生日过了|生日已经过了|生日刚过|过完生日|过了生日)',
)

/** Gives 我 or 俺 when it is there, the number, and the 岁 or 了 behind it. */
export const AGE_STATEMENT = everyOf(
  [
    `${AT_START}([我俺]?)${runOf('本人|自己|实际上?|其实|真实|现在|今年|已经|都|刚|满|是|正式|才|真|整')}${AGE}`,
    `(${YEARS}(?![的时起前后]|那[年时会阵]|以前|之前|开始|生日|左右|儿子|女儿)|`,
    String.raw`了(?=$|${START_MARK})|(?=$|${START_MARK})(?!\s*(?:岁|${UNITS})))`,
  ].join(''),
)
/** 我虚岁二十六. */
export const COUNTED_AGE = anyOf(String.raw`${AT_START}[我俺](?:今年|现在)?[实周虚]岁\s*${AGE}`)
export const SOMEONE_SAYS = /[他她说讲]|台词|歌词/

export const QUESTION = /[吗呢么？?]|是不是|算不算|是否/
/** Right before the number: about, soon, not, or a relative's. */
export const NOT_OWN_AGE_NOW = anyOf(
  '(?:快|马上|将近|差不多|大概|应该|可能|估计)[就要]?$',
  '(?:约|就要|明年|后年|过几年|到了)$',
  '(?:不是|不到|没有|没到|不满|哪有)$',
  '[妈爸哥姐弟妹](?:今年|现在)?$',
)
export const OTHER_PEOPLE = /[他她它]|我妈|我爸|朋友|同事|孩子|儿子|女儿|老婆|老公|别人|有人/
/** 我儿子，15岁: the pause doesn't make it the speaker's age. */
export const ENDS_IN_A_RELATIVE = /(?:我[妈爸]|孩子|儿子|女儿|老婆|老公)(?:今年|现在)?[，,]\s?$/

const SPEECH_VERB = '[说讲道]|台词是|歌词是|原话是'
export const SPEECH_AND_COLON = anyOf(String.raw`(?:${SPEECH_VERB})\s*[：:]`)
export const SPEECH_AND_PAUSE = anyOf(String.raw`(?:${SPEECH_VERB}|告诉我)\s*[，,：:]`)
export const ENDS_IN_SPEECH = anyOf(`(?:${SPEECH_VERB})$`)
export const OWNER_SAYS = /^\s*我[说讲]/

// "That was your guess": the age in the text is the companion's, unless the speaker gives one behind these words.

const YOUR_GUESS =
  '是你[说估编念]的|你猜的|你瞎猜|你的推测|你推测|你推的|你估计的|你以为的|不是我[说报]的|没这[样么]报过'
export const DISOWNING = anyOf(
  YOUR_GUESS,
  '(?:我没说|没报)过?(?:年龄|岁数)|还没报|不是我的(?:年龄|岁数)|别人说的|屏幕上的字',
  String.raw`^不是我[，,。！!\s]`,
)
export const DISOWNING_ANCHOR = anyOf(YOUR_GUESS, '不是俺报的')
export const RESTATEMENT = everyOf(
  String.raw`(?:还是|仍然|依然|仍是|其实是?|实际上是|实际是?|本人|今年|现在)\s*${AGE}${YEARS}`,
)

// Corrections.

const MY = '(?:[我俺]的?)?'
const WHICH = '[大二三小表堂亲]?'
const SOMEONE_ELSES = [
  `[讲说指]的是${MY}(?:${[
    '表[哥姐弟妹]|堂[哥姐]|哥哥?|姐姐?|弟弟?|妹妹?|[姑姨][父夫]?|舅[舅妈]?|叔叔?|婶婶|伯[伯父]|妈|爸',
    '大爷|爷爷|奶奶|姥[姥爷]|外[公婆]|邻居|同学|老师|朋友|同事|别人|他|她',
  ].join('|')})`,
  `是${MY}${WHICH}(?:${['[哥姐弟妹妈爸叔姨舅姑爷奶姥]|外婆|外公|孩子|儿子|女儿|老婆|老公', '朋友|同事|同学|邻居'].join(
    '|',
  )})[哥姐弟妹妈父夫婆爷奶姥叔舅]?的(?:岁数|年纪|年龄)`,
  `(?:归|属于)${MY}${WHICH}(?:叔叔?|伯伯?|舅舅?|姑姑?|阿?姨|爷爷|奶奶|[哥姐弟妹妈爸]|朋友|同事|长辈)`,
  '不是[我俺](?!本人|自己|的)',
].join('|')

/** Its first group is there when the correction hands the age to someone else. */
export const CORRECTION = everyOf(
  `(${SOMEONE_ELSES})`,
  '不是[我俺](?:本人|自己)|不对|不认|脑补的?|是你?猜的|你猜的|是你说的|你编的',
  '[说报]岔了|[说报记搞]错了|[念讲]错了?|说反了|口误了?|改口了?|[说报嘴]急了|说快了嘴',
  '舌头(?:打结|拌蒜|打架)|拌蒜了?|嘴瓢|嘴没跟上(?:脑子)?|嘴快了|嘴打滑|嘴滑了',
  '打了?个?磕巴|[磕结]巴了|说秃噜了?|秃噜了|说秃了',
  '顺[口嘴][说报讲]?(?:出去|出来|[报说]错)?了?',
  '按这一?句|记后[边面][这那]?句|按后一句|按后面那?句|按后[边面]|按最后(?:[这那]?(?:个|一?句)|说的)',
  '以?后一句为准|以后[边面]为准|以最后[这那]?(?:个|一?句)?为准|以现在(?:这[个句]?|说的)?为准|(?:现在)?报准了?',
)

const REALLY = '本人|今年|现在|如今|确实|实岁|实足|足岁|周岁|真正|实际|其实'
/** Counts as the speaker's age only behind a correction. */
export const ASSERTIVE_STATEMENT = everyOf(
  String.raw`(?:${REALLY})${runOf(`${REALLY}|虚岁|[我俺是]`)}${AGE}(?:${YEARS})?(?!\s*(?:${UNITS}|[年次]))`,
)
export const NOT_THE_SPEAKER = /[他她妈爸书片歌]|朋友|同事|别人|孩子|电影/
export const THE_SPEAKER = /[我俺]|本人/
