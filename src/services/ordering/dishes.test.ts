/*
 * Checks how a dish is shown: its price lines, its photos and the options chosen for it. Fixed
 * member prices and picked options live in module state that outlasts a single test, so the price
 * tests set theirs anew each time, and the options test counts on nothing having been stored for
 * its dish before.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { dishCoverSource, dishImageSources, optsFor, priceLines, savedOpts, savedText, setOpts } from './dishes'
import { setFixedMemberPrices } from './pricing'

describe('prices', () => {
  beforeEach(() => setFixedMemberPrices([{ id: 'shouba', member_price: 78, member_zhe: '8' }]))

  // 36 × 0.88 is 31.68 and shows as 31; 1 × 0.88 shows as 0. A missing price returns before the
  // fixed price is looked up, so even shouba stays undecided.
  test.each([
    ['a member sees the member price as theirs', [36, 0.88, true], ['¥ 31', '会员价', '¥36']],
    ['a visitor sees it with what joining gives', [36, 0.88, false], ['¥ 31', '注册 8.8 折', '¥36']],
    ['whole yuan, rounded down', [1, 0.88, true], ['¥ 0', '会员价', '¥1']],
    ['no rate, no member price', [36, null, true], ['¥ 36', undefined, '']],
    ['a rate of 1 is none', [36, 1, true], ['¥ 36', undefined, '']],
    ['a free dish', [0, 0.88, true], ['¥ 0', undefined, '']],
    ['not priced yet', [null, 0.88, true, 'shouba'], ['¥ -- 待定', undefined, '']],
    ['a fixed member price needs no rate', [98, null, true, 'shouba'], ['¥ 78', '会员 8 折', '¥98']],
    ['and shows even when it is higher', [60, 0.88, false, 'shouba'], ['¥ 78', '注册 8 折', '¥60']],
  ] as [string, Parameters<typeof priceLines>, unknown[]][])('%s', (_name, given, [main, tag, sub]) => {
    // Rows without a tag compare main and sub alone.
    expect(priceLines(...given)).toMatchObject({ main, sub, ...(tag ? { tag, strike: true } : {}) })
  })

  test('a fixed member price without its discount is still labelled', () => {
    setFixedMemberPrices([{ id: 'shouba', member_price: 78 }])
    expect(priceLines(98, 0.88, false, 'shouba').tag).toBe('会员价')
  })
})

describe('photos', () => {
  const base = 'https://api.lanhe.example'

  test('each address once, the gallery first, then the single photo', () => {
    // With the base put before it, the first entry equals the third, so one of them goes. The
    // blanks around the second are trimmed, and its upper-case scheme still counts as absolute.
    // The last two hold no address.
    const images = ['/a.jpg', { url: ' HTTPS://cdn.lanhe.example/b.jpg ' }, `${base}/a.jpg`, '', {}]
    expect(dishImageSources({ id: 'milk_tea', images, image: '/c.jpg' }, base)).toEqual([
      { uri: `${base}/a.jpg` },
      { uri: 'HTTPS://cdn.lanhe.example/b.jpg' },
      { uri: `${base}/c.jpg` },
    ])
  })

  test('the shipped photo stands in only when the server has none', () => {
    expect(dishCoverSource({ id: 'milk_tea', image: '/c.jpg' })).toEqual({ uri: '/c.jpg' })
    expect(dishImageSources({ id: 'milk_tea', images: [] })).toHaveLength(1)
    // Every plain object inherits a property of this name, so only a lookup of own keys finds no
    // photo here.
    expect(dishCoverSource({ id: 'constructor' })).toBeNull()
    expect(dishCoverSource(null)).toBeNull()
  })
})

test('options start at what was last put into the cart, as far as it is still offered', () => {
  const heat = { title: '辣度', choices: ['不辣', '微辣'] }
  const size = { title: '份量', choices: ['小份', '大份'] }
  const dish = { id: 'chuanr', options: [heat, size, { title: '空', choices: [] }] }
  expect(optsFor(dish)).toEqual({ 辣度: '不辣', 份量: '小份' })
  // Working out the defaults stores nothing; only setOpts does.
  expect([savedOpts('chuanr'), savedText('chuanr')]).toEqual([null, ''])

  setOpts('chuanr', { 辣度: '微辣', 份量: '大份' })
  expect(savedText('chuanr')).toBe('微辣 · 大份')
  expect(optsFor(dish)).toEqual({ 辣度: '微辣', 份量: '大份' })
  // Choices are matched by group title, not by position. 大份 is no longer offered and falls back to
  // the first choice, while 微辣 is kept.
  expect(optsFor({ ...dish, options: [{ title: '份量', choices: ['半份', '一份'] }, heat] })).toEqual({
    份量: '半份',
    辣度: '微辣',
  })
})
