import { mediaUrl } from '@/api/addresses'
import { errorText } from '@/lib/errorText'
import { fieldsOf, listOf, numberOf, textOf } from '@/lib/shape'
import { createTimers } from '@/lib/timers'

export const ASK_AGAIN_MS = 3000

export type ServerAudio =
  | { status: 'asking' }
  | { status: 'preparing'; progress: number; total: number | null }
  | { status: 'ready'; parts: string[]; voiceLabel: string }
  | { status: 'failed'; errText: string }

function audioOf(reply: unknown): ServerAudio {
  const { status, url, parts, progress, total, voice_label, error } = fieldsOf(fieldsOf(reply).audio)
  if (status !== 'ready' && status !== 'failed') {
    return { status: 'preparing', progress: numberOf(progress) ?? 0, total: numberOf(total) || null }
  }
  const paths = listOf(parts).length > 0 ? listOf(parts).map((part) => fieldsOf(part).url) : [url]
  const addresses = paths.flatMap((path) => mediaUrl(textOf(path)) ?? [])
  if (status === 'ready' && addresses.length > 0) return { status, parts: addresses, voiceLabel: textOf(voice_label) }
  return { status: 'failed', errText: textOf(error) || '主持人今天嗓子不舒服，等会儿再试' }
}

/** Asks until the audio is ready or has failed. Gives a function after which nothing more is asked or told. */
export function askUntilFinal(ask: (poll: boolean) => Promise<unknown>, tell: (audio: ServerAudio) => void) {
  const timers = createTimers()
  let ended = false

  async function round(poll: boolean) {
    const audio = await ask(poll).then(
      audioOf,
      (error): ServerAudio => ({ status: 'failed', errText: errorText(error, '朗读服务开小差了') }),
    )
    if (ended) return
    if (audio.status === 'preparing') timers.after(ASK_AGAIN_MS, () => void round(true))
    tell(audio)
  }

  void round(false)
  return () => {
    ended = true
    timers.clear()
  }
}
