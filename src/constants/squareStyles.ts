import { dark } from './theme'

/** What the square's screens add to the paper. The stand-in server's pages use it too. */
export const SQUARE = {
  pine: dark.darkGreen,
  cream: '#F7F0E1',
  faintCream: 'rgba(247,240,225,0.68)',
  card: '#FFFDF7',
  /** The ground of a pill or a note in pine. */
  pineTint: '#E1EBDD',
} as const

/** The tile of a post without a picture, by its `tone`. */
export const CARD_TONES = ['#3F5F4B', '#7A6247', '#48607A', '#5E6F4E'] as const
