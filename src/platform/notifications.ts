import * as Native from 'expo-notifications'
import { RINGS_IN_OPEN_APP } from '@/constants/notificationKinds'
import { fieldsOf, numberOf } from '@/lib/shape'
import type {
  NotificationContent,
  NotificationResponse,
  Notifications,
  NotificationTrigger,
  Permission,
  ScheduledNotification,
} from './contract'
import { device } from './device'
import { systemQuestion } from './systemQuestion'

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

/** Of a notification's date, Apple devices keep only how far ahead it was when set. So its data holds the date too. */
const DUE_AT = 'dueAt'

function triggerOf({ trigger: native, content }: Native.NotificationRequest): ScheduledNotification['trigger'] {
  const trigger = fieldsOf(native)
  if (trigger.type === 'date' || trigger.type === 'timeInterval') {
    const at = numberOf(trigger.type === 'date' ? trigger.value : content.data?.[DUE_AT])
    return at === null ? { type: 'unknown' } : { type: 'date', at }
  }
  // Apple devices tell every repeated time as parts of a date, with months from 1.
  const apple = trigger.type === 'calendar'
  const parts = apple ? fieldsOf(trigger.dateComponents) : trigger
  const [month, day, hour] = [numberOf(parts.month), numberOf(parts.day), numberOf(parts.hour)]
  if (hour === null) return { type: 'unknown' }
  const minute = numberOf(parts.minute) ?? 0
  if (month !== null && day !== null) return { type: 'yearly', month: month - Number(apple), day, hour, minute }
  return trigger.type === 'daily' || apple ? { type: 'daily', hour, minute } : { type: 'unknown' }
}

/** Apple devices also know a permission on trial, under which notifications do arrive. */
function permissionOf({ granted, canAskAgain, ios }: Native.NotificationPermissionsStatus): Permission {
  const { PROVISIONAL, EPHEMERAL } = Native.IosAuthorizationStatus
  return { granted: granted || ios?.status === PROVISIONAL || ios?.status === EPHEMERAL, canAskAgain }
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
    // Apple devices give the date in seconds.
    date: notification.date * (device.os === 'ios' ? 1000 : 1),
    action: actionIdentifier,
    data: notification.request.content.data ?? {},
    payload: trigger?.payload ?? null,
  }
}

export const notifications: Notifications = {
  permission: () => Native.getPermissionsAsync().then(permissionOf),
  requestPermission: () =>
    systemQuestion(() =>
      Native.requestPermissionsAsync({ ios: { allowAlert: true, allowSound: true, allowBadge: false } }),
    ).then(permissionOf),
  ensureChannel: async ({ id, name, description, importance, vibrate, sound = true }) => {
    const channel = await Native.setNotificationChannelAsync(id, {
      name,
      importance: IMPORTANCE[importance],
      // A field that is there without a value switches its part off.
      ...(description && { description }),
      ...(vibrate && { vibrationPattern: vibrate }),
      ...(!sound && { sound: null }),
    })
    if (channel?.importance === Native.AndroidImportance.NONE) throw new Error(`the channel ${id} is switched off`)
  },
  isMuted: async ({ id }) => {
    const channel = device.os === 'android' ? await Native.getNotificationChannelAsync(id) : null
    return channel !== null && (channel.importance < Native.AndroidImportance.DEFAULT || channel.sound === null)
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
      handleNotification: async ({ request }) => {
        const rings = RINGS_IN_OPEN_APP.has(request.content.data?.kind)
        return { shouldShowBanner: rings, shouldShowList: rings, shouldPlaySound: rings, shouldSetBadge: false }
      },
    }),
  schedule: ({ channelId, categoryId, sound = true, ...content }, trigger, id?: string) =>
    Native.scheduleNotificationAsync({
      identifier: id,
      content: {
        ...content,
        sound,
        ...(categoryId && { categoryIdentifier: categoryId }),
        ...(trigger.type === 'date' && device.os === 'ios' && { data: { ...content.data, [DUE_AT]: trigger.at } }),
      },
      trigger: nativeTrigger(trigger, channelId),
    }),
  scheduled: async () =>
    (await Native.getAllScheduledNotificationsAsync()).map((request) => ({
      id: request.identifier,
      content: contentOf(request.content),
      trigger: triggerOf(request),
    })),
  cancel: (id) => Native.cancelScheduledNotificationAsync(id),
  shown: async () =>
    (await Native.getPresentedNotificationsAsync()).map(({ request }) => ({
      id: request.identifier,
      content: contentOf(request.content),
    })),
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
