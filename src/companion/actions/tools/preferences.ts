import { enableWeatherCare } from '@/companion/alarms/weather'
import { TURN_FAIL_LINE } from '@/companion/honesty/lines'
import { setCall, setCity } from '@/companion/mascot/activity'
import { cleanCall } from '@/companion/mascot/mascotRules'
import { succeeds } from '@/lib/succeeds'
import { cutText } from '@/lib/text'
import { setStylePref } from '../replyStyle'
import { failure, firstText, type Tool } from '../toolRun'

const CALL_NOT_STORED = '这个称呼没存上，手机里写不进去，等会儿再说一次。'
const BRIEF_NOT_STORED = '这条「话说短一点」没存上，手机里写不进去；这次我先照着说短点。'
const BRIEF_NOT_REMOVED = '这条「话说短一点」没删掉，手机里写不进去，等会儿再说一次。'

export const chooseCity: Tool = async (args, result) => {
  const city = firstText(result.city, args.city)
  // If this counted as done, the reply could claim that the city was noted.
  if (!city) return failure(TURN_FAIL_LINE)
  setCity(city)
  enableWeatherCare().catch(() => {})
  return []
}

/** Its lines are about the form of address itself, which must not be replaced in them. */
export const chooseCall: Tool = async (args, result) => {
  const asked = cutText(firstText(result.call, args.call).replace(/[「」“”'"]/g, ''), 8)
  if (!asked) return []
  const notStored = [{ line: CALL_NOT_STORED, failed: true }]
  // The store would take a refused form for the wish to have none, and forget the old one.
  const call = cleanCall(asked)
  if (!call) return notStored
  try {
    setCall(call)
  } catch {
    return notStored
  }
  return [{ line: `记住了，以后就叫你${call}。` }]
}

export const chooseStyle: Tool = async (args, result, { identity, text }) => {
  if (firstText(result.key, args.key) !== 'brief') return []
  const brief = (result.on ?? args.on) !== false
  const src = firstText(result.src, args.src, text)
  if (await succeeds(setStylePref(identity, { brief, src }))) return []
  return failure(brief ? BRIEF_NOT_STORED : BRIEF_NOT_REMOVED)
}
