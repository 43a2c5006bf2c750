import { expect, test, vi } from 'vitest'
import { createMessages } from './messages'

test('a streamed word is told to its own message only', () => {
  const messages = createMessages(() => {})
  const [, id] = [messages.add('me', { text: '问' }), messages.add('ai', { text: '答' })]
  const listeners = [messages, ...messages.getSnapshot()].map((store) => {
    const listener = vi.fn()
    store.subscribe(listener)
    return listener
  })
  messages.edit(id, { text: '答案' })
  expect(listeners.map((listener) => listener.mock.calls.length)).toEqual([0, 0, 1])
})

test('each text goes to the log once, when it is final', () => {
  const log = vi.fn()
  const messages = createMessages(log)
  messages.add('me', { text: '问' })
  const id = messages.add('ai', { text: '好', growing: true })
  messages.edit(id, { text: '好的。', growing: false })
  messages.edit(id, { text: '后来改的' })
  expect(log.mock.calls).toEqual([
    ['me', '问', false],
    ['dj', '好的。', false],
  ])
})
