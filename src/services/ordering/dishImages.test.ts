import { standIn } from '@testing/standIn'
import { expect, onTestFinished, test } from 'vitest'
import { fetchMenu } from '@/api/menu'
import { measure } from '../../../server/media/picture'
import { menu } from '../../../server/seed/menu'
import { dishImageSources } from './dishes'

test("every dish of the stand-in's menu has a cover of its own, and all its photos arrive", async () => {
  const { app, stop } = await standIn()
  onTestFinished(stop)
  const { items = [] } = await fetchMenu()
  expect(items).toHaveLength(menu.length)

  const covers = new Set<unknown>()
  for (const item of items) {
    const sources = dishImageSources(item)
    expect(sources, item.name).not.toEqual([])
    const addresses = sources.flatMap((source) => (typeof source === 'object' ? source.uri : []))
    // A shipped photo is a number and has no address, so the dish counts under its own media path.
    // Two dishes with the same first address would make the set smaller than the menu.
    covers.add(addresses[0] ?? `/media/dishes/${item.id}.jpg`)
    for (const address of addresses) {
      expect(measure((await app.inject(address)).rawPayload)?.type, address).toBe('image/jpeg')
    }
  }
  expect(covers.size).toBe(items.length)
})
