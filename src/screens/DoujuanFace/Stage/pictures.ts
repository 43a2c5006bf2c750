import type { MouthFrame } from '@/companion/mascot/mouth'
import type { ClipFace } from '@/companion/mascot/stageFace'
import dance from '../../../../assets/doujuan/clips/dance_zouma.mp4'
import earflick from '../../../../assets/doujuan/clips/earflick.mp4'
import giggle from '../../../../assets/doujuan/clips/giggle.mp4'
import happy from '../../../../assets/doujuan/clips/happy.mp4'
import lick from '../../../../assets/doujuan/clips/lick.mp4'
import lookaround from '../../../../assets/doujuan/clips/lookaround.mp4'
import ouch from '../../../../assets/doujuan/clips/ouch.mp4'
import shake from '../../../../assets/doujuan/clips/shake.mp4'
import shy from '../../../../assets/doujuan/clips/shy.mp4'
import squint from '../../../../assets/doujuan/clips/squint.mp4'
import stomp from '../../../../assets/doujuan/clips/stomp.mp4'
import yawn from '../../../../assets/doujuan/clips/yawn.mp4'
import blink from '../../../../assets/doujuan/stage/blink.webp'
import idle from '../../../../assets/doujuan/stage/idle.webp'
import listen from '../../../../assets/doujuan/stage/listen.webp'
import talk_closed from '../../../../assets/doujuan/stage/talk_closed.webp'
import talk_half from '../../../../assets/doujuan/stage/talk_half.webp'
import talk_open from '../../../../assets/doujuan/stage/talk_open.webp'
import think from '../../../../assets/doujuan/stage/think.webp'

/** A film can't be transparent: the clips and the mouth frames have this colour painted in. */
export const GROUND = '#fbf6ee'

export const STILL_FRAMES = { idle, blink, listen, think }

export const TALK_FRAMES: Readonly<Record<MouthFrame, number>> = { talk_closed, talk_half, talk_open }

/** Each begins and ends in the pose of the idle frame. */
export const FACE_CLIPS: Readonly<Record<ClipFace, number>> = {
  happy,
  ouch,
  shy,
  earflick,
  giggle,
  squint,
  stomp,
  shake,
  lick,
  yawn,
  lookaround,
  dance,
}

/** Where the still and mouth frames lie on the stage, so that the figure in them covers the one in the clips. */
export function frameBox(stageWidth: number, stageHeight: number) {
  const height = 0.954 * stageHeight
  const width = (height * 2) / 3
  return { position: 'absolute', left: (stageWidth - width) / 2, top: 0.027 * stageHeight, width, height } as const
}
