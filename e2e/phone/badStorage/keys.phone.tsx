import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from '@jest/globals'
import { RECORDS } from './records'

/** Named like keys: two files and a field of the server's; two keys that are only ever removed; the secure store's. */
const OTHERS = ['lanhe_aigc_', 'lanhe_no', 'lanhe_orders', 'lanhe_name', 'lanhe_token', 'lanhe_sign_in_lapsed_v1']

const stemOf = (key: string) => key.replace(/(:[@#].*|[*:])$/, '')

test('every key that the code names is among those that are spoilt', () => {
  const named = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter((file) => /\.tsx?$/.test(file) && !/\.test(ing)?\./.test(file))
    .flatMap((file) => readFileSync(`src/${file}`, 'utf8').match(/(?<=['`}])lanhe(_|:(?!\/))[\w:-]+/g) ?? [])
  const listed = [...Object.keys(RECORDS).map(stemOf), ...OTHERS]
  expect(named.length).toBeGreaterThan(OTHERS.length)
  expect(named.map(stemOf).filter((key) => !listed.includes(key))).toEqual([])
})
