import type { TalkBarState } from '@/companion/turn/talkStates'
import type { PttState } from '@/services/listening/ptt'

/** The bar shows that it listens from the first touch on, since people begin to speak when they press. */
export const BAR_STATES: Record<PttState, TalkBarState> = { idle: 'idle', arming: 'rec', rec: 'rec', uploading: 'asr' }

const clamp = (value: number) => Math.min(1, Math.max(0, value))

/** A recorder's loudness in dB, as 0 to 1. */
export const recorderLevel = (decibels: number) => clamp((decibels + 55) / 50)

/** The loudness of a chunk of raw audio, as 0 to 1. */
export const streamLevel = (level: number) => clamp(level * 6)

const SILENT_CHUNKS = 3
const SILENT_PEAK = 0.008

/** A microphone that delivered nothing but silence: what it sends can't be understood. */
export const wasSilent = (chunks: number, peak: number) => chunks >= SILENT_CHUNKS && peak < SILENT_PEAK

const ABOVE_KEYBOARD = 8

/** How far a bar that is raised by `lift` must rise in all, to stand just above the keyboard. */
export const liftOver = (bar: { top: number; height: number; lift: number }, keyboardTop: number) =>
  Math.max(0, Math.round(bar.top + bar.height + bar.lift - keyboardTop + ABOVE_KEYBOARD))

export type TalkMode = 'talk' | 'type'

export const modeFrom = (stored: string | null): TalkMode | null =>
  stored === 'talk' || stored === 'type' ? stored : null
