import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { fmtClock } from '@/lib/clock'
import { parseWake, wakeConfirm } from './wakePlan'

beforeAll(() => void vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 17, 14) }))
afterAll(() => void vi.useRealTimers())

function times(text: string): [wake: string | null, bed: string | null] {
  const plan = parseWake(text)
  if (!plan || plan.off) throw new Error(`no times but ${JSON.stringify(plan)}`)
  const { hour, minute, bed } = plan
  return [hour === null ? null : fmtClock(hour, minute!), bed ? fmtClock(bed.hour, bed.minute) : null]
}

test.each([
  ['明天早上七点叫我起床', '07:00', null],
  ['半夜1点叫我', '01:00', null],
  ['明早七点一定叫我', '07:00', null],
  ['温柔一点，七点叫我', '07:00', null],
  ['明早七点叫我，别叫太大声', '07:00', null],
  ['让我睡到八点再叫我', '08:00', null],
  // Times and evenings that are not the alarm's
  ['我九点上班，七点叫我起床', '07:00', null],
  ['晚上八点有课，明天七点叫我', '07:00', null],
  ['今晚早点睡，七点叫我', '07:00', null],
  ['今晚定个明天七点的闹钟', '07:00', null],
  ['昨晚两点才睡，明早九点叫我', '09:00', null],
  ['明天的会取消了，八点叫我起床', '08:00', null],
  ['八点上课 六点半叫我', '06:30', null],
  ['今天太累了明天九点叫我', '09:00', null],
  ['我妈五点起床，七点叫我起床做饭', '07:00', null],
  ['能七点叫我吗', '07:00', null],
  ['明天考试六点半叫我', '06:30', null],
  ['天天早上六点喊我遛弯儿去', '06:00', null],
  ['明天五点半提醒我起床赶高铁', '05:30', null],
  ['六点五十叫一下我', '06:50', null],
  ['千万六点半叫我', '06:30', null],
  ['七点一刻叫我，六点半起不来', '07:15', null],
  ['七点差十分叫我', '06:50', null],
  // Speech has no commas, and people greet, explain and ask nicely
  ['晚安明早七点叫我', '07:00', null],
  ['我怕睡过头明早七点叫我', '07:00', null],
  ['明天有会把闹钟改到六点半', '06:30', null],
  ['闹钟定七点半吧八点有会', '07:30', null],
  ['明早七点小声点叫我，记住了吗', '07:00', null],
  ['明早七点叫我我先睡了', '07:00', null],
  ['明天调休睡到九点半再喊我', '09:30', null],
  ['早上七点过五分叫我起床', '07:05', null],
  // Second thoughts
  ['七点叫我太早了改成七点半', '07:30', null],
  ['七点叫我哦不七点半', '07:30', null],
  ['不要七点，八点叫我', '08:00', null],
  ['六点半叫我，六点吧', '06:00', null],
  ['取消七点闹钟，改成八点', '08:00', null],
  ['十点半提醒我睡觉，啊不，十点', null, '22:00'],
  ['不是七点，是八点叫我', '08:00', null],
  ['不要七点叫我，八点叫我', '08:00', null],
  ['别七点叫了，改七点半', '07:30', null],
  ['闹钟别定七点了，定七点二十', '07:20', null],
  ['七点不用叫我了八点叫我', '08:00', null],
  ['七点叫我，不对，七点半', '07:30', null],
  ['七点叫我起床，八点，不对，九点', '09:00', null],
  ['6点，不是，6点半叫我起床', '06:30', null],
  ['把七点听成了八点，是七点叫我', '07:00', null],
  ['你听成八点了，七点叫我', '07:00', null],
  ['刚才说的八点是口误，七点叫我', '07:00', null],
  ['晚上十一点睡，改成十二点', null, '00:00'],
  ['晚上十一点睡，改成一点', null, '01:00'],
  ['十二点提醒我睡觉，说错了十一点', null, '23:00'],
  // Bedtimes
  ['十一点提醒我睡觉', null, '23:00'],
  ['每晚十点半提醒我睡觉', null, '22:30'],
  ['今晚一点提醒我睡觉', null, '01:00'],
  ['起床那件事不用你管，晚上十点提醒我睡觉', null, '22:00'],
  ['别设起床闹钟，提醒我晚上十一点睡', null, '23:00'],
  // Both in one breath
  ['明早6点半叫我，晚上11点提醒我睡觉', '06:30', '23:00'],
  ['晚上11点睡觉，明早6点起床，不对，6点半', '06:30', '23:00'],
  ['十一点睡觉，七点起床', '07:00', '23:00'],
  ['十一点睡觉七点起床', '07:00', '23:00'],
  ['七点叫我十一点叫我睡觉', '07:00', '23:00'],
  ['提醒我十点睡觉叫我七点起床', '07:00', '22:00'],
  ['我要睡觉了七点叫我', '07:00', null],
  // What people tell of their day names no bedtime
  ['今天没睡好明早七点叫我', '07:00', null],
  ['中午没睡闹钟改到七点半', '07:30', null],
  ['明早七点叫我，七点半出门', '07:00', null],
])('%s: wake %s, bed %s', (text, wake, bed) => {
  expect(times(text)).toEqual([wake, bed])
})

