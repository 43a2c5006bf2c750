import type { ActionEnvelope } from '@/api/companion'
import type { FaceLogLine } from '@/companion/mascot/faceLog'
import type { MascotState } from '@/companion/mascot/mascotRules'
import type { FaceName } from '@/companion/mascot/stageFace'
import { createStore, type Readable } from '@/lib/store'

/** "off" is waiting: the screen never listens by itself. */
export type Phase = 'boot' | 'hearing' | 'thinking' | 'speaking' | 'off'

/** All that the face screen draws. */
export interface FaceView {
  /** The screen is on top. */
  active: boolean
  phase: Phase
  face: FaceName
  /** The companion's words. */
  caption: string
  /** The user's words. */
  heard: string
  voiceMissHint: string
  cards: ActionEnvelope[]
  /** null while the history is closed. */
  logLines: FaceLogLine[] | null
  /** While there is one, the pay button shows. */
  basketLine: string
  /** The state in which the mascot rests. */
  mood: MascotState
  gaze?: { x: number }
  /** Each new number plays the gesture once. */
  wobbleKey: number
  bounceKey: number
}

export interface FaceState extends Readable<FaceView> {
  change(part: Partial<FaceView>): void
  /** Sets phase and face for the companion. Does nothing while the microphone is open: then the talk bar sets them. */
  pose(part: Partial<Pick<FaceView, 'phase' | 'face'>>): void
  phase(): Phase
}

export const NOTHING_SAID: Partial<FaceView> = { caption: '', heard: '', voiceMissHint: '', cards: [], logLines: null }

export function createFaceState(mood: MascotState): FaceState {
  const { getSnapshot, subscribe, update } = createStore<FaceView>({
    active: false,
    phase: 'boot',
    face: 'idle',
    caption: '',
    heard: '',
    voiceMissHint: '',
    cards: [],
    logLines: null,
    basketLine: '',
    mood,
    wobbleKey: 0,
    bounceKey: 0,
  })
  const change = (part: Partial<FaceView>) => update((now) => ({ ...now, ...part }))
  const phase = () => getSnapshot().phase

  function pose(part: Partial<FaceView>) {
    if (phase() !== 'hearing') change(part)
  }

  return { getSnapshot, subscribe, change, pose, phase }
}

const BODY_OF_PHASE: Partial<Record<Phase, MascotState>> = {
  hearing: 'listening',
  thinking: 'thinking',
  speaking: 'talking',
}

/** How the mascot's body moves. */
export const bodyOf = ({ face, phase, mood }: FaceView): MascotState =>
  face === 'happy' ? 'happy' : (BODY_OF_PHASE[phase] ?? mood)
