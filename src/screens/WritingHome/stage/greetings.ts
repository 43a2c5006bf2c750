import { goalGreeting } from '@/companion/coach/rules/lines'
import { loadSlim } from '@/companion/coach/slimStore/slimStore'
import { petText, whenLoaded } from '@/companion/mascot/activity'
import { pickAnother } from '@/companion/mascot/pickAnother'
import type { Someone } from '@/services/account/identity'
import { LAST_GREETING_KEY, readMark } from './marks'

export const LINES = {
  morning: [
    '早呀，昨晚睡得好吗？',
    '早！今天要我提醒你什么吗？',
    '主人早，今天天气我帮你看了，出门前问我一声。',
    '早上好，今天有什么安排？说给我听。',
  ],
  noon: ['中午啦，歇一会儿，跟我说说上午怎么样？', '忙了一上午，累不累？', '中午好，有什么想记下来的？按住跟我说。'],
  afternoon: [
    '下午犯困了吧？说给我听，我陪你。',
    '今天心里有事吗？说给我听，或者听听别人的故事。',
    '有什么想记下来的？按住跟我说。',
  ],
  evening: ['回来啦，今天过得怎么样？', '今天有开心的、不开心的，都可以说给我听。', '辛苦一天了，跟我说说吧。'],
  night: ['这么晚还没睡？我在呢，想聊点什么吗？', '夜深了，早点歇着，明天我还在。', '睡不着就跟我说说话吧。'],
} as const

type Slot = keyof typeof LINES

/** On purpose neither the hours of the night look nor those of the moods. */
const SLOTS: [slot: Slot, from: number, before: number][] = [
  ['morning', 5, 10],
  ['noon', 10, 14],
  ['afternoon', 14, 17],
  ['evening', 17, 22],
]

const GOAL_CHANCE = 0.34

export const slotOf = (hour: number): Slot =>
  SLOTS.find(([, from, before]) => hour >= from && hour < before)?.[0] ?? 'night'

/** The lines get the user's form of address first, because the last greeting was stored with it. */
export const pickGreeting = (hour: number, last = '', random = Math.random): string =>
  pickAnother(LINES[slotOf(hour)].map(petText), last, random)

/** Now and then it is about the goal of someone who is being coached. */
export async function greetingFor(user: Someone): Promise<string> {
  const [last, body] = await Promise.all([readMark(LAST_GREETING_KEY), loadSlim(user), whenLoaded()])
  const goalLine = !body.readFailed && Math.random() < GOAL_CHANCE ? goalGreeting(body.profile) : ''
  return petText(goalLine) || pickGreeting(new Date().getHours(), last ?? '')
}
