import { expect, test } from 'vitest'
import { nextReadingFont, readingFontFamily } from './readingFonts'

test.each([
  ['wenkai', 'LXGWWenKai', 'longcang'],
  ['longcang', 'LongCang', 'wenkai'],
  ['constructor', 'LXGWWenKai', 'wenkai'],
])('%s is set in %s, once that is loaded, and followed by %s', (key, family, next) => {
  expect([false, true].map((loaded) => readingFontFamily(key, loaded))).toEqual([undefined, family])
  expect(nextReadingFont(key)).toBe(next)
})
