import { bytesToBase64 } from '@/lib/base64'
import type { MicChunk, MicStream } from './contract'

// Runs on the browser's audio thread. Browsers capture at a rate of their own, so each sample sent is
// the average of those that fall into its time. Until it is told to end, the browser keeps running it, also
// when nothing is connected any more.
const CUTTER = `registerProcessor('lanhe-chunks', class extends AudioWorkletProcessor {
  constructor({ processorOptions: { rate, size } }) {
    super()
    Object.assign(this, { rate, samples: new Int16Array(size), filled: 0, phase: 0, sum: 0, count: 0, squares: 0 })
    this.port.onmessage = () => { this.ended = true }
  }
  process([[input]]) {
    for (const value of input ?? []) {
      this.sum += value
      this.count++
      this.phase += this.rate
      if (this.phase < sampleRate) continue
      this.phase -= sampleRate
      const sample = Math.max(-1, Math.min(1, this.sum / this.count))
      this.sum = this.count = 0
      this.squares += sample * sample
      this.samples[this.filled++] = Math.round(sample * 32767)
      if (this.filled < this.samples.length) continue
      this.port.postMessage({ samples: this.samples.slice(), level: Math.sqrt(this.squares / this.filled) })
      this.filled = this.squares = 0
    }
    return !this.ended
  }
})`

const chunkListeners = new Set<(chunk: MicChunk) => void>()
const errorListeners = new Set<(error: { code: string }) => void>()

let context: AudioContext | undefined
let cutter: Promise<void> | undefined
/** Counts starts and stops, so that a start which was stopped while the microphone opened lets go of it. */
let turn = 0
let free = () => {}

const addTo = <T>(listeners: Set<T>, listener: T) => {
  listeners.add(listener)
  return { remove: () => void listeners.delete(listener) }
}

const fail = (code: string) => {
  for (const listener of [...errorListeners]) listener({ code })
}

/** Loads the audio thread's part. The microphone itself is opened by `start` alone. */
function ready(): Promise<void> {
  context ??= new AudioContext()
  cutter ??= context.audioWorklet.addModule(URL.createObjectURL(new Blob([CUTTER], { type: 'text/javascript' })))
  return cutter
}

async function warm() {
  // Before the first touch a browser refuses sound and says so in its console.
  if (!navigator.userActivation?.hasBeenActive) return false
  await ready().catch(() => {})
  return true
}

async function stop() {
  turn++
  free()
  free = () => {}
  return true
}

async function start(sampleRate = 16_000, chunkMs = 100) {
  await stop()
  const mine = turn
  const stream = await navigator.mediaDevices.getUserMedia({ audio: { channelCount: 1 } })
  const close = () => {
    for (const track of stream.getTracks()) track.stop()
  }
  if (mine !== turn) return close()
  free = close
  await ready()
  if (mine !== turn || !context) return
  const source = context.createMediaStreamSource(stream)
  const chunks = new AudioWorkletNode(context, 'lanhe-chunks', {
    numberOfOutputs: 0,
    processorOptions: { rate: sampleRate, size: Math.round((sampleRate * chunkMs) / 1000) },
  })
  chunks.port.onmessage = ({ data }: MessageEvent<{ samples: Int16Array; level: number }>) => {
    if (mine !== turn) return
    const chunk = { data: bytesToBase64(new Uint8Array(data.samples.buffer)), level: data.level }
    for (const listener of [...chunkListeners]) listener(chunk)
  }
  source.connect(chunks)
  free = () => {
    close()
    source.disconnect()
    chunks.port.postMessage('end')
    void context?.suspend()
  }
  for (const track of stream.getTracks()) track.onended = () => fail('ended')
  void context.resume()
}

export const micStream: MicStream = {
  available: typeof AudioWorkletNode !== 'undefined' && Boolean(navigator.mediaDevices),
  canWarm: true,
  warm,
  start,
  stop,
  release: stop,
  onPcm: (listener) => addTo(chunkListeners, listener),
  onError: (listener) => addTo(errorListeners, listener),
}
