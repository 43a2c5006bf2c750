import { element } from './browser/dom.web'
import { besideFrame } from './browser/frame.web'
import type { Acceleration, Motion, Unsubscribe } from './contract'

type Listener = (sample: Acceleration) => void

const G = 9.80665

const SHAKEN: Acceleration = { x: 2.4, y: 1, z: 0 }
const SHAKE_MS = 1200

/** A phone's browser has the sensor, and reports as often as it likes. */
function watchSensor(everyMs: number, listener: Listener): Unsubscribe {
  let toldAt = Number.NEGATIVE_INFINITY
  const moved = ({ accelerationIncludingGravity: felt, timeStamp }: DeviceMotionEvent) => {
    // A desktop sends one event without numbers, which must not read as a free fall.
    if (!felt || felt.x === null || timeStamp - toldAt < everyMs) return
    toldAt = timeStamp
    listener({ x: felt.x / G, y: (felt.y ?? 0) / G, z: (felt.z ?? 0) / G })
  }
  window.addEventListener('devicemotion', moved)
  return () => window.removeEventListener('devicemotion', moved)
}

/** Nobody shakes a desktop: while someone listens, a button beside the frame does it. */
function offerButton(everyMs: number, listener: Listener): Unsubscribe {
  const button = element(
    'button',
    'position:absolute;left:0;bottom:0;min-height:44px;padding:0 24px;border:0;border-radius:22px;' +
      'background:#fff;color:inherit;font:inherit;font-weight:700;cursor:pointer',
    '摇一摇',
  )
  let shaking: ReturnType<typeof setInterval> | undefined
  button.onclick = () => {
    const until = Date.now() + SHAKE_MS
    clearInterval(shaking)
    shaking = setInterval(() => (Date.now() < until ? listener(SHAKEN) : clearInterval(shaking)), everyMs)
  }
  besideFrame()?.append(button)
  return () => {
    clearInterval(shaking)
    button.remove()
  }
}

export const motion: Motion = {
  watch: (everyMs, listener) => {
    const stops = [watchSensor(everyMs, listener), offerButton(everyMs, listener)]
    return () => {
      for (const stop of stops) stop()
    }
  },
}
