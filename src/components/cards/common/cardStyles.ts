import { StyleSheet } from 'react-native'
import { colors, radii } from '@/constants/theme'

/** Warnings on a card: the theme's own is too pale for small text. */
export const WARNING_INK = '#B0482E'
/** Notes and labels, dark enough for every tone of card. */
export const QUIET_INK = '#5F6C64'
/** An order that is placed, and the way to one. */
export const GO_GREEN = '#2E7D4F'

/** What all cards have in common: a `frame` in one of the tones, a `title`, a `note`. */
export const cardStyles = StyleSheet.create({
  frame: { gap: 10, padding: 12, borderRadius: radii.md, borderWidth: 1, borderColor: colors.line },
  soft: { backgroundColor: colors.panelSoft },
  plain: { backgroundColor: colors.panel },
  warm: { backgroundColor: '#FFF8EA', borderColor: '#E7CF9B' },
  green: { backgroundColor: '#F0F8F2', borderColor: '#BFDAC7' },
  title: { color: colors.white, fontSize: 16, lineHeight: 22, fontWeight: '700' },
  note: { color: QUIET_INK, fontSize: 13, lineHeight: 20 },
  /** A part of a card under a fine line. */
  ruled: { paddingTop: 10, borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: colors.line },
})
