import { expect, test } from 'vitest'
import { fmtClock } from '@/lib/clock'
import { fmtWhen } from '../times/when'
import { type Errand, partsOf, type WakePlan } from './errands'

const AFTERNOON = new Date(2026, 11, 17, 14)
const NIGHT = new Date(2026, 11, 17, 22, 30)

function planOf(plan: WakePlan): string {
  if (plan.off)
    return plan.wakeKeep
      ? 'bed off'
      : plan.bedOff
        ? 'both off'
        : plan.at
          ? `off ${fmtClock(plan.at.hour, plan.at.minute)}`
          : 'off'
  const { hour, minute, bed } = plan
  return [hour !== null && `wake ${fmtClock(hour, minute!)}`, bed && `bed ${fmtClock(bed.hour, bed.minute)}`]
    .filter(Boolean)
    .join(' ')
}

function told(errand: Errand, now: Date): string {
  if (errand.kind === 'alarm') return errand.once ? `once ${fmtWhen(errand.once.at, now)}` : planOf(errand.plan)
  if (errand.kind === 'note') return `${errand.note.title} ${fmtWhen(errand.note.at, now)}`.trim()
  return errand.kind === 'delete' ? `-${errand.target}` : errand.kind
}

/** What isn't understood is quoted; what is no sure request ends in a question mark. */
const read = (text: string, now: Date) =>
  partsOf(text, now)
    .map(({ text, errand, isSure }) => (errand ? told(errand, now) + (isSure ? '' : '?') : `「${text}」`))
    .join(' + ')

