import { runInNewContext } from 'node:vm'
import { expect, test, vi } from 'vitest'
import { againIfLate, startScript } from './scripts'

const BASE = 'https://api.lanhe.example'

test('any text arrives as the token, and runs nothing', () => {
  const token = `"'\\</script>\u2028\n\${x}"); }; throw 1; //`
  const stored = new Map<string, string>()
  const localStorage = { setItem: stored.set.bind(stored) }
  runInNewContext(startScript(BASE, [], token), { location: { origin: BASE }, localStorage })
  expect(stored.get('lanhe_token')).toBe(token)
})

test('another site can read the token neither from its storage nor from the script that runs in it', () => {
  const page = { location: { origin: `${BASE}.evil.test` }, found: [] }
  const traps = `
    var localStorage = { setItem: function (key, value) { found.push(value) } };
    Object.defineProperty(globalThis, 'Navigator', { get: function trap() {
      for (var up = trap.caller; up; up = up.caller) found.push(String(up));
      return { prototype: {} }
    } });`
  // Android's view wraps the script like this.
  runInNewContext(`${traps} (function () { ${startScript(BASE, [], 'secret')} })()`, page)
  expect(page.found).toEqual([])
})

test.each([
  ['has looked for the token too early', 'old', 't', {}, 0, true],
  ['has been loaded again already', null, 't', {}, 1, false],
  ['has not begun yet', 'old', 't', null, 0, false],
  ['has found it', 't', 't', {}, 0, false],
  ['a guest opens', null, '', {}, 0, false],
])('a page that %s: stored %j, given %j', (_page, stored, token, body, type, again) => {
  const reload = vi.fn()
  runInNewContext(againIfLate(BASE, token), {
    location: { origin: BASE, reload },
    document: { body },
    localStorage: { getItem: () => stored },
    performance: { navigation: { type, TYPE_RELOAD: 1 } },
    window: {},
  })
  expect(reload).toHaveBeenCalledTimes(again ? 1 : 0)
})

test('a page that takes the token later, too, is given it, and loses nothing by another load', () => {
  const window = { __lanheToken: vi.fn() }
  const reload = vi.fn()
  runInNewContext(againIfLate(BASE, 't'), {
    location: { origin: BASE, reload },
    document: { body: {} },
    localStorage: { getItem: () => null },
    performance: { navigation: { type: 0, TYPE_RELOAD: 1 } },
    window,
  })
  expect([window.__lanheToken.mock.calls, reload.mock.calls]).toEqual([[['t']], []])
})
