import { CodeGenerator, type ConfigPlugin, withMainActivity } from 'expo/config-plugins'

const NOTIFICATIONS = 'expo.modules.notifications'

const SET_ALARMS_AGAIN = `\
    // Android forgets an app's alarms when the phone restarts, or the user stops the app by force. The library sets them
    // again only when the phone tells it of its start, which some makers withhold.
    kotlin.concurrent.thread {
      runCatching {
        val scheduling = ${NOTIFICATIONS}.service.delegates.ExpoSchedulingDelegate(applicationContext)
        for (listed in scheduling.getAllScheduledNotifications()) runCatching {
          // Read anew: in an app that was still in memory, JavaScript may have cancelled or changed it meanwhile.
          val request = scheduling.getScheduledNotification(listed.identifier) ?: return@runCatching
          val trigger = request.trigger as? ${NOTIFICATIONS}.notifications.interfaces.SchedulableNotificationTrigger
          // One that is just due has no next date, and would be dropped before it rings.
          if (trigger?.nextTriggerDate() != null) scheduling.scheduleNotification(request)
        }
      }
    }`

/** Has alarms and reminders ring again once the app is opened, after Android has forgotten them. */
const withLastingAlarms: ConfigPlugin = (config) =>
  withMainActivity(config, (mod) => {
    mod.modResults.contents = CodeGenerator.mergeContents({
      tag: 'lanhe-lasting-alarms',
      src: mod.modResults.contents,
      newSrc: SET_ALARMS_AGAIN,
      anchor: /super\.onCreate\(/,
      offset: 1,
      comment: '    //',
    }).contents
    return mod
  })

export default withLastingAlarms
