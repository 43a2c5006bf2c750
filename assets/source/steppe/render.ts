/**
 * Paints the steppe behind the writing home, by day and by night. Sky and land are pictures of their own,
 * so that the horizon can stand behind the mascot on a screen of any height.
 *
 *   npx tsx assets/source/steppe/render.ts
 *
 * It needs rsvg-convert and cwebp.
 */
import { execFileSync } from 'node:child_process'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { STEPPE } from '../../../src/constants/steppe'
import { n, random } from '../mascot/paint'

/**
 * All drawing is in these units. The paint calls at the end zoom them: the sky by 2 to 800 by 1280
 * pixels, the land by 2.5 to 1000 by 500.
 */
const WIDTH = 400
const SKY_HEIGHT = 640
const LAND_HEIGHT = 200

/**
 * Sky colours run from the top down and ridges from the farthest to the nearest. Felt holds the
 * bright side first, then the shaded one, which also draws the seams at night.
 */
const NIGHT = {
  sky: [STEPPE.night.sky, '#111D3D', '#1C3054', '#2F4A70', '#77708A'],
  ridges: ['#2B4160', '#21364F', '#1A2F3E', '#172B2E'],
  rim: '#8FA9C9',
  ground: STEPPE.night.ground,
  grass: ['#2A4640', '#0C1816'],
  felt: ['#8794A8', '#4E5E78'],
  door: '#FFC872',
}
const DAY = {
  sky: [STEPPE.day.sky, '#DCEBEC', '#EEF1E6', '#FBF1DC', '#FCE7C4'],
  ridges: ['#C4D5D2', '#BBD0B6', '#C3D5A4', '#D5DFAE'],
  rim: '#FFFFFF',
  ground: STEPPE.day.ground,
  grass: ['#A9BE86', '#BFCD98'],
  felt: ['#FFFFFF', '#E9E0CE'],
  door: '#C9683F',
}
/**
 * Taken from the night's paints, so the day's must keep the same keys to be accepted by the same
 * drawing functions.
 */
type Paints = typeof NIGHT

const times = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, i) => draw(i)).join('')

/**
 * Spreads the stops evenly, so five colours land at 0, 0.25, 0.5, 0.75 and 1. It needs at least
 * two colours, since a single one would divide zero by zero.
 */
const downwards = (id: string, colours: string[]) =>
  `<linearGradient id="${id}" x2="0" y2="1">${times(colours.length, (i) => `<stop offset="${i / (colours.length - 1)}" stop-color="${colours[i]}"/>`)}</linearGradient>`

/** A light that is gone at its rim without an edge. */
function halo(id: string, colour: string, strength: number, [x, y, rx, ry = rx]: number[], turn = 0) {
  // The square lets the light flatten out before it reaches zero, which hides the rim. With a
  // strength of 0.34 the stop halfway out has 0.34 * 0.25 = 0.085.
  const stops = times(
    9,
    (i) => `<stop offset="${i / 8}" stop-color="${colour}" stop-opacity="${strength * (1 - i / 8) ** 2}"/>`,
  )
  // A unit circle is stretched, then turned, then moved, and its gradient goes through the same
  // transform, so one round gradient serves for tilted ellipses too. The id has to be unique
  // within a picture.
  return `<radialGradient id="${id}" gradientUnits="userSpaceOnUse" cx="0" cy="0" r="1">${stops}</radialGradient>
    <circle r="1" fill="url(#${id})" transform="translate(${x} ${y}) rotate(${turn}) scale(${rx} ${ry})"/>`
}

const air = ({ sky }: Paints) =>
  `${downwards('air', sky)}<rect width="${WIDTH}" height="${SKY_HEIGHT}" fill="url(#air)"/>`

