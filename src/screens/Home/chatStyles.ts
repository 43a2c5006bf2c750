import { colors } from '@/constants/theme'

/** The few colours of the home chat that the theme has no name for. */
export const chatStyles = {
  ink: colors.white,
  green: '#1F4A36',
  onGreen: '#F4F1E6',
  pressed: { opacity: 0.6 },
} as const
