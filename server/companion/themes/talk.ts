import { askedIn, spokenClauses } from '@/companion/language/asking'
import { sentencesWithMarks } from '@/companion/language/clauses'
import { legacyHeardRoute } from '@/companion/language/homeRoute'
import { writeIntentOf } from '@/companion/language/writeIntent'
import { type Answer, type Asked, action, aside, exec, type Intent, say, when } from '../reply'
import { timesOf } from './alarms'
import { CLOCK } from './clock'
import { catchphrase, putToBed, readLetter } from './habits'
import { noIdea, smallTalkOn } from './smallTalk'

// What the companion says when nothing has to be looked up.

/** What can be tried, card by card. A card holds six rows, and a row some ten characters. */
export const TRIES: Record<string, Record<string, string>> = {
  '吃的喝的': {
    '挑菜': '有什么好吃的',
    '点菜': '来两份手把肉',
    '结账': '买单',
    '预约': '预约早点',
    '红包': '有红包吗',
    '积分': '我有多少积分',
  },
  '过日子': {
    '叫醒': '明早七点叫我',
    '记事': '两分钟后提醒我喝水',
    '天气': '北京明天下雨吗',
    '陪练': '今天练什么',
    '手机': '导航去人民公园',
    '称呼': '叫我老板',
  },
  '找我玩': {
    '见面': '面对面',
    '管家': '打开管家',
    '本事': '教你一个本事',
    '改造': '改我的豆卷',
    '写信': '我想写封信',
    '听信': '听听别人的故事',
  },
}

const showTries = (asked: Asked): Answer =>
  say('help', ['点菜、叫早、记事、看天，我都会一点。', aside(asked, '照着卡片说一句试试。')], {
    actions: Object.entries(TRIES).map(([title, themes]) => {
      const rows = Object.entries(themes).map(([label, text]) => ({ label, value: `「${text}」` }))
      return action(asked, 'notice', { icon: '🐫', eyebrow: '可以这样说', title, rows })
    }),
  })

/** Only the phone knows what came of an action. Its labels go on a card, where they pass for no new claim. */
const tellRecent: Intent = (asked) => {
  const [thing = ''] = /体重|饭|练/.exec(asked.text) ?? []
  const recent = asked.phone.recent.filter(({ label }) => label.includes(thing))
  const last = recent.at(-1)
  if (!last) return null
  const rows = recent.map(({ ok, label }) => ({ label: ok ? '成了' : '没成', value: label }))
  return say('recent', [last.ok ? '刚才那件成了。' : '刚才那件没成，再跟我说一次？'], {
    actions: [action(asked, 'notice', { icon: '📒', eyebrow: '豆卷的本子', title: '刚才办的事', rows })],
  })
}

export const ABOUT_ME: Intent[] = [
  // In a call the phone hangs up at these words, and says the rest itself.
  when(/打字|键盘/, ({ spoken }) => spoken && say('talk', ['好嘞。'])),
  when(
    /你[都还]*(会|能|可以)(帮我)?(做|干)?[点些]?(什么|啥|嘛|哪些)|你是?[干做](嘛|什么|啥)[的用]|你有(什么|啥)用|有(什么|啥|哪些)功能|^(帮助|(教+我|你)*怎么用)/,
    showTries,
  ),
  // 闹钟定好了吗 is no question for the last deed, whatever that was.
  when(
    /刚才.{0,4}(办|[做干]了)(什么|啥|成|好)|^(刚才|那件事?|都|已经?|[帮给]?[你我]|今天的?|[早午晚]?饭|体重|练完)*([办定记设改](成|好|上|下)|[删关]掉?)了[吗没]/,
    tellRecent,
  ),
]

/** 帮我写段主持词, 给我妈写条微信 and 编几句发朋友圈. 写个提醒 is for the notebook, and 写个备注 for the kitchen. */
const ASKS_FOR_PIECE =
  /^(?:豆卷|你|请|快|，|我想)*(?:[帮给替].{1,10}?)?(?:[写编拟]一?[首段篇份封副条个句张几两]|想一?[段条句几])(?!提醒|备[忘注]|笔记|.{0,4}评价)(?!.*[吗？?]$)/
