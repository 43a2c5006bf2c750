import { expect, test } from 'vitest'
import { execHash, putLedger, readLedger } from './ledger'

const KEY = 'lanhe_exec_ledger_v1:guest'
const DONE = { h: 'h', st: 'done', tool: 'set_alarm' } as const

const storedIds = async () => [...((await readLedger('guest')).entries?.keys() ?? [])]

test('the hash is the content in one order, with null for what has no value', () => {
  const hash = '{"args":{"a":[1,null],"b":null},"result":{},"tool":"x"}'
  expect(execHash('x', { b: undefined, a: [1, undefined] })).toBe(hash)
})

test.each(['[]', 'null', '{"v":1}', '{"entries":null}', '{"entries":[]}', '{'])(
  '%s is never written over',
  async (text) => {
    localStorage.setItem(KEY, text)
    await expect(putLedger('guest', 'a', DONE)).rejects.toThrow('ledger_unknown')
    expect(localStorage.getItem(KEY)).toBe(text)
  },
)

test('writes that overlap lose nothing, whatever the actions are called', async () => {
  const ids = ['a', '__proto__', 'constructor']
  await Promise.all(ids.map((id) => putLedger('', id, DONE)))
  expect(await storedIds()).toEqual(ids)
})

test('the 301st entry pushes out the oldest of the others, also when the clock was set back', async () => {
  const tomorrow = Date.now() + 86_400_000
  const entries = Array.from({ length: 300 }, (_, n) => [`a${n}`, { ...DONE, at: n === 7 ? tomorrow - 1 : tomorrow }])
  localStorage.setItem(KEY, JSON.stringify({ v: 2, entries: Object.fromEntries(entries) }))
  await putLedger('guest', 'new', DONE)
  expect(await storedIds()).toEqual([...entries.map(([id]) => id).filter((id) => id !== 'a7'), 'new'])
})
