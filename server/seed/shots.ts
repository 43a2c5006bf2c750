/** The shapes in which phones take pictures, as width and height in pixels. */
export const SHAPES = {
  wide: [720, 405],
  flat: [640, 480],
  square: [560, 560],
  tall: [480, 640],
  story: [396, 704],
} as const

/** The guests' photos in `photos/`, each with its dish and its shape; `assets/source/reviews` makes them. */
export const SHOTS = [
  'bing_durian-square',
  'bing_pineapple-flat',
  'bing_plain-wide',
  'bone_marrow-wide',
  'bone_marrow-tall',
  'burger_classic-tall',
  'burger_lamb-square',
  'burger_naipi-tall',
  'burger_naipi-flat',
  'chuanr-flat',
  'chuanr-story',
  'guotiao-square',
  'lamb_rib-wide',
  'lamb_rib-square',
  'milk_hot-tall',
  'milk_ice-story',
  'milk_tea-square',
  'salad-tall',
] as const

export type Shot = (typeof SHOTS)[number]

export function partsOf(shot: Shot) {
  const [dish, shape] = shot.split('-')
  const [w, h] = SHAPES[shape as keyof typeof SHAPES]
  return { dish, w, h }
}
