import type { Permission } from '../contract'
import type { Microphone, Recorder } from './contract'

const GRANTED: Permission = { granted: true, canAskAgain: true }
const REFUSED: Permission = { granted: false, canAskAgain: false }

async function permission(): Promise<Permission> {
  if (!navigator.mediaDevices) return REFUSED
  const { state } = await navigator.permissions.query({ name: 'microphone' as PermissionName })
  return { granted: state === 'granted', canAskAgain: state !== 'denied' }
}

async function requestPermission(): Promise<Permission> {
  if (!navigator.mediaDevices) return REFUSED
  try {
    release(await navigator.mediaDevices.getUserMedia({ audio: true }))
    return GRANTED
  } catch {
    return permission()
  }
}

function release(stream: MediaStream | undefined) {
  for (const track of stream?.getTracks() ?? []) track.stop()
}

function createRecorder({ metering = false } = {}): Recorder {
  // Counts openings and closings of the microphone: one that opens after it was closed is let go at once.
  let turn = 0
  let recording = false
  let stream: MediaStream | undefined
  let tape: MediaRecorder | undefined
  /** Settles when the tape has given all that it holds. */
  let ended: Promise<void> | undefined
  let uri: string | null = null
  let context: AudioContext | undefined
  let analyser: AnalyserNode | undefined

  const free = () => {
    turn++
    recording = false
    release(stream)
    void context?.close()
    stream = undefined
    tape = undefined
    ended = undefined
    context = undefined
    analyser = undefined
  }

  /** A recorder also stops by itself, when the microphone is pulled out. */
  function keepFrom(running: MediaRecorder, mine: number): Promise<void> {
    const chunks: Blob[] = []
    running.ondataavailable = (event) => chunks.push(event.data)
    return new Promise((resolve) => {
      running.onstop = () => {
        if (mine === turn) {
          recording = false
          uri = URL.createObjectURL(new Blob(chunks, { type: running.mimeType }))
        }
        resolve()
      }
    })
  }

  async function listen() {
    free()
    recording = true
    const mine = turn
    try {
      const opened = await navigator.mediaDevices.getUserMedia({ audio: true })
      if (mine !== turn) return release(opened)
      stream = opened
      tape = new MediaRecorder(opened)
      ended = keepFrom(tape, mine)
      tape.start()
      if (!metering) return
      context = new AudioContext()
      analyser = context.createAnalyser()
      context.createMediaStreamSource(opened).connect(analyser)
    } catch {
      if (mine === turn) free()
    }
  }

  return {
    prepare: async () => {
      free()
      uri = null
      if (!(await permission()).canAskAgain) throw new Error('the microphone is refused')
    },
    record: () => void listen(),
    stop: async () => {
      if (tape?.state === 'recording') tape.stop()
      await ended
      free()
    },
    get recording() {
      return recording
    },
    get uri() {
      return uri
    },
    level: () => {
      if (!analyser) return null
      const frames = new Float32Array(analyser.fftSize)
      analyser.getFloatTimeDomainData(frames)
      const loudness = Math.sqrt(frames.reduce((sum, frame) => sum + frame * frame, 0) / frames.length)
      return Math.max(-160, 20 * Math.log10(loudness || 1e-8))
    },
    remove: free,
  }
}

export const microphone: Microphone = { permission, requestPermission, createRecorder }
