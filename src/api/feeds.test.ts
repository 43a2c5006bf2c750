import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { sockets } from '@/platform/sockets'
import { subscribeBoard, subscribeLiveChat } from './feeds'

/** A socket whose server side the test plays. */
class Line {
  static all: Line[] = []
  onopen = null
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
    this.onclose?.()
  }
  say(text: string) {
    this.onmessage?.({ data: text })
  }
}

const open = () => Line.all.filter(({ readyState }) => readyState !== 3).length

beforeEach(() => {
  Line.all = []
  vi.useFakeTimers()
  vi.spyOn(sockets, 'open').mockImplementation(() => new Line())
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

test('a feed comes back 3 s after every loss, on one socket, until it is ended', () => {
  const boards: object[] = []
  const end = subscribeBoard((board) => boards.push(board))
  for (let loss = 1; loss <= 3; loss++) {
    Line.all[loss - 1]?.onerror?.()
    vi.advanceTimersByTime(2999)
    expect(open()).toBe(0)
    vi.advanceTimersByTime(1)
    expect([open(), Line.all.length]).toEqual([1, loss + 1])
  }
  const current = Line.all[3]
  current?.say('{"type":"board","orders":[]}')
  expect(boards).toEqual([{ type: 'board', orders: [] }])

  current?.close()
  end()
  vi.advanceTimersByTime(60_000)
  expect(Line.all).toHaveLength(4)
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
  for (const text of ['{"type":"board"}', 'no json', 'null', '{"type":"live_chat_changed"}']) Line.all[0]?.say(text)
  expect(heard).toHaveBeenCalledExactlyOnceWith()
})
