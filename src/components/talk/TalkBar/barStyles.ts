import type { TextStyle, ViewStyle } from 'react-native'
import { PAPER } from '@/constants/reading'
import { radii } from '@/constants/theme'

export type TalkVariant = 'dark' | 'glass' | 'wechat' | 'pine'

interface BarStyle {
  talk: ViewStyle
  recording: ViewStyle
  /** Colour of the icon and the label. */
  ink: string
  label: TextStyle
  mode: ViewStyle & { width: number }
  modeInk: string
  /** How far the mode button can be missed. */
  modeSlop: number
  breathes?: boolean
  /** The mode button stands on the left. */
  reversed?: boolean
  recordingLabel: string
}

/** The light buttons at night: white would dazzle in a dark room. */
export const NIGHT_KEY = '#C9B690'

const HEARING = '在听…说完松开'
const SEND = '松开 发送'

const round = (size: number) => ({ width: size, height: size, borderRadius: size / 2 })

const glass: BarStyle = {
  talk: {
    height: 52,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: 'rgba(0,0,0,0.10)',
    backgroundColor: 'rgba(255,255,255,0.72)',
  },
  recording: { backgroundColor: 'rgba(200,200,196,0.92)', transform: [{ scale: 0.97 }] },
  ink: PAPER.ink,
  label: { fontSize: 16, fontWeight: '600', letterSpacing: 1 },
  mode: { ...round(40), backgroundColor: 'rgba(255,255,255,0.72)' },
  modeInk: PAPER.ink,
  modeSlop: 12,
  breathes: true,
  recordingLabel: SEND,
}

export const BAR_STYLES: Record<TalkVariant, BarStyle> = {
  dark: {
    talk: { height: 56, borderRadius: 26, backgroundColor: '#1D1A17' },
    recording: { backgroundColor: '#4A3626' },
    ink: '#F0E2C8',
    label: { fontSize: 16, fontWeight: '700' },
    mode: { ...round(40), backgroundColor: PAPER.bg, borderWidth: 1, borderColor: PAPER.line },
    modeInk: PAPER.inkSoft,
    modeSlop: 8,
    recordingLabel: HEARING,
  },
  glass,
  wechat: {
    ...glass,
    label: { fontSize: 15, fontWeight: '600' },
    breathes: false,
  },
  pine: {
    talk: { height: 54, borderRadius: 27, backgroundColor: '#1F4A36', boxShadow: '0 4px 12px rgba(15,61,46,0.28)' },
    recording: { backgroundColor: '#35714F', transform: [{ scale: 0.96 }] },
    ink: '#F4F1E6',
    label: { fontSize: 17, fontWeight: '700' },
    mode: { ...round(46), backgroundColor: '#FFFFFF', borderWidth: 1, borderColor: 'rgba(31,74,54,0.14)' },
    modeInk: '#1F4A36',
    modeSlop: 8,
    reversed: true,
    recordingLabel: HEARING,
  },
}
