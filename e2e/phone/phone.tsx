import { afterAll, afterEach, expect, jest } from '@jest/globals'
import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native/pure'
import { FlatList, ScrollView } from 'react-native'
import { ScreenStackItem } from 'react-native-screens'
import { http } from '@/platform/http'
import { storage } from '@/platform/storage'
import { navigator } from '@/services/navigation'
import { outside } from './native/outside'
import { chat } from './native/scrolling'
import { appWindow, dialog, secrets } from './native/system'

// A test file is one run of the app: its tests follow each other on the same screen.

// The app runs on real timers and a real network here, so its changes can't be wrapped in `act`.
Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: false })

const PATIENCE = { timeout: 20_000 }

const complaints: string[] = []
for (const level of ['error', 'warn'] as const) {
  jest.spyOn(console, level).mockImplementation((...parts) => void complaints.push(parts.join(' ')))
}

type Drawn = ReturnType<typeof screen.toJSON> | string

/** A browser shows a text wherever it stands; a phone crashes on one outside `Text`. */
function looseTexts(node: Drawn, inText = false): string[] {
  if (node === null) return []
  if (typeof node === 'string') return inText || node === '' ? [] : [node]
  if (Array.isArray(node)) return node.flatMap((child) => looseTexts(child, inText))
  return (node.children ?? []).flatMap((child: Drawn) => looseTexts(child, node.type === 'Text'))
}

let started = false

function expectNoFault() {
  expect(complaints.splice(0)).toEqual([])
  if (started) expect(looseTexts(screen.toJSON())).toEqual([])
}

afterEach(expectNoFault)
afterAll(() => void (started && screen.unmount()))

const SEEN = {
  lanhe_opening_seen: '1',
  lanhe_privacy_ok: '1',
  lanhe_push_asked_v1: '1',
  lanhe_client_id: 'c-phone',
  lanhe_age_skip_until: '9999999999999',
}

/** Starts the app as on the first day or, with `member`, for someone who is signed in and has used it before. */
export async function start({ member = false, firstSeen = '按住说话' } = {}) {
  if (member) {
    for (const [key, value] of Object.entries(SEEN)) await storage.set(key, value)
    outside.world.members.set('1', { id: '1', name: '牧民8000', phone: '13800138000', points: 20, extra: {} })
    outside.world.sessions.set('phone-token', '1')
    secrets.set('lanhe_token', 'phone-token')
  }
  // The app reads the phone's storage as soon as it is loaded.
  const { App } = await import('@/app/App')
  render(<App />)
  started = true
  if (member) await see(firstSeen)
}

/** Android makes the app's window anew: React draws the app again in the same run, and the old one goes before or after. */
export async function makeWindowAnew(firstGoes: 'before' | 'after') {
  const { App } = await import('@/app/App')
  const { unmount } = screen
  if (firstGoes === 'before') unmount()
  appWindow.staysLit = false
  render(<App />)
  if (firstGoes === 'after') unmount()
}

export const until = <T,>(holds: () => T): Promise<T> => waitFor(holds, PATIENCE)

export const textsOnScreen = () =>
  screen
    .queryAllByText(/./)
    .map((text) => text.children.filter((child: unknown) => typeof child === 'string').join(''))
    .join(' | ')

/** The topmost view with that text or name. */
export async function see(words: string | RegExp) {
  const view = await until(() => {
    const found = [...screen.queryAllByText(words), ...screen.queryAllByLabelText(words)].at(-1)
    if (!found) throw new Error(`no ${words} among: ${textsOnScreen()}\n${complaints.join('\n')}`)
    return found
  })
  expectNoFault()
  return view
}

export const press = async (words: string | RegExp) => fireEvent.press(await see(words))

/** A field takes no more than its `maxLength` of what is typed or pasted. */
export async function type(field: string | RegExp, text: string) {
  const view = await see(field)
  fireEvent.changeText(view, text.slice(0, view.props.maxLength))
}

/** As on a busy phone: the press comes before the app has drawn what was typed. */
export async function typeAndPress(field: string, text: string, button: string) {
  const [typedIn, pressed] = [await see(field), await see(button)]
  act(() => {
    fireEvent.changeText(typedIn, text)
    fireEvent.press(pressed)
  })
}

/** Presses a button of the system's dialog, once that is there. */
export async function answer(title: string, button = '好') {
  await until(() => expect(dialog?.title).toBe(title))
  dialog?.press(button)
}

/** Sets something on the stand-in server; see `server/control.ts`. */
export const control = (path: string, body: object) =>
  outside.fetch(`${outside.url}/control/${path}`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(body),
  })

/** Requests to a path wait until the returned function is called; later ones pass. */
export function holdBack(path: string) {
  const { fetch } = http
  const waiting: (() => void)[] = []
  http.fetch = async (url, request) => {
    if (url.includes(path)) await new Promise<void>((resolve) => waiting.push(resolve))
    return fetch(url, request)
  }
  return () => {
    http.fetch = fetch
    for (const letThrough of waiting) letThrough()
  }
}

/** Tells every list its size, as the phone does after drawing: only then does a list draw more than its first rows. */
export function layOutLists() {
  for (const list of screen.UNSAFE_queryAllByType(ScrollView)) {
    fireEvent(list, 'layout', { nativeEvent: { layout: { x: 0, y: 0, width: 360, height: 640 } } })
    fireEvent(list, 'contentSizeChange', 360, 4000)
  }
}

/** A finger moves to the right in the middle of the screen. From iOS 26 on that closes a screen which doesn't refuse it. */
export function swipeRight() {
  const { fullScreenSwipeEnabled, onDismissed } = screen.UNSAFE_getAllByType(ScreenStackItem).at(-1)?.props ?? {}
  if (fullScreenSwipeEnabled !== false) onDismissed({ nativeEvent: { dismissCount: 1 } })
}

/** Scrolls the chat to a place, which is counted from its end. */
export function scrollChat(y: number) {
  chat.offset = y
  const size = { contentSize: { width: 360, height: 2000 }, layoutMeasurement: { width: 360, height: 640 } }
  fireEvent.scroll(screen.UNSAFE_getByType(FlatList), { nativeEvent: { contentOffset: { x: 0, y }, ...size } })
}

export const shownRoute = () => navigator.getCurrentRoute()?.name

export const arriveAt = (route: string) => until(() => expect(shownRoute()).toBe(route))

/** The open screens, lowest first. */
export const stack = () => navigator.getRootState()?.routes.map(({ name }) => name)
