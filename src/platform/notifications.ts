import * as Native from 'expo-notifications'
import { fieldsOf } from '@/lib/shape'
import type {
  NotificationContent,
  NotificationResponse,
  Notifications,
  NotificationTrigger,
  ScheduledNotification,
} from './contract'
import { device } from './device'

const { SchedulableTriggerInputTypes: Type } = Native

const IMPORTANCE = {
  default: Native.AndroidImportance.DEFAULT,
  high: Native.AndroidImportance.HIGH,
  max: Native.AndroidImportance.MAX,
}

function nativeTrigger(trigger: NotificationTrigger, channelId?: string): Native.NotificationTriggerInput {
  switch (trigger.type) {
    case 'now':
      return channelId ? { channelId } : null
    case 'date':
      return { type: Type.DATE, date: trigger.at, channelId }
    case 'daily':
      return { type: Type.DAILY, hour: trigger.hour, minute: trigger.minute, channelId }
    case 'yearly':
      return { ...trigger, type: Type.YEARLY, channelId }
  }
}

function triggerOf(native: Native.NotificationTrigger): ScheduledNotification['trigger'] {
  const trigger = fieldsOf(native)
  // Apple devices tell every repeated time as parts of a date, with months from 1.
  const apple = trigger.type === 'calendar'
  const parts = apple ? fieldsOf(trigger.dateComponents) : trigger
  const [month, day, hour, minute] = ['month', 'day', 'hour', 'minute'].map((key) => Number(parts[key]))
  if (trigger.type === 'date') return { type: 'date', at: Number(trigger.value) }
  if (trigger.type === 'daily' || (apple && parts.month === undefined)) {
    return { type: 'daily', hour: hour!, minute: minute! }
  }
  if (trigger.type === 'yearly' || apple) {
    return { type: 'yearly', month: month! - Number(apple), day: day!, hour: hour!, minute: minute! }
  }
  return { type: 'unknown' }
}

function contentOf(content: Native.NotificationContent): NotificationContent {
  return {
    title: content.title ?? '',
    body: content.body ?? '',
    data: content.data ?? {},
    ...(content.categoryIdentifier ? { categoryId: content.categoryIdentifier } : {}),
  }
}

function responseOf({ notification, actionIdentifier }: Native.NotificationResponse): NotificationResponse {
  const trigger = notification.request.trigger as { payload?: Record<string, unknown> } | null
  return {
    id: notification.request.identifier,
    // Apple devices tell it in seconds.
    date: notification.date * (device.os === 'ios' ? 1000 : 1),
    action: actionIdentifier,
    data: notification.request.content.data ?? {},
    payload: trigger?.payload ?? null,
  }
}

export const notifications: Notifications = {
  permission: () => Native.getPermissionsAsync(),
  requestPermission: () =>
    Native.requestPermissionsAsync({ ios: { allowAlert: true, allowSound: true, allowBadge: false } }),
  ensureChannel: async ({ id, name, importance, vibrate, sound = true }) => {
    await Native.setNotificationChannelAsync(id, {
      name,
      importance: IMPORTANCE[importance],
      // A field that is there without a value switches its part off.
      ...(vibrate && { vibrationPattern: vibrate }),
      ...(!sound && { sound: null }),
    })
  },
  setCategory: async (id, actions) => {
    await Native.setNotificationCategoryAsync(
      id,
      actions.map((action) => ({
        identifier: action.id,
        buttonTitle: action.title,
        options: { opensAppToForeground: action.opensApp },
      })),
    )
  },
  silenceInForeground: () =>
    Native.setNotificationHandler({
      handleNotification: async () => ({
        shouldShowBanner: false,
        shouldShowList: false,
        shouldPlaySound: false,
        shouldSetBadge: false,
      }),
    }),
  schedule: ({ channelId, categoryId, sound = true, ...content }, trigger, id?: string) =>
    Native.scheduleNotificationAsync({
      identifier: id,
      content: { ...content, sound, ...(categoryId ? { categoryIdentifier: categoryId } : {}) },
      trigger: nativeTrigger(trigger, channelId),
    }),
  scheduled: async () =>
    (await Native.getAllScheduledNotificationsAsync()).map((request) => ({
      id: request.identifier,
      content: contentOf(request.content),
      trigger: triggerOf(request.trigger),
    })),
  cancel: (id) => Native.cancelScheduledNotificationAsync(id),
  dismiss: (id) => Native.dismissNotificationAsync(id),
  onResponse: (listener) => {
    const subscription = Native.addNotificationResponseReceivedListener((response) => listener(responseOf(response)))
    return () => subscription.remove()
  },
  lastResponse: async () => {
    const response = Native.getLastNotificationResponse()
    if (!response) return null
    Native.clearLastNotificationResponse()
    return responseOf(response)
  },
}
