import { expect, test } from 'vitest'
import { pageAt } from './legalPage'

test.each([
  ['/j/prep?src=app', 't', true],
  ['/j/prep/2', 't', false],
  ['/wall', 't', false],
  ['/pin.html?id=1', 't', false],
  ['/life.html', undefined, true],
  ['/jury', undefined, false],
  ['/terms', undefined, false],
])('%s: token %s, full screen %s', (path, token, fullScreen) => {
  expect(pageAt(path, 't')).toMatchObject({ path, token, fullScreen })
})

test.each([undefined, '', '.evil.test/j', '@evil.test', 'j/prep', {}])('%j is no path', (path) => {
  expect(pageAt(path, 't')).toMatchObject({ path: '/privacy', token: undefined })
})
