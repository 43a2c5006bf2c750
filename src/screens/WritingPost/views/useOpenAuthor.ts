import { type NavigationProp, useNavigation } from '@react-navigation/native'
import type { RouteParams } from '@/services/navigation'
import type { Post } from '../reader/post'

/** Opens the page of whoever wrote a post or a comment. */
export function useOpenAuthor() {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  return ({ is_ai, author }: Pick<Post, 'is_ai' | 'author'>) => {
    if (is_ai) navigate('WritingAgent', { key: author.persona })
    else if (author.id) navigate('WritingAuthor', { id: author.id })
  }
}
