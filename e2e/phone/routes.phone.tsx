import { beforeAll, expect, test } from '@jest/globals'
import { StackActions } from '@react-navigation/native'
import { screen } from '@testing-library/react-native/pure'
import { screens } from '@/app/screens'
import { pause } from '@/lib/pause'
import { navigator } from '@/services/navigation'
import { PARAMS, ROUTES } from './everyRoute'
import { layOutLists, shownRoute, start, until } from './phone'

/** Time for a screen to hear from the server and start its animations. */
const SETTLE_MS = 250

beforeAll(() => start({ member: true }))

test.each(ROUTES)('%s opens', async (name) => {
  navigator.dispatch(StackActions.push(name, PARAMS[name]))
  await until(() => expect(shownRoute()).toBe(name))
  await screens[name].load?.()
  await pause(SETTLE_MS)
  layOutLists()
  await pause(SETTLE_MS)
  await until(() => expect(screen.queryAllByLabelText('正在打开').length).toBe(0))
})

test('and the way back leads through all of them to the chat', async () => {
  navigator.dispatch(StackActions.popToTop())
  await until(() => expect(shownRoute()).toBe('Home'))
})
