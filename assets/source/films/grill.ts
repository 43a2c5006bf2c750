/** What the stand-in's camera sees: 豆卷 minds the grill. All that moves does so a whole number of times in a round. */
import { camel } from '../mascot/camel'
import { blinks, during, wave } from '../mascot/clips'
import { n, random } from '../mascot/paint'
import { GOLD, haze, photo, shades, times, words } from './props'

/**
 * Every rate given to wave with `t` has to come out whole over this time, or the film jumps where
 * it starts again: 2.625 × 8 = 21 swings, 0.375 × 8 = 3. The seconds given to rising must divide
 * it too, as 4 and 2 do. Another length means checking all of them.
 */
export const ROUND_SECONDS = 8

/**
 * Ids hold for the whole SVG, and the mascot is drawn into the same one, so a new id here must not
 * repeat one that its parts use.
 */
const FILLS = `<defs>${[
  shades('wall', '#0B2A1F', '#17503B'),
  shades('counter', '#B07A4C', '#7A4C2A'),
  shades('iron', '#4A4542', '#1E1B1A'),
  shades('copper', '#F0A868', '#B9622C', '#7C3A18'),
  shades('meat', '#C9662F', '#8A3014', '#55190A'),
  shades('fat', '#F3C57E', '#C07A32', '#7A3E14'),
  shades('flame', '#FF5A1F', '#FFA62B', '#FFEFA0'),
  haze('lamp', '#FFD98A'),
  haze('heat', '#FF7A26'),
  haze('smoke', '#F4EEE4'),
].join(
  '',
)}<pattern id="tiles" width="120" height="120" patternUnits="userSpaceOnUse"><path d="M0 1H120M0 61H120M30 0V60M90 60V120" stroke="#000" stroke-opacity=".2" stroke-width="3"/></pattern></defs>`

const framed = (dish: string, name: string, x: number) =>
  `<rect x="${x - 8}" y="152" width="196" height="204" rx="6" fill="#0A1F15" stroke="${GOLD}" stroke-width="3"/>${photo(dish, x, 160, 180, 142)}${words(name, x + 90, 340, 26)}`

const lamp = (x: number) =>
  `<circle cx="${x}" cy="110" r="250" fill="url(#lamp)" opacity=".3"/><path d="M${x} 0V40" stroke="#111" stroke-width="5"/><circle cx="${x}" cy="88" r="18" fill="#FFF3CF"/><path d="M${x - 58} 88a58 52 0 0 1 116 0z" fill="url(#copper)"/>`

/**
 * Built once, when the module loads, so the two dish pictures are read and encoded once and not
 * again for each frame.
 */
const ROOM = `<rect width="1280" height="720" fill="url(#wall)"/><rect width="1280" height="720" fill="url(#tiles)"/>
${framed('chuanr', '羊肉串', 64)}${framed('lamb_rib', '炭烤羊排', 284)}${words('岚禾', 1062, 262, 104)}${words('现做现卖', 1062, 322, 34)}${lamp(390)}${lamp(1056)}`

/**
 * Painted after the mascot, it hides the lower body. With the shift of 78 and the scale of .98 in
 * cook, its edge at 560 falls at about 492 in the mascot's own space.
 */
const COUNTER = `<rect y="560" width="1280" height="160" fill="url(#counter)"/><path d="M0 562H1280" stroke="#D9A574" stroke-width="5"/><path d="M0 604H1280M0 660H1280" stroke="#4A2C18" stroke-opacity=".25" stroke-width="2"/>`

const POT = `<ellipse cx="1110" cy="644" rx="122" ry="16" opacity=".3"/><path d="M1002 540c-42 0-42 52 4 48M1218 540c42 0 42 52-4 48" fill="none" stroke="#8F4A1F" stroke-width="10"/><path d="M1000 520c0 96 36 124 110 124s110-28 110-124z" fill="url(#copper)"/><ellipse cx="1110" cy="520" rx="114" ry="26" fill="#F2B67C"/><ellipse cx="1110" cy="522" rx="100" ry="18" fill="#E9CDA8"/><path d="M1012 584q98 40 196 0" fill="none" stroke="#FFD9A8" stroke-opacity=".6" stroke-width="4" stroke-dasharray="14 9"/>`

