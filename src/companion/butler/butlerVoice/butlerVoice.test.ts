import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAiConsent } from '@/api/consent'
import { applyAlarm, peekAlarm } from '@/companion/alarms/alarmPlan/alarmPlan'
import { loadWakeTone } from '@/companion/alarms/wakeTone'
import { getActivityPref, setCity } from '@/companion/mascot/activity'
import { pause } from '@/lib/pause'
import { http } from '@/platform/http'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { butlerVoice, comboVoice, withoutServer } from './butlerVoice'

const REFUSED = new Error('refused')
const WEATHER = { ok: true, today: { pet: '主人，今天晴，别晒着。' }, tomorrow: { main: '小雨' } }

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 4, 3, 12) })
  vi.spyOn(http, 'fetch').mockImplementation(async (url) =>
    Response.json(url.endsWith(encodeURIComponent('北京')) ? WEATHER : { ok: false }),
  )
  localStorage.setItem('browser.notifications.permission', 'granted')
  await setAiConsent(true)
  setCity('')
  await pause(0)
})

afterEach(async () => {
  // The weather notice is placed in the background.
  await pause(5)
  vi.useRealTimers()
  vi.restoreAllMocks()
})

const said = async (text: string) => (await butlerVoice(text))?.line

test('an alarm, the offer, the city, and then tomorrow’s weather there', async () => {
  expect(await butlerVoice('明早7点叫我起床')).toMatchObject({
    line: '好，记下了，明早7点叫你。要不要顺便看下明天的天气？',
    pending: 'weather_offer',
  })
  expect(await butlerVoice('好', { pending: 'weather_offer' })).toMatchObject({ pending: 'city', wantDay: 'tomorrow' })
  expect(await butlerVoice('北京', { pending: 'city' })).toMatchObject({ weather: '北京 · 明天：小雨', pending: null })
  expect((await butlerVoice('今天天气怎么样'))?.weather).toBe('北京 · 今天：今天晴，别晒着。')
})

test('who asks for one later morning hears that the daily call has moved', async () => {
  expect(await said('明早7点叫我起床')).not.toContain('每天')
  expect(await said('明天休息九点叫我')).toContain('明早9点叫你。每天的叫醒都改到这个点了')
  expect(await said('不对，八点')).toContain('明早8点叫你。要不要')
})

test('the call is as soft as the whole sentence asks for', async () => {
  await said('明早七点叫我，轻一点')
  expect(await loadWakeTone()).toMatchObject({ tone: 'gentle', toneNote: '轻一点' })
  await said('明早七点叫我，大声点')
  expect(await loadWakeTone()).toBeNull()
  await comboVoice('明早七点叫我，提醒我买牛奶，声音小点')
  expect(await loadWakeTone()).toMatchObject({ toneNote: '声音小点' })
})

test('while a single call is ahead, an alarm that is to go is that one, or the answer asks', async () => {
  await said('明早7点叫我起床')
  await butlerVoice('半小时后叫我', { alone: true })
  expect(await said('闹钟关了')).toBe('好，今天 12:30 不叫你了。')
  await butlerVoice('半小时后叫我', { alone: true })
  await said('谢谢')
  expect(await said('闹钟关了')).toContain('会响的有今天 12:30、每天 07:00')
  expect(await said('把十二点半的闹钟关了')).toBe('好，今天 12:30 不叫你了。')
  expect(await said('闹钟关了')).toContain('明早不叫你了')
})

test('a correction behind the offer is of the alarm that was just set', async () => {
  await said('明早7点叫我起床')
  await said('晚上十点半提醒我睡觉')
  const correct = (text: string) => butlerVoice(text, { pending: 'weather_offer' })
  expect(await correct('不对，十点')).toMatchObject({ line: expect.stringContaining('晚上10点提醒你睡觉') })
  expect(await peekAlarm()).toMatchObject({ wakeHour: 7, bedHour: 22, bedMinute: 0 })
  await said('六点叫我，十点提醒我睡觉')
  expect(await correct('不对，六点半')).toBeNull()
})

test('a correction of an alarm whose offer is over changes none', async () => {
  await said('明早7点叫我起床')
  const set = vi.spyOn(storage, 'set').mockRejectedValue(REFUSED)
  await said('晚上十点提醒我睡觉')
  set.mockRestore()
  expect(await butlerVoice('不对，八点', { pending: 'weather_offer' })).toBeNull()
  expect(await peekAlarm()).toMatchObject({ wakeHour: 7, bedOn: false })
})

