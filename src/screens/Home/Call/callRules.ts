import type { Indicator } from '@/companion/turn/talkStates'
import { fmtClock } from '@/lib/clock'

const CUES: Partial<Record<Indicator, string>> = {
  hearing: '正在听…',
  thinking: '正在想…',
  speaking: '岚禾正在说 · 点击画面打断',
}

export const cueText = (indicator: Indicator, muted: boolean, failure: string): string =>
  muted ? '麦克风已静音' : (CUES[indicator] ?? (failure || '你可以说话了'))

/** The minutes go on past the hour: 75:03. */
export const runningTime = (seconds: number): string => fmtClock(Math.floor(seconds / 60), seconds % 60)
