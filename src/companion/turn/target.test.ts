import { expect, test } from 'vitest'
import { CHAT_ROUTES } from './chatRoutes'
import { targetOf } from './target'

const dish = { item: { id: 'milk_tea', name: '奶茶' } }

test.each<[unknown, unknown]>([
  ['Cart', { route: 'Cart' }],
  ['Camel', { route: 'DoujuanFace' }],
  [{ route: 'Cart', params: ['takeout'] }, { route: 'Cart' }],
  [
    { route: 'DishDetail', params: dish },
    { route: 'DishDetail', params: dish },
  ],
  ['DishDetail', { route: 'Menu' }],
  [{ route: 'DishDetail', params: { item: '奶茶' } }, { route: 'Menu' }],
  [
    { route: 'Legal', params: { path: '/terms?a=1' } },
    { route: 'Legal', params: { path: '/terms?a=1' } },
  ],
  ['Pickup', { route: 'Profile' }],
  [{ route: 'Legal', params: { path: '.example.com/x' } }, null],
  [{ route: 'Legal', params: { path: '/a@example.com' } }, null],
  [{ route: 'Legal', params: { path: ['/terms'] } }, null],
  [
    { route: 'Pickup', params: { order: { id: 'o1' }, autoPay: true } },
    { route: 'Pickup', params: { order: { id: 'o1' } } },
  ],
  ['Home', null],
  ['constructor', null],
  [null, null],
])('%j opens %j', (named, target) => {
  expect(targetOf(named, CHAT_ROUTES)).toEqual(target)
})
