import type { NavigationProp } from '@react-navigation/native'
import { getToken } from '@/api/server'
import { type WriterProfile, writingMyProfile } from '@/api/writing'
import { type Fields, fieldsOf, textOf } from '@/lib/shape'
import { stillSame } from '@/lib/stillSame'
import type { RouteName, RouteParams } from '@/services/navigation'
import { outbox } from './outbox/outbox'

// Everyone writes under a nickname and a picture of their own. Who has none yet makes them on the way in.

/** Counts only for the sign-in that it was learnt under, so the next user never finds it. */
let held: { profile: WriterProfile; sameSignIn: () => boolean } | null = null

/** For the present sign-in: a caller that has waited for the server first makes sure that it is still the same. */
export function rememberWriterProfile(profile?: WriterProfile | null): void {
  held = profile ? { profile: { ...profile }, sameSignIn: stillSame(getToken) } : null
}

export const cachedWriterProfile = (): WriterProfile | null => (held?.sameSignIn() ? held.profile : null)

/** Asks the server and holds its answer. Null when it gave none, or the sign-in changed meanwhile. */
export async function loadWriterProfile(): Promise<WriterProfile | null> {
  const same = stillSame(getToken)
  const profile: WriterProfile | null = await writingMyProfile().then(fieldsOf, () => null)
  if (!profile || !same()) return null
  rememberWriterProfile(profile)
  return profile
}

/** Makes a draft of the words that an editor is to open with: whoever leaves the avatar maker finds them there. */
async function withDraft(params?: Fields): Promise<Fields | undefined> {
  const body = textOf(params?.seed)
  return body ? { ...params, draftId: await outbox.createDraft({ body }) } : params
}

/**
 * Opens `next`, or for someone without a writer profile the avatar maker, which goes on to it. A server that can't
 * be asked keeps nobody from writing. Resolves to whether `next` was opened.
 */
export async function ensureWriterProfile(
  navigation: Pick<NavigationProp<RouteParams>, 'navigate' | 'isFocused'>,
  next: RouteName = 'WritingEditor',
  nextParams?: Fields,
): Promise<boolean> {
  if (!cachedWriterProfile()?.has_profile) {
    const same = stillSame(getToken)
    const profile = await loadWriterProfile()
    // What one user began to say must not open in the next one's editor.
    if (!same()) return false
    // A user who has gone elsewhere meanwhile is not pulled back, unless words would be lost.
    if (!navigation.isFocused() && !nextParams?.seed) return false
    if (profile && !profile.has_profile) {
      const kept = await withDraft(nextParams)
      if (same()) navigation.navigate('WritingAvatar', { next, nextParams: kept, nickname: textOf(profile.nickname) })
      return false
    }
  }
  navigation.navigate(...([next, nextParams] as never))
  return true
}
