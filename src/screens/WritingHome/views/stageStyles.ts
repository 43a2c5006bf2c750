import { STEPPE } from '@/constants/steppe'

const DAY = {
  ...STEPPE.day,
  ink: '#2A2521',
  inkSoft: '#6B5F52',
  /** For names, and for sentences that a tap sends. */
  warm: '#9A5B1E',
  icon: '#2F4A35',
  bubble: '#FFFFFF',
  rim: 'rgba(90,70,40,0.08)',
  shadow: '0 6px 20px rgba(120,90,40,0.14)',
  puff: 'rgba(255,255,255,0.7)',
  offer: '#FBF0D9',
  pill: 'rgba(255,255,255,0.72)',
  strip: '#F8FAF6',
  tile: '#1F4A36',
}

const NIGHT: typeof DAY = {
  ...STEPPE.night,
  ink: '#F0E8D6',
  inkSoft: '#9FAAC0',
  warm: '#F2CE8B',
  icon: '#E8DFD0',
  bubble: '#26314B',
  rim: 'rgba(255,255,255,0.14)',
  shadow: '0 6px 24px rgba(3,6,18,0.35)',
  puff: 'rgba(255,226,170,0.45)',
  offer: 'rgba(242,206,139,0.14)',
  pill: 'rgba(30,42,74,0.72)',
  strip: '#18223F',
  tile: '#265440',
}

export const stageStylesOf = (night: boolean) => (night ? NIGHT : DAY)

export const circle = (size: number) => ({ width: size, height: size, borderRadius: size / 2 })

/** Higher numbers lie on top: the hand that points at the offers' button in the top bar reaches over the ticker. */
export const LAYER = { titles: 5, ticker: 7, topBar: 8 }
