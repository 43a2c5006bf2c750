/** Colours and shading of the mascot. Light falls from the upper left. */

export const INK = '#4A2C18'

/** Numbers as short as the eye allows. */
export const n = (v: number) => String(Math.round(v * 100) / 100)

/**
 * Marks a part that never changes its shape. Before anything is drawn, the workshop shades each such part once, upright,
 * and lays pictures of it in place: shading takes most of the time, and rsvg blurs what is turned unevenly.
 */
export const still = (id: string, art: string) => `<!--${id}-->${art}<!--/${id}-->`
export const STILL_PART = /<!--([\w-]+)-->(.*?)<!--\/\1-->/gs

interface Skin {
  fill: string
  shade?: string
  light?: string
  /** how far light and shadow reach in from the edge */
  depth: number
  /** what lies on the surface, under light and shadow */
  inside?: string
}

/** A soft solid: base colour, shadow gathered at the lower right, light at the upper left, a thin rim all round. */
export function solid(id: string, d: string, { fill, shade = '#8E5426', light = '#FFF0CC', depth, inside = '' }: Skin) {
  const blur = depth > 18 ? 'soft' : 'fine'
  const edge = (colour: string, width: number, opacity: number, filter: string, shift: string) =>
    `<path d="${d}" fill="none" stroke="${colour}" stroke-width="${n(width)}" opacity="${opacity}" filter="url(#${filter})"${shift}/>`
  return `<clipPath id="in-${id}"><path d="${d}"/></clipPath><path d="${d}" fill="${fill}"/><g clip-path="url(#in-${id})">${inside}
${edge(shade, depth * 1.5, 0.5, blur, ` transform="translate(${n(-depth * 0.3)} ${n(-depth * 0.35)})"`)}
${edge(light, depth * 0.9, 0.55, blur, ` transform="translate(${n(depth * 0.28)} ${n(depth * 0.34)})"`)}
${edge('#FFE7BC', 5, 0.55, 'hair', '')}</g>`
}

/** The brown wool of tuft, humps and tail. */
export const wool = (id: string, d: string, depth: number) =>
  solid(id, d, { fill: 'url(#wool)', depth, light: '#E7B070', shade: '#3E220E' })

/** A small repeatable random source, so that the fur lies the same in every picture. */
export function random(seed: number) {
  let s = seed
  return () => {
    s = (s * 16807) % 2147483647
    return s / 2147483647
  }
}

type Box = [left: number, top: number, right: number, bottom: number]

/** Short hairs strewn over a box and combed one way, each a dark strand with a light one beside it. */
export function fur(
  seed: number,
  count: number,
  [left, top, right, bottom]: Box,
  comb: (x: number, y: number) => [number, number],
) {
  const r = random(seed)
  let d = ''
  for (let i = 0; i < count; i++) {
    const x = left + r() * (right - left)
    const y = top + r() * (bottom - top)
    const [dx, dy] = comb(x, y)
    const k = 0.7 + r() * 0.8
    const bow = (r() - 0.5) * 8
    d += `M${n(x)} ${n(y)}q${n((dx * k) / 2 + bow)} ${n((dy * k) / 2)} ${n(dx * k)} ${n(dy * k)}`
  }
  return `<g fill="none" stroke-linecap="round"><path d="${d}" stroke="#A86C36" stroke-width="2" opacity=".11"/><path d="${d}" transform="translate(6 10)" stroke="#FFF3D6" stroke-width="2.4" opacity=".18"/></g>`
}

const stops = (...list: [at: number, colour: string, opacity?: number][]) =>
  list
    .map(
      ([at, colour, opacity]) =>
        `<stop offset="${at}" stop-color="${colour}"${opacity === undefined ? '' : ` stop-opacity="${opacity}"`}/>`,
    )
    .join('')
const down = (id: string, content: string, extra = '') =>
  `<linearGradient id="${id}" x1="0" x2="0" y1="0" y2="1"${extra}>${content}</linearGradient>`
const blur = (id: string, by: number) =>
  `<filter id="${id}" x="-30%" y="-30%" width="160%" height="160%"><feGaussianBlur stdDeviation="${by}"/></filter>`

/** A mask that fades from full to nothing between two heights. */
export const fade = (id: string, from: number, to: number) =>
  `<linearGradient id="${id}-g" gradientUnits="userSpaceOnUse" x1="0" x2="0" y1="${from}" y2="${to}">${stops([0, '#fff'], [1, '#000'])}</linearGradient><mask id="${id}" maskUnits="userSpaceOnUse" x="-400" y="-100" width="800" height="1200"><rect x="-400" y="-100" width="800" height="1200" fill="url(#${id}-g)"/></mask>`

export const PAINT = `<defs>
<radialGradient id="fur" gradientUnits="userSpaceOnUse" cx="-60" cy="470" r="380">${stops([0, '#F3D29B'], [0.55, '#E6B877'], [1, '#C98F50'])}</radialGradient>
<linearGradient id="neck" gradientUnits="userSpaceOnUse" x1="-70" y1="0" x2="130" y2="0">${stops([0, '#EBC385'], [0.4, '#EDC588'], [1, '#CF985A'])}</linearGradient>
<radialGradient id="face" gradientUnits="userSpaceOnUse" cx="-30" cy="100" r="190">${stops([0, '#F8DCA9'], [0.6, '#EBC082'], [1, '#D19A5B'])}</radialGradient>
<radialGradient id="muzzle" cx=".42" cy=".15" r=".95">${stops([0, '#FFF1D8'], [0.6, '#F9DFB4'], [1, '#E2B57C'])}</radialGradient>
<radialGradient id="wool" cx=".38" cy=".25" r=".9">${stops([0, '#B67A44'], [0.6, '#915B2E'], [1, '#6E4220'])}</radialGradient>
<radialGradient id="iris" cx=".5" cy=".82" r=".75">${stops([0, '#B4713A'], [0.42, '#5D3419'], [1, '#24150D'])}</radialGradient>
<linearGradient id="cloth" x1="0" x2=".6" y1="0" y2="1">${stops([0, '#2F7A5B'], [1, '#0F3D2E'])}</linearGradient>
${down('leg-near', stops([0, '#E2B172'], [0.7, '#E9BF83'], [1, '#D9A566']))}
${down('leg-far', stops([0, '#A66E3A'], [1, '#C08A50']))}
${down('throat', stops([0, '#7A451D', 0.6], [1, '#7A451D', 0]))}
${down('under', stops([0.62, '#5E3515', 0.62], [1, '#5E3515', 0]))}
${fade('thigh', 765, 660)}
${blur('soft', 13)}${blur('fine', 5)}${blur('hair', 1.6)}</defs>`
