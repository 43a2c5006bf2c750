import { AndroidImportance } from 'expo-notifications/build/NotificationChannelManager.types'
import { DeviceEventEmitter, Platform } from 'react-native'
import { nativeModule } from './modules'
import { permission, requestPermission } from './questions'

export interface Request {
  identifier: string
  content: { title: string; body: string; data?: Record<string, unknown> }
  trigger: {
    type?: string
    channelId?: string
    timestamp?: number
    month?: number
    hour?: number
    minute?: number
  } | null
}

const apple = Platform.OS === 'ios'

/** What the phone tells of a schedule. An iPhone knows no dates, only how far ahead one was, and parts of dates. */
function told({ trigger, ...request }: Request) {
  if (!trigger) return { ...request, trigger }
  const { type, timestamp = 0, month, ...parts } = trigger
  if (!apple) return { ...request, trigger: type === 'date' ? { ...trigger, value: timestamp } : trigger }
  if (type === 'date')
    return { ...request, trigger: { type: 'timeInterval', seconds: (timestamp - Date.now()) / 1000 } }
  const dateComponents = { ...parts, ...(month !== undefined && { month: month + 1 }) }
  return { ...request, trigger: { type: 'calendar', repeats: true, dateComponents } }
}

const TAPPED_ITSELF = 'expo.modules.notifications.actions.DEFAULT'

let lastResponse: object | null = null

/** What the app says of a notification that comes while it is open, by the notification's id. */
const verdicts = new Map<string, (behavior: object) => void>()

/** The system's side of notifications. */
export const tray = {
  channels: new Set<string>(),
  /** Channels that the user has switched off. */
  off: new Set<string>(),
  /** Channels that the user has silenced. */
  muted: new Set<string>(),
  /** The buttons of each category. */
  categories: new Map<string, object[]>(),
  scheduled: new Map<string, Request>(),
  shown: new Map<string, Request>(),
  /** A finger on a notification, or on one of its buttons. It is kept for an app that does not listen yet. */
  tap(request: Request, actionIdentifier = TAPPED_ITSELF) {
    // Android leaves it there when a button was pressed.
    if (apple || actionIdentifier === TAPPED_ITSELF) tray.shown.delete(request.identifier)
    lastResponse = { notification: { request, date: Date.now() / (apple ? 1000 : 1) }, actionIdentifier }
    DeviceEventEmitter.emit('onDidReceiveNotificationResponse', lastResponse)
  },
  /** It comes while the app is open. Gives what the app lets the system do with it. */
  ring(request: Request): Promise<object> {
    return new Promise((resolve) => {
      verdicts.set(request.identifier, resolve)
      const notification = { request, date: Date.now() }
      DeviceEventEmitter.emit('onHandleNotification', { id: request.identifier, notification })
    })
  },
}

/** An iPhone takes any further one, and forgets it. */
const MOST_ON_IPHONE = 64

const listening = { addListener: () => ({ remove: () => {} }), removeListeners: () => {} }

nativeModule('ExpoNotificationPermissionsModule', {
  getPermissionsAsync: () => permission('notifications'),
  requestPermissionsAsync: () => requestPermission('notifications'),
})

/** A channel as the user has left it, whatever the app asks for. One that is off is no louder than a silent one. */
function channelNow(id: string) {
  const { NONE, LOW, HIGH } = AndroidImportance
  return { id, importance: tray.off.has(id) ? NONE : tray.muted.has(id) ? LOW : HIGH, sound: 'default' }
}

nativeModule('ExpoNotificationChannelManager', {
  async setNotificationChannelAsync(id: string) {
    tray.channels.add(id)
    return channelNow(id)
  },
  getNotificationChannelAsync: async (id: string) => (tray.channels.has(id) ? channelNow(id) : null),
})

nativeModule('ExpoNotificationCategoriesModule', {
  setNotificationCategoryAsync: async (id: string, actions: object[]) => void tray.categories.set(id, actions),
})

nativeModule('ExpoNotificationScheduler', {
  async scheduleNotificationAsync(identifier: string, content: Request['content'], trigger: Request['trigger']) {
    // Android would show it on a channel of its own, with another sound and importance.
    if (!apple && trigger?.channelId && !tray.channels.has(trigger.channelId))
      console.error(`no channel ${trigger.channelId}`)
    const list = !trigger || trigger.type === 'channel' ? tray.shown : tray.scheduled
    if (!apple || list === tray.shown || list.size < MOST_ON_IPHONE)
      list.set(identifier, { identifier, content, trigger })
    return identifier
  },
  getAllScheduledNotificationsAsync: async () => [...tray.scheduled.values()].map(told),
  cancelScheduledNotificationAsync: async (id: string) => void tray.scheduled.delete(id),
})

nativeModule('ExpoNotificationPresenter', {
  getPresentedNotificationsAsync: async () =>
    [...tray.shown.values()].map((request) => ({ request, date: Date.now() })),
  dismissNotificationAsync: async (id: string) => void tray.shown.delete(id),
})

nativeModule('ExpoNotificationsHandlerModule', {
  ...listening,
  handleNotificationAsync: async (id: string, behavior: object) => verdicts.get(id)?.(behavior),
})

nativeModule('ExpoNotificationsEmitter', {
  ...listening,
  getLastNotificationResponse: () => lastResponse,
  clearLastNotificationResponse: () => {
    lastResponse = null
  },
})

// The library wants these to be there; the app never calls them.
for (const name of ['ExpoTopicSubscriptionModule', 'ExpoNotificationChannelGroupManager']) nativeModule(name, {})
