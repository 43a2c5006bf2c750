import { expect, test } from '@jest/globals'
import { screen } from '@testing-library/react-native/pure'
import { setAiConsent } from '@/api/consent'
import { storage } from '@/platform/storage'
import { ROUTES } from '../everyRoute'
import { tray } from '../native/notifications'
import { answer, control, press, see, type } from '../phone'
import { ask, backToChat, disk, open, signIn, startAsGuest, touched, walk } from './badDay'
import { asText } from './records'

const DEEDS = ['明早七点叫我', '提醒我后天下午三点买菜', '我吃了一碗米饭', '以后说短点']

async function expectNothingDone() {
  for (const deed of DEEDS) await ask(deed, /没记上|没办|没读出来/)
  expect(screen.queryAllByText(/闹钟定好了|记下了|记上了/)).toEqual([])
  const placed = [...tray.scheduled.values()]
  expect(placed.filter(({ content }) => content.body.includes('买菜'))).toEqual([])
  expect(placed.filter(({ content, trigger }) => content.data?.kind === 'wake' && trigger?.hour === 7)).toEqual([])
}

async function tryToOrder(button: RegExp, refusal: string) {
  await ask('来两份手把肉', /放篮子里/)
  await open('Cart')
  await press('🥡 打包带走')
  await press(button)
  await answer(refusal)
  await backToChat()
}

// Before any test: some records are read as soon as their code is loaded.
disk.readsFail = true

test('no read works: the app starts', startAsGuest)

test('every route opens for a guest', async () => void (await walk(ROUTES)))

test('and for a member, who is told what was not done; nothing unread is written over', async () => {
  await signIn('1')
  // An answer that can't be read counts as "no".
  await setAiConsent(true)
  await walk(ROUTES)
  await expectNothingDone()
  await tryToOrder(/^暂不能提交/, '先不下单')
  expect(touched('precious')).toEqual([])
})

test('no write works: every route opens on the records that are there, and nothing is told as kept', async () => {
  Object.assign(disk, { readsFail: false, writesFail: true, holds: asText })
  await signIn('2')
  await walk(ROUTES)
  await expectNothingDone()
  await tryToOrder(/^下单并/, '先等一下')
})

test('a letter that neither the server nor the phone takes is not told as stored', async () => {
  await control('reply', { path: '/api/writing', status: 503, times: 99 })
  await open('WritingEditor')
  await press('打字')
  await type('正文', '草原下雪了')
  await see(/还没存上，先别关掉岚禾/)
  await press('整理并发布')
  await see(/手机也没存住/)
  await backToChat()
})

test('a value that Android could never read back is refused, and the one before stays', async () => {
  disk.writesFail = false
  const longest = '雪'.repeat(666_000)
  await storage.set('lanhe_writing_outbox_v1_garbled', longest)
  await expect(storage.set('lanhe_writing_outbox_v1_garbled', '雪'.repeat(700_000))).rejects.toThrow()
  expect(await storage.get('lanhe_writing_outbox_v1_garbled')).toHaveLength(longest.length)
})
