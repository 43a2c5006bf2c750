import { openTtsUrl } from '@/api/addresses'
import { KIND_READY_UNSAID } from '@/constants/notificationKinds'
import { createChain } from '@/lib/chain'
import { pause } from '@/lib/pause'
import { haptics } from '@/platform/haptics'
import { notifications } from '@/platform/notifications'
import { identityNow } from '@/services/account/auth'
import { isAnyMicOpen, isMicOpen, untilMicsClosed } from '@/services/listening/openMic'
import { askPermission, untilMayAsk } from '@/services/reminders/byKind'
import { sayLine } from '@/services/speaking/sayLine'
import { speech } from '@/services/speaking/speech'
import connectSound from '../../../assets/connect.wav'
import { isBrought, orderIdentity, type TrackedOrder } from './trackedOrder'

// The call that a meal is ready. Whoever sees it first, the order watch or the pickup screen, gives it.

const CHANNEL = 'pickup'
const OWNER = 'pickup'
const VIBRATION = [0, 400, 250, 400]
const SPOKEN_AFTER_MS = 700
const LOOKS_EVERY_MS = 200
const AWAY_MS = 60_000

/** Orders that were called since the app started. */
const notified = new Set<string>()

export const wasNotified = (identity: string): boolean => notified.has(identity)
export const markNotified = (identity: string): void => void notified.add(identity)

/** Sets up what the notification needs and asks for the permission. Never rejects. */
export async function ensureNotifyReady(): Promise<void> {
  await notifications
    .ensureChannel({ id: CHANNEL, name: '出餐叫号', importance: 'max', vibrate: VIBRATION, sound: true })
    .then(untilMayAsk)
    .then(askPermission)
    .catch(() => {})
}

export async function notifyPickup(pickupNo: string): Promise<void> {
  const content = {
    title: `📢 ${pickupNo} 号，你的餐好了`,
    body: '点开看在哪里取，岚禾在叫你。',
    data: { owner: identityNow(), ...(isMicOpen() && { kind: KIND_READY_UNSAID }) },
    channelId: CHANNEL,
    sound: true,
    vibrate: VIBRATION,
  }
  await notifications.schedule(content, { type: 'now' }).catch(() => {})
}

/** Says it once nobody speaks any more, but not to whoever was long away meanwhile: they may have fetched the meal. */
async function onceQuiet(say: () => void) {
  let lookedAt = Date.now()
  while (speech.isSounding() || isAnyMicOpen()) {
    await pause(LOOKS_EVERY_MS)
    // A phone stops the timers of an app that is left.
    if (Date.now() - lookedAt > AWAY_MS) return
    lookedAt = Date.now()
  }
  say()
}

/** Two meals may be ready at once: the second number must not cut the first one off. */
const speakInTurn = createChain()

/** Calls a ready order unless it was called before. `current` tells, a moment later, whether it still concerns anyone. */
export function alertReady(order: TrackedOrder, current: () => boolean = () => true): void {
  // Marked by its id too: the identity holds the day, which an order named by the companion may get only later.
  const names = [orderIdentity(order), order.id].filter(Boolean)
  const known = names.some(wasNotified)
  names.forEach(markNotified)
  if (known) return
  haptics.vibrate(VIBRATION)
  const isFetched = !isBrought(order.source)
  if (isFetched) void notifyPickup(order.pickup_no)
  const line = `取餐号 ${order.pickup_no}，你的餐好了，取餐口见`
  const call = async () => {
    await untilMicsClosed()
    if (!current()) return
    let cutOff = false
    const onSilenced = () => {
      cutOff = true
    }
    await sayLine(line, { owner: OWNER, source: openTtsUrl(line), onSilenced }).done
    // Another voice broke in, as the answer to a question. Whoever pressed the talk bar, or let a letter be read on, has
    // heard enough.
    if (cutOff && speech.isSounding({ besides: 'reader' })) void onceQuiet(() => void speakInTurn(call))
  }
  void untilMicsClosed().then(() => {
    if (!current()) return
    sayLine('', { owner: OWNER, ambient: true, source: connectSound })
    if (isFetched) setTimeout(() => void speakInTurn(call), SPOKEN_AFTER_MS)
  })
}
