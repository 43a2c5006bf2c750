import type { WakeOff, WakePlan } from '@/companion/language/errands/errands'
import { namesOtherAlarm } from '@/companion/language/wakePlan/otherAlarm'
import { speaksOfAlarm } from '@/companion/language/wakePlan/wakePlan'
import { fmtClock } from '@/lib/clock'
import { type Answer, type Asked, claim, exec, type Intent, say, when } from '../reply'

// The daily wake-up call and the bedtime reminder. The phone rings, not the server.

const ASKS_TIME =
  /几点.{0,3}(闹钟|叫我)|闹钟.{0,4}几点|有没有闹钟|闹钟.{0,2}[了着][吗没]|(闹钟|叫我|起床|睡[觉前]的?提醒).{0,6}[办定设](成|好|上|下)了[吗没]/
const GENTLY = /(轻|小声|温柔)一?点|轻轻|轻声/

const CANCELLED = { wake: '闹钟关掉了。', bed: '睡前提醒关掉了。', all: '闹钟和睡前提醒都关掉了。' }

/** The times leave out 闹钟: beside one, the phone would take it for the claim that an alarm was set just now. */
export const timesOf = ({ wake, bed }: Asked['phone']): string =>
  [wake && `${wake} 起床`, bed && `${bed} 睡觉`].filter(Boolean).join('，')

/** Names the alarms as they are: whoever goes to sleep relies on what sounds done. */
function askWhatIsMeant({ text, phone }: Asked, ...lines: string[]): Answer {
  const mayEnd = /睡/.test(text) && !/闹|[叫喊]/.test(text) ? 'bed' : 'wake'
  const times = timesOf(phone)
  // 闹钟改一下, and then 不用了: never mind.
  if (mayEnd === 'wake' && /[改调换挪]|推迟|提前/.test(text) && !/[关停撤删别不]|取消/.test(text))
    return say('alarm', [...lines, times && `每天 ${times}。`, '想几点起？'], { asks: { about: 'wake' } })
  const question = `是要改时间，还是不用${mayEnd === 'bed' ? '提醒' : '叫'}了？`
  return say('alarm', [...lines, times && `每天 ${times}。`, question], { asks: { about: 'wake', mayEnd } })
}

const kindOf = ({ bedOff, wakeKeep }: WakeOff) => (!bedOff ? 'wake' : wakeKeep ? 'bed' : 'all')

export function changeAlarms(asked: Asked, plan: WakePlan): Answer {
  if (plan.off) {
    const { at } = plan
    if (at && asked.phone.wake !== fmtClock(at.hour, at.minute))
      return askWhatIsMeant(asked, '那个点没有每天的叫醒，别的我没动。')
    const kind = kindOf(plan)
    return say('alarm', ['好。', claim('cancel_alarm', CANCELLED[kind])], {
      actions: [exec(asked, 'cancel_alarm', { kind })],
    })
  }
  const { hour, minute, bed } = plan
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
    asks: { about: 'alarm', said: asked.text, was: asked.phone.wake },
  })
}

export const askTime = () => say('alarm', ['想几点起？'], { asks: { about: 'wake' } })

/** What a call that rings once is titled. Only the phone knows when it does. */
export const SINGLE_CALL = '起来'

/** Behind it 改成八点 is of the alarm, and 不用了 of nothing. */
function tellAlarms(phone: Asked['phone']): Answer {
  const times = timesOf(phone)
  const single = phone.notes.some(({ title }) => title === SINGLE_CALL) && '只响一回的在管家的本子上。'
  const daily = times ? `每天 ${times}。` : single ? '没有每天的闹钟。' : '现在没有闹钟。'
  const more = times ? !phone.mayNotify && '可是通知没开，到点响不了。' : !single && '想几点起？'
  return say('alarm', [daily, single, more], { asks: { about: 'wake' } })
}

export const tellTimes: Intent = when(ASKS_TIME, ({ phone }) => tellAlarms(phone))

/** 闹钟还在吧, 有几个闹钟, 闹钟设置. 看情况把闹钟关了 asks for more than the times. */
const ASKS_STATE =
  /(?:[吗没呢]|没有|(?:还?在|响|没问题|[没别]关)吧|设置)$|几个|有没有|是不是|^(?!.*(?:[改调换关停删叫喊]|取消)).*(?:什么|啥|哪些|多少|告诉|[查看列]|确认|我[定设]置?的)/

/** Whoever speaks of the alarm must hear that nothing was done to it. */
export const unclearAlarm: Intent = (asked) => {
  if (!speaksOfAlarm(asked.text)) return null
  if (ASKS_STATE.test(asked.text)) return tellAlarms(asked.phone)
  // 把吃药的闹钟关了, and then 不用了, must not end the wake call.
  if (namesOtherAlarm(asked.text)) return say('alarm', ['这句我没听准，闹钟先不动。', '要删哪条提醒，说它的名字。'])
  return /(别|不要|不用)(取消|关|删)/.test(asked.text)
    ? say('alarm', ['好，我不动它。'])
    : askWhatIsMeant(asked, '这句我没听准，闹钟先不动。')
}
