/*
 * Drives the store through its public calls on real `localStorage`, and compares what it answers
 * with what it left under its keys. Spies on `storage` make single reads or writes fail, and lists
 * put straight into `localStorage` stand for what an earlier run left. The store's notebooks live
 * in its module and outlast a test, so each test takes a new identity and with it an empty
 * notebook and unused keys.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storage } from '@/platform/storage'
import type { PhoneNote, PhoneNoteDraft } from '../note'
import {
  addPhoneNoteDetailed,
  phoneLocalRecall,
  phoneNotesContext,
  phoneNotesForRequest,
  replacePhoneNote,
  waitingPhoneNote,
} from './phoneNotes'

let users = 0
let me = ''
beforeEach(() => {
  me = `u:${++users}`
})
afterEach(() => vi.restoreAllMocks())

/**
 * `keyOf('_tomb')` is the tombstone list of the current user; without an argument it is the list
 * of notes.
 */
const keyOf = (list = '') => `lanhe_phone_notes${list}_v1:${me}`
const kept = (list = '') => JSON.parse(localStorage.getItem(keyOf(list)) ?? 'null')
const keptTexts = () => kept().map((note: PhoneNote) => note.text)

const add = (text: string, more: Partial<PhoneNoteDraft> = {}) =>
  addPhoneNoteDetailed(me, { scope: 'device', text, egress: true, ...more })
/**
 * The revoking note is private itself, so it never shows up in `sent()`.
 */
const revoke = (text: string) => add(text, { egress: false, revokeOld: true })
/**
 * This spends the once-notes that it returns, so a second call no longer gives them.
 */
const sent = async () => (await phoneNotesContext(me)).phoneNotes ?? []
/**
 * Started all at once; the store runs them in call order, so note number 3 is the text 3.
 */
const fill = () => Promise.all([...'12345678'].map((text) => add(text)))
const refuse = () => Promise.reject(new Error('disk'))

test('a ninth note waits until the user says which one makes room', async () => {
  await fill()
  expect(await add('新')).toEqual({ ok: false, reason: 'full', count: 8, max: 8 })
  expect(waitingPhoneNote(me)?.text).toBe('新')
  // A bad index leaves the draft waiting, so the next call can still place it.
  expect(await replacePhoneNote(me, 9)).toEqual({ ok: false, reason: 'bad_index', index: 9, count: 8 })
  expect(await replacePhoneNote(me, 3)).toEqual({ ok: true, replaced: 3 })
  expect(keptTexts()).toEqual([...'1245678新'])
  expect(kept('_replace')).toBeNull()
  expect(await replacePhoneNote(me, 3)).toEqual({ ok: false, reason: 'no_draft' })
})

test('a replace that worked unseen costs no second note when it is repeated', async () => {
  await fill()
  await add('新')
  const { set } = storage
  vi.spyOn(storage, 'set').mockImplementation(async (key, value) => {
    await set(key, value)
    // The list is written, but the next read fails, so the store can't see that its write worked.
    if (key === keyOf()) vi.spyOn(storage, 'get').mockImplementationOnce(refuse)
  })
  expect(await replacePhoneNote(me, 3)).toEqual({ ok: false, reason: 'write' })
  expect(kept('_replace')).toMatchObject({ gone: { text: '3' }, item: { text: '新' } })
  // The list is already 1245678新, where number 3 is now 4. Taking the index at its word again
  // would lose 4 as well.
  expect(await replacePhoneNote(me, 3)).toEqual({ ok: true, replaced: 3 })
  expect(keptTexts()).toEqual([...'1245678新'])
})

test('a write that vanished is made again, twice at most', async () => {
  // Two writes vanish and the third holds, so 甲 is kept. For 乙 all three vanish, and it must not
  // turn up later beside 丙.
  const set = vi.spyOn(storage, 'set').mockResolvedValueOnce().mockResolvedValueOnce()
  expect(await add('甲')).toEqual({ ok: true })
  set.mockResolvedValueOnce().mockResolvedValueOnce().mockResolvedValueOnce()
  expect(await add('乙')).toEqual({ ok: false, reason: 'write' })
  localStorage.setItem(keyOf(), '')
  await add('丙')
  expect(keptTexts()).toEqual(['甲', '丙'])
})

test('a refusal and a note for this conversation leave nothing in storage', async () => {
  const set = vi.spyOn(storage, 'set')
  expect(await add('', { scope: 'deny', deny: true })).toEqual({ ok: true })
  expect(await add('周五交报告', { scope: 'session' })).toEqual({ ok: true })
  expect(set).not.toHaveBeenCalled()
  expect(await sent()).toEqual(['周五交报告'])
  expect(await phoneNotesContext('guest')).toEqual({})
})

test('a long note is kept with 600 characters and sent with 120', async () => {
  const truncated = { kept: 600, total: 700 }
  // The store passes `truncated` back as the draft gave it; it does not count the characters
  // itself.
  expect(await add('长'.repeat(700), { truncated })).toEqual({ ok: true, truncated })
  expect([keptTexts(), await sent()]).toEqual([['长'.repeat(600)], ['长'.repeat(120)]])
})

