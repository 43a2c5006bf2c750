/*
 * Plays fingers on a `createPtt` button at set moments of a faked clock and checks what the user
 * is told and whether the microphone ends up off. `stage` supplies the options: a recorder whose
 * steps take their time, and lists of what came out. `play` fires the events and then lets a
 * minute pass. Texts and error lines share the list `told`, so a press that reports twice or not
 * at all shows up there.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createPtt, MSG, type Press, type PttOptions } from './ptt'

beforeEach(() => {
  vi.useFakeTimers()
  return () => void vi.useRealTimers()
})

const after = (ms: number) => new Promise<void>((resolve) => setTimeout(resolve, ms))
const failing = (code: string) => async () => {
  throw Object.assign(new Error(code), { code })
}

/** A recorder with one microphone that tells when it is on; each operation takes its time in ms. */
function stage(times: Partial<Record<'prepare' | 'start' | 'stop' | 'read' | 'transcribe', number>> = {}) {
  const told: string[] = []
  const states: string[] = []
  const discarded: number[] = []
  let presses = 0
  // A press gets its number when it reaches `prepare`, not when the finger comes down. In the row
  // where a third press overtakes the second, the second is expected to skip `prepare`, so the
  // third reads as `words 2`.
  const numbers = new Map<Press, number>()
  const mic = { on: false, stops: 0 }
  const options: PttOptions<string> = {
    minMs: 250,
    prepare: (press) => {
      numbers.set(press, ++presses)
      return after(times.prepare ?? 10)
    },
    // The microphone goes on at the end of the delay even if the press was given up meanwhile, so
    // a late start has to be stopped afterwards.
    start: async () => {
      await after(times.start ?? 10)
      mic.on = true
    },
    stop: async () => {
      await after(times.stop ?? 10)
      mic.on = false
      mic.stops++
    },
    readAudio: async (press) => {
      await after(times.read ?? 10)
      return `words ${numbers.get(press)}`
    },
    transcribe: async (audio) => {
      await after(times.transcribe ?? 100)
      return ` ${audio} `
    },
    discard: (press) => void discarded.push(numbers.get(press) ?? 0),
    onState: (state) => void states.push(state),
    onText: (text) => void told.push(text),
    onError: (line) => void told.push(line),
  }
  return { options, told, states, mic, discarded }
}

type Event = [at: number, event: 'down' | 'up' | 'cancel']

async function play(options: PttOptions<string>, events: Event[]) {
  const ptt = createPtt(options)
  let now = 0
  for (const [at, event] of events) {
    await vi.advanceTimersByTimeAsync(at - now)
    now = at
    // Not awaited: `up` or `cancel` must be able to come while `down` is still running.
    void ptt[event]()
  }
  // A minute outlasts the 9 s hangs, so a late start or stop has landed before the microphone is
  // checked. The transcription of 99 s is still running, so `MSG.timeout` can only come from a
  // time limit.
  await vi.advanceTimersByTimeAsync(60_000)
  return ptt
}

/**
 * 500 ms is over the `minMs` of 250. The transcription takes 100 ms, so no text can be there
 * before 600; the rows that act at 550 come in between.
 */
const HOLD: Event[] = [
  [0, 'down'],
  [500, 'up'],
]

// Whatever happens, each press ends in one text or one line (or in silence when the user has left or pressed
// again), and the microphone is off in the end.
test.each<{ what: string; events: Event[]; times?: Parameters<typeof stage>[0]; told: string[] }>([
  { what: 'a press long enough', events: HOLD, told: ['words 1'] },
  {
    what: 'a press too short',
    events: [
      [0, 'down'],
      [200, 'up'],
    ],
    told: [MSG.short],
  },
  {
    what: 'a hold counts from the touch',
    events: [
      [0, 'down'],
      [300, 'up'],
    ],
    times: { prepare: 200 },
    told: ['words 1'],
  },
  {
    what: 'up during prepare',
    events: [
      [0, 'down'],
      [300, 'up'],
    ],
    times: { prepare: 900 },
    told: [MSG.short],
  },
  {
    what: 'up during start',
    events: [
      [0, 'down'],
      [100, 'up'],
    ],
    times: { start: 300 },
    told: ['words 1'],
  },
  { what: 'a prompt that nobody answers in time', events: HOLD, times: { prepare: 9000 }, told: [MSG.micFail] },
  { what: 'a microphone that never starts', events: HOLD, times: { start: 9000 }, told: [MSG.micFail] },
  { what: 'a stop that hangs', events: HOLD, times: { stop: 9000 }, told: ['words 1'] },
  { what: 'a transcription that hangs', events: HOLD, times: { transcribe: 99_000 }, told: [MSG.timeout] },
  {
    what: 'a second finger while recording',
    events: [
      [0, 'down'],
      [100, 'down'],
      [500, 'up'],
    ],
    told: ['words 1'],
  },
  {
    what: 'leaving while arming',
    events: [
      [0, 'down'],
      [5, 'cancel'],
    ],
    told: [],
  },
  {
    what: 'leaving while starting',
    events: [
      [0, 'down'],
      [50, 'cancel'],
    ],
    times: { start: 900 },
    told: [],
  },
  {
    what: 'leaving while recording',
    events: [
      [0, 'down'],
      [300, 'cancel'],
    ],
    told: [],
  },
  { what: 'leaving while uploading', events: [...HOLD, [550, 'cancel']], told: [] },
  {
    what: 'a press while the last one is transcribed',
    events: [...HOLD, [550, 'down'], [1000, 'up']],
    told: ['words 2'],
  },
  {
    what: 'a press while the last one is still being stopped',
    events: [...HOLD, [550, 'down'], [1500, 'up']],
    times: { stop: 300 },
    told: ['words 2'],
  },
  {
    what: 'a press released while it waits for the last one to start',
    events: [
      [0, 'down'],
      [50, 'up'],
      [100, 'down'],
      [200, 'up'],
    ],
    times: { start: 900 },
    told: [MSG.short],
  },
  {
    what: 'a third press overtakes the second, which waits for the first',
    events: [
      [0, 'down'],
      [50, 'up'],
      [100, 'down'],
      [150, 'up'],
      [200, 'down'],
      [1500, 'up'],
    ],
    times: { start: 900 },
    told: ['words 2'],
  },
  {
    what: 'leaving while a press waits for the last one',
    events: [
      [0, 'down'],
      [50, 'up'],
      [100, 'down'],
      [200, 'cancel'],
    ],
    times: { start: 900 },
    told: [],
  },
])('$what', async ({ events, times, told }) => {
  const scene = stage(times)
  const ptt = await play(scene.options, events)
  expect(scene.told).toEqual(told)
  expect(scene.mic.on).toBe(false)
  expect(ptt.state).toBe('idle')
})

