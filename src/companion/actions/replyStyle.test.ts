import { expect, test, vi } from 'vitest'

const KEY = 'lanhe_doujuan_style_v1'
const OTHERS = { 'u:2': { brief: true, src: '短点', at: null } }

const stored = () => JSON.parse(localStorage.getItem(KEY) ?? 'null')

async function launch() {
  localStorage.setItem(KEY, JSON.stringify(OTHERS))
  vi.resetModules()
  return { ...(await import('./replyStyle')), ...(await import('@/platform/storage')) }
}

test('each identity has its own wish, and it goes with every request', async () => {
  const { setStylePref, styleContext } = await launch()
  const style = { brief: true, src: '短'.repeat(40), at: '1970-01-01T00:00:00.000Z' }
  await setStylePref('u:1', { brief: true, src: '短'.repeat(41) }, 0)
  expect(styleContext('u:1', true)).toEqual({ prefV: 1, style })
  expect(styleContext('guest', true)).toEqual({ prefV: 1, style: null })
  expect(styleContext('u:1', false)).toEqual({})
  expect(await setStylePref('u:1', { brief: false })).toBeNull()
  expect(stored()).toEqual(OTHERS)
})

test('a wish that was not stored is not used', async () => {
  const { setStylePref, stylePrefOf, storage } = await launch()
  vi.spyOn(storage, 'set').mockRejectedValue(new Error('full'))
  await expect(setStylePref('u:1', { brief: true })).rejects.toThrow('full')
  expect(stylePrefOf('u:1')).toBeNull()
})

test('after a failed load nothing is written before the others’ wishes could be read', async () => {
  const { setStylePref, whenStyleLoaded, storage } = await launch()
  const get = vi.spyOn(storage, 'get').mockRejectedValue(new Error('busy'))
  await whenStyleLoaded()
  await expect(setStylePref('u:1', { brief: true })).rejects.toThrow('busy')
  get.mockRestore()
  await setStylePref('u:1', { brief: true })
  expect(Object.keys(stored())).toEqual(['u:2', 'u:1'])
})
