import { dark } from './theme'

/** Tones that the pages about food add to the theme. */
export const food = {
  /** The theme's gold, dark enough for small text. */
  goldInk: '#7A5A2B',
  goldTint: '#FBF5EA',
  /** Small notices. */
  softInk: '#6B5F52',
  /** Under the emoji of a dish without a photo. */
  plate: '#EDE3D3',
  /** Where a photo will be: the table that the dishes stand on. */
  table: '#9B6F51',
  basket: dark.darkGreen,
  onBasket: dark.white,
} as const
