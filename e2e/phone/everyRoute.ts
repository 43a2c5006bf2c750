import { screens } from '@/app/screens'
import type { RouteName, RouteParams } from '@/services/navigation'

/** What a route is opened with. The letter, its writer and the commenter are in the stand-in's seed. */
export const PARAMS: Partial<RouteParams> = {
  DishDetail: { item: { id: 'shouba', name: '手把肉', price: 88 } },
  Pickup: { order: { id: 'o1', pickup_no: '101', status: 'making', items: [{ name: '手把肉', qty: 1 }] } },
  SharePoster: { order: { id: 'o1', pickup_no: '101' } },
  // A reply may name anything as a title.
  Legal: { title: { text: '协议' } as unknown as string },
  WritingPost: { id: 'milk-tea' },
  WritingRead: { id: 'milk-tea' },
  WritingAuthor: { id: 'w1' },
  WritingAgent: { key: 'laoma' },
}

/** Every route that opens above the chat. */
export const ROUTES = (Object.keys(screens) as RouteName[]).filter((name) => name !== 'Home')
