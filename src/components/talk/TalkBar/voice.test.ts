import { beforeEach, expect, test, vi } from 'vitest'
import type { MicChunk } from '@/native/contract'
import { MSG } from '@/services/listening/ptt'
import { createTalkVoice } from './voice'

beforeEach(() => {
  vi.useFakeTimers()
  return () => void vi.useRealTimers()
})

type Phone = NonNullable<Parameters<typeof createTalkVoice>[1]>

/** A phone with one raw microphone and as many recorders as are made. `speaks` is what the raw one delivers. */
function phoneWith({ canStream = true, speaks = true, loud = 0.1, streamed = '来一碗面', recorderMs = 5 } = {}) {
  const scene = {
    speaks,
    micOn: false,
    recorders: 0,
    recording: 0,
    files: new Set<string>(),
    levels: [] as number[],
    told: [] as string[],
    log: [] as string[],
    roads: [] as string[],
    modes: [] as boolean[],
    warmed: 0,
    fail: (_code: string) => {},
  }
  let hear: (chunk: MicChunk) => void = () => {}
  const slow = () => new Promise<void>((resolve) => setTimeout(resolve, recorderMs))
  const phone: Phone = {
    canStream,
    permission: { granted: true },
    checkPermission: async () => ({ granted: false, canAskAgain: true }),
    askMic: async () => ({ granted: true, canAskAgain: true }),
    hintAtSettings: async () => void scene.told.push('hint'),
    log: (event, detail) => void scene.log.push(`${event} ${detail}`),
    setRecording: async (on) => void scene.modes.push(on),
    readFile: async (uri) => uri,
    removeFile: async (uri) => void scene.files.delete(uri),
    transcribe: async (audio) => {
      scene.roads.push('file')
      return `text of ${audio}`
    },
    createRecorder: () => {
      const uri = `file ${++scene.recorders}`
      let on = false
      const stop = () => {
        if (on) scene.recording--
        on = false
      }
      return {
        prepare: slow,
        record: () => {
          on = true
          scene.recording++
          scene.files.add(uri)
        },
        stop: async () => stop(),
        remove: stop,
        level: () => -30,
        get recording() {
          return on
        },
        get uri() {
          return scene.files.has(uri) ? uri : null
        },
      }
    },
    createStream: () => ({
      live: true,
      connect: () => {},
      begin: () => {},
      sendAudio: () => {},
      finish: async () => {
        scene.roads.push('stream')
        return streamed
      },
      cancel: () => {},
      ping: () => {},
      close: () => {},
    }),
    mic: {
      available: true,
      canWarm: true,
      warm: async () => void scene.warmed++,
      start: async () => {
        scene.micOn = true
      },
      stop: async () => {
        scene.micOn = false
      },
      release: async () => {
        scene.micOn = false
      },
      onPcm: (listener) => {
        hear = listener
        return {
          remove: () => {
            if (hear === listener) hear = () => {}
          },
        }
      },
      onError: (listener) => {
        scene.fail = (code) => listener({ code })
        return { remove: () => {} }
      },
    },
  }
  setInterval(() => scene.micOn && scene.speaks && hear({ data: 'AAAA', level: loud }), 100)
  const voice = createTalkVoice(
    {
      onText: (text) => void scene.told.push(text),
      onLevel: (level) => void scene.levels.push(level),
      onPartial: () => {},
    },
    phone,
  )
  const close = voice.open()
  voice.focus()
  const press = async (ms = 1000) => {
    voice.down()
    await vi.advanceTimersByTimeAsync(ms)
    voice.up()
    await vi.advanceTimersByTimeAsync(1000)
  }
  return { scene, phone, voice, press, close }
}

const isQuiet = ({ micOn, recording }: { micOn: boolean; recording: number }) => !micOn && recording === 0

test('speech goes out while it is spoken', async () => {
  const { scene, press } = phoneWith()
  await press()
  expect(scene).toMatchObject({ told: ['来一碗面'], roads: ['stream'], recorders: 0 })
  expect(scene.levels[0]).toBeCloseTo(0.6)
  expect(scene.levels.at(-1)).toBe(0)
})

test('a microphone without audio: the same press goes on as a file, and two such presses end streaming', async () => {
  const { scene, press } = phoneWith({ speaks: false })
  await press()
  scene.speaks = true
  await press()
  scene.speaks = false
  await press()
  await press()
  scene.speaks = true
  await press()
  expect(scene.roads).toEqual(['file', 'stream', 'file', 'file', 'file'])
  expect(scene.log).toEqual(['stream_no_pcm 1', 'stream_no_pcm 1', 'stream_no_pcm 2'])
  expect(scene.files.size).toBe(0)
})

