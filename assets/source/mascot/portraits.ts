import { camel, picture, type View } from './camel'
import { CURL, EAR, earPlace, MUZZLE, SKULL, TUFT, tuftPlace } from './head'
import type { Pose } from './pose'

/** The picture that greets: a raised foot and a wide smile. */
export const HERO: Partial<Pose> = {
  mouth: 'laugh',
  lids: 0.05,
  browUp: [0.5, 0.5],
  ears: [22, 22],
  feet: [0, 0, 0, 0.9],
  tail: 0.6,
  blush: 0.7,
}

const MEADOW =
  '<radialGradient id="meadow" cx=".38" cy=".25" r=".95"><stop offset="0" stop-color="#2F7A5B"/><stop offset=".6" stop-color="#17503C"/><stop offset="1" stop-color="#0F3D2E"/></radialGradient>'

/** Head, neck and the tops of the humps, in a square whose corners may be cut off. */
const BUST: View = [-222, -12, 436, 436]

/** `round` is the radius of the corners as a part of the side; 0.5 makes a disc. */
export function icon(size: number, round = 0) {
  const [x, y, side] = BUST
  const tile = `x="${x}" y="${y}" width="${side}" height="${side}"`
  return picture(
    `${MEADOW}<clipPath id="tile"><rect ${tile} rx="${side * round}"/></clipPath><g clip-path="url(#tile)"><rect ${tile} fill="url(#meadow)"/>${camel({ lids: 0.08 })}</g>`,
    size,
    size,
    BUST,
  )
}
export const headPortrait = (size: number) => icon(size, 0.5)

/** A launcher shows about the middle two thirds of an adaptive layer and cuts the rest to a shape of its own. */
const ADAPTIVE: View = [-330, -120, 660, 660]

export const iconForeground = (size: number) => picture(camel({ lids: 0.08 }), size, size, ADAPTIVE)
export const iconBackground = (size: number) =>
  picture(`${MEADOW}<rect width="100" height="100" fill="url(#meadow)"/>`, size, size, [0, 0, 100, 100])

/** One colour, drawn by what is left out: white stays, black is cut away. */
export function iconMonochrome(size: number, view = ADAPTIVE) {
  const gap = 'stroke="#000" stroke-width="13" stroke-linejoin="round"'
  const cut = 'fill="none" stroke="#000" stroke-linecap="round" stroke-linejoin="round"'
  const shape = `<g fill="#fff"><path d="M-192 700 V402 C-191 352 -179 330 -163 330 C-141 330 -135 362 -132 384 C-127 342 -117 317 -99 317 C-66 318 -72 400 -34 420 V700Z"/>
<path d="M-58 190 C-58 250 -48 300 -40 350 L-60 700 H140 C130 420 104 342 90 300 C80 266 72 230 70 190Z" ${gap}/>
<path d="${EAR}" transform="${earPlace('left', 0)}" ${gap}/><path d="${EAR}" transform="${earPlace('right', 0)}" ${gap}/><path d="${SKULL}" ${gap}/>
<path d="${TUFT}" transform="${tuftPlace(0)}" ${gap}/></g>
<g ${cut}><path d="${CURL}" transform="${tuftPlace(0)}" stroke-width="11"/><path d="${MUZZLE}" stroke-width="7"/><path d="M4 186V198M-36 194Q-16 214 4 198Q26 214 46 191" stroke-width="9"/></g>
<g fill="#000"><ellipse cx="-51" cy="120" rx="22" ry="27"/><ellipse cx="59" cy="120" rx="22" ry="27"/><circle cx="-20" cy="167" r="6"/><circle cx="28" cy="167" r="6"/></g><g fill="#fff"><circle cx="-58" cy="110" r="8"/><circle cx="52" cy="110" r="8"/></g>`
  return picture(
    `<mask id="shape" maskUnits="userSpaceOnUse" x="-400" y="-200" width="800" height="900">${shape}</mask><rect x="-400" y="-200" width="800" height="900" fill="#fff" mask="url(#shape)"/>`,
    size,
    size,
    view,
  )
}

/** Android shows it as small as a letter, beside the time and in the list of notifications. */
export const iconNotification = (size: number) => iconMonochrome(size, BUST)
