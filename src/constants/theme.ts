/**
 * The light palette of every screen. The names are those of the dark palette below and do not
 * describe the colours: `darkGreen` is white and `white` is the near-black of texts.
 */
export const colors = {
  darkGreen: '#FFFFFF',
  darkBg: '#F4F6F3',
  panel: '#FFFFFF',
  panelSoft: '#EEF2ED',
  gold: '#DCC7A6',
  goldDeep: '#c4a87a',
  fog: '#8B978F',
  white: '#1B241E',
  muted: '#75827A',
  danger: '#d77a61',
  success: '#3f9d63',
  black: '#000',
  line: 'rgba(0,0,0,0.08)',
} as const

/** The dark-green palette of the splash, the live cameras, the gallery, the poster and the call. */
export const dark = {
  darkGreen: '#0F3D2E',
  darkBg: '#0a1f15',
  panel: '#123927',
  panelSoft: '#173f2e',
  gold: '#DCC7A6',
  goldDeep: '#c4a87a',
  fog: '#6B8F7A',
  white: '#F2F2ED',
  muted: '#a9b9ad',
  danger: '#d77a61',
  success: '#8fd3a3',
  black: '#000',
} as const

/** Corner radii in points. */
export const radii = { sm: 8, md: 12, lg: 16, xl: 24 } as const

/** The amber LED look of counters and chips. */
export const led = {
  amber: '#FFD34D',
  amberDeep: '#E8A93B',
  bg: '#06150d',
  glow: { textShadowColor: 'rgba(255, 211, 77, 0.8)', textShadowOffset: { width: 0, height: 0 }, textShadowRadius: 14 },
} as const
