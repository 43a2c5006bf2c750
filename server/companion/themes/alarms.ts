import { butlerIntent } from '@/companion/language/noteTalk'
import { anyOf } from '@/companion/language/patterns'
import { isAboutAlarms } from '@/companion/language/times/alarmTalk'
import {
  isUnclearWake,
  parseWake,
  readWake,
  type WakeOff,
  type WakeTimes,
} from '@/companion/language/wakePlan/wakePlan'
import { fmtClock } from '@/lib/clock'
import { type Answer, type Asked, claim, exec, type Intent, say, when } from '../reply'

// The daily wake-up call and the bedtime reminder. The phone rings, not the server.

const ASKS_TIME = /几点.{0,3}(闹钟|叫我)|闹钟.{0,4}几点|有没有闹钟|闹钟.{0,2}[了着][吗没]/
const KEEPS = /(别|不要|不用)(取消|关|删)/
const GENTLY = /(轻|小声|温柔)一?点|轻轻|轻声/

/**
 * 十分钟后叫我 and 七点叫我吃药 are meant for once: they are notes. So is 晚上七点半叫我, unless it is one of the daily
 * alarms, which are read first.
 */
export const CALLS_ONCE = anyOf(
  '(过.{1,5}(分钟|小时)|(分钟|小时)[之以]?后).{0,2}[叫喊]我',
  '[点半分刻][叫喊]我(一[声下])?[去吃喝开关拿取收做买接看送带洗交回晒煮倒浇喂锁充还寄下出爬]',
  '^(?!.*(别|不[要用]|还是|就(?!今)|如果|要是|[吗呢？?])).*[点半分刻钟][叫喊]我(一[声下])?([，,。！!]|$)',
)

function set(asked: Asked, { hour, minute, bed }: WakeTimes): Answer {
  const toneNote = GENTLY.exec(asked.text)?.[0]
  const wake = hour !== null && fmtClock(hour, minute ?? 0)
  const bedtime = bed && fmtClock(bed.hour, bed.minute)
  const lines = [
    toneNote && wake ? '好，我轻轻的。' : '好嘞。',
    wake && claim('set_alarm', `闹钟定好了，每天 ${wake} 叫你。`),
    !!bedtime && claim('set_alarm', `每天 ${bedtime} 提醒你睡觉。`),
  ]
  const alarms = [
    ...(wake ? [{ kind: 'wake', time: wake, ...(toneNote && { tone: 'gentle', toneNote }) }] : []),
    ...(bedtime ? [{ kind: 'bed', time: bedtime }] : []),
  ]
  return say('alarm', lines, {
    actions: alarms.map((alarm) => exec(asked, 'set_alarm', alarm)),
    asks: { about: 'alarm', said: asked.text },
  })
}

const askAgain = () =>
  say('alarm', ['这句我没听准，闹钟先不动。', '是要改时间，还是不用叫了？'], { asks: { about: 'wake' } })

/** 提前十分钟 */
const SHIFTS = /^(提前|推[迟后]|再?[早晚])一?点?.{0,4}(分钟|小时|刻钟)?[吧。]?$/
/** All that is said right after a request, to take it back. */
export const NEVER_MIND = /^(算了[，,]?)?((不用|不要|别)(再?[叫喊]我?)?了?|算了)[吧啊]?[。！!]?$/

/** 改成七点 or 算了 right after 明早六点半叫我 */
const correct: Intent = (asked) => {
  const { text, question } = asked
  if (question?.about !== 'alarm') return null
  if (NEVER_MIND.test(text)) {
    const made = readWake(question.said)
    return !!made && !made.off && cancel(asked, !made.bed ? 'wake' : made.hour === null ? 'bed' : 'all')
  }
  if (SHIFTS.test(text)) return askAgain()
  if (isAboutAlarms(text) || !readWake(text)) return null
  const corrected = `${question.said}，不对，${text}`
  const plan = readWake(corrected)
  return !!plan && !plan.off && set({ ...asked, text: corrected }, plan)
}

const CANCELLED = { wake: '闹钟关掉了。', bed: '睡前提醒关掉了。', all: '闹钟和睡前提醒都关掉了。' }

const cancel = (asked: Asked, kind: keyof typeof CANCELLED): Answer =>
  say('alarm', ['好。', claim('cancel_alarm', CANCELLED[kind])], { actions: [exec(asked, 'cancel_alarm', { kind })] })

const kindOf = ({ bedOff, wakeKeep }: WakeOff) => (!bedOff ? 'wake' : wakeKeep ? 'bed' : 'all')

const setOrCancel: Intent = (asked) => {
  const { question } = asked
  // 闹钟先不要了 wants it off as much as 闹钟不要了.
  const text = asked.text.replace(/(先|暂时)(?=[不别])/g, '')
  const wanted = isAboutAlarms(text) || (question?.about === 'wake' && text.length <= 8 && !/一点/.test(text))
  if (!wanted) return null
  const plan = question?.about === 'wake' && !isAboutAlarms(text) ? readWake(text) : parseWake(text)
  if (plan) return plan.off ? cancel(asked, kindOf(plan)) : set(asked, plan)
  if (CALLS_ONCE.test(text)) return null
  if (KEEPS.test(text)) return say('alarm', ['好，我不动它。'])
  // 提醒我明天取消闹钟 is a note for tomorrow: the alarm stays.
  if (!isUnclearWake(text) || butlerIntent(text) === 'note' || !/[叫喊]|闹钟|睡/.test(text)) return null
  return askAgain()
}

/** The lines leave out 闹钟: beside a time, the phone would take it for the claim that one was set just now. */
const tellTimes: Intent = ({ phone: { wake, bed, mayNotify } }) => {
  const times = [wake && `${wake} 起床`, bed && `${bed} 睡觉`].filter(Boolean).join('，')
  if (!times) return say('alarm', ['现在没有闹钟。', '想几点起？'], { asks: { about: 'wake' } })
  return say('alarm', [`每天 ${times}。`, !mayNotify && '可是通知没开，到点响不了。'])
}

export const ALARMS: Intent[] = [when(ASKS_TIME, tellTimes), correct, setOrCancel]

export const askWakeTime = when(/[定设].{0,2}闹钟|[叫喊]我起|叫醒我|明早叫我|^叫早$/, () =>
  say('alarm', ['想几点起？'], { asks: { about: 'wake' } }),
)

/** Whoever speaks of the alarm must hear that nothing was done to it. */
export const unclearAlarm = when(/闹钟/, askAgain)
