import type { FaceFrame } from '@/companion/mascot/mascotRules'
import body from '../../../../assets/doujuan/layers/body.webp'
import headBlink from '../../../../assets/doujuan/layers/head_blink.webp'
import headHappy from '../../../../assets/doujuan/layers/head_happy.webp'
import headIdle from '../../../../assets/doujuan/layers/head_idle.webp'
import headListen from '../../../../assets/doujuan/layers/head_listen.webp'
import headOuch from '../../../../assets/doujuan/layers/head_ouch.webp'
import headShy from '../../../../assets/doujuan/layers/head_shy.webp'
import headTalkClosed from '../../../../assets/doujuan/layers/head_talk_closed.webp'
import headTalkHalf from '../../../../assets/doujuan/layers/head_talk_half.webp'
import headTalkOpen from '../../../../assets/doujuan/layers/head_talk_open.webp'
import headThink from '../../../../assets/doujuan/layers/head_think.webp'
import neck from '../../../../assets/doujuan/layers/neck.webp'
import blink from '../../../../assets/doujuan/live/blink.webp'
import happy from '../../../../assets/doujuan/live/happy.webp'
import idle from '../../../../assets/doujuan/live/idle.webp'
import listen from '../../../../assets/doujuan/live/listen.webp'
import ouch from '../../../../assets/doujuan/live/ouch.webp'
import shy from '../../../../assets/doujuan/live/shy.webp'
import talkClosed from '../../../../assets/doujuan/live/talk_closed.webp'
import talkHalf from '../../../../assets/doujuan/live/talk_half.webp'
import talkOpen from '../../../../assets/doujuan/live/talk_open.webp'
import think from '../../../../assets/doujuan/live/think.webp'

/** The whole mascot, one picture for each face. */
export const WHOLE: Readonly<Record<FaceFrame, number>> = {
  idle,
  blink,
  listen,
  think,
  talk_open: talkOpen,
  talk_half: talkHalf,
  talk_closed: talkClosed,
  happy,
  shy,
  ouch,
}

/** The same figure in layers, so that its neck can stretch. */
export const LAYERS = { body, neck } as const
export const HEADS: Readonly<Record<FaceFrame, number>> = {
  idle: headIdle,
  blink: headBlink,
  listen: headListen,
  think: headThink,
  talk_open: headTalkOpen,
  talk_half: headTalkHalf,
  talk_closed: headTalkClosed,
  happy: headHappy,
  shy: headShy,
  ouch: headOuch,
}
