import { expect, jest, test } from '@jest/globals'
import { setAiConsent } from '@/api/consent'
import { morningAwakeToday } from '@/companion/alarms/wakeTone'
import { pause } from '@/lib/pause'
import { navigator } from '@/services/navigation'
import { played, speaker } from './native/media'
import { tray } from './native/notifications'
import { moveApp } from './native/system'
import { holdBack, press, see, shownRoute, start, textsOnScreen, typeAndPress, until } from './phone'

const tell = (text: string, field = '打字也行') => typeAndPress(field, text, '好')

const wakeCall = () => [...tray.scheduled.values()].find(({ content }) => content.data?.kind === 'wake')!

test('the butler asks for the wake time, sets it, tells the weather and takes an order', async () => {
  await start({ member: true })
  navigator.navigate('DoujuanButler', { ask: 'wake', at: 1 })
  await see('几点叫你？')
  await press('打字')
  await tell('六点半')
  await see(/要不要顺便看下明天的天气/)
  expect(wakeCall().trigger).toMatchObject({ type: 'daily', hour: 6, minute: 30 })
  await tell('好啊')
  await see(/你在哪个城市/)
  await tell('北京')
  await see(/^北京 · 明天：/)
  await tell('来杯奶茶')
  await press('确认买单')
  await until(() => expect(shownRoute()).toBe('Cart'))
})

test('the wake call opens the morning; being up is remembered when it is opened again', async () => {
  tray.tap(wakeCall())
  await see(/^主人早/)
  await see(/^主人，今天/)
  await press('打字')
  await tell('我起来了', '比如：我已经起来了别催')
  await see('好，那我不催了。')
  await until(async () => expect(await morningAwakeToday(wakeCall().identifier)).toBe(true))
  navigator.navigate('DoujuanMorning', { at: 2 })
  await see('今天你已经说过起来了，我不再催。')
})

test('the morning page that is left open overnight begins anew, and greets only whoever opens it, once', async () => {
  const { now } = Date
  const clock = jest.spyOn(Date, 'now')
  const sleepUntil = (day: number) => {
    moveApp('background')
    clock.mockImplementation(() => now() + day * 86_400_000)
  }
  const weatherComes = holdBack('/weather')
  speaker.lasting = true
  played.length = 0

  sleepUntil(1)
  moveApp('active')
  await until(() => expect(textsOnScreen()).not.toContain('今天你已经说过起来了'))
  await pause(300)
  expect(played).toEqual([])
  tray.tap(wakeCall())
  await until(() => expect(played).toEqual([expect.stringContaining(encodeURIComponent('主人早'))]))

  // The tap may also reach the app before that is back in front.
  sleepUntil(2)
  tray.tap(wakeCall())
  await until(() => expect(played).toHaveLength(2))
  moveApp('active')
  await pause(300)
  expect([played.length, speaker.players.size]).toEqual([2, 1])

  speaker.lasting = false
  weatherComes()
  clock.mockRestore()
})

test('with the AI refused an errand is done, and only fixed lines are spoken', async () => {
  await setAiConsent(false)
  played.length = 0
  navigator.navigate('DoujuanButler', { at: 3 })
  await until(() => expect(played.map(decodeURIComponent)).toEqual([expect.stringContaining('今天想让我帮你做点什么')]))
  await press('打字')
  await tell('提醒我后天下午3点给王秀兰还五万块')
  await see(/王秀兰/)
  await tell('王秀兰是谁')
  await see(/^没开豆卷 AI/)
  await until(() => expect(decodeURIComponent(played.at(-1)!)).toContain('没开豆卷 AI'))
  expect(played.map(decodeURIComponent).join()).not.toContain('王秀兰')
})
