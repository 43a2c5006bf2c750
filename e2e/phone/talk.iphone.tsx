import { expect, test } from '@jest/globals'
import { StackActions } from '@react-navigation/native'
import { act, fireEvent, render, screen } from '@testing-library/react-native/pure'
import { Screen } from 'react-native-screens'
import { applyAlarm, verifyAlarmPlans } from '@/companion/alarms/alarmPlan/alarmPlan'
import { addNote, addPerson } from '@/companion/butler/butlerBook'
import { pause } from '@/lib/pause'
import { audio } from '@/platform/sound/audio'
import { microphone } from '@/platform/sound/microphone'
import { Film } from '@/platform/views/Film'
import { auth } from '@/services/account/auth'
import { GUEST } from '@/services/account/identity'
import { createHoldToTalk } from '@/services/listening/holdToTalk'
import { navigator } from '@/services/navigation'
import { sayLine } from '@/services/speaking/sayLine'
import { films, musicGoesOn, phoneCall, room, session, speaker } from './native/media'
import { tray } from './native/notifications'
import { outside } from './native/outside'
import { moveApp, secrets } from './native/system'
import { control, press, see, shownRoute, start, swipeRight, until } from './phone'

const LONG_ENOUGH_MS = 400

/** Resolves once something could have been said. */
async function holdTalk() {
  const talk = await see('按住说话')
  fireEvent(talk, 'responderGrant')
  await until(() => expect(room.recording).toBe(true))
  expect(musicGoesOn()).toBe(false)
  await pause(LONG_ENOUGH_MS)
  return () => fireEvent(talk, 'responderRelease')
}

/** The system asks the innermost of its screens that says anything of the status bar, and hears nobody else. */
function statusBar() {
  const { statusBarStyle, statusBarHidden } =
    screen
      .UNSAFE_getAllByType(Screen)
      .filter(({ props }) => props.statusBarStyle)
      .at(-1)?.props ?? {}
  return statusBarHidden ? 'hidden' : statusBarStyle
}

test('the first start leads through the splash and the privacy notice, and who deleted the app is signed out', async () => {
  outside.world.members.set('1', { id: '1', name: '牧民8000', phone: '13800138000', points: 20, extra: {} })
  outside.world.sessions.set('of-before', '1')
  secrets.set('lanhe_token', 'of-before')
  await start()
  await see('跳过')
  expect(statusBar()).toBe('hidden')
  await press('跳过')
  await until(() => expect(statusBar()).toBe('dark'))
  await press('同意并继续')
  await see('按住说话')
  expect([auth.getSnapshot().user, secrets.has('lanhe_token')]).toEqual([null, false])
})

test('a press that cuts a spoken line off is recorded and understood', async () => {
  await control('hear', { text: '每天早上七点叫我' })
  speaker.lasting = true
  sayLine('今天有羊肉焖面', { owner: 'chat' })
  await until(() => expect([...speaker.players].some(({ playing }) => playing)).toBe(true))
  speaker.lasting = false

  const lift = await holdTalk()
  expect(room.deaf).toBe(false)
  lift()
  await see('闹钟定好了。每天 07:00 叫你。')
})

test('who presses during a phone call leaves no recording mode behind, under which films stay black', async () => {
  await pause(LONG_ENOUGH_MS)
  const endCall = phoneCall()
  const talk = await see('按住说话')
  // The first press uses up the recorder that was made ready before the call.
  for (const line of ['话说到一半断了，没发出去。再说一遍？', '麦克风起不来，再按一次试试']) {
    fireEvent(talk, 'responderGrant')
    await see(line)
    await until(() => expect(speaker.mode.allowsRecording).toBe(false))
    fireEvent(talk, 'responderRelease')
  }
  endCall()
})

test('a phone call in mid-sentence: the half sentence sets no alarm', async () => {
  await control('hear', { text: '每天早上六点叫我' })
  await holdTalk()
  moveApp('background')
  await see('话说到一半断了，没发出去。再说一遍？')
  moveApp('active')
})

test.each(['lifts', 'stays'])('the same where the phone only rings, and the finger %s', async (finger) => {
  const lift = await holdTalk()
  const endCall = phoneCall()
  if (finger === 'lifts') lift()
  await see('话说到一半断了，没发出去。再说一遍？')
  endCall()
  lift()
})

