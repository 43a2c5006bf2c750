import type { IconName } from '@/components/basic/Icon'
import { countText } from '@/lib/countText'
import { type Fields, numberOf } from '@/lib/shape'

export interface Action {
  /** What the page is asked to do. */
  act: 'like' | 'fav' | 'cm' | 'share'
  label: string
  icon: IconName
  text: string
  /** Only for those that can be on and off. */
  on?: boolean
}

/** The four buttons under a post, by the counts that its page reported last. */
export const actionsOf = ({ liked, likes, ai_likes, faved, favs, comments }: Fields): Action[] => [
  {
    act: 'like',
    label: '点赞',
    icon: liked ? 'heart' : 'heart-outline',
    text: countText(likes) + (numberOf(ai_likes) ? ` · AI ${countText(ai_likes)}` : ''),
    on: Boolean(liked),
  },
  {
    act: 'fav',
    label: '收藏',
    icon: faved ? 'star' : 'star-outline',
    text: numberOf(favs) ? countText(favs) : '收藏',
    on: Boolean(faved),
  },
  { act: 'cm', label: '看评论', icon: 'comment-outline', text: countText(comments) },
  { act: 'share', label: '转发', icon: 'share-outline', text: '转发' },
]
