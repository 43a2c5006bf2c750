import { cleanUtterance } from '@/companion/language/orderTalk'
import { timeWordsOf, withoutSpans } from '@/companion/language/times/findTimeWords'
import { dayAt } from '@/companion/language/times/moment'
import { bjDateTime } from '@/lib/bjDate'
import { fmtClock } from '@/lib/clock'
import { type Intent, say } from '../reply'

// What day it is and what time, by the phone's clock.

const LEAD = /^(?:[嘿嗨请说报看你我]|[您你]好|麻烦|[帮给跟]我|[能想要]|可以|问一?下?|知道|告诉|显示|查?看?一下)+/
const TAIL = /(?:[吗么呢啊呀吧了啦]|来着|豆卷)+$/

const NOW = '现在|目前|此刻|这会儿|这时候|当地'
const WHAT_TIME = '几点钟?(?:几分)?|(?:标准)?时间(?:是?(?:多少|几点))?|(?<=现在是?)(?:什么|啥)时[间候]'
const ASKS_TIME = new RegExp(`^(${NOW}|)[的是在都]*([^有没够]{0,6}?)(${NOW}|)[的是]*(?:${WHAT_TIME})$`)

const CHINA = new RegExp(
  `^(?:${'中国 国内 北京 河北 山西 辽宁 吉林 黑龙江 江苏 浙江 安徽 福建 江西 山东 河南 湖北 湖南 广东 海南 四川 贵州 云南 陕西 甘肃 青海 内蒙 广西 西藏 宁夏 新疆'.replaceAll(' ', '|')})`,
)

/** Other places in China are known by their weather. Of a place that isn't known, the phone's clock is no wrong answer. */
const tellTime: Intent = async ({ text, phone: { now, isoOf }, forecastOf }) => {
  const asked = cleanUtterance(text).replace(TAIL, '')
  const [isAsked, before, place = '', after] = ASKS_TIME.exec(asked.replace(LEAD, '')) ?? []
  if (isAsked === undefined) return null
  const clock = fmtClock(now.getHours(), now.getMinutes())
  // 你那边, 这个城市
  if (!place || /^(?:这|那[边里儿])/.test(place)) return say('clock', [`现在 ${clock}。`])
  const isInChina = CHINA.test(place) || (await forecastOf(place))
  if (isInChina) return say('clock', [`北京时间 ${bjDateTime(isoOf(now)).slice(-5)}。`])
  const isNow = before || after || /几点钟?[了啦]/.test(text)
  return !!isNow && say('clock', [`我只看得见你手机上的钟：${clock}。`])
}

const DAY = new Intl.DateTimeFormat('zh-CN', { dateStyle: 'full' })
const WHICH_DAY = /几[号日月]|(?:星期|周|礼拜)几|日期|年月日|什么月/
/** 明天是哪一天, 今天是不是周三 */
const ABOUT_DAY = /[几哪]|什么|多少|是不是/
const OF_A_DAY =
  /^(?:现在|今年|这个?月|[是的在]|不是|日期|年月日|什么(?:日子|时候|月份)?|几月份?|多少号?|几[号日]|(?:星期|周|礼拜)几|哪一?[天年])*$/

/** 今天几号, 下周二是几号, 二十二号是星期三吗. The names of feasts say no date. */
const tellDay: Intent = ({ text, phone: { now } }) => {
  const spoken = cleanUtterance(text)
  const asked = spoken.replace(TAIL, '').replace(LEAD, '')
  const found = timeWordsOf(asked, now)
  const [{ days, clock, period, minutesLater } = { days: 0 }] = found
  const rest = withoutSpans(asked, found)
  const isAsked =
    WHICH_DAY.test(rest) || (found.length > 0 && ABOUT_DAY.test(rest)) || (found.length > 1 && /吗$/.test(spoken))
  if (!isAsked || !OF_A_DAY.test(rest) || days == null || clock || period || minutesLater) return null
  return say('clock', [`${days ? '那天' : '今天'}是${DAY.format(dayAt(now, days))}。`])
}

export const CLOCK: Intent[] = [tellTime, tellDay]