test.each([
  // The alarms
  ['明早七点叫我起床', 'wake 07:00'],
  ['今天太累了明天九点再叫我', 'wake 09:00'],
  ['明早七点叫我我要开会', 'wake 07:00'],
  ['闹钟改到七点半，明天有会', 'wake 07:30'],
  ['明天不上班，九点叫我', 'wake 09:00'],
  ['十一点提醒我睡觉', 'bed 23:00'],
  ['帮我设一个晚上十点一刻的睡觉提醒', 'bed 22:15'],
  ['早上七点叫我晚上十一点提醒我睡觉', 'wake 07:00 bed 23:00'],
  ['明天不用叫我了', 'off'],
  ['明天休息别叫我', 'off'],
  ['别叫我了', 'off'],
  ['所有闹钟都关掉', 'both off'],
  ['定个闹钟', 'ask_wake'],
  ['闹钟', 'ask_wake'],
  // Second thoughts
  ['七点叫我，不对，七点半', 'wake 07:30?'],
  ['明早六点半叫我，六点吧', 'wake 06:00'],
  ['取消七点的闹钟，改成八点', 'wake 08:00'],
  ['八点不行，就 08:20 吧', 'wake 08:20'],
  // Calls that may be for once, or plans
  ['七点叫我', 'wake 07:00?'],
  ['四点叫我', 'once 今天 16:00?'],
  ['定个两点半的闹钟', 'once 今天 14:30?'],
  ['下午两点一刻叫醒我', 'once 今天 14:15?'],
  ['明天晚上七点叫我跑步', 'once 明天 19:00?'],
  ['周六加班，六点叫我', '「六点叫我」'],
  ['我七点起床', 'wake 07:00?'],
  // Told, asked, for others, or in some case
  ['闹钟关了吗', '「闹钟关了吗」'],
  ['你六点叫我的', '「你六点叫我的」'],
  ['谢谢你六点叫我', '「谢谢你六点叫我」'],
  ['今天早上六点叫我我没起来', '「今天早上六点叫我我没起来」'],
  ['明早七点叫我儿子起床', '「明早七点叫我儿子起床」'],
  ['闹钟七点来不及', '「闹钟七点来不及」'],
  ['闹钟没问题吧', '「闹钟没问题吧」'],
  ['我在开会，别叫我', '「我在开会，别叫我」'],
  ['周末不用叫我', '「周末不用叫我」'],
  ['周末的闹钟取消', '「周末的闹钟取消」'],
  ['明早七点叫我，再定个七点半的', 'wake 07:00 + 「再定个七点半的」'],
  ['明天不用提醒我吃药', '「明天不用提醒我吃药」'],
  ['五月三号是谁的生日', '「五月三号是谁的生日」'],
  ['闹钟不用改', '「闹钟不用改」'],
  ['闹钟不要太早', '「闹钟不要太早」'],
  ['下雨就别叫我了', '「下雨就别叫我了」'],
  ['别叫了', '「别叫了」'],
  ['护士长把闹钟关了', '「护士长把闹钟关了」'],
  ['吃药的闹钟改到八点', '「吃药的闹钟改到八点」'],
  ['开会闹钟九点', '「开会闹钟九点」'],
  // An alarm ends where nothing else is said
  ['明天休息，不用叫我', 'off'],
  ['明天轮休，闹钟关了吧', 'off'],
  ['把催我睡觉的那个关了', 'bed off'],
  ['明天再把闹钟关了', '「明天再把闹钟关了」'],
  ['明天不用叫我了，我请假了', 'off'],
  ['取消明天早上的闹钟，谢谢', 'off'],
  ['能不能把闹钟关了', 'off'],
  ['把六点的闹钟关了', 'off 06:00'],
  ['三点的闹钟取消', 'off 03:00?'],
  ['没课别叫我起床', '「没课」 + off'],
  ['我休息了，把闹钟关了', '「我休息了」 + off'],
  ['把晚上的闹钟关了', '「晚上」 + off'],
  ['明天不用叫我吧？', 'off + 「吧」'],
  ['把闹钟关小点', 'off + 「小点」'],
  ['今早把闹钟关了', '「今早把闹钟关了」'],
  ['明天别叫我迟到', 'off + 「迟到」'],
  // How to call
  ['明早六点半叫我起床，别叫得太急', 'wake 06:30'],
  ['明早八点叫我，声音小点，别吵着宝宝', 'wake 08:00'],
  // Words beside a request that may change it
  ['明早七点叫我，假的', 'wake 07:00 + 「假的」'],
  ['七点叫我，算了', 'wake 07:00? + 「算了」'],
  ['把闹钟关了，哎别别，留着', 'off + 「哎别别，留着」'],
  ['我要走了，明天不用叫我', '「我要走了」 + off'],
  ['八点还是九点叫我', '「八点还是九点叫我」'],
  ['六点叫我，周六不用', 'wake 06:00? + 「周六不用」'],
  ['取消闹钟，十点提醒我睡觉', 'off + bed 22:00'],
  // Reminders
  ['今晚九点提醒我准备明天的材料', '准备明天的材料 今天 21:00'],
  ['提醒我六点订八点的电影票', '订八点的电影票 今天 18:00'],
  ['晚上八点提醒我明天带伞', '明天带伞 今天 20:00'],
  ['明天提醒我三点开会', '开会 明天 15:00'],
  ['明天五点提醒我去机场', '去机场 明天 05:00'],
  ['三点半提醒我叫宝宝起床', '叫宝宝起床 今天 15:30'],
  ['明天三点开会提醒我一下', '开会 明天 15:00'],
  ['每天早上八点提醒我吃药', '每天吃药 明天 08:00'],
  ['快递到了，提醒我晚上八点去拿', '快递到了去拿 今天 20:00'],
  ['车停在B2层，晚上八点提醒我', '车停在B2层 今天 20:00'],
  ['提醒我六点，去接孩子', '去接孩子 今天 18:00'],
  ['提醒我给我妈打电话', '给我妈打电话'],
  ['提醒我喝水', '喝水'],
  ['帮我记着点明天十点去银行', '去银行 明天 10:00'],
  // A time that is open, or past
  ['两点提醒我开会', '开会?'],
  ['睡前提醒我吃药', '睡前吃药?'],
  ['提醒我明天下午五点前交报告', '明天下午五点前交报告?'],
  ['提醒我通知大家明天下午两点开会', '通知大家明天下午两点开会?'],
  ['晚上提醒我明天八点开会', '明天八点开会?'],
  ['明天八点的高铁，九点提醒我交水费', '交水费 今天 21:00?'],
  ['明天下午四点的牙医，提前一小时提醒我', '提前一小时明天下午四点的牙医?'],
  ['面条煮好了，提醒我关火', '关火?'],
  // No reminder of the user's own
  ['提醒我妈吃药', '「提醒我妈吃药」'],
  ['医生提醒我少吃盐', '「医生提醒我少吃盐」'],
  ['昨天你八点提醒我开会了', '「昨天你八点提醒我开会了」'],
  ['明天八点提醒我什么来着', '「明天八点提醒我什么来着」'],
  ['五点提醒我接孩子六点提醒我做饭', '接孩子 今天 17:00 + 做饭 今天 18:00'],
  ['提醒我明天打印合同，要三份', '打印合同 明天 09:00 + 「要三份」'],
  // Notes, dates and deletions
  ['记一下车停在B2层', '车停在B2层'],
  ['记一下「先洗衣服，然后拖地」，明早七点叫我', '「先洗衣服，然后拖地」? + wake 07:00'],
  ['不用再提醒我买牛奶了', '-买牛奶'],
  ['取消明天开会的提醒', '-明天开会'],
  ['那条不用提醒了', '「那条不用提醒了」'],
  ['王姐把我微信删了', '「王姐把我微信删了」'],
  ['把牛奶删了，算了', '-牛奶 + 「算了」'],
  ['今天的提醒都取消，吃药的留着', '-今天 + 「吃药的留着」'],
  ['周末别提醒我', '「周末别提醒我」'],
  ['我妈生日五月二十号，明早七点叫我', 'person + wake 07:00'],
  ['明早七点叫我，来两份手把肉', 'wake 07:00 + 「来两份手把肉」'],
  ['晚上十一点提醒我睡觉，改成十二点', 'bed 00:00'],
  ['七点叫我，下午两点提醒我取快递', 'wake 07:00? + 取快递 明天 14:00'],
])('at 14:00, %s is %s', (said, parts) => {
  expect(read(said, AFTERNOON)).toBe(parts)
})

test.each([
  ['七点叫我', 'wake 07:00'],
  ['四点叫我', 'once 明天 04:00?'],
  ['八点提醒我吃药', '吃药 明天 08:00'],
  ['三点提醒我接孩子', '接孩子?'],
  ['十点提醒我睡觉前把药吃了', '睡觉前把药吃?'],
])('at 22:30, %s is %s', (said, parts) => {
  expect(read(said, NIGHT)).toBe(parts)
})

test('a morning hour that is still ahead is for today', () => {
  const now = new Date(2026, 11, 17, 8, 30)
  expect(read('定个九点的闹钟', now)).toBe('once 今天 09:00?')
  expect(read('明天九点的闹钟', now)).toBe('wake 09:00')
  expect(read('闹钟改到七点', now)).toBe('wake 07:00')
})

test('between midnight and dawn 明天 may be the day that is about to begin', () => {
  const now = new Date(2026, 11, 17, 1)
  expect(read('明早七点提醒我带伞', now)).toBe('带伞?')
  expect(read('18号下午三点提醒我开会', now)).toBe('开会 明天 15:00')
  expect(read('明早七点叫我', now)).toBe('wake 07:00')
  expect(read('明天下午两点叫我起床', now)).toBe('「明天下午两点叫我起床」')
})
