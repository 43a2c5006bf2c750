import type { Microphone, Permission, Recorder } from './contract'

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
  let stream: MediaStream | undefined
  let recording: MediaRecorder | undefined
  let chunks: Blob[] = []
  let uri: string | null = null
  let context: AudioContext | undefined
  let analyser: AnalyserNode | undefined

  const free = () => {
    release(stream)
    void context?.close()
    stream = undefined
    recording = undefined
    context = undefined
    analyser = undefined
  }

  return {
    prepare: async () => {
      free()
      uri = null
      chunks = []
      const opened = await navigator.mediaDevices.getUserMedia({ audio: true })
      stream = opened
      recording = new MediaRecorder(opened)
      recording.ondataavailable = (event) => chunks.push(event.data)
      if (metering) {
        context = new AudioContext()
        analyser = context.createAnalyser()
        context.createMediaStreamSource(opened).connect(analyser)
      }
    },
    record: () => recording?.start(),
    stop: async () => {
      const running = recording
      if (running && running.state !== 'inactive') {
        await new Promise((resolve) => {
          running.onstop = resolve
          running.stop()
        })
        uri = URL.createObjectURL(new Blob(chunks, { type: running.mimeType }))
      }
      free()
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

export const microphone = { permission, requestPermission, createRecorder } satisfies Microphone