test('the rest of a telephone number may have corrected it: what was heard of it is not sent', async () => {
  const hold = createHoldToTalk()
  await hold.press()
  const endCall = phoneCall()
  await expect(hold.release()).rejects.toThrow('没录上')
  endCall()
})

test('when all is quiet, other apps may go on with their music', async () => {
  await until(() => expect(session.on).toBe(false))
})

test('the wake call is one daily schedule, which the phone tells by its parts', async () => {
  const wake = [...tray.scheduled.values()].filter(({ content }) => content.data?.kind === 'wake')
  expect(wake).toMatchObject([{ trigger: { type: 'daily', hour: 7, minute: 0 } }])
  expect(await verifyAlarmPlans()).toMatchObject({ wake: 'ok', plans: { wake: [{ hour: 7, minute: 0 }] } })
  navigator.navigate('DoujuanAlarm')
  await see('加1小时')
})

test('a finger that drags something to the right closes no screen', async () => {
  swipeRight()
  await pause(LONG_ENOUGH_MS)
  expect(shownRoute()).toBe('DoujuanAlarm')
})

test('a phone call while a letter is read: play is refused, and then it goes on at its speed', async () => {
  speaker.lasting = true
  const body = { audio: { status: 'ready', url: '/media/letter.wav' } }
  await control('reply', { path: '/api/writing/posts/shoe-stall/audio', body })
  navigator.dispatch(StackActions.push('WritingPost', { id: 'shoe-stall', autoListen: true }))
  await press('1x')
  const reader = () => [...speaker.players].find(({ source }) => source?.uri?.endsWith('letter.wav'))
  await until(() => expect(reader()).toMatchObject({ playing: true, rate: 1.25 }))

  const endCall = phoneCall()
  await press('播放')
  await see('主持人没接上，点播放再试')
  endCall()
  await see('暂停')
  await see(/^AI 朗读 · /)
  await until(() => expect(reader()).toMatchObject({ playing: true, rate: 1.25 }))
  await press('关闭朗读')
  speaker.lasting = false
})

test('on a dark page the status bar is light', async () => {
  act(() => navigator.navigate('WritingMe'))
  await until(() => expect(statusBar()).toBe('light'))
  act(() => navigator.navigate('Menu'))
  await until(() => expect(statusBar()).toBe('dark'))
})

// Last: what is drawn here takes the place of the app.
test('a film that was just begun, or ends, takes no sound from a recording', async () => {
  const { rerender } = render(<Film source={1} muted />)
  await until(() => expect(films.at(-1)).toMatchObject({ playing: true }))
  await audio.setMode({ recording: true, playsInSilentMode: true })
  const recorder = microphone.createRecorder()
  await recorder.prepare()
  recorder.record()
  rerender(<Film source={1} muted playing={false} />)
  rerender(<Film key="next" source={2} muted />)
  await pause(LONG_ENOUGH_MS)
  expect(room).toMatchObject({ recording: true, deaf: false })
  await recorder.stop()
  await audio.setMode({ recording: false, playsInSilentMode: true })
  await until(() => expect(films.at(-1)).toMatchObject({ playing: true }))
})

test('a book full of birthdays leaves room for the daily calls, and says which reminders found none', async () => {
  const people = []
  for (let day = 1; day <= 31; day++) people.push(await addPerson(GUEST, { name: `客人${day}`, month: 5, day }))
  expect(people.at(-1)).toMatchObject({ reminded: false, reason: expect.stringContaining('排满了') })
  // A date that is put right takes the places that it had.
  expect(await addPerson(GUEST, { name: '客人1', month: 6, day: 1 })).toMatchObject({ reminded: true })
  const notes = []
  for (const title of ['交电费', '交房租', '买奶'])
    notes.push(await addNote(GUEST, { title, at: Date.now() + 3_600_000 }))
  expect(notes.at(-1)).toMatchObject({ reminded: false, reason: expect.stringContaining('排满了') })
  for (const wakeHour of [6, 7]) {
    await applyAlarm({ wakeOn: true, wakeHour, bedOn: true })
    expect(await verifyAlarmPlans()).toMatchObject({ wake: 'ok', bed: 'ok' })
  }
  // The daily calls have taken none of the others' places.
  expect(await addPerson(GUEST, { name: '客人1', month: 7, day: 1 })).toMatchObject({ reminded: true })
})
