import { describe, expect, test } from 'vitest'
import type { MenuItem } from '@/api/menu'
import { categoriesOf, entriesOf, iconOf, stockNote } from './sections'

const dish = (id: string, more: Partial<MenuItem> = {}): MenuItem => ({ id, name: id, ...more })

describe('sections', () => {
  test('come in the order of the server, whatever form it gives them', () => {
    const categories = ['饮品', { key: '汉堡' }, { name: ' 薯条 ' }, '', {}, '饮品']
    expect(categoriesOf({ categories, items: [dish('a', { category: '面' })] })).toEqual(['饮品', '汉堡', '薯条'])
  })

  test('come from the dishes when the server names none', () => {
    const items = [
      dish('a', { category: ' 面 ' }),
      dish('b'),
      dish('c', { category: '饼' }),
      dish('d', { category: '面' }),
    ]
    expect(categoriesOf({ categories: [], items })).toEqual(['面', '饼'])
    expect(categoriesOf({})).toEqual([])
  })

  test('hold their dishes in order; empty ones and strays are left out', () => {
    const items = [
      dish('a', { category: '面' }),
      dish('b', { category: '饼' }),
      dish('c', { category: '面' }),
      dish('d'),
    ]
    expect(entriesOf(['面', '汤', '饼'], items).map(({ key }) => key)).toEqual(['#面', 'a', 'c', '#饼', 'b'])
  })

  test('have an icon, also the unknown ones', () => {
    expect([iconOf('板前现做'), iconOf('constructor')]).toEqual(['🔥', '🍽'])
  })
})

test.each([
  [{ stock_left: 5 }, '还剩 5 份'],
  [{ stock_left: 6 }, ''],
  [{ stock_left: null }, ''],
  [{ available: false, stock_left: 2 }, '现在不卖'],
  [{ available: false, unavailable_text: '卖完了' }, '卖完了'],
])('stock %o reads "%s"', (given, note) => expect(stockNote(dish('a', given))).toBe(note))