test.each([
  { loud: 0.005, hold: 450, next: 'file' },
  { loud: 0.005, hold: 290, next: 'stream' },
  { loud: 0.008, hold: 450, next: 'stream' },
])('nothing understood at loudness $loud within $hold ms: next time by $next', async ({ loud, hold, next }) => {
  const { scene, press, voice } = phoneWith({ loud, streamed: '' })
  await press(hold)
  expect(voice.getSnapshot().error).toBe(MSG.empty)
  await press()
  expect(scene.roads).toEqual(['stream', next])
})

test('a microphone that breaks off in mid-sentence: the words before it are kept', async () => {
  const { scene, voice } = phoneWith({ streamed: '不要' })
  scene.fail('idle')
  voice.down()
  await vi.advanceTimersByTimeAsync(500)
  scene.fail('lost')
  await vi.advanceTimersByTimeAsync(500)
  voice.up()
  scene.fail('late')
  await vi.advanceTimersByTimeAsync(500)
  expect(scene.told).toEqual(['不要text of file 1'])
  expect(scene.log).toEqual(['stream_reset lost'])
})

test('the finger leaves while the stream turns into a file: nothing listens', async () => {
  for (const ms of [401, 410, 425, 440]) {
    const { scene, voice } = phoneWith({ speaks: false, recorderMs: 20 })
    voice.down()
    await vi.advanceTimersByTimeAsync(ms)
    voice.up()
    await vi.advanceTimersByTimeAsync(30)
    expect(isQuiet(scene)).toBe(true)
    await vi.advanceTimersByTimeAsync(1000)
    expect(isQuiet(scene)).toBe(true)
    expect(scene.files.size).toBe(0)
    expect(voice.getSnapshot().state).toBe('idle')
  }
})

test('a microphone refused for good: one line, and the way to the settings', async () => {
  const { scene, press, voice, phone } = phoneWith()
  phone.permission.granted = false
  phone.askMic = async () => ({ granted: false, canAskAgain: false })
  await press()
  expect(voice.getSnapshot()).toEqual({ state: 'idle', error: MSG.noMic })
  expect(scene).toMatchObject({ told: ['hint'], micOn: false, recorders: 0 })
})

test('a phone call in mid-sentence: the half sentence is not sent, and a whole one still is', async () => {
  const { scene, voice } = phoneWith()
  voice.down()
  await vi.advanceTimersByTimeAsync(1000)
  voice.cut()
  voice.up()
  await vi.advanceTimersByTimeAsync(1000)
  expect(scene).toMatchObject({ told: [], roads: [], micOn: false })
  expect(voice.getSnapshot()).toEqual({ state: 'idle', error: MSG.cut })

  voice.down()
  await vi.advanceTimersByTimeAsync(1000)
  voice.up()
  voice.cut()
  await vi.advanceTimersByTimeAsync(1000)
  expect(scene.told).toEqual(['来一碗面'])
})

test("the system's question for the microphone cuts no sentence off", async () => {
  const { voice, phone } = phoneWith()
  phone.permission.granted = false
  phone.askMic = async () => {
    voice.cut()
    return { granted: false, canAskAgain: true }
  }
  voice.down()
  await vi.advanceTimersByTimeAsync(1000)
  expect(voice.getSnapshot().error).toBe(MSG.noMic)
})

test('by file: the next recording is ready ahead, and no file outlives its press', async () => {
  const { scene, press, voice, close } = phoneWith({ canStream: false })
  await press()
  expect(scene.told).toEqual(['text of file 1'])
  expect(scene.levels.slice(0, 1)).toEqual([0.5])
  expect(scene.recorders).toBe(2)

  await press(100)
  expect(voice.getSnapshot().error).toBe(MSG.short)
  voice.down()
  await vi.advanceTimersByTimeAsync(500)
  expect(scene.recording).toBe(1)
  voice.blur()
  await vi.advanceTimersByTimeAsync(1000)
  expect(isQuiet(scene)).toBe(true)
  expect(scene.files.size).toBe(0)
  expect(scene.modes.at(-1)).toBe(false)

  // The bar is out of sight: nothing more is made ready.
  const made = scene.recorders
  close()
  await vi.advanceTimersByTimeAsync(1000)
  expect(scene.recorders).toBe(made)
})
