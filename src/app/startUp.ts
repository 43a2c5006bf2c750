import { track, trackBackground } from '@/api/track'
import { appStates } from '@/platform/appStates'
import { links } from '@/platform/links'
import { notifications } from '@/platform/notifications'
import { addLaunchListener, consumeLaunch, initDoujuanNative, onForeground } from '@/services/nativeBridge/nativeBridge'
import { onNotificationTap, routeLink, routeOutsideLink } from './links'
import { followLate, inBackground } from './runLate'

const tap = (response: Parameters<typeof onNotificationTap>[0] | null) => {
  if (response) void onNotificationTap(response)
}

/** At the start and at every return to the foreground. */
function refresh(detail: 'launch' | 'resume') {
  // The widget shows the weather, so it waits for the new one.
  void inBackground((jobs) => jobs.refreshWeatherCare()).then(onForeground)
  void inBackground((jobs) => jobs.refreshBigNews())
  routeLink(consumeLaunch())
  track('page_open', { detail })
}

/** From the very start: a link that comes during the splash or the privacy question is followed after them. */
export const hearLinks = (): (() => void) => links.onLink((link) => routeOutsideLink(link))

/**
 * What runs once a launch, when the app proper is first drawn. No step waits for the one before,
 * and none can stop the next. Gives the function that takes the listeners away.
 */
export function startUp(): () => void {
  initDoujuanNative()
  void inBackground((jobs) => jobs.probeServerCaps())
  void inBackground((jobs) => jobs.dropLeftovers())
  const stopResponses = notifications.onResponse(tap)
  notifications.lastResponse().then(tap, () => {})
  links.initial().then(routeOutsideLink, () => {})
  const launches = addLaunchListener(routeLink)
  const stopStates = appStates.onChange((state) => {
    if (state === 'active') refresh('resume')
    if (state === 'background') trackBackground()
  })
  // The weather notice comes just after the wake call, and moves with it.
  const stopAlarms = followLate((jobs) => jobs.onAlarmChanged(jobs.refreshWeatherCare))
  refresh('launch')
  return () => {
    stopResponses()
    launches.remove()
    stopStates()
    stopAlarms()
  }
}
