import { type NavigationProp, StackActions } from '@react-navigation/native'
import { APP_VERSION } from '@/api/server'
import type { PageMessages } from '@/components/page/messages'
import { textOf } from '@/lib/shape'
import { cutText } from '@/lib/text'
import type { RouteParams } from '@/services/navigation'
import { ensureWriterProfile } from '@/services/writing/writerProfile'

export type SquareNavigation = Pick<
  NavigationProp<RouteParams>,
  'navigate' | 'dispatch' | 'canGoBack' | 'goBack' | 'isFocused'
>

const LONGEST_TOPIC = 30

const BURGERS = { title: 'zad', path: `/g?src=app&av=${APP_VERSION}` }
const KITCHEN = { title: '豆卷备菜', path: `/j/prep?src=app&av=${APP_VERSION}` }

/** Where a page of the square may lead, beside "go" and "share". */
export const squareMessages = (navigation: SquareNavigation): PageMessages => ({
  // The second of two quick taps comes from a page that is covered by then, and would open the post twice.
  open_post: ({ id }) =>
    textOf(id) && navigation.isFocused() && navigation.dispatch(StackActions.push('WritingRead', { id: textOf(id) })),
  write: (message) => {
    const topic = cutText(textOf(message.topic), LONGEST_TOPIC)
    return ensureWriterProfile(navigation, 'WritingEditor', { at: Date.now(), mode: 'talk', ...(topic && { topic }) })
  },
  edit_draft: ({ id }) => textOf(id) && navigation.navigate('WritingEditor', { draftId: textOf(id) }),
  open_me: () => navigation.navigate('WritingMe'),
  game: ({ g }) => navigation.navigate('Legal', g === 'g' ? BURGERS : KITCHEN),
  avatar: () => navigation.navigate('WritingAvatar', { next: 'WritingMe' }),
  // A page that is covered, or has left at the first of two taps, would close another screen than its own.
  back: () => navigation.isFocused() && navigation.canGoBack() && navigation.goBack(),
})