function cook(t: number) {
  const watching = during(t, 0.3, 3.1, 0.4)
  const pleased = during(t, 4.1, 5.7, 0.3)
  const atPot = during(t, 6, 7.7, 0.35)
  // Below zero is left, towards the grill, and above zero right, towards the pot. Watching alone
  // gives -0.7, which moves the head by 18 × -0.7 = -12.6; at the pot it is 1 and the head moves
  // by 18.
  const side = atPot - 0.7 * watching
  // Eyes and mouth are named shapes that can't be blended, so they switch when `pleased` passes
  // one half, while the head and ears ease in with it. The ears swing against each other: when one
  // is at 28, the other is at 0.
  const art = camel({
    faceX: side,
    faceY: 0.6 * watching + 0.3 * atPot,
    gazeX: side,
    gazeY: 0.8 * watching + 0.4 * atPot,
    headX: 18 * side,
    headY: 16 * watching + 3 * wave(t, 0.5),
    headTurn: 5 * side + 6 * pleased * wave(t, 1.25),
    squash: 0.005 * wave(t, 0.375),
    eyes: pleased > 0.5 ? 'smile' : blinks(t, 1.4, 3.5, 7),
    mouth: pleased > 0.5 ? 'laugh' : t > 2 && t < 2.7 ? 'lick' : 'smile',
    ears: [pleased * (14 + 14 * wave(t, 2.5)), pleased * (14 - 14 * wave(t, 2.5))],
    tuft: 0.5 * pleased * wave(t, 2.5),
  })
  return `<g transform="translate(700 78) scale(.98)">${art}</g>`
}

/** Things that rise and fade, each from a place and at a moment of its own. `age` runs from 0 to 1. */
function rising(t: number, count: number, seconds: number, one: (age: number, luck: () => number) => string) {
  // Seeded anew for each frame, so that a puff or spark gets the same numbers every time and
  // doesn't jump about. For that, `one` must call `luck` equally often and in the same order in
  // each frame. The seed hangs on `count`: two groups of the same count would get the same luck.
  const luck = random(7919 * count)
  // The ages are spread evenly over the cycle. With 15 puffs and 4 seconds, puff 3 at t = 1 has
  // the age 0.25 + 0.2 = 0.45.
  return times(count, (index) => one((t / seconds + index / count) % 1, luck))
}

const smoke = (t: number, count: number, left: number, width: number, top: number) =>
  rising(t, count, 4, (age, luck) => {
    const x = left + width * luck() + 36 * age * wave(age, 1, luck())
    // The squared sine is 0 at both ends of the age, so nobody sees a puff leap from the top back
    // to its start; it is densest, at 0.2, halfway up.
    return `<circle cx="${n(x)}" cy="${n(top - 300 * age)}" r="${n(30 + 70 * age)}" fill="url(#smoke)" opacity="${n(0.2 * Math.sin(Math.PI * age) ** 2)}"/>`
  })

const sparks = (t: number) =>
  rising(t, 13, 2, (age, luck) => {
    const x = 170 + 680 * luck() + 24 * age * wave(age, 1.5, luck())
    // The radius shrinks to 0 by the end, which hides the leap back without any fading.
    return `<circle cx="${n(x)}" cy="${n(560 - (140 + 140 * luck()) * age)}" r="${n(4 * (1 - age))}" fill="#FFC65A"/>`
  })

