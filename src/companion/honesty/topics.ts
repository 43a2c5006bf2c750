import { clausesOf } from '@/companion/language/clauses'
import { hasErrand, partsOf } from '@/companion/language/errands/errands'
import { anyOf } from '@/companion/language/patterns'
import { timePhrasesOf } from '@/companion/language/times/joinTimeWords'
import { ANY_APP, gap, plainly } from './claimWords'

// What a claim can be about. A topic has the name of the tool whose receipt backs it.

const ALARM_WORDS = '(?<!怎么)叫你(?!称)|喊你|[叫喊]醒|起床|闹[钟铃]|睡前提醒|提醒你(睡|上床|躺下|休息)|睡觉'

// 提醒你 with no word of sleeping or waking after it in its clause. Where it stands twice the later one
// decides, so that no part of a clause is searched more than once.
const REMINDS_OF_A_THING = '提醒你(?![^，。！!？?]*?(睡|起床|叫醒|上床|躺下|休息|提醒你))'

/** Topics of one group are named by the same words; `binding.ts` finds out which of them a claim means. */
export const TOPIC_TABLE = [
  {
    topic: 'keep_letter',
    name: '书签',
    group: 'letter',
    words: `书签|这封信${gap(8)}(留住|留好|存好|保存)|[这那]一?封${gap(6)}(留|存|保存|删)|信${gap(4)}(留好|存好|保存|删除|删掉|删了)`,
  },
  { topic: 'set_alarm', name: '闹钟', group: 'alarm', words: ALARM_WORDS },
  { topic: 'cancel_alarm', name: '闹钟', group: 'alarm', words: `${ALARM_WORDS}|不提醒|不叫(?!你称)` },
  {
    topic: 'remember_note',
    name: '记事',
    group: 'note',
    words: `记下了|记事|备忘|别忘|随手记|记好了|替你记着|记下：|${REMINDS_OF_A_THING}`,
  },
  { topic: 'forget_note', name: '记事', group: 'note', words: '忘掉|忘了|删了|删掉|撤了|不要记了|不记了' },
  { topic: 'log_weight', name: '体重', group: 'weight', words: '体重(?!的事)|斤' },
  { topic: 'log_meal', name: '这顿饭', group: 'meal', words: '饭|吃|热量|大卡|蛋白' },
  {
    topic: 'mark_workout_done',
    name: '练完',
    group: 'workout',
    words:
      '练完|练过|跑完|骑完|记录撤掉|运动已录|(运动|锻炼|训练)(已经|也|都)?(完成|做完|做了|结束|记下|记上|记好)|今天的(锻炼|训练|运动)(?!计划)',
  },
  {
    topic: 'today_plan',
    name: '今天的练法',
    group: 'plan',
    words: '训练计划(?!(已经|也|都)?(完成|做完|结束))|今天的计划|计划定好|计划排好|今天练什么|练法|怎么练|今天换轻',
  },
  { topic: 'set_goal', name: '目标', group: 'goal', words: '目标|咱们一起(减脂|练出薄肌|保持)' },
  {
    topic: 'pause_coaching',
    name: '陪练',
    group: 'pause',
    words: '(?<!闹钟.{0,3})暂停|不提了|不叫你称|陪练先?停|先不催',
  },
  { topic: 'resume_coaching', name: '陪练', group: 'resume', words: '恢复陪练|陪练恢复|恢复了|接着陪你|重新开始陪' },
  { topic: 'set_city', name: '城市', group: 'city', words: '城市' },
  { topic: 'get_weather', name: '天气', group: 'weather', words: '天气' },
  { topic: 'phone_sms', name: '短信', group: 'phone', words: '短信' },
  { topic: 'phone_call', name: '拨号', group: 'phone', words: '拨号|拨打|打给' },
  { topic: 'shop_search', name: '购物搜索', group: 'phone', words: '京东|淘宝|拼多多|购物|搜[好到出]' },
  { topic: 'navigate_to', name: '导航', group: 'phone', words: '导航|地图|路线' },
  {
    topic: 'open_app',
    name: '打开 App',
    group: 'phone',
    words: `(打开|开好|开了|拉起)${gap(4)}(微信|抖音|支付宝|京东|淘宝|高德|美团|拼多多|${ANY_APP})|(微信|抖音|支付宝|高德|美团|${ANY_APP})${gap(4)}(打开|开好|开了)`,
  },
  { topic: 'set_address', name: '地址', group: 'address', words: '地址|送到|寄到|收货地|改成.{0,6}[市区路街号]' },
  { topic: 'set_phone', name: '手机号', group: 'number', words: '手机号|电话|号码' },
] as const

type Row = (typeof TOPIC_TABLE)[number]