/** Only the dust that never twinkles: the stars that do are the app's. */
function nightSky() {
  const chance = random(24)
  // Cubing keeps most specks small: a chance of 0.5 gives a radius of 0.375, not 0.6. Specks fade
  // towards the horizon, and 720 lies below the lowest possible one at 660, so the opacity stays
  // above zero.
  const speck = (x: number, y: number) =>
    `<circle cx="${n(x)}" cy="${n(y)}" r="${n(0.3 + chance() ** 3 * 0.6)}" fill="#E9EEFF" opacity="${n((0.15 + chance() * 0.55) * (1 - y / 720))}"/>`
  const inMilkyWay = () => {
    // The band runs from (0, 540) up to (400, 140), the same slope as the two halos turned by -45
    // that lie on it. Three chances added together crowd the specks around its middle line and
    // keep them within 120 units above or below.
    const along = chance()
    return speck(along * WIDTH, 540 - along * 400 + (chance() + chance() + chance() - 1.5) * 80)
  }
  // Later shapes cover earlier ones, so the moon comes last. Its mask shows the white disc and
  // hides where the black one overlaps it; as the black disc sits up and to the left, a crescent
  // is left at the lower right.
  return `${air(NIGHT)}
    ${halo('way', '#8E9BE0', 0.34, [200, 340, 440, 125], -45)}${halo('core', '#E2B9C8', 0.2, [60, 480, 220, 65], -45)}
    ${times(170, () => speck(chance() * WIDTH, chance() * 560))}${times(520, inMilkyWay)}
    ${halo('moonlight', '#FFE9B8', 0.3, [346, 450, 105])}
    <mask id="crescent"><circle cx="346" cy="450" r="19" fill="#fff"/><circle cx="337.5" cy="444" r="17" fill="#000"/></mask>
    <circle cx="346" cy="450" r="19" fill="#FFF0C6" mask="url(#crescent)"/>`
}

function daySky() {
  const cloud = (x: number, y: number, scale: number, opacity: number) =>
    `<path transform="translate(${x} ${y}) scale(${scale})" opacity="${opacity}" fill="url(#cloud)"
      d="M-52 0a11 11 0 0 1 10-15a16 16 0 0 1 25-13a21 21 0 0 1 39 4a14 14 0 0 1 20 10a8 8 0 0 1 8 14z"/>`
  return `${air(DAY)}${halo('sunlight', '#FFDF9E', 0.9, [346, 455, 150])}<circle cx="346" cy="455" r="21" fill="#FFF9E4"/>
    <linearGradient id="cloud" x2="0" y2="1"><stop stop-color="#fff"/><stop offset="1" stop-color="#fff" stop-opacity=".35"/></linearGradient>
    ${cloud(40, 450, 1.05, 0.95)}${cloud(388, 492, 0.75, 0.9)}${cloud(375, 290, 0.85, 0.7)}${cloud(15, 255, 0.6, 0.6)}`
}

/**
 * Open lines from the left edge to the right, the farthest first. They stay open because the land
 * uses each twice: closed down to the bottom as a filled shape, and as it is for the rim, which
 * must not run down the sides.
 */
const RIDGES = [
  'M0 34C22 26 38 12 62 14S104 38 140 40S206 24 244 30S296 44 330 32S378 14 400 20',
  'M0 52C40 44 70 46 110 56S190 68 240 60S340 38 400 54',
  'M0 76C50 66 100 72 160 84S300 92 400 72',
  'M0 128C70 112 150 106 220 108S350 118 400 126',
]

/**
 * The origin is the middle of the foot, so x and y say where it stands. The ids of its lights are
 * made from x, so two lit yurts in one picture need different x values. Its walls use the felt
 * gradient that the land defines.
 */
function yurt({ felt, door }: Paints, lit: boolean, x: number, y: number, scale: number) {
  return `<g transform="translate(${x} ${y}) scale(${scale})">
    ${lit ? halo(`spill${x}`, door, 0.55, [2, 3, 44, 11]) : '<ellipse cx="-4" cy="1" rx="27" ry="3" fill="#5F7A45" opacity=".18"/>'}
    <path d="M1 -27c-4 -6 5 -9 2 -15s5 -9 4 -15" fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round" opacity="${lit ? 0.13 : 0.6}"/>
    <path d="M-21 0v-13Q-12 -22 -4 -25q4 -3 8 0Q12 -22 21 -13v13q-21 3 -42 0z" fill="url(#felt)"/>
    <path d="M-21 -13q21 3 42 0M-21 -6q21 3 42 0" fill="none" stroke="${lit ? felt[1] : '#7FA3B5'}" stroke-width=".8"/>
    ${lit ? halo(`lamp${x}`, door, 0.6, [2, -4, 20]) : ''}<path d="M-2 1.5v-10q4 -2 8 0v10z" fill="${door}"/></g>`
}

