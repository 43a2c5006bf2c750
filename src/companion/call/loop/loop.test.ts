import { expect, test } from 'vitest'
import { LINE_MS } from '@/companion/turn/turn.testing'
import { sayLine } from '@/services/speaking/sayLine'
import { speech } from '@/services/speaking/speech'
import { openCall } from '../call.testing'

const GREETING = '我是豆卷，草原来的。说吧，想吃啥？'

test('greeting, cue, utterance, answer, cue: also on a silenced chat, and no file stays', async () => {
  const app = await openCall()
  app.chat.toggleSilent()
  await app.dial()
  expect(app.spoken).toEqual(['♪', '♪', GREETING, '♪'])
  await app.utter('来一份羊肉焖面')
  expect([app.state().indicator, app.captions().aiSubtitle]).toEqual(['hearing', ''])
  await app.untilIt('speaking')
  expect([app.mic.open, app.mic.files.size]).toEqual([false, 0])
  await app.until(() => app.mic.open)
  expect(app.asked('/api/chat-stream')).toMatchObject([{ audio: btoa('file://cache/1.m4a'), format: 'm4a' }])
  expect(app.captions()).toMatchObject({ userSubtitle: '来一份羊肉焖面', showsBasket: true })
  expect([app.lines()[0], app.spoken.at(-1)]).toEqual(['>来一份羊肉焖面', '♪'])
})

test('a cough sends nothing, and a long silence begins a new recording', async () => {
  const app = await openCall()
  await app.dial()
  await app.utter('咳', 300)
  await app.wait(46_000)
  expect([app.asked('/api/chat-stream'), app.state().indicator]).toEqual([[], 'listening'])
  expect([...app.mic.files]).toEqual(['file://cache/2.m4a'])
})

test('muting closes the microphone; unmuting opens it only when the word is the user’s', async () => {
  const app = await openCall()
  await app.dial()
  await app.utter('半句话', 600)
  app.call.toggleMute()
  await app.wait(3000)
  expect([app.mic.open, app.mic.files.size, app.asked('/api/chat-stream')]).toEqual([false, 0, []])
  app.call.toggleMute()

  await app.utter('你会什么？')
  for (const during of ['thinking', 'speaking'] as const) {
    await app.untilIt(during)
    const { made } = app.mic
    app.call.toggleMute()
    app.call.toggleMute()
    await app.wait(150)
    expect([app.mic.made, app.state().indicator]).toEqual([made, during])
  }
  app.call.toggleMute()
  await app.untilIt('listening')
  await app.wait(1000)
  expect([app.mic.open, app.spoken.at(-1) === '♪']).toEqual([false, false])
  app.call.toggleMute()
  await app.until(() => app.mic.open)
})

test('a line that starts closes the way back to listening; a tap on the speaker opens it at once', async () => {
  const app = await openCall()
  await app.send('语音通话')
  await app.until(() => app.spoken.length === 4)
  app.chat.speak('一。')
  await app.wait(LINE_MS + 300)
  expect(app.mic.made).toBe(0)

  app.chat.speak('二。')
  app.call.interruptCallSpeech()
  await app.wait(200)
  expect([app.mic.open, app.state().indicator]).toEqual([true, 'listening'])
  app.chat.speak('三。')
  await app.wait(200)
  expect(app.mic.open).toBe(false)
})

test('what another voice of the app says is not recorded, and the call listens again after it', async () => {
  const app = await openCall()
  await app.dial()
  await app.until(() => app.mic.open)
  app.mic.level = -20
  for (const line of ['取餐号 A07，', '你的餐好了，', '取餐口见'])
    await app.through(sayLine(line, { owner: 'pickup' }).done)
  app.mic.level = -60
  await app.wait(2000)
  expect([app.asked('/api/chat-stream'), app.state().indicator]).toEqual([[], 'listening'])
  expect([app.mic.open, [...app.mic.files]]).toEqual([true, ['file://cache/2.m4a']])
})

test('the cue comes behind a number that follows the answer', async () => {
  const app = await openCall()
  await app.dial()
  await app.utter('你会什么？')
  await app.untilIt('speaking')
  await app.until(() => !speech.isSounding())
  const lines = ['取餐号 A07，', '你的餐好了，', '取餐口见']
  for (const line of lines) await app.through(sayLine(line, { owner: 'pickup' }).done)
  await app.until(() => app.mic.open)
  expect(app.spoken.slice(-4)).toEqual([...lines, '♪'])
})

test('a recording that can’t be read is deleted too, and the call listens again', async () => {
  const app = await openCall()
  await app.dial()
  app.mic.mishap = 'read'
  await app.utter('你好')
  await app.until(() => app.mic.made === 2)
  expect([app.captions().aiSubtitle, app.mic.files.size]).toEqual([expect.stringMatching(/^网络打了个盹/), 1])
})

test.each([
  [{ level: null }, 'ptt', '这台手机不支持自动听音，按住下面的按钮跟我说吧。'],
  [{ mishap: 'prepare' }, 'text', '麦克风起不来(录音没能开始)，先用打字吧'],
  [{ mishap: 'record' }, 'text', '麦克风起不来(录音没能开始)，先用打字吧'],
])('a microphone with %o ends the call, and the chat says why', async (fault, inputMode, line) => {
  const app = await openCall()
  Object.assign(app.mic, fault)
  await app.dial()
  await app.wait(4000)
  expect([app.held(), app.state().inputMode, app.lines()]).toEqual([[], inputMode, [line]])
})
