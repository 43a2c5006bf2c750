import { standIn } from '@testing/standIn'
import { afterEach, beforeEach, describe, expect, test } from 'vitest'
import { setAiConsent, subscribeAiConsent } from '@/api/consent'
import { setToken } from '@/api/server'
import { bjMonthDay } from '@/lib/bjDate'
import { shareText } from '@/services/share'
import { outbox } from '@/services/writing/outbox/outbox'
import { bookLines, letterLines } from './lines'
import { createMine } from './mine'

const NOW = new Date(2026, 3, 20, 0, 30)

test.each([
  [new Date(2026, 3, 21, 9, 5), '今天 09:05'],
  [new Date(2026, 3, 19, 23, 50), '昨天'],
  [new Date(2026, 2, 22, 12), '29 天前'],
  [new Date(2026, 2, 21, 12), bjMonthDay(new Date(2026, 2, 21, 12))],
  [null, ''],
])('a book last dictated at %s', (at, words) => {
  const book = { id: 'b', chapters_count: 3, chars: 90, published_chapters: 1, last_spoken_at: at?.toISOString() }
  expect(bookLines(book, NOW).note).toBe(`3 章 · 90 字 · 已连载 1 章 · 上次口述 ${words}`)
})

test('a letter without a title is named by its first whole characters', () => {
  expect(letterLines({ id: 'd', body: `${'字'.repeat(23)}🐫` }).title).toBe('字'.repeat(23))
  expect(letterLines({ id: 'd', body: '\n妈妈：\n\n下雪了' }).title).toBe('妈妈： 下雪了')
  expect(letterLines({ id: 'd' }).title).toBe('无题')
})

describe('with the server', () => {
  let server: Awaited<ReturnType<typeof standIn>>
  let told: string[]
  const open = () => createMine({ tell: (title, message) => told.push(`${title}：${message}`), share: shareText })

  beforeEach(async () => {
    told = []
    server = await standIn()
    server.world.members.set('1', { id: '1', name: '牧民', phone: '13800138000', points: 0, extra: {} })
    server.world.sessions.set('token', '1')
    await setToken('token')
  })
  afterEach(() => server.stop())

  test('a name that was taken is told as taken, also when the page cannot be read again', async () => {
    const mine = open()
    server.meddle(({ method }) => (method === 'GET' ? Promise.reject(new Error('offline')) : undefined))
    for (const name of [' 井边人 ', '其其格']) {
      mine.type(name)
      await mine.saveNick()
    }
    expect(told).toEqual(['好了：以后大家看到的就是「井边人」', '这个网名不行：已经有人叫这个名字了'])
    expect(mine.getSnapshot()).toMatchObject({ summary: { display_name: '井边人' }, saving: false })
  })

  test('a name is cut where it is too long', async () => {
    const mine = open()
    mine.type('井'.repeat(21))
    await mine.saveNick()
    expect(told).toEqual([`好了：以后大家看到的就是「${'井'.repeat(20)}」`])
  })

  test('a letter that reaches the server after the list was asked for is listed, and a typed name stays', async () => {
    const mine = open()
    const create = server.hold('POST')
    outbox.setOwner('1', 'token')
    await outbox.createDraft({ body: '刚写的' })
    await server.until(() => create.arrived)
    const close = mine.load()
    mine.type('井边人')
    const listed = () => mine.getSnapshot().summary?.drafts_list
    await server.until(() => listed() !== undefined)
    expect(listed()).toEqual([])
    create.letGo()
    await server.until(() => listed()?.length === 1)
    expect(mine.getSnapshot()).toMatchObject({ nickname: '井边人', summary: { drafts_list: [{ body: '刚写的' }] } })
    close()
  })

  test('whoever keeps the AI from their recordings is not asked about it again here', async () => {
    await setAiConsent(false)
    let asked = false
    const stop = subscribeAiConsent(({ asking }) => {
      asked ||= asking
    })
    outbox.setOwner('1', 'token')
    await outbox.addAudio({ draftKey: await outbox.createDraft(), uri: 'blob:spoken' })
    const close = open().load()
    await server.until(() => outbox.snapshot().status === 'offline')
    expect([outbox.snapshot().audioWaiting, asked]).toEqual([1, false])
    close()
    stop()
  })

  test('with nothing written there is nothing to export', async () => {
    await open().exportAll()
    expect(told).toEqual(['导出失败：没有可分享的文字'])
  })
})
