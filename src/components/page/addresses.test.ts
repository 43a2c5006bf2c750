import { expect, test } from 'vitest'
import { isMenuAddress, restOf } from './addresses'

const BASE = 'https://api.lanhe.example'

test.each([
  ['', 'own'],
  ['?a=1', 'own'],
  ['#top', 'own'],
  ['/menu', 'own'],
  ['/m', 'menu'],
  ['/m/2', 'menu'],
  ['/m.html', 'menu'],
  ['/download?src=invite', 'menu'],
  ['.evil.test/m', 'other'],
  ['@evil.test/m', 'other'],
  [':8443/m', 'other'],
])("the server's address followed by '%s': %s", (rest, kind) => {
  expect(restOf(BASE + rest, BASE) === null).toBe(kind === 'other')
  expect(isMenuAddress(BASE + rest, BASE)).toBe(kind === 'menu')
})
