import { useEffect, useEffectEvent, useState } from 'react'
import {
  canBlink,
  type FaceFrame,
  faceFor,
  isDoubleBlink,
  MOUTH_MS,
  nextBlinkDelay,
} from '@/companion/mascot/mascotRules'
import { followVoice, MOUTH_READ_MS, type MouthFrame, mouthFrame } from '@/companion/mascot/mouth'
import { FrameStack } from '@/components/mascot/FrameStack'
import { speech } from '@/services/speaking/speech'

interface Props {
  pictures: Readonly<Record<FaceFrame, number>>
  state: string
  /** False while nobody can see it: then it neither blinks nor talks. */
  shown: boolean
}

/** The face alone draws again when it blinks or speaks, not the mascot around it. */
export function Face({ pictures, state, shown }: Props) {
  const blinking = useBlink(state, shown)
  const { tick, frame } = useMouth(state === 'talking' && shown)
  return <FrameStack pictures={pictures} shown={frame ?? faceFor(state, { tick, blinking })} />
}

// How long the eyes are closed, open and closed again.
const BLINK = [130]
const DOUBLE_BLINK = [130, 160, 130]

function useBlink(state: string, shown: boolean): boolean {
  const [closed, setClosed] = useState(false)
  const mayBlink = useEffectEvent(() => canBlink(state))
  useEffect(() => {
    if (!shown) return
    let timer: ReturnType<typeof setTimeout>
    const step = ([ms, ...rest]: number[], untilNext: number) => {
      setClosed(ms !== undefined && rest.length % 2 === 0)
      timer = ms === undefined ? setTimeout(blink, untilNext) : setTimeout(step, ms, rest, untilNext - ms)
    }
    const blink = () => step(mayBlink() ? (isDoubleBlink() ? DOUBLE_BLINK : BLINK) : [], nextBlinkDelay())
    step([], nextBlinkDelay())
    return () => clearTimeout(timer)
  }, [shown])
  return closed
}

/** Follows the voice that sounds; while none is measured it goes through the steps of a speaking mouth. */
function useMouth(talking: boolean): { tick: number; frame: MouthFrame | null } {
  const [tick, setTick] = useState(0)
  const [frame, setFrame] = useState<MouthFrame | null>(null)
  useEffect(() => {
    if (!talking) return
    const start = Date.now()
    let steps = 0
    let open = 0
    const timer = setInterval(() => {
      const loudness = speech.level()
      if (loudness !== null) {
        open = followVoice(open, loudness)
        setFrame(mouthFrame(open))
        return
      }
      setFrame(null)
      if (Date.now() - start < MOUTH_MS * (steps + 1)) return
      steps++
      setTick((now) => now + 1)
    }, MOUTH_READ_MS)
    return () => {
      clearInterval(timer)
      setFrame(null)
    }
  }, [talking])
  return { tick, frame }
}
