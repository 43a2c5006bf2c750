import { beforeAll, expect, test } from '@jest/globals'
import { StackActions } from '@react-navigation/native'
import { screen } from '@testing-library/react-native/pure'
import { screens } from '@/app/screens'
import { pause } from '@/lib/pause'
import { navigator, type RouteName, type RouteParams } from '@/services/navigation'
import { layOutLists, shownRoute, start, until } from './phone'

/** Time for a screen to hear from the server and start its animations. */
const SETTLE_MS = 250

const PARAMS: Partial<RouteParams> = {
  DishDetail: { item: { id: 'shouba', name: '手把肉', price: 88 } },
  SharePoster: { order: { id: 'o1', pickup_no: '101' } },
  // A reply may name anything as a title.
  Legal: { title: { text: '协议' } as unknown as string },
  WritingPost: { id: 'p1' },
  WritingRead: { id: 'p1' },
  WritingAuthor: { id: '1' },
  WritingAgent: { key: 'a1' },
}

beforeAll(() => start({ member: true }))

test.each((Object.keys(screens) as RouteName[]).filter((name) => name !== 'Home'))('%s opens', async (name) => {
  navigator.dispatch(StackActions.push(name, PARAMS[name]))
  await until(() => expect(shownRoute()).toBe(name))
  await screens[name].load?.()
  await pause(SETTLE_MS)
  layOutLists()
  await pause(SETTLE_MS)
  expect(screen.queryByLabelText('正在打开')).toBeNull()
})

test('and the way back leads through all of them to the chat', async () => {
  navigator.dispatch(StackActions.popToTop())
  await until(() => expect(shownRoute()).toBe('Home'))
})
