import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { handRemindersTo } from '@/services/reminders/handOver'
import { addNote, addPerson, peekButler, removeNote, removePerson, subscribeButler, toggleNote } from './butlerBook'

const REFUSED = new Error('refused')
const SOON = new Date(Date.now() + 3_600_000)

// Books stay in memory, so each test has a user of its own.
let users = 0
let me = ''

beforeEach(() => {
  me = `u:${++users}`
  localStorage.setItem('browser.notifications.permission', 'granted')
  // Otherwise what rings for a member is no guest's to read.
  localStorage.setItem('lanhe_sign_in_lapsed_v1', '1')
})
afterEach(() => vi.restoreAllMocks())

const titles = async () => (await peekButler(me)).notes.map(({ title }) => title)
const scheduledIds = async () => (await notifications.scheduled()).map(({ id }) => id)

test('the list changes at once, and goes back when the phone kept something else', async () => {
  await addNote(me, { title: '买奶' })
  await titles()
  const seen: Promise<string[]>[] = []
  const stop = subscribeButler(() => seen.push(titles()))
  vi.spyOn(storage, 'set').mockResolvedValue()
  await expect(addNote(me, { title: '交费', at: SOON })).rejects.toMatchObject({
    message: 'note_save_failed:butler_save_failed:readback_mismatch',
    residualAt: null,
  })
  stop()
  expect(await Promise.all(seen)).toEqual([['交费', '买奶'], ['买奶']])
  expect(await scheduledIds()).toEqual([])
})

test('a write that was cut short does not cost the book at the next start', async () => {
  await addNote(me, { title: '买奶' })
  const { set } = storage
  vi.spyOn(storage, 'set').mockImplementationOnce((key, value) => set(key, value.slice(0, 20)))
  await expect(addNote(me, { title: '交费' })).rejects.toThrow('readback_mismatch')
  expect(JSON.parse(localStorage.getItem(`lanhe_butler_v1:${me}`)!).notes).toMatchObject([{ title: '买奶' }])
})

test('a book that could not be read looks empty, is not written over, and is read again', async () => {
  localStorage.setItem(`lanhe_butler_v1:${me}`, '{"notes":[{"id":"1","title":"买奶"},null],"people":7}')
  const get = vi.spyOn(storage, 'get').mockRejectedValue(REFUSED)
  expect(await titles()).toEqual([])
  await expect(addNote(me, { title: '交费' })).rejects.toThrow('note_save_failed:butler_save_failed:')
  get.mockRestore()
  await addNote(me, { title: '交费' })
  expect(await titles()).toEqual(['交费', '买奶'])
  expect((await peekButler('u:other')).notes).toEqual([])
})

test('a note is kept without its reminder, with the reason', async () => {
  expect(await addNote(me, { title: '过去', at: 1000 })).toMatchObject({ reminded: false, reason: '' })
  vi.spyOn(notifications, 'schedule').mockRejectedValue(REFUSED)
  expect((await addNote(me, { title: '甲', at: SOON })).reason).toBe('手机没让排提醒')
  localStorage.setItem('browser.notifications.permission', 'denied')
  expect((await addNote(me, { title: '乙', at: SOON })).reason).toContain('通知没打开')
  expect(await titles()).toHaveLength(3)
})

test('a full book gives up what is done or has rung before what has yet to ring', async () => {
  const note = (title: string, more: object = {}) => ({ id: title, title, at: null, done: false, notif: [], ...more })
  const others = Array.from({ length: 197 }, (_, at) => note(`${at}`))
  const rang = note('响过', { at: new Date(Date.now() - 1000).toISOString() })
  const notes = [note('做完', { done: true }), ...others, rang, note('体检', { at: SOON.toISOString() })]
  localStorage.setItem(`lanhe_butler_v1:${me}`, JSON.stringify({ notes, people: [] }))
  const gone = async (title: string) => {
    const before = await titles()
    await addNote(me, { title, at: 1000 })
    const after = await titles()
    expect([after[0], after.length]).toEqual([title, 200])
    return before.filter((one) => !after.includes(one))
  }
  expect([await gone('甲'), await gone('乙'), await gone('丙')]).toEqual([['响过'], ['做完'], ['甲']])
})

