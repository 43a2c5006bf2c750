/**
 * The stage of the face-to-face screen is a 9:16 box that the clips fill. Its still pictures lie in a 2:3 box
 * of 95.4 % of its height, 2.7 % below its top. Both show the same figure at the same place.
 */
import type { View } from './camel'

export const CLIP_VIEW: View = [-281.25, 0, 562.5, 1000]
export const STILLS_VIEW: View = [-318, 27, 636, 954]

/** The colour behind the still face; a clip cannot be transparent and brings it along. */
const COLOUR = '#fbf6ee'
export const GROUND = `<rect x="-300" y="-10" width="600" height="1020" fill="${COLOUR}"/>`

/** Hides the still face under a mouth frame that moves with the voice. It fades out before the sides of the stage. */
export const MOUTH_GROUND = `<linearGradient id="sides" x1="0" x2="1" y1="0" y2="0"><stop offset="0" stop-color="${COLOUR}" stop-opacity="0"/><stop offset=".04" stop-color="${COLOUR}"/><stop offset=".96" stop-color="${COLOUR}"/><stop offset="1" stop-color="${COLOUR}" stop-opacity="0"/></linearGradient><rect x="-278" y="-50" width="556" height="1100" fill="url(#sides)"/>`

/** Where the feet touch the ground; it shrinks and pales when the camel leaves it. */
export function groundShadow(lift = 0, x = 0) {
  const k = 1 - Math.min(0.5, lift / 160)
  return `<radialGradient id="ground"><stop offset="0" stop-color="#6B4A28" stop-opacity=".42"/><stop offset=".6" stop-color="#6B4A28" stop-opacity=".2"/><stop offset="1" stop-color="#6B4A28" stop-opacity="0"/></radialGradient><ellipse cx="${Math.round(x - 12)}" cy="962" rx="${Math.round(230 * k)}" ry="${Math.round(18 * k)}" fill="url(#ground)" opacity="${k.toFixed(2)}"/>`
}
