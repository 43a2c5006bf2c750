import { fieldsOf } from '@/lib/shape'
import type { CardProps } from '../common/cta'
import { SummaryCard } from '../common/SummaryCard'
import { pageOffer, pointsSummary, signInRequest } from './pointers'

export function NavigationCard({ action, onNavigate }: CardProps) {
  const offer = pageOffer(fieldsOf(action.payload))
  return offer && <SummaryCard {...offer} onNavigate={onNavigate} />
}

export const AuthCard = ({ action, onNavigate }: CardProps) => (
  <SummaryCard {...signInRequest(fieldsOf(action.payload))} onNavigate={onNavigate} />
)

export const PointsCard = ({ action, onNavigate }: CardProps) => (
  <SummaryCard {...pointsSummary(fieldsOf(action.payload))} onNavigate={onNavigate} />
)