function land(paints: Paints, lit: boolean) {
  const { ridges, rim, ground, grass, felt } = paints
  const chance = random(11)
  // Each ridge fades into the colour of the next, so that its foot melts into what stands before
  // it. The last one has no next colour and falls back to the ground; its extra stop makes the
  // whole lower half plain ground, which is the colour at the picture's bottom edge.
  const ridge = (i: number) =>
    `${downwards(`ridge${i}`, [ridges[i] ?? ground, ridges[i + 1] ?? ground, ...(i === 3 ? [ground] : [])])}
    <path d="${RIDGES[i]}V${LAND_HEIGHT}H0z" fill="url(#ridge${i})"/>
    <path d="${RIDGES[i]}" fill="none" stroke="${rim}" stroke-width=".7" opacity="${lit ? 0.16 : 0.45}"/>`
  const tuft = () => {
    // Depth places a tuft between 130 and 175 and also scales it from 0.6 to 1.6, so that nearer
    // tufts are lower in the picture and taller.
    const [x, depth] = [chance() * WIDTH, chance()]
    const blade = (i: number) => {
      const [lean, tall] = [(i - 1) * 3 + chance() * 3, (4 + chance() * 5) * (0.6 + depth)]
      return `M${n(x + i)} ${n(130 + depth * 45)}q0 ${n(-tall * 0.6)} ${n(lean)} ${n(-tall)}`
    }
    return `<path d="${times(3, blade)}" fill="none" stroke="${grass[chance() < 0.7 ? 0 : 1]}" stroke-width=".8" stroke-linecap="round"/>`
  }
  // Fireflies at night, flowers by day.
  const dot = (i: number) => {
    // Fireflies may float from 100 to 162, above the grass line, while flowers keep to the ground
    // between 132 and 172.
    const [x, y] = [Math.round(chance() * WIDTH), Math.round((lit ? 100 : 132) + chance() * (lit ? 62 : 40))]
    const glow = lit ? halo(`fly${i}`, '#F4E58C', 0.5, [x, y, 7]) : ''
    return `${glow}<circle cx="${x}" cy="${y}" r="${lit ? 0.8 : 1.3}" fill="${lit ? '#FFF3B0' : i % 3 ? '#FFFFFF' : '#F0B9A0'}"/>`
  }
  // Painted from back to front: three ridges, the small far yurt, the larger near one, the nearest
  // ridge, and then grass and dots over it.
  return `<linearGradient id="felt"><stop stop-color="${felt[1]}"/><stop offset="1" stop-color="${felt[0]}"/></linearGradient>
    ${times(3, ridge)}${yurt(paints, lit, 88, 82, 0.55)}${yurt(paints, lit, 46, 90, 0.95)}${ridge(3)}
    ${times(46, tuft)}${times(lit ? 11 : 30, dot)}`
}

const scratch = mkdtempSync(join(tmpdir(), 'steppe-'))

function paint(name: string, height: number, pixelsPerUnit: number, art: string) {
  // All four pictures reuse these two scratch files, which works because each call waits for both
  // tools before it returns.
  const [svg, png] = [join(scratch, 'art.svg'), join(scratch, 'art.png')]
  writeFileSync(svg, `<svg xmlns="http://www.w3.org/2000/svg" width="${WIDTH}" height="${height}">${art}</svg>`)
  execFileSync('rsvg-convert', ['-z', String(pixelsPerUnit), svg, '-o', png])
  // A lossy picture breaks a dark sky into bands, and misses the colour of the ground that it has to meet.
  execFileSync('cwebp', ['-quiet', '-lossless', '-z', '9', png, '-o', `assets/steppe/${name}.webp`])
}

// Output paths are relative, so this has to run from the root of the repository.
paint('sky-night', SKY_HEIGHT, 2, nightSky())
paint('sky-day', SKY_HEIGHT, 2, daySky())
paint('land-night', LAND_HEIGHT, 2.5, land(NIGHT, true))
paint('land-day', LAND_HEIGHT, 2.5, land(DAY, false))
rmSync(scratch, { recursive: true })
