import { textOf } from '@/lib/shape'
import { ApiError, req, sent } from './request'

interface Heard {
  asr?: string
}

const BYTES_PER_SECOND = { pcm: 32_000, other: 4000 }

/** How long a transcription may take: it grows with the length of the recording. */
export function transcribeBudgetMs(audio: string, format = 'm4a'): number {
  const bytes = Math.floor(audio.length * 0.75)
  const spokenMs = (bytes / (format === 'pcm' ? BYTES_PER_SECOND.pcm : BYTES_PER_SECOND.other)) * 1000
  return Math.min(40_000, Math.max(20_000, Math.round(spokenMs * 0.6) + 4000))
}

/** The words of a recording given as base64 text; empty when none were heard. */
export async function transcribe(audio: string, format = 'm4a'): Promise<string> {
  const post = (path: string, fields: object, timeoutMs?: number) =>
    req<Heard>(path, { ...sent('POST', { ...fields, audio, format }), timeoutMs })
  try {
    return textOf((await post('/api/transcribe', {}, transcribeBudgetMs(audio, format))).asr)
  } catch (error) {
    // A server without this path still hears a whole spoken turn.
    if (!(error instanceof ApiError) || error.status !== 404) throw error
    return textOf((await post('/api/voice-chat', { sessionId: `reg-${Date.now()}` })).asr)
  }
}
