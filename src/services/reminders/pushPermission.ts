import { notifications } from '@/platform/notifications'
import { storage } from '@/platform/storage'
import { askPermission, untilMayAsk } from './byKind'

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
    await untilMayAsk()
    const permission = await notifications.permission()
    let { granted } = permission
    if (!granted && permission.canAskAgain && userId && !(await storage.get(ASKED_KEY))) {
      await storage.set(ASKED_KEY, String(Date.now()))
      granted = await askPermission()
    }
    return { ok: false, reason: granted ? 'android_no_channel' : 'no_permission' }
  } catch {
    return { ok: false, reason: 'error' }
  } finally {
    running = false
  }
}
