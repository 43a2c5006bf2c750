/*
 * Plays the server's side of the live feed under a fake clock, to check when a lost, silent or
 * refused connection is replaced and which boards reach the listener. Each test subscribes, which
 * opens a `Line` through the spied `sockets.open`, then calls that line's handlers and moves the
 * time. `Line.all` is shared and emptied before each test: its length counts the sockets made,
 * while `open()` counts those not closed.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pause } from '@/lib/pause'
import { appStates } from '@/platform/appStates'
import type { AppStateName } from '@/platform/contract'
import { sockets } from '@/platform/sockets'
import { subscribeBoard, subscribeLiveChat } from './feeds'
import { type BoardSnapshot, fetchBoard } from './orders'

// The board that the feed asks for at each connect and each open stays pending, so none turns up
// beside those a test sends.
vi.mock('./orders', () => ({ fetchBoard: vi.fn(() => new Promise(() => {})) }))

/** A socket whose server side the test plays. */
class Line {
  static all: Line[] = []
  onopen: (() => void) | null = null
  onmessage: ((event: { data: unknown }) => void) | null = null
  onerror: (() => void) | null = null
  onclose: (() => void) | null = null
  bufferedAmount = 0
  readyState = 1
  constructor() {
    Line.all.push(this)
  }
  send() {}
  close() {
    if (this.readyState === 3) return
    this.readyState = 3
    // Called at once, so whatever the feed does about the loss is done when `close()` returns.
    this.onclose?.()
  }
  say(text: string) {
    this.onmessage?.({ data: text })
  }
}

const open = () => Line.all.filter(({ readyState }) => readyState !== 3).length

beforeEach(() => {
  Line.all = []
  // Fakes `Date` too, which the feed compares with the time of its last replacement.
  vi.useFakeTimers()
  vi.spyOn(sockets, 'open').mockImplementation(() => new Line())
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a feed that can not connect is tried every three seconds, on one socket, until it is ended', () => {
  const boards: object[] = []
  const end = subscribeBoard((board) => boards.push(board))
  for (let lost = 0; lost < 5; lost++) {
    Line.all.at(-1)?.onerror?.()
    vi.advanceTimersByTime(2999)
    expect(open()).toBe(0)
    vi.advanceTimersByTime(1)
    expect(open()).toBe(1)
  }
  const current = Line.all.at(-1)
  current?.say('{"type":"board","orders":[]}')
  expect(boards).toEqual([{ type: 'board', orders: [] }])

  // Ended while a retry is waiting: were its timer left running, a seventh line would appear
  // within the minute.
  current?.close()
  end()
  vi.advanceTimersByTime(60_000)
  expect(Line.all).toHaveLength(6)
})

test('a locked phone, where no timer runs, gets its feed back at once, and a fresh one when it is unlocked', async () => {
  let unlock = (_state: AppStateName) => {}
  vi.spyOn(appStates, 'onChange').mockImplementation((listener) => {
    unlock = listener
    return () => {}
  })
  const boards: object[] = []
  const end = subscribeBoard((board) => boards.push(board))
  const lose = () => {
    const line = Line.all.at(-1)
    line?.onopen?.()
    line?.close()
  }
  // Nothing was replaced yet, so `replacedAt` is still 0 and the pause long over: the second line
  // is made without any timer.
  lose()
  expect([open(), Line.all.length]).toEqual([1, 2])

  // This one has died in silence.
  const missed = { orders: [{ id: '1', status: 'ready' }] }
  vi.mocked(fetchBoard).mockResolvedValueOnce(missed)
  unlock('active')
  expect([open(), Line.all.length]).toEqual([1, 3])
  await vi.advanceTimersByTimeAsync(0)
  expect(boards).toEqual([missed])

  // A server that hangs up again and again is not called at once.
  lose()
  // The clock has not moved since the first replacement, and 0 ms is less than the three-second
  // pause, so even a line that had opened is not replaced yet.
  expect(open()).toBe(0)
  end()
})

test('a feed that has told nothing for a minute may be dead: it is replaced, and the board asked for', async () => {
  const boards: object[] = []
  const end = subscribeBoard((board) => boards.push(board))
  Line.all[0]?.onopen?.()
  await vi.advanceTimersByTimeAsync(50_000)
  // Not meant for the board, but any message restarts the minute: it now ends at 110,000 ms, and
  // the next step stops one short of that.
  Line.all[0]?.say('{"type":"live_chat_changed"}')
  await vi.advanceTimersByTimeAsync(59_999)
  expect([open(), Line.all.length]).toEqual([1, 1])

  const missed = { orders: [{ id: '1', status: 'ready' }] }
  vi.mocked(fetchBoard).mockResolvedValueOnce(missed)
  await vi.advanceTimersByTimeAsync(1)
  expect([open(), Line.all.length]).toEqual([1, 2])
  expect(boards).toEqual([missed])

  // What is told between that answer and the new connection is not lost either.
  const news = { orders: [{ id: '1', status: 'done' }] }
  vi.mocked(fetchBoard).mockResolvedValueOnce(news)
  Line.all[1]?.onopen?.()
  await vi.advanceTimersByTimeAsync(0)
  expect(boards).toEqual([missed, news])
  end()
  await vi.advanceTimersByTimeAsync(60_000)
  expect([open(), Line.all.length]).toEqual([0, 2])
})

test('an answer about the board that comes after newer news is dropped', async () => {
  let answer = (_board: BoardSnapshot) => {}
  vi.mocked(fetchBoard).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const heard = vi.fn()
  subscribeBoard(heard)
  Line.all[0]?.say('{"type":"board","orders":[]}')
  // The question was number 1 and the pushed board number 2, so this answer is below the newest.
  answer({ orders: [{ id: 'old' }] })
  await vi.advanceTimersByTimeAsync(0)
  expect(heard).toHaveBeenCalledExactlyOnceWith({ type: 'board', orders: [] })
})

test('an answer about the board counts although it is asked for again meanwhile', async () => {
  const board = { orders: [{ id: '1', status: 'ready' }] }
  // Answers take 4 s and the failing feed asks again every 3 s. If a newer question made an older
  // answer stale, none would be heard; the first, at 4 s, counts because nothing newer was told.
  vi.mocked(fetchBoard).mockImplementation(() => pause(4000).then(() => board))
  const heard = vi.fn()
  const end = subscribeBoard(heard)
  vi.mocked(sockets.open).mockImplementation(() => {
    throw new Error('refused')
  })
  Line.all[0]?.close()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(heard).toHaveBeenCalledWith(board)
  end()
})

test('an address that can not be opened is tried again, and an open socket is closed at the end', () => {
  vi.mocked(sockets.open).mockImplementationOnce(() => {
    throw new Error('refused')
  })
  const end = subscribeBoard(() => {})
  vi.advanceTimersByTime(3000)
  expect(open()).toBe(1)
  end()
  vi.advanceTimersByTime(60_000)
  expect([open(), Line.all.length]).toEqual([0, 1])
})

test('only messages of its own type reach a listener, whose faults stay its own', () => {
  const heard = vi.fn(() => {
    throw new Error('listener')
  })
  subscribeLiveChat(heard)
  // Another type, broken JSON and a bare null are passed over. The last one matches, and its
  // listener's error must not come out of `say`.
  for (const text of ['{"type":"board"}', 'no json', 'null', '{"type":"live_chat_changed"}']) Line.all[0]?.say(text)
  expect(heard).toHaveBeenCalledExactlyOnceWith()
})
