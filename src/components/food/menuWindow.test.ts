import { expect, test } from 'vitest'
import { dishesAround, HEADER_HEIGHT, LIST_HEIGHT, pageAt, placeDishes, ROW_HEIGHT } from './menuWindow'

test('wherever a long menu is scrolled to, what can be seen is drawn, and little else', () => {
  const items = Array.from({ length: 500 }, (_, at) => ({
    id: `d${at}`,
    name: '菜',
    category: `c${Math.floor(at / 10)}`,
  }))
  const { dishes, height } = placeDishes(items)
  expect(height).toBe(500 * ROW_HEIGHT + 50 * HEADER_HEIGHT)
  for (let offset = -50; offset < height; offset += 97) {
    const drawn = dishesAround(dishes, pageAt(offset))
    const seen = dishes.filter(({ top }) => top + HEADER_HEIGHT + ROW_HEIGHT > offset && top < offset + LIST_HEIGHT)
    expect(seen.filter((dish) => !drawn.includes(dish))).toEqual([])
    expect(drawn.length).toBeLessThan(30)
  }
})
