import { expect, jest, test } from '@jest/globals'
import { fireEvent } from '@testing-library/react-native/pure'
import { pause } from '@/lib/pause'
import { goFace, navigator } from '@/services/navigation'
import { played, speaker } from './native/media'
import { sensorRuns } from './native/motion'
import { tray } from './native/notifications'
import { moveApp } from './native/system'
import { control, holdBack, press, see, shownRoute, start, type, until } from './phone'

async function tell(text: string) {
  await type('打字也行', text)
  await press('好')
  await see(`你：${text}`)
}

test('words that come with the route are answered, and the alarm is set', async () => {
  await start({ member: true })
  goFace(navigator, { say: '每天早上七点叫我', at: 7 })
  await see(/闹钟定好了。每天 07:00 叫你。/)
  expect([...tray.scheduled.values()].filter(({ content }) => content.data?.kind === 'wake')).toHaveLength(1)
  expect(navigator.getCurrentRoute()?.params).toEqual({ say: undefined, at: 7 })
})

test('a hug, a card, and the history', async () => {
  fireEvent(await see('摸摸豆卷的肚子'), 'longPress')
  await see(/抱/)
  await press('打字')
  await tell('我今天130斤')
  await see('看详细')
  goFace(navigator, { history: Date.now() })
  await see('你：每天早上七点叫我')
  await press('收起聊天记录')
})

test('whoever has put the phone away gets the answer in writing', async () => {
  const answer = holdBack('/api/chat-stream')
  await tell('你好')
  moveApp('background')
  played.length = 0
  answer()
  await see(/^在呢/)
  expect(played).toEqual([])
  moveApp('active')
})

const sounding = () => [...speaker.players].filter(({ playing }) => playing)

/** An answer of two sentences, the first of which does not end. */
async function hearAnswer() {
  const events = ['一。', '二。'].map((text) => ({ type: 'say', text }))
  const body = [...events, { type: 'end' }].map((event) => `${JSON.stringify(event)}\n`).join('')
  await control('reply', { path: '/api/chat-stream', body })
  speaker.lasting = true
  played.length = 0
  await tell('你好')
  await until(() => expect(sounding()).toHaveLength(1))
}

test.each([
  ['a moment hears', 0, ['一。', '二。']],
  ['an hour reads', 3_600_000, ['一。']],
])('whoever looks away for %s the rest of the answer', async (_how, away, heard) => {
  await hearAnswer()
  moveApp('background')
  await pause(50)
  speaker.lasting = false
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + away)
  moveApp('active')
  clock.mockRestore()
  await see('一。二。')
  expect(played.map((source) => new URL(source).searchParams.get('text'))).toEqual(heard)
})

test('a sentence that the network holds up does not go on in a pocket', async () => {
  await hearAnswer()
  sounding()[0]?.load()
  moveApp('background')
  await pause(50)
  expect(sounding()).toEqual([])
  speaker.lasting = false
  moveApp('active')
})

test('the pay button leads to the cart, and the covered screen frees the sensor', async () => {
  await tell('来杯奶茶')
  await see(/我帮你拿到篮子里了/)
  await until(() => expect(sensorRuns()).toBe(true))
  await press('确认买单')
  await until(() => expect([shownRoute(), sensorRuns()]).toEqual(['Cart', false]))
})
