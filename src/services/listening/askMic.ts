import type { Permission } from '@/platform/contract'
import { dialogs } from '@/platform/dialogs'
import { microphone } from '@/platform/sound/microphone'

const DEFAULT_REASON = '按住说话时，豆卷要用麦克风听你说话。'
const PROMISE = '只在你按住说话或开语音通话时录音，说完马上转成文字，不保存原始录音。'

/** Asks for the microphone, with an explanation before the system's own question. Always settles. */
export async function askMic(reason?: string): Promise<Permission> {
  const now = await microphone.permission().catch(() => null)
  if (now?.granted) return now
  // "Can't be asked again" is no more than a guess on Android: it stays after a question that nobody answered, and where the
  // settings now say "ask every time". A system that may not ask answers at once.
  if (now && !now.canAskAgain) return microphone.requestPermission()
  const pressed = await dialogs.show({
    title: '豆卷要用麦克风',
    message: `${reason || DEFAULT_REASON}\n${PROMISE}`,
    buttons: [{ text: '先不用', style: 'cancel' }, { text: '好' }],
  })
  return pressed === 1 ? microphone.requestPermission() : { granted: false, canAskAgain: true }
}