test('a correction behind a reminder moves it, and no other', async () => {
  await said('明早7点叫我起床')
  await said('提醒我明天下午3点交电费')
  expect(await said('不对，四点')).toContain('明天16:00提醒你交电费')
  expect(await said('不对，明天五点提醒我交电费')).toContain('明天17:00提醒你交电费')
  expect(await notifications.scheduled()).toHaveLength(2)
  expect(await peekAlarm()).toMatchObject({ wakeHour: 7 })
  await said('看看菜')
  expect(await said('不对，五点')).toBeUndefined()
  expect(await said('把交电费删掉')).toBe('好，删掉了：交电费。')
})

test.each([
  ['收到', undefined],
  ['取消', undefined],
  ['会员卡', undefined],
  ['天气', '你在哪个城市？说个城市名就行。'],
  ['还有面包', '好，记下了：买牛奶，还有面包。'],
  ['在人民医院', '好，记下了：买牛奶，在人民医院。'],
])('right behind the note 买牛奶, %s gets the answer %s', async (text, answer) => {
  await said('记一下买牛奶')
  expect(await said(text)).toBe(answer)
})

test('a bare time leads to the offer of the weather, too, and can be corrected', async () => {
  await said('定个闹钟')
  await butlerVoice('七点', { pending: 'wake' })
  expect(await said('还是八点吧')).toContain('明早8点叫你')
  expect((await butlerVoice('不用了', { pending: 'weather_offer' }))?.kind).toBe('no')
})

test('a city counts only when it has weather', async () => {
  expect(await butlerVoice('我在火星')).toBeNull()
  expect(await butlerVoice('哈哈', { pending: 'city' })).toBeNull()
  expect(await butlerVoice('几点关门', { pending: 'city' })).toBeNull()
  const unknown = { line: '没找到洛阳的天气。再说一遍，或者说个附近的大城市。', pending: 'city' }
  expect(await butlerVoice('洛阳', { pending: 'city' })).toMatchObject(unknown)
  expect(getActivityPref().city).toBe('')
  expect((await butlerVoice('我在北京'))?.kind).toBe('city')
  expect(getActivityPref().city).toBe('北京')
  expect(await said('把天气删了')).toBe('好，不替你看天气了。')
  expect(getActivityPref().city).toBe('')
})

test.each([
  ['明早8点叫我起床', 'set', '设置没存住'],
  ['关掉闹钟', 'set', '设置没存住'],
  ['关掉闹钟', 'get', '设置没存住'],
  ['关掉闹钟', 'cancel', '还留着一条叫醒没撤掉'],
] as const)('%s, when %s fails, is not confirmed and the old alarm stays', async (text, call, words) => {
  await said('明早7点叫我起床')
  if (call === 'cancel') vi.spyOn(notifications, call).mockRejectedValue(REFUSED)
  else vi.spyOn(storage, call).mockRejectedValue(REFUSED)
  expect(await butlerVoice(text)).toMatchObject({ line: expect.stringContaining(words), mood: 'thinking' })
  expect((await notifications.scheduled()).map(({ trigger }) => trigger)).toMatchObject([{ hour: 7 }])
})

test('an old wake call that resists is named beside the new one', async () => {
  await said('明早7点叫我起床')
  vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)
  expect(await said('明早8点叫我起床')).toMatch(/明早8点叫你.*还留着一条旧的没撤掉/)
  expect((await notifications.scheduled()).map(({ trigger }) => trigger)).toMatchObject([{ hour: 7 }, { hour: 8 }])
})

test('the bedtime reminder goes off alone, and what was never on is said to be so', async () => {
  expect(await said('关掉闹钟')).toBe('本来也没定叫醒，不叫你、也不提醒。')
  await said('明早6点半叫我，晚上11点提醒我睡觉')
  expect(await said('别再提醒我睡觉了')).toBe('好，不提醒你睡觉了，叫醒没动。')
  expect(await peekAlarm()).toMatchObject({ wakeOn: true, bedOn: false })
})

test('what does not plainly end the wake call leaves it, and the answer names its time', async () => {
  await said('明早7点叫我起床')
  const unchanged = '闹钟没动，还是每天07:00叫你。'
  expect(await said('把六点的闹钟关了')).toBe(unchanged)
  expect(await said('明天下雨不用叫我')).toBeUndefined()
  expect(await withoutServer('明天下雨不用叫我', {})).toMatchObject({ line: unchanged })
  expect(await said('把七点的闹钟关了')).toContain('明早不叫你了')
})

test.each(['别再提醒我睡觉了', '晚上10点提醒我睡觉'])(
  'when %s costs the wake call, since notifications are off, the answer says so',
  async (text) => {
    await said('明早6点半叫我，晚上11点提醒我睡觉')
    localStorage.setItem('browser.notifications.permission', 'denied')
    expect(await said(text)).toContain('原来的叫醒没能重新排上')
  },
)

