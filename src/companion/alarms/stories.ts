import { getActivity, getActivityPref, petText, whenLoaded } from '@/companion/mascot/activity'
import { allows, nextNudgeAt, storiesNudgeText } from '@/companion/mascot/mascotRules'
import { KIND_STORIES } from '@/constants/notificationKinds'
import { createChain } from '@/lib/chain'
import { listOf, textOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { readFailed, readRecord, valueOr, writeRecord } from '@/services/storage/record'
import { withdrawBigNews } from './bigNews'
import { nudgeOf } from './nudge'
import { weatherNotice } from './weather'

// The nudge about stories that the user has not opened yet. Nothing here rejects.

const OPENED_KEY = 'lanhe_opened_posts_v1'
const MOST_OPENED = 400

type Id = string | number
type Posts = readonly ({ id?: Id; author?: { id?: Id | null } | null } | null | undefined)[]

type StoriesNudgeResult =
  { scheduled: true; at: Date; n: number } | { scheduled: false; reason?: 'quiet' | 'no_permission' }

const storiesNudge = nudgeOf(KIND_STORIES)
const inTurn = createChain()

const readOpened = () => readRecord(OPENED_KEY, (value) => listOf(value).map(textOf))

export const markOpened = (postId: Id): Promise<void> =>
  inTurn(async () => {
    const stored = await readOpened()
    const opened: string[] = valueOr(stored, [])
    if (readFailed(stored) || opened.includes(textOf(postId))) return
    await succeeds(writeRecord(OPENED_KEY, [textOf(postId), ...opened].slice(0, MOST_OPENED)))
  })

/** The user's own posts don't count. */
export async function unopenedCount(posts: Posts = [], myUserId?: Id | null): Promise<number> {
  const opened = new Set(valueOr(await inTurn(readOpened), []))
  const me = textOf(myUserId)
  return posts.filter((post) => post && !opened.has(textOf(post.id)) && !(me && textOf(post.author?.id) === me)).length
}

export async function scheduleStoriesNudge(posts?: Posts, myUserId?: Id | null): Promise<StoriesNudgeResult> {
  const [ready, n] = await Promise.all([storiesNudge.ready(), unopenedCount(posts, myUserId), whenLoaded()])
  // Read after the waits: a wish for quiet that came meanwhile must not be overtaken.
  const level = getActivity()
  if (!allows(level, 'notify')) {
    await storiesNudge.cancel()
    return { scheduled: false, reason: 'quiet' }
  }
  if (!ready) return { scheduled: false, reason: 'no_permission' }
  const at = nextNudgeAt(level)
  const placed = at && (await storiesNudge.place({ title: '豆卷', body: petText(storiesNudgeText(n)) }, at))
  return placed ? { scheduled: true, at, n } : { scheduled: false }
}

/** The weather notice stays only for someone who asked for it in so many words. */
export async function quietNudges(): Promise<void> {
  await Promise.all([storiesNudge.cancel(), whenLoaded()])
  if (getActivityPref().weatherOn !== true) await weatherNotice.cancel()
  if (!allows(getActivity(), 'notify')) await withdrawBigNews()
}