const INTO_A_PIECE = /^(?!.*[不别]).*(?:写成一篇|写点东西|写长文)/

/** 就说新店开业, 提醒大家带伞, 要喜庆点的 */
const TELLS_WHAT = /^(?:就?[说写]|关于|告诉|内容|提醒(?!我)|要(?!.*[份碗杯串盘壶]))/
const CHANGES_TOPIC = /^(?:哦?对了?|另外|还有|顺便)/

/** What is to be written, with all that its sentence says of it, and what else is said. */
export function partPiece(text: string): { piece: string; beside: string } | null {
  const piece: string[] = []
  const others = sentencesWithMarks(text).flatMap((sentence) => {
    const before = piece.length
    return spokenClauses(sentence).filter((clause) => {
      const isOther = CHANGES_TOPIC.test(clause) || (!TELLS_WHAT.test(clause) && askedIn(clause).length > 0)
      const isOfPiece = ASKS_FOR_PIECE.test(clause) || (piece.length > before && !isOther)
      if (isOfPiece) piece.push(clause)
      return !isOfPiece
    })
  })
  if (!piece.length) return null
  // 吵得睡不着 beside it wants no bedtime story, and a weight that the phone has kept no answer.
  const beside = others.filter((said) => legacyHeardRoute(said) !== 'bedtime' && !said.includes('〔体重〕')).join('，')
  return { piece: others.length ? piece.join('，') : text, beside }
}

/** 念首诗 and 把菜单念一遍 want no letter. */
const READS_OTHERS = /念.{0,2}[首诗歌]|菜[单谱]/

const atNight: Intent = (asked) => {
  if (READS_OTHERS.test(asked.text)) return null
  const route = legacyHeardRoute(asked.text.replace(/(?:讲|有什么).{0,9}故事/, '讲个故事'))
  if (route === 'bedtime') return putToBed(asked)
  return route === 'read' ? readLetter() : openEditor(asked)
}

export function write(asked: Asked): Answer {
  const intent = writeIntentOf(asked.text)
  const editor = { route: 'WritingEditor', ...(intent && { params: { ...intent, at: asked.world.now() } }) }
  return say('letter', ['想写就写，我给你铺纸。'], {
    actions: [exec(asked, 'write_letter'), action(asked, 'navigation.open', editor)],
  })
}

export const openEditor: Intent = (asked) =>
  (!!writeIntentOf(asked.text) || legacyHeardRoute(asked.text) === 'letter' || INTO_A_PIECE.test(asked.text)) &&
  write(asked)

export const TALK: Intent[] = [
  atNight,
  ...CLOCK,
  when(/\bhelp\b|what can (you|i)|how (do|does|to)\b/i, showTries),
  when(/上网|查一下|查查|搜一下/, () =>
    say('search', [{ text: '我上网查查。', filler: true }, '没查着，这会儿连不上外面。']),
  ),
]

/** 我睡了，明天让我睡到自然醒 and 晚安，提醒都停了吧: a mere 晚安 would sound as if that were done. */
const OF_THE_MORNING = /明[天早](?!见)|早上|(?<!提)醒|懒觉/
const OF_THE_BOOK = /提醒|备忘|[那这]条/

/** 你会修电脑吗, and by other words what it can do: 你能提醒我吗 */
const ASKS_IF_ABLE =
  /^.{0,4}你[还也都]?(?:会(?![这那告死离走来去忘想变疼难生有被喜爱])|能(?:不能)?[帮替给我]*(?:叫|记|提醒|[点选][菜餐单]|导航)).{0,8}[吗么不]\P{L}*$|你会不会/u

export function smallTalk(asked: Asked): Answer {
  const known = smallTalkOn(asked.text, asked.turn)
  if (!known && ASKS_IF_ABLE.test(asked.text)) return showTries(asked)
  const [first = '', ...more] = sentencesWithMarks(known ?? noIdea(asked.turn))
  return say('talk', [
    first.replace('主人', () => asked.phone.call),
    OF_THE_MORNING.test(asked.text) && !!asked.phone.wake && `每天 ${timesOf(asked.phone)}。`,
    OF_THE_BOOK.test(asked.text) && '本子我没动。',
    aside(asked, more.join('')),
    !!known && catchphrase(asked),
  ])
}
