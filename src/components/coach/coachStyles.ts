import { StyleSheet } from 'react-native'
import { PAPER } from '@/constants/reading'

/** Losses, progress, today. */
export const OLIVE = '#5E6B45'
/** More than the target. Never red: nobody is scolded here. */
export const NAVY = '#2F3B52'
/** What is chosen, and the thing to press. */
export const DARK = '#1D1A17'
export const ON_DARK = '#F7F0E1'

/** What the body cards and the coach screen have in common. */
export const coachStyles = StyleSheet.create({
  title: { color: PAPER.ink, fontSize: 16, lineHeight: 23, fontWeight: '700' },
  text: { color: PAPER.ink, fontSize: 14, lineHeight: 22 },
  note: { color: PAPER.inkSoft, fontSize: 13, lineHeight: 20 },
  good: { color: OLIVE, fontWeight: '700' },
  /** Breaks into lines where the room or a large font asks for it. */
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  /** One thing at each end. */
  apart: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', gap: 8 },
  /** A part of a card under a fine line. */
  ruled: { paddingTop: 10, borderTopWidth: 1, borderTopColor: PAPER.line },
  pressed: { opacity: 0.65 },
})