test.each([
  ['我在用模型', false],
  ['我同意让模型知道', true],
  ['我同意让模型知道，现在撤回授权', false],
  ['别发出去', false],
])('whatever its mark says, the note %s goes out: %s', async (text, goes) => {
  // `add` marks the note as free to go, so only its wording can hold it back.
  await add(text)
  expect(await sent()).toEqual(goes ? [text] : [])
})

test('a revoke holds back the older notes about the thing, and no later one, also with the clock set back', async () => {
  // A stamp one minute ahead is what a clock set back leaves behind. The revoke must still cover
  // this note, and 钥匙换了 must still count as later than the revoke.
  const ahead = Date.now() + 60_000
  localStorage.setItem(keyOf(), JSON.stringify([{ text: '备用钥匙给了邻居', at: ahead, egress: true }]))
  await add('车在B2')
  await add('钥匙有两把', { scope: 'session' })
  await revoke('钥匙现在放在鞋柜里')
  await add('钥匙换了')
  expect(kept('_tomb')).toMatchObject([{ obj: '钥匙' }])
  expect(await sent()).toEqual(['车在B2', '钥匙换了'])
})

test('a revoke that could not be stored holds in this run, and is not told as done', async () => {
  await add('钥匙在门口')
  vi.spyOn(storage, 'set').mockImplementation(refuse)
  expect(await add('钥匙放在鞋柜里', { scope: 'session', egress: false, revokeOld: true })).toMatchObject({ ok: false })
  // The tombstone held in memory is enough to keep 钥匙在门口 back.
  expect(await sent()).toEqual([])
})

test('a revoke is not told as done while the notes that it must cover were never read', async () => {
  localStorage.setItem(keyOf(), '[{')
  // With scope `session` the add gets past the check for an unreadable list, so it is the revoke
  // that fails here.
  expect(await add('钥匙放在鞋柜里', { scope: 'session', egress: false, revokeOld: true })).toMatchObject({ ok: false })
})

test('a tombstone is not dropped while it alone holds a note back', async () => {
  await fill()
  const { set } = storage
  // With the list of notes refusing writes, the eight notes stay marked as free to go on disk, and
  // only their tombstones hold them back.
  const spy = vi
    .spyOn(storage, 'set')
    .mockImplementation((key, value) => (key === keyOf() ? refuse() : set(key, value)))
  for (let thing = 1; thing <= 40; thing++) expect(await revoke(String(thing))).toMatchObject({ revoked: true })
  // After 40 revokes the first tombstone is still there, past the usual 32. Once the notes can be
  // rewritten as private, the list shrinks.
  expect(kept('_tomb')[0].obj).toBe('1')
  spy.mockRestore()
  await revoke('别的')
  expect(kept('_tomb')).toHaveLength(32)
  expect(kept().some((note: PhoneNote) => note.egress)).toBe(false)
})

test.each(['{"a":1}', '[{', 'null'])('lists that hold %s are not written over, and fail closed', async (garbled) => {
  await add('平常的')
  await add('一次的', { once: true })
  localStorage.setItem(keyOf('_once_spent'), garbled)
  // An unreadable ledger stops just the once-notes; unreadable tombstones, below, stop everything.
  expect(await sent()).toEqual(['平常的'])
  localStorage.setItem(keyOf('_tomb'), garbled)
  await revoke('别的')
  expect(await phoneNotesContext(me)).toEqual({})
  localStorage.setItem(keyOf(), garbled)
  expect(await add('新')).toEqual({ ok: false, reason: 'write', readFailed: true })
  for (const list of ['', '_tomb', '_once_spent']) expect(localStorage.getItem(keyOf(list))).toBe(garbled)
})

test('a request takes the notes that were there before its summary and still are', async () => {
  await add('钥匙在门口')
  await add('一次的', { once: true })
  // The summary is built between two steps of the store's chain. If the chain were held meanwhile,
  // these adds would wait for the request, and the request for them.
  const context = await phoneNotesForRequest(me, async () => {
    await revoke('钥匙放在鞋柜里')
    await add('后来的', { once: true })
    return { city: '北京', bodyConsentNeeded: true }
  })
  expect(context).toEqual({ city: '北京', phoneNotes: ['一次的'] })
  // 后来的 came too late for the first request and was left unspent, so it goes now. A failed summary
  // costs the request none of its notes.
  expect(await phoneNotesForRequest(me, refuse)).toEqual({ phoneNotes: ['后来的'] })
  expect(await phoneNotesForRequest(me)).toBeNull()
})

test.each([
  ['我的钥匙放哪了', '钥匙放在鞋柜里'],
  ['钥匙呢', '我的钥匙有两把'],
  ['我的车呢', null],
  ['今天吃什么', null],
  ['钥匙丢了', null],
  ['只在手机记住钥匙在哪', null],
])('after a restart, %s recalls %s', async (question, text) => {
  // The index serves as the stamp, so the last note is the newest. 钥匙呢 fits both key notes equally
  // and gets the newer; 放 in the first question tips it to 钥匙放在鞋柜里.
  const notes = ['今天不出门', '钥匙放在鞋柜里', '我的钥匙有两把'].map((text, at) => ({ text, at, egress: false }))
  localStorage.setItem(keyOf(), JSON.stringify(notes))
  expect(await phoneLocalRecall(me, question)).toBe(text && `你只在手机记了：${text}`)
})