export interface TopicGroup {
  id: Row['group']
  /** What the user hears the group called: the name of its first topic. */
  name: string
  tools: string[]
  words: RegExp
}

const TOPIC_GROUPS: TopicGroup[] = [...new Set(TOPIC_TABLE.map((row) => row.group))].map((id) => {
  const rows = TOPIC_TABLE.filter((row) => row.group === id)
  return { id, name: rows[0]!.name, tools: rows.map((row) => row.topic), words: anyOf(...rows.map((row) => row.words)) }
})

const ANY_TOPIC = anyOf(...TOPIC_TABLE.map((row) => row.words))

export const topicName = (tool: string): string => TOPIC_TABLE.find((row) => row.topic === tool)?.name ?? '这件事'

/** The weather is looked up by the server: there is nothing for the phone to confirm. */
export const serverOnlyGroup = (group: TopicGroup): boolean => group.id === 'weather'

const REWRITES: [RegExp, string][] = [
  [/城市\s*[也都]?(已经|已)?记[下住好]?[了上]?/g, '城市OK'],
  [new RegExp(`(体重|斤|公斤|体脂)${gap(8)}记(?:[下上住好]了?|了)`, 'g'), '$1已录'],
  [new RegExp(`(练完|运动|跑完|骑完)${gap(6)}记(?:[下上住好]了?|了)`, 'g'), '$1已录'],
]

/** A city, a weight or a workout that was 记下了 must not read as a note. */
export const normalizeClaim = (text: string): string =>
  text.includes('记') ? REWRITES.reduce((now, [words, by]) => now.replace(words, by), plainly(text)) : plainly(text)

/** The groups that a text names, in the table's order. */
export function topicGroupsOf(text: string): TopicGroup[] {
  const normalized = normalizeClaim(text)
  return ANY_TOPIC.test(normalized) ? TOPIC_GROUPS.filter((group) => group.words.test(normalized)) : []
}

const NOTE_GROUP = topicGroupsOf('记事')
/** 以后叫我老板 and 菜好了叫我一声 ask for no wake call. */
const asksToBeCalled = (text: string) =>
  clausesOf(text).some(
    (clause) => /[叫喊][我俺](?![起醒了吧呗啊呀哦嘛呢么吗没不的]|$)/.test(clause) && !/[\d点早闹起醒睡]/.test(clause),
  )
const MEAL_HAD = /[吃喝][了过完的]|[饭餐顿].{0,3}记|热量|大卡/

/**
 * What the words speak of, where they claim nothing: the alarm in 明早七点叫我 and in 闹钟定好了吗. 我不吃辣 tells of no meal that
 * is to be logged.
 */
export function spokenTopics(text: string): TopicGroup[] {
  const kinds = partsOf(text).map(({ errand }) => errand?.kind)
  if (kinds.some((kind) => kind === 'alarm' || kind === 'ask_wake')) return topicGroupsOf('闹钟')
  const others = [asksToBeCalled(text) && 'alarm', !MEAL_HAD.test(text) && 'meal']
  const groups = topicGroupsOf(text.replace(/[我俺]/g, '你')).filter(({ id }) => !others.includes(id))
  if (groups.some(({ id }) => id === 'alarm')) return groups
  if (kinds.some((kind) => kind) || /提醒(?!.?[后厨师店骑])|备忘|本子/.test(text)) return NOTE_GROUP
  return /(?<![日笔书忘])记(?![得性者])/.test(text) ? [...new Set([...groups, ...NOTE_GROUP])] : groups
}

/** The text names a time that is to come: 八点半, 十分钟后, 提前半小时. */
export const namesTime = (text: string, now = new Date()): boolean =>
  timePhrasesOf(text, now).some(
    ({ clock, minutesLater, days }) => (clock !== undefined || minutesLater !== undefined) && (days ?? 0) >= 0,
  )

/** What the gate has to know of the user's words. 我七点起床，几点吃早饭好 asks nothing of the phone. */
export function askOf(said: string) {
  const isForPhone = spokenTopics(said).some(({ id }) => id === 'alarm' || id === 'note')
  const namesKept = isForPhone && /闹[钟铃]|提醒|叫醒|[叫喊][我俺](?!一声)/.test(said)
  return {
    asksPhone: isForPhone || namesTime(said),
    asksOfKept: namesKept && !hasErrand(said),
  }
}

export const hasDeviceTopic = (clause: string): boolean => !topicGroupsOf(clause).every(serverOnlyGroup)

export function hasServerTopicOnly(clause: string): boolean {
  const groups = topicGroupsOf(clause)
  return groups.length > 0 && groups.every(serverOnlyGroup)
}