// Both step and code choose the line: `busy` before the recording is a microphone failure, and in
// `transcribe` `TIMEOUT` gives the network line while `ws_timeout` gives the time-out.
test.each([
  ['prepare', 'no_permission', MSG.noMic],
  ['prepare', 'busy', MSG.micFail],
  ['start', 'busy', MSG.micFail],
  ['readAudio', 'no_uri', MSG.net],
  ['transcribe', 'TIMEOUT', MSG.net],
  ['transcribe', 'AI_CONSENT_REQUIRED', MSG.noAi],
  ['transcribe', 'ws_timeout', MSG.timeout],
] as const)('%s failing with %s', async (step, code, line) => {
  const { options, told } = stage()
  await play({ ...options, [step]: failing(code) }, HOLD)
  expect(told).toEqual([line])
})

test('only its code makes a failure a time-out', async () => {
  const { options, told } = stage()
  await play({ ...options, transcribe: () => Promise.reject(new Error('upstream timeout')) }, HOLD)
  expect(told).toEqual([MSG.net])
})

test('nothing understood', async () => {
  const { options, told, states } = stage()
  await play({ ...options, transcribe: () => '  ' }, HOLD)
  expect(told).toEqual([MSG.empty])
  expect(states).toEqual(['arming', 'rec', 'uploading', 'idle'])
})

test('the microphone is never on without a finger, from slow starts and quick fingers', async () => {
  for (const start of [10, 400, 3500]) {
    const { options, mic } = stage({ start })
    const ptt = createPtt(options)
    // Six presses of 130 ms with 70 ms between them take 1200 ms: with a start of 3500 ms the
    // first is still starting when the last finger lifts.
    for (let turn = 0; turn < 6; turn++) {
      void ptt.down()
      await vi.advanceTimersByTimeAsync(130)
      void ptt.up()
      await vi.advanceTimersByTimeAsync(70)
    }
    // The last start may still be under way; it is stopped as soon as it is through.
    await vi.advanceTimersByTimeAsync(start + 50)
    expect(mic.on).toBe(false)
  }
})

test('a start that was given up is stopped once, unless the next press has the microphone', async () => {
  const late = stage({ start: 5000 })
  await play(late.options, HOLD)
  // The start comes through at about 5010 ms, long after the finger left at 500, and exactly one
  // stop must follow it.
  expect(late.mic).toEqual({ on: false, stops: 1 })

  const taken = stage()
  let starts = 0
  const start = async () => {
    // Only the first start is slow; it comes through at about 5010 ms, when the second press
    // already records.
    await after(starts++ ? 10 : 5000)
    taken.mic.on = true
  }
  const ptt = createPtt({ ...taken.options, start })
  void ptt.down()
  // By 4000 ms the first press must have been given up, with its `MSG.micFail` told, or the next
  // `down` would be a second finger on the same press.
  await vi.advanceTimersByTimeAsync(4000)
  void ptt.down()
  await vi.advanceTimersByTimeAsync(2000)
  // At 6000 ms the late first start has landed, and it must not have stopped the microphone under
  // the second press.
  expect(taken.mic).toEqual({ on: true, stops: 0 })
  void ptt.up()
  await vi.advanceTimersByTimeAsync(1000)
  expect(taken.told).toEqual([MSG.micFail, 'words 2'])
  expect(taken.mic).toEqual({ on: false, stops: 1 })
})

test('a recording that nobody will read is given back', async () => {
  const { options, discarded } = stage()
  await play(options, [
    [0, 'down'],
    [100, 'up'],
    [1000, 'down'],
    [1500, 'cancel'],
    [3000, 'down'],
    [3500, 'up'],
  ])
  // The first press was too short at 100 ms and the second was cancelled; the third is not in the
  // list because its audio was read.
  expect(discarded).toEqual([1, 2])
})
