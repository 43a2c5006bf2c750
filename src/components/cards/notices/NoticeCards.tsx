import { useEffect } from 'react'
import { cardLabel } from '@/companion/look/lookRules'
import { getUiSpec } from '@/companion/look/lookStore'
import { Icon } from '@/components/basic/Icon'
import { food } from '@/constants/foodStyles'
import { fieldsOf } from '@/lib/shape'
import type { CardProps } from '../common/cta'
import { SummaryCard } from '../common/SummaryCard'
import { actOnNotice } from './noticeEffects'
import { noticeSummary, tuningSummary } from './notices'

/** The one card that does something by being shown. */
export function NoticeCard({ action, onSendText, onNavigate }: CardProps) {
  useEffect(() => void actOnNotice(action), [action])
  return <SummaryCard {...noticeSummary(action)} onSendText={onSendText} onNavigate={onNavigate} />
}

export const TuningCard = ({ action, onNavigate }: CardProps) => (
  <SummaryCard
    {...tuningSummary(fieldsOf(action.payload), cardLabel(getUiSpec(), 'tuning.card', ''))}
    icon={<Icon name="account-edit-outline" size={20} color={food.basket} />}
    onNavigate={onNavigate}
  />
)
