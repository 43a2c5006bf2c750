// The two daily reminders, bedtime and wake call. They belong to the phone, not to whoever is signed in.
// Nothing here rejects: what went wrong comes back with the plan, in the user's words.

export { applyAlarm } from './apply'
export {
  type AlarmCheck,
  type AlarmVerdict,
  dropLeftovers,
  type PlannedAlarm,
  sweepStrayPlans,
  verifyAlarmPlans,
} from './check'
export { ensureFirstBedtime } from './firstBedtime'
export { loadAlarm } from './load'
export { notSetLine, ofTime, oldOne, SPOKEN_ALARMS, wasPlaced } from './notSet'
export {
  ALARM_NAMES,
  type AlarmError,
  type AlarmKind,
  type AlarmPatch,
  type AlarmPlan,
  type AlarmResult,
  DEFAULTS,
  fmt,
  hasError,
  lossBeside,
} from './plan'
export { onAlarmChanged, peekAlarm, setAlarmHooks } from './state'
