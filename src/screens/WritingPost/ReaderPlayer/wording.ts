import { READER_HOSTS, type ReaderHost } from '@/constants/reading'
import { twoDigits } from '@/lib/clock'
import type { LiveFailure, LiveReadState } from './liveRun'
import type { ReadAloudState } from './readAloud'
import type { RecordingState } from './recording'

// What the bar shows of a state.

const FAILURES: Record<LiveFailure, string> = {
  broken: '主持人没接上，点播放再试',
  slow: '网络有点慢，主持人没接上，点播放再试',
}

export const hostLabel = (host: ReaderHost | null): string =>
  (READER_HOSTS.find(({ key }) => key === host) ?? READER_HOSTS[0]).label

/** 3:07 */
function lengthText(seconds = 0): string {
  const whole = Math.round(seconds)
  return `${Math.floor(whole / 60)}:${twoDigits(whole % 60)}`
}

function liveLine({ err, loading, byNight, idx, total }: LiveReadState, label: string): string {
  if (err) return FAILURES[err]
  if (loading) return `换成${label}…`
  return `AI 朗读 · ${byNight ? '睡前 · 温柔小雅' : label} · 第 ${idx + 1}/${total} 小段`
}

function recordingLine(recording: RecordingState | null, label: string): string {
  if (recording?.broken) return FAILURES.broken
  const part = recording && recording.parts > 1 ? ` · 第 ${recording.partIndex + 1}/${recording.parts} 段` : ''
  return `AI 朗读 · ${label} · ${lengthText(recording?.position)} / ${lengthText(recording?.duration)}${part}`
}

export function statusLine({ host, audio, recording, live }: ReadAloudState): string {
  if (live) return liveLine(live, hostLabel(host))
  switch (audio.status) {
    case 'asking':
      return '正在找主持人…'
    case 'preparing':
      return `主持人正在准备这封信（${audio.progress}/${audio.total ?? '?'}）· AI 朗读`
    case 'failed':
      return audio.errText
    case 'ready':
      return recordingLine(recording, audio.voiceLabel || '主持人')
  }
}

export const canPlay = ({ audio, live }: ReadAloudState): boolean => audio.status === 'ready' || live !== null

/** Whoever waits for the first sound sees the spinner: a pause icon over silence looks like a dead speaker. */
export function buttonSign(state: ReadAloudState): 'play' | 'pause' | 'spinner' {
  const { audio, recording, live, playing } = state
  if (!canPlay(state)) return 'spinner'
  if (!playing) return 'play'
  const waits = live
    ? live.loading && !(live.underWay && audio.status === 'ready')
    : recording?.phase === 'starting' && !recording.duration
  return waits ? 'spinner' : 'pause'
}

export const shareRead = ({ recording }: ReadAloudState): number =>
  recording?.duration ? Math.min(1, recording.position / recording.duration) : 0
