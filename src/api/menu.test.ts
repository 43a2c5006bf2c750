/*
 * Feeds `fetchMenu` malformed replies through a stubbed global `fetch` and checks the menu that
 * comes out.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { fetchMenu } from './menu'

afterEach(() => vi.unstubAllGlobals())

function menuOf(reply: object) {
  vi.stubGlobal('fetch', async () => new Response(JSON.stringify(reply)))
  return fetchMenu()
}

test('a dish arrives in the shape that the screens rely on, whatever was sent', async () => {
  const options = [{ title: '辣度' }, null, { title: '份量', choices: ['大', 2, {}, '大'] }]
  const odd = { id: 7, name: '奶茶', price: '12', story: {}, detail: 5, images: 'a.jpg', options }
  // The two entries without an id are dropped. In the third, "12" becomes 12, and of its option
  // groups only the one with choices stays, its repeated choice kept once.
  const { items } = await menuOf({ items: [null, { name: '没有编号' }, odd] })
  expect(items).toMatchObject([
    { id: '7', price: 12, story: undefined, detail: '5', images: [], options: [{ choices: ['大', '2'] }] },
  ])
})

test('so does the rest of the menu', async () => {
  const menu = await menuOf({ items: {}, categories: '汉堡', kitchen: { banner_out: {} }, opening: 'soon' })
  expect(menu).toMatchObject({ items: [], categories: [], kitchen: { banner_out: '' }, opening: null })
})
