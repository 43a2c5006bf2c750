import { beforeEach, describe, expect, test } from 'vitest'
import { phoneReceiptLines, TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { createPhone, exec } from '../phone.testing'
import type { TurnFacts } from '../toolRun'

let phone: ReturnType<typeof createPhone>
let run: Awaited<ReturnType<typeof phone.start>>
let ids = 0

beforeEach(async () => {
  phone = createPhone()
  run = await phone.start()
}, 30_000)

/** One action through the real executor, as its receipt and what is said. */
async function act(tool: string, args: object = {}, result: object = {}, turn: Partial<TurnFacts> = {}) {
  const { receipts, lines, cards } = await run([exec(`a${++ids}`, tool, args, result)], turn)
  return { ...receipts[0], said: lines.join(''), cards }
}

const failed = (words: string) => ({ ok: false, said: expect.stringContaining(words) })

const STRAY = {
  id: 'stray',
  content: { title: '', body: '', data: { kind: 'wake' } },
  trigger: { type: 'daily', hour: 5, minute: 0 },
} as const

describe('set_alarm', () => {
  test.each([
    [{ time: '7:5' }, { time: '07:05' }, '', 'wake 7:5'],
    [{ time: '19:00', time_verified: true }, {}, '明早七点叫我', 'wake 19:0'],
    [{}, { kind: 'bed', time: '22:00' }, '晚上十点提醒我睡觉', 'bed 22:0'],
    [{ kind: 'bed', time: '00:00' }, {}, '晚上十二点提醒我睡觉', 'bed 0:0'],
  ])('%j %j for “%s” is in the phone’s list', async (args, result, text, alarm) => {
    expect(await act('set_alarm', args, result, { text })).toMatchObject({ ok: true, said: '' })
    expect(phone.alarms().join().replace('bedtime', 'bed')).toBe(alarm)
  })

  test.each([
    [{ time: '7' }, {}, '', '没听清几点'],
    [{ time: '25:00' }, {}, '', '没听清几点'],
    [{ time: { hour: 7 } }, {}, '', '没听清几点'],
    [{ time: '07:00' }, { time: '08:00' }, '', '前后写的不是同一件'],
    [{ kind: 'bed', time: '07:00' }, { kind: 'wake' }, '', '前后写的不是同一件'],
    [{ time: '19:00' }, { time_verified: true }, '明早七点叫我', '你说的是早上7点，单子上写的是 19:00'],
    [{ kind: 'bed', time: '12:00' }, {}, '晚上十二点提醒我睡觉', '对不上'],
    [{ time: '22:00' }, {}, '十点提醒我睡觉', '对不上'],
    [{ time: '07:00' }, {}, '改成八点', '你说的是8点，单子上写的是 07:00'],
  ])('%j %j for “%s” is refused', async (args, result, text, words) => {
    expect(await act('set_alarm', args, result, { text })).toMatchObject(failed(words))
    expect(phone.alarms()).toEqual([])
  })

  test('the alarm of an errand does not move the daily call', async () => {
    await act('set_alarm', { time: '07:00' }, {}, { text: '定个七点的闹钟' })
    expect(await act('set_alarm', { time: '09:00' }, {}, { text: '定个九点吃药的闹钟' })).toMatchObject(
      failed('对不上'),
    )
    expect(phone.alarms()).toEqual(['wake 7:0'])
    await act('set_alarm', { time: '07:20' }, {}, { text: '给我一个温柔的闹钟，七点二十' })
    expect(phone.alarms()).toEqual(['wake 7:20'])
  })

  test('whoever has one call has it replaced by the next, and hears so. The morning’s is not lost to an evening’s', async () => {
    await act('set_alarm', { time: '07:00' })
    expect(await act('set_alarm', { time: '07:30' })).toMatchObject({ ok: true, said: '原来每天 07:00 的换掉了。' })
    expect(await act('set_alarm', { time: '20:00' })).toMatchObject(failed('早上7点半就没人叫你了'))
    expect(phone.alarms()).toEqual(['wake 7:30'])
  })

  test('without permission the user hears that, and of an old alarm that will still ring', async () => {
    phone.permitted = false
    expect(await act('set_alarm', { time: '07:00' })).toMatchObject(
      failed('叫醒没定上——手机没给岚禾通知权限，我这会儿叫不了你'),
    )
    phone.scheduled.push(STRAY)
    phone.refuse(/^cancel/)
    expect(await act('set_alarm', { time: '07:00' })).toMatchObject(failed('还有一个05:00的旧闹钟在'))
  })

  test('the service’s word is not enough: the phone’s list must show the time', async () => {
    await act('set_alarm', { time: '06:30' })
    phone.refuse(/^cancel/)
    expect(await act('set_alarm', { time: '07:00' })).toMatchObject({
      ok: true,
      said: expect.stringContaining('还留着一条06:30的旧的没撤掉'),
    })
    phone.refuse(/^scheduled/)
    expect(await act('set_alarm', { time: '07:00' })).toMatchObject(failed('系统里没读到这条计划'))
  })

  test('what went wrong beside the alarm is told, and the alarm counts', async () => {
    phone.refuse(/^set .*wake-tone/)
    expect(await act('set_alarm', { time: '07:00', tone: 'gentle' })).toMatchObject({
      ok: true,
      receipt: { kind: 'wake', time: '07:00', tone: 'unsaved' },
      said: expect.stringContaining('「轻一点」这个叫法手机没存上'),
    })
    phone.scheduled.push(STRAY)
    phone.refuse(/^cancel stray/)
    expect(await act('set_alarm', { time: '07:00' })).toMatchObject({
      ok: true,
      receipt: null,
      said: expect.stringContaining('还留着一条05:00的旧的没撤掉'),
    })
  })
})

describe('set_alarm beside another', () => {
  beforeEach(async () => {
    await act('set_alarm', { time: '07:00' })
    await act('set_alarm', { kind: 'bed', time: '22:00' })
  })

  test.each([
    ['bed', '23:00', ['bedtime 23:0', 'wake 7:0']],
    ['wake', '08:00', ['bedtime 22:0', 'wake 8:0']],
  ])('a new %s call at %s leaves the other, also where the phone refuses to place that anew', async (...row) => {
    const [kind, time, alarms] = row
    phone.refuse(kind === 'bed' ? /^schedule wake/ : /^schedule bedtime/)
    expect(await act('set_alarm', { kind, time })).toMatchObject({ ok: true, receipt: { kind, time } })
    expect(phone.alarms().sort()).toEqual(alarms)
  })

  test('without the permission to notify, the answer names the other one, which is off as well', async () => {
    phone.permitted = false
    expect(await act('set_alarm', { kind: 'bed', time: '23:00' })).toMatchObject(failed('原来的叫醒没能重新排上'))
    expect(await act('set_alarm', { kind: 'bed', time: '23:00' })).not.toMatchObject(failed('叫醒'))
  })
})

describe('cancel_alarm', () => {
  beforeEach(async () => {
    await act('set_alarm', { time: '07:00' })
    await act('set_alarm', { kind: 'bed', time: '22:00' })
  })

  test.each([
    ['wake', '把六点的闹钟关了', false, 2],
    ['wake', '把七点的闹钟关了', true, 1],
    ['all', '把闹钟关了', true, 0],
    ['bed', '睡觉的闹钟关了', true, 1],
    ['bed', '把闹钟关了', false, 2],
    ['wake', '周末休息，取消闹钟', true, 1],
    ['wake', '取消睡前提醒', false, 2],
    ['wake', '睡前那个提醒关掉吧', false, 2],
    ['all', '睡前那个提醒关掉吧', false, 2],
    ['wake', '把吃药的闹钟关了', false, 2],
    ['wake', '明天休息，把闹钟关了', true, 1],
  ])('%s for “%s” goes ahead: %s', async (kind, text, ok, left) => {
    expect(await act('cancel_alarm', { kind }, {}, { text })).toMatchObject({ ok, receipt: ok ? { kind } : null })
    expect(phone.alarms()).toHaveLength(left)
  })

  test('a single call that is still ahead may be meant as well', async () => {
    await act('remember_note', { title: '起来' }, { at: Date.now() + 3_600_000 }, { number: 9000 })
    const off = (number: number) => act('cancel_alarm', { kind: 'wake' }, {}, { text: '闹钟可以关了哈', number })
    expect(await off(9005)).toMatchObject(failed('我先都不动'))
    expect(await off(9001)).toMatchObject({ ok: true, said: expect.stringContaining('不叫你了') })
    expect(phone.alarms()).toContain('wake 7:0')
  })

  test('an alarm that resists is not reported as cancelled', async () => {
    phone.refuse(/^cancel/)
    expect(await act('cancel_alarm')).toMatchObject(failed('闹钟没撤掉'))
  })

  test('a wake call that was lost with the bedtime reminder is told of', async () => {
    phone.permitted = false
    expect((await act('cancel_alarm', { kind: 'bed' })).said).toContain('原来的叫醒没能重新排上')
  })

  test('an alarm is not reported as cancelled when its plan could not be read', async () => {
    run = await phone.start()
    phone.refuse(/^get .*alarm/)
    expect(await act('cancel_alarm')).toMatchObject(failed('闹钟没撤掉'))
    expect(phone.alarms()).toHaveLength(2)
  })
})

describe('notes', () => {
  const book = () => phone.stored('lanhe_butler_v1:guest')
  const tomorrow = () => new Date(Date.now() + 86_400_000).toISOString()

  test('forgetting takes every note and person that holds the word', async () => {
    for (const title of ['买牛奶', '牛奶钱', '交房租']) {
      expect(await act('remember_note', { title }, { at: '2020-01-01T00:00:00Z' })).toMatchObject({
        ok: true,
        said: '',
      })
    }
    await act('remember_note', {}, { person: { name: '牛奶叔', month: 3, day: 8 } })
    expect(book().people).toHaveLength(1)
    expect(await act('forget_note', { title: ' 牛奶 ' })).toMatchObject({ ok: true })
    expect(book()).toMatchObject({ notes: [{ title: '交房租' }], people: [] })
  })

  test('a note holds the user’s own numbers, and is found by the words that the server knows', async () => {
    const title = '老婆身高〔数〕'
    await act('remember_note', { title }, {}, { text: '记一下老婆身高162厘米' })
    expect(book().notes).toMatchObject([{ title: '老婆身高162厘米' }])
    expect(await act('forget_note', { title })).toMatchObject({ ok: true })
    expect(book().notes).toEqual([])
  })

  test('a note whose end the ledger never learnt is there once after its retry, and so is its reminder', async () => {
    const note = [exec('a', 'remember_note', { title: '吃药' }, { at: tomorrow() })]
    await act('remember_note', { title: '吃药' })
    phone.after = (call) => call.startsWith('set lanhe_butler') && phone.refuse(/^set lanhe_exec/)
    await run(note)
    phone.before = phone.after = () => {}
    expect((await run(note)).receipts).toEqual([{ tool: 'remember_note', ok: true, receipt: null }])
    expect([book().notes.length, phone.scheduled.length]).toEqual([2, 1])
  })

  test('a reminder whose answer comes after that to its correction no longer rings', async () => {
    await act('forget_note', { title: '吃药' }, {}, { number: 9002 })
    await act('remember_note', { title: '吃药' }, { at: tomorrow() }, { number: 9002 })
    expect(await act('remember_note', { title: '吃药' }, { at: tomorrow() }, { number: 9001 })).toMatchObject({
      ok: false,
      reason: 'overtaken',
      said: '',
    })
    expect(phone.scheduled).toHaveLength(1)
  })

  test('a wish to forget that is answered late leaves newer reminders alone', async () => {
    await act('remember_note', { title: '吃药' }, { at: tomorrow() }, { number: 9012 })
    expect(await act('forget_note', { title: '吃药' }, {}, { number: 9011 })).toMatchObject({
      ok: false,
      reason: 'overtaken',
      said: '',
    })
    expect(phone.scheduled).toHaveLength(1)
  })

  test('a note without its reminder, or a reminder without its note, is a failure that says so', async () => {
    phone.permitted = false
    expect(await act('remember_note', { title: '吃药' }, { at: tomorrow() })).toMatchObject(
      failed('「吃药」记下了，可是通知没打开'),
    )
    phone.permitted = true
    phone.refuse(/^set lanhe_butler|^cancel/)
    expect(await act('remember_note', { title: '开会' }, { at: tomorrow() })).toMatchObject(
      failed('撤不掉了，到点可能还会响'),
    )
    expect(book().notes).toMatchObject([{ title: '吃药' }])
  })

  test('a reminder whose answer comes after its time is told as a failure', async () => {
    const at = new Date(Date.now() - 60_000).toISOString()
    expect(await act('remember_note', { title: '关火' }, { at }, { text: '两分钟后提醒我关火' })).toMatchObject(
      failed('已经过了，叫不了你'),
    )
  })

  test('a birthday without its reminders is kept, and the user hears that nothing will remind them', async () => {
    phone.permitted = false
    const person = { name: '爸爸', kind: '生日', month: 6, day: 8 }
    expect(await act('remember_note', {}, { person })).toMatchObject(
      failed('记下了，爸爸的生日是6月8号。通知没开，到时候叫不了你。'),
    )
    expect(book().people).toHaveLength(1)
  })
})

test.each([
  ['forget_note', { title: '牛奶' }, {}],
  ['remember_note', {}, {}],
  ['remember_note', {}, { person: { name: '妈妈', month: '三月' } }],
  ['set_city', { city: ['北京'] }, {}],
])('%s %j %j does nothing, and does not count as done', async (tool, args, result) => {
  expect(await act(tool, args, result)).toMatchObject({ ok: false, said: TURN_FAIL_LINE })
})

test('a form of address is confirmed as it is used; a refused one keeps the old', async () => {
  const { petText } = await import('@/companion/mascot/activity')
  expect(await act('set_call', { call: '「小主人」' })).toMatchObject({ ok: true, said: '记住了，以后就叫你小主人。' })
  expect(await act('set_call', { call: '天下第一大英雄' })).toMatchObject(failed('这个称呼没存上'))
  expect(petText('主人早')).toBe('小主人早')
})

test('short replies are switched on with the user’s words, and off only by a plain no', async () => {
  const wishes = () => phone.stored('lanhe_doujuan_style_v1')
  await act('set_pref', { key: 'brief', on: true }, { on: null }, { text: '话说短一点' })
  expect(wishes()).toMatchObject({ guest: { src: '话说短一点' } })
  await act('set_pref', { key: 'brief', on: true }, { on: false })
  expect(wishes()).toEqual({})
  phone.refuse(/^set .*style/)
  expect(await act('set_pref', { key: 'brief' })).toMatchObject(failed('没存上'))
})

test('another app opens in the foreground only', async () => {
  const call = (inBackground: boolean) =>
    act('phone_call', { name: '妈妈' }, { to: 10086 }, { inBackground: () => inBackground })
  expect(await call(true)).toMatchObject(failed('拨号没拉起来，号码是 10086'))
  expect(await call(false)).toMatchObject({
    ok: true,
    receipt: { opened: 'tel:10086', name: '妈妈', to: '10086', app: null },
  })
  expect(phone.opened).toEqual(['tel:10086'])
})

test('a body tool gives its card, and its store’s own words when the phone won’t tell what it wrote', async () => {
  expect(await act('log_weight', { kg: 60 })).toMatchObject({ ok: true, cards: [{ type: 'body.weight' }] })
  phone.after = (call) => {
    if (!call.startsWith('set lanhe_slim')) return
    phone.refuse(/^get lanhe_slim/)
    throw new Error('answer lost')
  }
  expect(await act('log_meal', { what: '面' })).toMatchObject(failed('这顿饭写的时候手机没回准信'))
})

test.each([
  ['phone_call', { to: '13800138000' }, { to: '13900139999' }, 'tel:13900139999', '打给139****9999'],
  ['navigate_to', { place: '公司' }, { place: 'Airport' }, 'dname=Airport', '去Airport'],
  ['open_app', { app: 'wechat' }, { app: 'alipay' }, 'alipays://', '支付宝打开了'],
  ['shop_search', { app: 'meituan', query: '奶茶' }, {}, 'openapp.jdmobile://', '京东搜好了'],
])('%s %j %j is told as what really opened', async (tool, args, result, address, words) => {
  const { receipts } = await run([exec('a', tool, args, result)])
  expect(phone.opened).toEqual([expect.stringContaining(address)])
  expect(phoneReceiptLines(receipts)).toEqual([expect.stringContaining(words)])
})