test.each([
  ['明天不用叫我了', { off: true }],
  ['明早不用叫，谢谢', { off: true }],
  ['取消明天的闹钟', { off: true }],
  ['明天不用叫我，也别提醒我睡觉', { off: true, bedOff: true }],
  ['别提醒我睡觉，明早7点叫我', { off: true, bedOff: true, wakeKeep: true }],
  ['别提醒我睡觉，也别叫太大声', null],
  ['周末休息，取消闹钟', null],
  ['把闹钟关了我想睡懒觉', null],
  ['睡觉不用提醒我', null],
  ['取消睡觉的闹钟', { off: true, bedOff: true, wakeKeep: true }],
  ['起床和睡觉的提醒都关掉', { off: true, bedOff: true }],
  ['不要取消闹钟', null],
  ['以后叫我老板', null],
  ['25点叫我', null],
  ['闹钟响一点', null],
  ['别七点叫我', null],
  ['周二十点叫我', null],
])('%s sets no time', (text, plan) => {
  expect(parseWake(text)).toEqual(plan)
})

test.each([
  // For some days, or in some case
  '周末不用叫我了',
  '六点叫我，周末除外',
  '六点叫我，周六不用',
  '12月25号五点叫我',
  '明天不下雨就六点叫我',
  '下雨就别叫我了',
  '等老公出差回来再把闹钟改回七点',
  '要是下雨，就别叫我了',
  // For someone else, or for something else
  '明天六点叫我爸起床',
  '让我妈六点叫我起床',
  '明天小王六点叫我',
  '取消叫孩子起床的提醒',
  '晚上八点叫我吃药',
  '我睡会儿，三点半叫我',
  '我睡个午觉四点叫我',
  '我去躺一下六点半叫我起来',
  '明天中午睡个午觉，一点半叫我起来',
  '取消闹钟再放首歌',
  '护士长把闹钟关了',
  '家里的音箱六点叫我',
  // For once: the daily call is the morning's
  '我在开会，别叫我',
  '先别叫我',
  '前台明早七点叫我',
  '晚上七点叫我起来吃饭',
  '七点叫我，提醒我八点吃药',
  // Told or asked
  '我今天十点才起床',
  '七点起床，够睡吗',
  '谢谢你六点叫我',
  '今天早上你六点就叫我了',
  '我同事的闹钟定在五点',
  '闹钟关了没',
  '医生说，七点起床',
  '我的手环每天早上七点叫我',
  '半夜别叫我',
  '六点叫我会不会太早',
  '今天早上六点叫我我没起来',
  '早上六点叫我跑步太早了',
  '别叫了，我起来了',
  '孩子不懂事把闹钟关了',
  '我闺女学会自己定闹钟了，六点四十',
  '以前总是六点叫我',
  '七点叫我起得来吗',
  // Taken back, or left open
  '六点叫我……算了，还是照旧',
  '六点叫我，不用了我请假了',
  '把闹钟关了，哎别别，留着',
  '六点或者六点半叫我',
  '明天六点还是六点半叫我好呢',
])('%s changes nothing', (text) => {
  expect(parseWake(text)).toBeNull()
})

test.each([
  ['明早6点半叫我，晚上11点提醒我睡觉', '好，记下了，明早6点半叫你，晚上11点提醒你睡觉。'],
  ['零点叫我', '好，记下了，半夜12点叫你。'],
  ['22:15提醒我睡觉', '好，记下了，晚上10点15分提醒你睡觉。'],
  ['明天不用叫我了', '好，明早不叫你了，睡个懒觉。每天的叫醒会一直关着，要叫再跟我定一次。'],
  ['别再提醒我睡觉了', '好，不提醒你睡觉了，叫醒没动。'],
])('%s is confirmed truly', (text, line) => {
  expect(wakeConfirm(parseWake(text)!)).toBe(line)
})
