// What the home chat draws only after its first screen; `home.ts` fetches this file.

export { hasCards } from '@/components/cards/ActionCards'
export { MenuShowcaseCard } from '@/components/food/MenuShowcaseCard'
export { MessageCards } from './MessageCards'
export { actOnNotices } from './notices'
export { Sheets } from './Sheets'
