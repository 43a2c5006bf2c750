import { pickAnother } from './pickAnother'
import type { ClipFace } from './stageFace'

// Where the mascot can be touched on the face-to-face screen, and what it does then.

export type BodyPart = 'tuft' | 'ear' | 'eye' | 'head' | 'nose' | 'mouth' | 'neck' | 'hump' | 'belly' | 'leg' | 'hoof'

/** Measured in shares of the stage's width and height, from its top left. */
export interface TouchZone {
  part: BodyPart
  /** The name that a screen reader says. */
  name: string
  left: number
  top: number
  width: number
  height: number
}

/** Where two overlap, the later one takes the touch. */
export const TOUCH_ZONES: readonly TouchZone[] = [
  { part: 'tuft', name: '头毛', left: 0.37, top: 0.02, width: 0.28, height: 0.07 },
  { part: 'ear', name: '左耳朵', left: 0.25, top: 0.13, width: 0.14, height: 0.07 },
  { part: 'ear', name: '右耳朵', left: 0.62, top: 0.12, width: 0.14, height: 0.07 },
  { part: 'eye', name: '眼睛', left: 0.36, top: 0.1, width: 0.3, height: 0.05 },
  { part: 'head', name: '脑门', left: 0.37, top: 0.08, width: 0.28, height: 0.03 },
  { part: 'nose', name: '鼻子', left: 0.44, top: 0.13, width: 0.14, height: 0.04 },
  { part: 'mouth', name: '嘴', left: 0.43, top: 0.17, width: 0.16, height: 0.04 },
  { part: 'neck', name: '脖子', left: 0.4, top: 0.21, width: 0.22, height: 0.15 },
  { part: 'hump', name: '驼峰', left: 0.12, top: 0.33, width: 0.22, height: 0.12 },
  { part: 'belly', name: '肚子', left: 0.27, top: 0.46, width: 0.48, height: 0.24 },
  { part: 'leg', name: '腿', left: 0.24, top: 0.7, width: 0.54, height: 0.22 },
  { part: 'hoof', name: '蹄子', left: 0.2, top: 0.91, width: 0.6, height: 0.08 },
]

interface Reaction {
  face: ClipFace
  /** Wait and vibrate in turn, in ms. */
  vibration: number[]
  /** Each is a recorded line of `voiceLines`: a changed word would send it to the server's speech. */
  lines: readonly string[]
}

export const TOUCH_REACTIONS: Readonly<Record<BodyPart, Reaction>> = {
  nose: {
    face: 'ouch',
    vibration: [0, 60, 40, 120],
    lines: ['哎哟，鼻子疼！轻点儿。', '别捏鼻子，我呼吸不了啦。', '疼疼疼，松手松手。', '鼻子是我最宝贝的，别捏。'],
  },
  head: {
    face: 'shy',
    vibration: [0, 30],
    lines: ['嘿嘿，摸头舒服。', '再摸一下，我不介意。', '你手好暖。', '摸头会长高吗？'],
  },
  tuft: {
    face: 'shake',
    vibration: [0, 20, 20, 20, 20, 20],
    lines: ['别揉我头毛，刚梳好的！', '哎呀乱了乱了。', '这撮毛是我的发型。'],
  },
  ear: {
    face: 'earflick',
    vibration: [0, 15, 15, 15],
    lines: ['耳朵痒！', '别弹我耳朵。', '我耳朵可灵了，你小声点也听得见。'],
  },
  eye: {
    face: 'squint',
    vibration: [0, 40],
    lines: ['别戳眼睛！', '哎，我睫毛长，别碰。', '眼睛是用来看你的，不是给你戳的。'],
  },
  mouth: {
    face: 'lick',
    vibration: [0, 25],
    lines: ['嗯……有肉的味道。', '你手上有拉丝饼的味儿。', '别摸嘴，我会咬人……开玩笑的。'],
  },
  neck: {
    face: 'giggle',
    vibration: [0, 30, 30, 30, 30, 30],
    lines: ['哈哈哈痒痒痒！', '别挠脖子，我最怕痒了。', '哈哈停停停。'],
  },
  hump: {
    face: 'happy',
    vibration: [0, 40, 30, 40],
    lines: [
      '驼峰别捏，那是我的储备粮。',
      '哈哈，驼峰痒！',
      '两个峰，摸哪个都行。',
      '驼峰里装的不是水，是脂肪，别信课本。',
    ],
  },
  belly: {
    face: 'happy',
    vibration: [0, 40, 30, 40],
    lines: ['哈哈，痒！', '别戳肚子，我饿了。', '肚子是我的软肋。', '再戳我就要吃东西了。'],
  },
  leg: {
    face: 'stomp',
    vibration: [0, 50, 60, 50],
    lines: ['腿长是为了跑得快。', '别拽腿，我站着呢。', '看我跺脚。'],
  },
  hoof: {
    face: 'stomp',
    vibration: [0, 50, 60, 50],
    lines: ['蹄子给你看看，肉垫的，沙漠里不烫脚。', '别挠脚心！', '这蹄子一天能走四十公里。'],
  },
}

/** A long press anywhere on the body is a hug. */
export const HOLD_REACTION: Reaction = {
  face: 'shy',
  vibration: [0, 200],
  lines: ['嗯……抱着挺好的。', '你要抱多久？我也不着急。', '抱紧点，草原上晚上冷。'],
}

export interface TouchAnswer {
  face: ClipFace
  vibration: number[]
  line: string
}

/** Gives the answer to each touch of one visit. No part, and no hug, gets the same line twice running. */
export function createTouchAnswers(random = Math.random): (part: BodyPart, hold?: boolean) => TouchAnswer {
  const lastTouchLine = new Map<BodyPart | 'hold', string>()
  return (part, hold = false) => {
    const key = hold ? 'hold' : part
    const { face, vibration, lines } = hold ? HOLD_REACTION : TOUCH_REACTIONS[part]
    const line = pickAnother(lines, lastTouchLine.get(key), random)
    lastTouchLine.set(key, line)
    return { face, vibration, line }
  }
}
