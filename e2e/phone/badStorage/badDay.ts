import { expect, jest } from '@jest/globals'
import AsyncStorage from '@react-native-async-storage/async-storage'
import { StackActions } from '@react-navigation/native'
import { fireEvent, screen } from '@testing-library/react-native/pure'
import { screens } from '@/app/screens'
import { files } from '@/platform/files'
import { navigator, type RouteName } from '@/services/navigation'
import { PARAMS } from '../everyRoute'
import { outside } from '../native/outside'
import { secrets } from '../native/system'
import { layOutLists, press, see, shownRoute, start, type, until } from '../phone'
import { keptUnder } from './records'

// A phone whose storage a test may spoil at any time, and a walk through the app on it.

// One test opens all routes.
jest.setTimeout(300_000)

export const disk = {
  readsFail: false,
  writesFail: false,
  /** What lies under a key that was not written yet, given a sound sample of it. */
  holds: (_sample: unknown): string | null => null,
  /** By key; null for one that was removed. */
  written: new Map<string, string | null>(),
  read: new Set<string>(),
}

const unlisted = new Set<string>()
let underWay = 0

/** No two users have entries with the same id, and a member's screens show some of the guest's beside their own. */
function heldUnder(key: string, sample: unknown): string | null {
  const [member = ''] = /u:\d+$/.exec(key) ?? []
  return disk.holds(sample)?.replace(/"id":"[^"]*/g, `$&${member}`) ?? null
}

const refuseIf = (fails: boolean) => (fails ? Promise.reject(new Error('disk I/O error')) : Promise.resolve())

Object.assign(AsyncStorage, {
  async getItem(key: string) {
    const kept = keptUnder(key)
    if (!kept) unlisted.add(key)
    disk.read.add(key)
    await refuseIf(disk.readsFail)
    return disk.written.has(key) ? disk.written.get(key) : kept ? heldUnder(key, kept.sample) : null
  },
  async setItem(key: string, value: string) {
    if (!keptUnder(key)) unlisted.add(key)
    await refuseIf(disk.writesFail)
    disk.written.set(key, value)
  },
  async multiRemove(keys: string[]) {
    await refuseIf(disk.writesFail)
    for (const key of keys) disk.written.set(key, null)
  },
})

function spoil<T extends object>(store: T, names: (keyof T)[], fails: () => boolean) {
  for (const name of names) {
    const real = (store[name] as (...given: unknown[]) => unknown).bind(store)
    Object.assign(store, { [name]: (...given: unknown[]) => refuseIf(fails()).then(() => real(...given)) })
  }
}

spoil(files, ['readBase64', 'exists', 'list'], () => disk.readsFail)
spoil(files, ['writeBase64', 'copy', 'download', 'remove'], () => disk.writesFail)
spoil(secrets, ['get'], () => disk.readsFail)

const { fetch } = outside
outside.fetch = (...given) => {
  underWay++
  return fetch(...given).finally(() => underWay--)
}

/** Without its marks the app asks as on the first day, and must let the user in all the same. */
export async function startAsGuest() {
  await start()
  // The film also ends by itself.
  fireEvent.press(await see(/^(跳过|欢迎来岚禾)$/))
  await press('同意并继续')
  await see('按住说话')
}

/** Each member's records are read anew, so another member meets another kind of trouble in the same run. */
export async function signIn(id: string) {
  const { auth } = await import('@/services/account/auth')
  outside.world.members.set(id, { id, name: `牧民${id}`, phone: `1380013800${id}`, points: 20, extra: {} })
  outside.world.sessions.set(`token-${id}`, id)
  await auth.loginDone({ token: `token-${id}`, id })
}

const serverHeard = () => until(() => expect(underWay).toBe(0))

export async function open(name: RouteName) {
  await screens[name].load?.()
  navigator.dispatch(StackActions.push(name, PARAMS[name]))
  await until(() => expect(navigator.getRootState()?.routes.length).toBeGreaterThan(1))
  await until(() =>
    expect({ name, spinners: screen.queryAllByLabelText('正在打开').length }).toEqual({ name, spinners: 0 }),
  )
  await serverHeard()
  layOutLists()
  await serverHeard()
}

export async function backToChat() {
  if (navigator.canGoBack()) navigator.dispatch(StackActions.popToTop())
  await until(() => expect(shownRoute()).toBe('Home'))
}

const BROKEN = /这一页没打开|NaN|undefined|object Obj|disk I\/O/

export function expectWhole(where: string) {
  expect({ where, broken: screen.queryAllByText(BROKEN).map((text) => text.children.join('')) }).toEqual({
    where,
    broken: [],
  })
  expect([...unlisted]).toEqual([])
}

/** Opens each of the routes, and gives those that read from the storage. */
export async function walk(routes: RouteName[]): Promise<RouteName[]> {
  const reading: RouteName[] = []
  for (const name of routes) {
    disk.read.clear()
    await open(name)
    expectWhole(name)
    if (disk.read.size) reading.push(name)
    await backToChat()
  }
  return reading
}

/** Says something in the chat, and waits for one more message that matches the answer. */
export async function ask(text: string, answer: RegExp) {
  if (screen.queryByLabelText('切到打字')) await press('切到打字')
  await until(() => screen.getByPlaceholderText('发消息…'))
  const before = new Set(screen.queryAllByText(answer))
  await type('发消息', text)
  await press('发送')
  await see(text)
  await until(() => expect(screen.queryAllByText(answer).filter((one) => !before.has(one))).not.toHaveLength(0))
  expectWhole(text)
}

/** The keys with that mark which the app has written or removed. */
export const touched = (mark: 'precious' | 'evenGarbled') =>
  [...disk.written.keys()].filter((key) => keptUnder(key)?.[mark])
