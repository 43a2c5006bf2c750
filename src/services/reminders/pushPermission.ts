import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'

const ASKED_KEY = 'lanhe_push_asked_v1'

/** There is no push channel: the permission serves the app's own notifications, and `ok` stays false. */
export interface PushRegisterResult {
  ok: false
  reason: 'busy' | 'no_permission' | 'android_no_channel' | 'error'
}

let running = false

/** Asks a signed-in member for the notification permission, once per install. Never rejects. */
export async function registerRemotePush(userId?: string | null): Promise<PushRegisterResult> {
  if (running) return { ok: false, reason: 'busy' }
  running = true
  try {
    let permission = await notifications.permission()
    if (!permission.granted && permission.canAskAgain && userId && !(await storage.get(ASKED_KEY))) {
      await storage.set(ASKED_KEY, String(Date.now()))
      permission = await notifications.requestPermission()
    }
    return { ok: false, reason: permission.granted ? 'android_no_channel' : 'no_permission' }
  } catch {
    return { ok: false, reason: 'error' }
  } finally {
    running = false
  }
}
