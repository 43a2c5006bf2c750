import { loadAiConsent } from '@/api/consent'
import { logEvent } from '@/api/track'
import { ORDER_ASK } from '@/companion/butler/routeButler'
import { getActivity, markSeen, petText, whenLoaded } from '@/companion/mascot/activity'
import type { TimeMood } from '@/companion/mascot/mascotRules'
import { isNight } from '@/constants/nightHours'
import { fixedLine } from '@/lib/fixedLine'
import { messageOf } from '@/lib/messageOf'
import { askMic } from '@/services/listening/askMic'
import { moodAt, todaysWeather } from '../mood'
import { quietSessionOn } from '../quietSession'
import type { Scene } from './scene'
import { preloadSay } from './voice'

const GREET_NIGHT = fixedLine('嗯……这么晚还没睡？我在呢，有事小声跟我说。')
const GREET_FIRST = fixedLine('主人，我在呢。你说，我听着。')
const GREET_DEFAULT = fixedLine(
  `今天想吃什么？${ORDER_ASK.replace(/^今天/, '') as '在店里吃，还是打包？'}按着我说就行。` as const,
)
const GREET_MISSED = fixedLine('主人回来啦！我一直在这儿等你，今天想聊点什么？')

const MIC_REASON = '面对面聊天时，豆卷要用麦克风听你说话。'
const NO_MIC = '没拿到麦克风权限，回聊天页打字吧。'
const WELCOME_MS = 4000

/** A mood without a bubble, as at the quiet activity level, has no greeting of its own. */
function greeting({ key, bubble }: TimeMood, now: Date, afterOrder: boolean): string {
  if (bubble) return key === 'missed' ? GREET_MISSED : key === 'morning' ? `主人早！${bubble}` : bubble
  if (isNight(now)) return GREET_NIGHT
  return afterOrder ? GREET_DEFAULT : GREET_FIRST
}

/** Speaks the greeting, unless the user does something first: that ends the "boot" phase. */
export async function greet({ state, voice, tell }: Scene, afterOrder: boolean): Promise<void> {
  const booting = () => state.phase() === 'boot'
  const now = new Date()
  const [weather] = await Promise.all([todaysWeather(now), whenLoaded(), loadAiConsent()])
  const gapMs = markSeen(now.getTime())
  if (!booting()) return
  if (!afterOrder && (getActivity() === 'quiet' || quietSessionOn() || tell.keepsText())) {
    return state.change({ caption: '我在。', phase: 'off' })
  }

  const mood = moodAt(now, { gapMs, weather })
  state.change({ mood: mood.state })
  if (mood.key === 'missed') setTimeout(() => state.change({ mood: moodAt(now).state }), WELCOME_MS)
  if (quietSessionOn()) return state.change({ phase: 'off' })

  const text = petText(greeting(mood, now, afterOrder))
  const player = preloadSay(text)
  const granted = await askMic(MIC_REASON).then(
    (permission) => permission.granted,
    (error) => {
      logEvent('face_mic_fail', messageOf(error))
      return false
    },
  )
  if (booting() && granted) return voice.speakText({ text, player, pose: { phase: 'speaking' } }, voice.rest)
  player?.remove()
  if (booting()) state.change({ caption: NO_MIC, phase: 'off' })
}
