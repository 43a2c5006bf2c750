/*
 * Drives the recording queue with a fake phone that writes each step's name to one shared log, so
 * a test can compare the exact order of microphone steps. The fake yields inside its timed steps,
 * which would let queued calls interleave if the queue did not run them in turn. Most cases end a
 * press or a recording at a chosen moment and check what is stopped, switched off, handed on or
 * discarded. The last table covers the plain rule for a press released before the microphone was
 * ready.
 */
import { expect, test } from 'vitest'
import { afterMicReady, createRecQueue, type PressState } from './recQueue'

/** A recorder whose steps take time and tell what happened in which order. */
function port({ granted = true, fails = '' } = {}) {
  const log: string[] = []
  const step = async (name: string) => {
    log.push(name)
    await Promise.resolve()
    // Thrown after logging, so a step that fails still shows in the log.
    if (name === fails) throw new Error(name)
  }
  let files = 0
  return {
    log,
    recorder: {
      prepare: () => step('prepare'),
      record: () => void log.push('record'),
      stop: () => {
        files++
        return step('stop')
      },
      get uri() {
        return files ? `file://${files}` : null
      },
    },
    requestPermission: async () => {
      await step('ask')
      return { granted }
    },
    setRecording: (on: boolean) => step(on ? 'on' : 'off'),
    discard: (uri: string) => step(`discard ${uri}`),
  }
}

/** Answers as an owner whose press ends before the given ask. */
const heldFor = (asks: number) => () => (asks-- > 0 ? 'record' : 'cancel') as PressState

// `start` asks before the permission request, after it, after switching the mode on and after
// `prepare`. With 3 the fourth ask cancels: the readied recorder must be stopped, and the file
// that this leaves is discarded.
test.each([
  [0, []],
  [1, ['ask', 'off']],
  [2, ['ask', 'on', 'off']],
  [3, ['ask', 'on', 'prepare', 'stop', 'off', 'discard file://1']],
])('a press let go before ask %i leaves the microphone off', async (asks, steps) => {
  const phone = port()
  const queue = createRecQueue(phone)
  expect(await queue.start(heldFor(asks))).toBe('cancel')
  expect(queue.owned).toBe(false)
  expect(phone.log).toEqual(steps)
})

test('a release queued behind a slow start stops it, and hands the file on once', async () => {
  const phone = port()
  const queue = createRecQueue(phone)
  const taken: string[] = []
  const take = (uri: string) => void taken.push(uri)
  // All three are queued before the start has finished. The first finish clears `owned`, so the
  // second finds nothing to stop or hand on.
  await Promise.all([queue.start(() => 'record'), queue.finish(take, { release: true }), queue.finish(take)])
  expect(phone.log).toEqual(['ask', 'on', 'prepare', 'record', 'stop', 'off'])
  expect(taken).toEqual(['file://1'])
})

test('an aborted recording is deleted; one that was handed on is not, though the recorder still names it', async () => {
  const phone = port()
  const queue = createRecQueue(phone)
  await queue.start(() => 'record')
  await queue.finish(() => {})
  // The recorder now keeps naming the file already handed on, which `abort` must spare.
  Object.defineProperty(phone.recorder, 'uri', { get: () => 'file://1' })
  await queue.start(() => 'record')
  await queue.abort()
  expect(phone.log).not.toContain('discard file://1')

  const other = port()
  const second = createRecQueue(other)
  await second.start(() => 'record')
  await second.abort()
  // Must add nothing to the log: the first abort already gave up both the recorder and the
  // recording mode.
  await second.abort()
  expect(other.log.slice(-3)).toEqual(['stop', 'off', 'discard file://1'])
})

test('a recorder that does not start is let go, and the next start runs', async () => {
  const phone = port({ fails: 'prepare' })
  const queue = createRecQueue(phone)
  await expect(queue.start(() => 'record')).rejects.toThrow('prepare')
  expect(phone.log.slice(3)).toEqual(['stop', 'off', 'discard file://1'])
  expect(await createRecQueue(port({ granted: false })).start(() => 'record')).toBe('denied')
  // Same queue as the failed start, so a rejection must not block later turns. The second ask
  // cancels before the failing `prepare` is reached.
  expect(await queue.start(heldFor(1))).toBe('cancel')
})

// The tap limit is exclusive: 250 ms is below 400 and locks, while exactly 400 cancels.
test.each([
  [false, 250, true, 'record'],
  [true, 250, true, 'locked'],
  [true, 400, true, 'cancel'],
  [true, 250, false, 'cancel'],
])('released %s after %i ms, locking allowed %s: %s', (released, after, allowLock, wanted) => {
  expect(afterMicReady({ released, pressAt: 1000, releasedAt: 1000 + after, allowLock })).toBe(wanted)
})
