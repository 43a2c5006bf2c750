import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'
import { startScript } from './scripts'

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
