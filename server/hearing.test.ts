import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { hearOnScreen, noteTalkBar } from './hearing'
import { SAMPLES } from './seed/samples'
import { followScreens } from './whereabouts'
import { createWorld, type World } from './world'

let world: World

beforeEach(() => {
  vi.useFakeTimers()
  world = createWorld()
})
afterEach(() => void vi.useRealTimers())

const show = (screen: string, session = 's1') => followScreens(world, [{ session, event: 'tab_view', detail: screen }])

test('each screen goes on with its own samples, and a new run of the app begins at the home chat', () => {
  expect(hearOnScreen(world, 'file')).toBe(SAMPLES.Home[0])
  show('DoujuanSlim')
  expect(hearOnScreen(world, 'file')).toBe(SAMPLES.DoujuanSlim[0])
  followScreens(world, [{ session: 's2', event: 'page_open' }])
  expect(hearOnScreen(world, 'file')).toBe(SAMPLES.Home[1])
})

test('speech that is quicker than the news of its screen waits for it, and is heard once by both roads', async () => {
  noteTalkBar(world)
  const heard = [hearOnScreen(world, 'stream'), hearOnScreen(world, 'file')]
  show('DoujuanSkills')
  expect(await Promise.all(heard)).toEqual([SAMPLES.DoujuanSkills[0], SAMPLES.DoujuanSkills[0]])
  expect(hearOnScreen(world, 'stream')).toBe(SAMPLES.DoujuanSkills[1])

  // The sign-in has no talk bar whose socket announces it. Speech that comes as a file is the sign of a new screen.
  const number = hearOnScreen(world, 'file')
  show('Register')
  expect(await number).toBe(SAMPLES.Register[0])
})

test('when no news comes, the screen is the same as before', async () => {
  noteTalkBar(world)
  const heard = hearOnScreen(world, 'stream')
  await vi.runAllTimersAsync()
  expect(await heard).toBe(SAMPLES.Home[0])
})
