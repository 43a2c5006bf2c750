import { expect, jest, test } from '@jest/globals'
import { screen } from '@testing-library/react-native/pure'
import { AccessibilityInfo } from 'react-native'
import { verifyAlarmPlans } from '@/companion/alarms/alarmPlan/alarmPlan'
import { unchangedLine } from '@/companion/alarms/unchanged'
import { addNote, addPerson, removeNote } from '@/companion/butler/butlerBook'
import { navigator } from '@/services/navigation'
import { tray } from './native/notifications'
import { moveApp, zone } from './native/system'
import { arriveAt, press, see, shownRoute, start, until } from './phone'

const ME = 'u:1'

/**
 * Looks the list up anew on each call, so it can be repeated inside until.
 */
const held = (kind: string) => [...tray.scheduled.values()].filter(({ content }) => content.data?.kind === kind)

test('a wake call set on the screen is one daily schedule, on its channel, with the breakfast button', async () => {
  await start({ member: true })
  navigator.navigate('DoujuanAlarm')
  // From 7:00, one hour less and twice five minutes more give 6:10. The list below must hold a
  // single entry, so each press has to replace the schedule before it.
  await press('减1小时')
  await press('加5分钟')
  await press('加5分钟')
  await see('已记住，到点豆卷叫你。')
  await until(() =>
    expect(held('wake')).toMatchObject([
      {
        content: { title: '豆卷叫你起床', categoryIdentifier: 'doujuan-wake' },
        trigger: { type: 'daily', hour: 6, minute: 10, channelId: 'doujuan-alarm' },
      },
    ]),
  )
  expect(tray.categories.get('doujuan-wake')).toMatchObject([{ identifier: 'order_breakfast' }])
  expect(await verifyAlarmPlans()).toMatchObject({ wake: 'ok', plans: { wake: [{ hour: 6, minute: 10 }] } })
})

test('a wake call whose channel is switched off says so, before and after it is set anew', async () => {
  const OFF = /^「豆卷闹钟」的通知在手机里没打开/
  const read = jest.spyOn(AccessibilityInfo, 'announceForAccessibilityWithOptions')
  moveApp('background')
  tray.off.add('doujuan-alarm')
  moveApp('active')
  await see(OFF)
  expect(read).toHaveBeenCalledWith(expect.stringMatching(OFF), { queue: true })
  // Switching the channel off does not remove a call that is already set. Setting it anew while
  // the channel is off, as below, leaves none.
  expect(held('wake')).toHaveLength(1)

  await press('加1小时')
  await until(() => expect(held('wake')).toEqual([]))
  await see(OFF)

  moveApp('background')
  // The app looks at its channels again when it comes to the front, and the warning must go then
  // without any press.
  tray.off.clear()
  moveApp('active')
  await until(() => expect(screen.queryByText(OFF)).toBeNull())
  await press('减1小时')
  await see('已记住，到点豆卷叫你。')
})

test('a silenced channel still takes the wake call and the note, and both answers say that they will not be heard', async () => {
  const MUTED = /^「豆卷闹钟」在手机里设成了静音/
  // Muted is not the same as off: the reminders are still scheduled, and only the answers change.
  tray.muted.add('doujuan-alarm').add('doujuan-butler')
  await press('加1小时')
  await see(MUTED)
  expect(held('wake')).toHaveLength(1)
  expect(await unchangedLine()).toMatch(/叫你。「豆卷闹钟」在手机里设成了静音/)
  const note = await addNote(ME, { title: '交房租', at: Date.now() + 3_600_000 })
  expect(note).toMatchObject({ reminded: true, reason: expect.stringMatching(/^「豆卷提醒」在手机里设成了静音/) })
  // Must go again, because a later test expects its own note to be the only one.
  await removeNote(ME, note.item.id)

  tray.muted.clear()
  moveApp('background')
  moveApp('active')
  await until(() => expect(screen.queryByText(MUTED)).toBeNull())
})

test('after a journey the app counts with the new time zone', () => {
  moveApp('background')
  // The phone's zone changes while the app is in the background; the engine's zone has to follow
  // on the return.
  zone.phone = 'Europe/Berlin'
  moveApp('active')
  expect(zone.engine).toBe('Europe/Berlin')
})

test('a note is reminded of at its time, and a person every year, also across New Year and on 29 February', async () => {
  const at = Date.now() + 3_600_000
  await addNote(ME, { title: '交电费', at })
  expect(held('butler_note')).toMatchObject([{ trigger: { type: 'date', timestamp: at, channelId: 'doujuan-butler' } }])

  await addPerson(ME, { name: '妈妈', month: 1, day: 2 })
  await addPerson(ME, { name: '爸爸', month: 2, day: 29 })
  // Months count from 0 here, but from 1 in addPerson.
  const yearly = (month: number, day: number) => ({
    trigger: { type: 'yearly', month, day, hour: 10, minute: 0, channelId: 'doujuan-butler' },
  })
  // Each person is reminded of three days and one day ahead. For 2 January that is 30 December and
  // 1 January. 29 February counts as the 28th, which gives the 25th and the 27th, days that exist
  // in every year.
  expect(held('butler_person')).toMatchObject([yearly(11, 30), yearly(0, 1), yearly(1, 25), yearly(1, 27)])
})

test('in the open app only the times that the user set are shown and sound', async () => {
  const set = ['wake', 'bedtime', 'butler_note', 'butler_person', 'doujuan_slim', 'doujuan_sched']
  // The last entry stands for a notification without a kind, which must stay silent too.
  for (const kind of [...set, 'weather', 'stories', 'big_news', 'promo_expiry_reminder', undefined]) {
    const content = { title: '豆卷', body: '到点啦', data: { kind } }
    const rings = set.includes(String(kind))
    // The kind is part of the compared object so that a failure names it.
    expect({ kind, ...(await tray.ring({ identifier: `${kind}`, content, trigger: null })) }).toEqual({
      kind,
      shouldShowBanner: rings,
      shouldShowList: rings,
      shouldPlaySound: rings,
      shouldSetBadge: false,
    })
  }
})

test('a tap on the wake call opens the morning, which is told which call it was', async () => {
  const call = held('wake')[0]!
  tray.tap(call)
  await until(() => expect(shownRoute()).toBe('DoujuanMorning'))
  expect(navigator.getCurrentRoute()?.params).toMatchObject({ notifId: call.identifier })
})

test('the breakfast button takes the wake call out of the tray', async () => {
  const call = held('wake')[0]!
  // Put into the tray by hand, so that there is something for the button to take away.
  tray.shown.set(call.identifier, call)
  tray.tap(call, 'order_breakfast')
  await arriveAt('DoujuanFace')
  await until(() => expect(tray.shown.has(call.identifier)).toBe(false))
})
