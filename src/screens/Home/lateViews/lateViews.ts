// What the home chat draws only after its first screen; `home.ts` fetches this file.

export { hasCards } from '@/components/cards/ActionCards'
export { actOnNotices } from '@/components/cards/notices/noticeEffects'
export { MenuShowcaseCard } from '@/components/food/MenuShowcaseCard'
export { MessageCards } from './MessageCards'
export { Sheets } from './Sheets'