test('a bedtime reminder that is lost beside a wake call that resists is named too', async () => {
  await said('明早6点半叫我，晚上11点提醒我睡觉')
  localStorage.setItem('browser.notifications.permission', 'denied')
  vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)
  const { set } = storage
  const isPlan = (text: string) => text.includes('"bedOn":')
  let saves = 0
  vi.spyOn(storage, 'set').mockImplementation((key, text) =>
    isPlan(text) && ++saves > 1 ? Promise.reject(REFUSED) : set(key, text),
  )
  expect(await said('关掉闹钟')).toMatch(/还留着一条叫醒没撤掉.*原来的睡觉提醒没能重新排上/)
})

test('an alarm that another change overtook is confirmed with its own time', async () => {
  await said('明早7点叫我起床')
  const { schedule } = notifications
  vi.spyOn(notifications, 'schedule').mockImplementationOnce((content, trigger) => {
    void applyAlarm({ bedOn: false })
    return schedule(content, trigger)
  })
  expect(await said('明早8点叫我起床')).toContain('明早8点叫你')
})

test('an alarm that the phone took and does not list is not confirmed, and the old one is not swept', async () => {
  const old = { title: '', body: '', data: { kind: 'wake' } }
  await notifications.schedule(old, { type: 'daily', hour: 6, minute: 0 })
  vi.spyOn(notifications, 'schedule').mockResolvedValue('lost')
  vi.spyOn(notifications, 'cancel').mockRejectedValueOnce(REFUSED)
  expect(await said('明早8点叫我起床')).toContain('闹钟没定上')
  expect(await notifications.scheduled()).toHaveLength(1)
})

test('a note is kept, read out and deleted', async () => {
  await said('提醒我明天下午3点交电费')
  expect(await said('我都让你记了什么')).toMatch(/交电费.+跟我说「把××删了」。$/)
  localStorage.setItem('browser.notifications.permission', 'denied')
  expect(await said('我都让你记了什么')).toMatch(/交电费.+手机没给通知权限/)
  expect(await said('把交电费删掉')).toBe('好，删掉了：交电费。')
  expect(await notifications.scheduled()).toEqual([])
})

test('what may mean several things deletes none, unless all are meant', async () => {
  for (const text of ['妈妈的生日是5月3号', '我的生日是6月8号', '记一下给妈妈买药']) await said(text)
  expect(await said('把妈妈那条删了')).toMatch(/^有好几条像是「妈妈」：给妈妈买药、妈妈的生日/)
  for (const text of ['取消我的会员', '把妈妈删了', '妈妈不要了']) expect(await said(text)).toBeUndefined()
  expect(await said('生日都删掉')).toBe('好，删掉了：我的生日、妈妈的生日。')
})

test('of two notes with one title the day tells which is deleted', async () => {
  for (const day of ['明天', '后天']) await said(`提醒我${day}下午3点开会`)
  expect(await said('把开会那条删了')).toContain('：后天15:00开会、明天15:00开会。')
  expect(await said('取消明天开会的提醒')).toBe('好，删掉了：开会。')
  expect(await said('我都让你记了什么')).toMatch(/后天15:00开会(?!.*开会)/)
})

test('the reminder of an unsaved note that could not be withdrawn is named with its time', async () => {
  vi.spyOn(storage, 'set').mockRejectedValue(REFUSED)
  vi.spyOn(notifications, 'cancel').mockRejectedValue(REFUSED)
  expect(await said('提醒我明天下午3点交电费')).toContain('可是明天 15:00那条提醒已经排在系统里撤不掉了')
})

test('each errand is done as its sentence means it', async () => {
  expect((await comboVoice('提醒我明天九点交表，十点开会'))?.line).toMatch(/明天09:00提醒你交表.*明天10:00提醒你开会/)
  expect((await comboVoice('明早七点叫我，对了，七点半'))?.line).toBeUndefined()
  vi.setSystemTime(new Date(2026, 4, 4, 0, 30))
  expect(await said('明天中午十二点半提醒我吃药')).toBeUndefined()
  expect((await withoutServer('明天中午十二点半提醒我吃药', {}))?.line).toContain('是4号还是5号')
})

test('of several errands those that the caller allows are done, and the rest is named', async () => {
  expect(await comboVoice('明早7点叫我起床，然后提醒我明天下午3点交电费', { only: ['wake'] })).toMatchObject({
    line: expect.stringMatching(/^好，记下了，明早7点叫你。「.*交电费」这件我这会儿办不了/),
    pending: null,
    mood: 'thinking',
  })
})