function coals(t: number) {
  // A fixed seed keeps each coal in its place from frame to frame; only the glow changes.
  const luck = random(4242)
  return times(90, (index) => {
    // Three rows of 30. Coal 47 is in row 1, column 17: x = 176 + 17 × 23 = 567 and y = 562 + 26 =
    // 588, each plus its bit of luck.
    const [x, y] = [176 + (index % 30) * 23 + 10 * luck(), 562 + Math.floor(index / 30) * 26 + 8 * luck()]
    const glow = 0.5 + 0.5 * wave(t, 0.25 * (1 + (index % 3)), luck())
    return `<rect x="${n(x - 15)}" y="${n(y - 10)}" width="28" height="22" rx="9" fill="hsl(${n(8 + 24 * glow)},95%,${n(18 + 36 * glow)}%)" stroke="#2A0D06" stroke-width="3"/>`
  })
}

const flames = (t: number) =>
  times(8, (index) => {
    // Two rates, 12 and 21 swings in a round, make the flicker uneven; the height stays between 34
    // and 114.
    const height = 74 + 26 * wave(t, 1.5, index * 0.37) + 14 * wave(t, 2.625, index * 0.61)
    const tip = 12 * wave(t, 1.125, index * 0.29)
    return `<path transform="translate(${216 + index * 84} 580)" d="M0 0C-34 -6 -18 ${n(-height / 2)} ${n(tip)} ${n(-height)}C10 ${n(-height / 2)} 36 -8 0 0z" fill="url(#flame)" opacity=".9"/>`
  })

/** Each skewer is turned once in a round, one after the other. */
const skewers = (t: number) =>
  times(7, (index) => {
    const lift = during(t, 0.4 + index * 0.4, 1.2 + index * 0.4, 0.4)
    // Size, tilt and kind come from the indices alone and so hold still between frames: piece 1 on
    // skewer 2 is tilted by 111 % 30 - 15 = 6 degrees. Lifting narrows a piece by 0.2, which
    // passes for the turn.
    const piece = (at: number) =>
      `<g transform="translate(0 ${-84 + at * 26}) rotate(${(((index + at) * 37) % 30) - 15}) scale(${n(0.86 + at * 0.06 - 0.2 * lift)} 1)"><rect x="-26" y="-17" width="52" height="34" rx="13" fill="url(#${(index + at) % 3 === 1 ? 'fat' : 'meat'})"/><path d="M-14 -8q8 -5 16 -2" fill="none" stroke="#FFE2B8" stroke-opacity=".7" stroke-width="3" stroke-linecap="round"/><path d="M6 1h4M-9 4h3M13 -5h3" stroke="#F6DFA4" stroke-width="2.5" stroke-linecap="round"/></g>`
    // The tilt runs from 10.5 to -10.5 degrees, so the tops lean towards the upright skewer in the
    // middle.
    return `<g transform="translate(${246 + index * 88} ${n(618 - 16 * lift)}) rotate(${(3 - index) * 3.5})"><path d="M0 -116V72" stroke="#D8D4CC" stroke-width="5" stroke-linecap="round"/>${times(4, piece)}</g>`
  })

const grill = (t: number) =>
  `<ellipse cx="510" cy="704" rx="430" ry="18" opacity=".35"/><path d="M164 540H856L900 636H120z" fill="#170B08" stroke="#56504C" stroke-width="8" stroke-linejoin="round"/>${coals(t)}
<rect x="114" y="632" width="792" height="70" rx="8" fill="url(#iron)"/>${times(12, (index) => `<circle cx="${169 + index * 62}" cy="672" r="6" fill="#FF8A30" opacity="${n(0.7 + 0.3 * wave(t, 0.5, index * 0.3))}"/>`)}${flames(t)}${skewers(t)}`

/** In a space of 1280 by 720. */
export const atTheGrill = (t: number) =>
  `${FILLS}${ROOM}${cook(t)}<ellipse cx="510" cy="560" rx="520" ry="220" fill="url(#heat)" opacity="${n(0.4 + 0.05 * wave(t, 0.75))}"/>${COUNTER}${POT}${grill(t)}${smoke(t, 15, 200, 620, 540)}${smoke(t, 9, 1050, 120, 530)}${sparks(t)}`
