import { succeeds } from '@/lib/succeeds'
import { storage } from '@/platform/storage'

// What the stage remembers on this phone, whoever is signed in. It goes on whether or not a write succeeds.

export const TIPS_USED_KEY = 'lanhe_home_tips_used_v1'
export const HINT_SEEN_KEY = 'lanhe_fab_tip_seen'
export const FIRST_MEET_KEY = 'lanhe_first_meet'
export const CITY_ASKED_KEY = 'lanhe_city_asked'
export const LAST_GREETING_KEY = 'lanhe_last_greet'
export const dailyBubbleKey = (moodKey: string) => `lanhe_bubble_${moodKey}`

export const mark = (key: string, value = '1'): void => void succeeds(storage.set(key, value))

export const readMark = (key: string): Promise<string | null> => storage.get(key).catch(() => null)

/** For what happens once for an install. When the phone can't tell, it has happened: better never than each time. */
export const notYet = (key: string): Promise<boolean> =>
  storage.get(key).then(
    (value) => value !== '1',
    () => false,
  )