test('a reminder that was asked for twice rings once', async () => {
  await addNote(me, { title: '交费', at: SOON })
  await addNote(me, { title: '交费', at: SOON })
  expect([await titles(), (await scheduledIds()).length]).toEqual([['交费'], 1])
})

test('an entry that a failed save brings back still has its reminders', async () => {
  const note = (await addNote(me, { title: '交费', at: SOON })).item
  const person = (await addPerson(me, { name: '妈妈', month: 3, day: 1 })).item
  const set = vi.spyOn(storage, 'set').mockRejectedValue(REFUSED)
  await Promise.allSettled([
    removeNote(me, note.id),
    toggleNote(me, note.id),
    removePerson(me, person.id),
    addPerson(me, { name: '妈妈', month: 4, day: 1 }),
  ])
  expect(await peekButler(me)).toEqual({ notes: [note], people: [person] })
  expect(await scheduledIds()).toEqual([...note.notif, ...person.notif])
  set.mockRestore()
  await Promise.all([toggleNote(me, note.id), removePerson(me, person.id)])
  expect(await scheduledIds()).toEqual([])
})

test('a person named again keeps the entry and gets new yearly reminders', async () => {
  const name = '名字特别特别特别特别长的妈妈'
  const first = await addPerson(me, { name, month: 3, day: 1 })
  await addPerson(me, { name, month: 1, day: 2 })
  expect((await peekButler(me)).people).toMatchObject([{ id: first.item.id, month: 1, day: 2 }])
  expect((await notifications.scheduled()).map(({ trigger }) => trigger)).toEqual([
    { type: 'yearly', month: 11, day: 30, hour: 10, minute: 0 },
    { type: 'yearly', month: 0, day: 1, hour: 10, minute: 0 },
  ])
})

test.each([
  ['the phone refused it', () => vi.spyOn(notifications, 'schedule').mockRejectedValue(REFUSED)],
  ['the list of those that wait could not be removed', () => vi.spyOn(storage, 'remove').mockRejectedValue(REFUSED)],
])('a reminder deleted after a return in which %s stays away', async (_case, fail) => {
  const { item } = await addNote(me, { title: '交费', at: SOON })
  const { item: kept } = await addNote(me, { title: '买奶', at: SOON })
  await handRemindersTo('u:other')
  const fault = fail()
  await handRemindersTo(me)
  fault.mockRestore()
  await removeNote(me, item.id)
  await handRemindersTo(me)
  expect(await scheduledIds()).toEqual(kept.notif)
})

test('what rings for a member is not told as deleted while the phone will not say whose it is', async () => {
  const { item } = await addNote(me, { title: '吃药', at: SOON })
  const { item: own } = await addNote('guest', { title: '交费' })
  const list = vi.spyOn(notifications, 'scheduled').mockRejectedValue(REFUSED)
  await removeNote('guest', own.id)
  await expect(removeNote('guest', item.id)).rejects.toThrow()
  list.mockRestore()
  expect(await scheduledIds()).toEqual(item.notif)
})

test.each([
  ['a member whose sign-in has lapsed is found and deleted without one', () => [me, 'guest'] as const],
  ['a guest is found and deleted by whoever signs in', () => ['guest', me] as const],
])('what rings for %s', async (_case, people) => {
  const [owner, user] = people()
  const { item } = await addNote(owner, { title: '吃药', at: SOON })
  await addNote(owner, { title: '买奶' })
  const { item: mum } = await addPerson(owner, { name: '妈妈', month: 3, day: 1 })
  const { item: own } = await addNote(user, { title: '交费' })
  expect(await peekButler(user)).toMatchObject({
    notes: [{ title: '交费' }, { title: '吃药' }],
    people: [{ name: '妈妈' }],
  })
  await removeNote(user, own.id)
  await removeNote(user, item.id)
  await removePerson(user, mum.id)
  expect(await scheduledIds()).toEqual([])
  expect(await peekButler(owner)).toMatchObject({ notes: [{ title: '买奶' }], people: [] })
})
