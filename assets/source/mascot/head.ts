/*
 * Turns the face part of a pose into SVG, in the figure's own coordinates, where the face is
 * centred on x = 4. Outlines that keep their shape are shaded by solid or wool and marked with
 * still, and whatever moves them is a transform placed outside the mark. Eyes, brows and the tear
 * are built from the numbers of the pose, while the mouth is picked from a table of finished
 * drawings. The head function stacks all of these from back to front and shifts the features
 * together to suggest a turning face.
 */
import { fur, INK, n, solid, still, wool } from './paint'
import type { Pose } from './pose'

export const SKULL =
  'M4 45 C74 43 110 78 115 126 C119 152 128 172 124 198 C117 234 62 256 4 256 C-54 256 -109 234 -116 198 C-120 172 -111 152 -105 126 C-102 78 -66 43 4 45Z'
export const MUZZLE =
  'M4 143 C44 141 86 156 99 190 C110 226 76 262 40 264 C22 265 14 258 4 258 C-6 258 -14 265 -32 264 C-68 262 -102 226 -91 190 C-78 156 -36 141 4 143Z'
/**
 * Drawn around its hinge at the origin, so that the rotation in earPlace swings it from the root.
 */
export const EAR = 'M-14 -15 C2 -36 46 -36 60 -10 C68 8 50 24 28 25 C12 26 0 24 -12 16Z'
export const TUFT =
  'M-62 96 C-84 78 -76 48 -50 46 C-44 18 -4 6 24 16 C56 24 74 52 62 76 C74 80 74 92 64 98 C54 88 46 92 42 104 C32 92 22 94 16 108 C6 94 -6 94 -14 104 C-22 92 -36 90 -42 102 C-46 94 -56 90 -62 96Z'
/** The roll of hair that gives 豆卷 its name. */
export const CURL = 'M40 70 C46 44 16 28 -8 38 C-32 50 -28 80 -2 80 C20 80 24 56 6 54 C-4 54 -6 62 0 66'
/**
 * Made once, with a fixed seed, since the skull is marked as a part that never changes. The hairs
 * fan out from the middle line: at x = 104, y = 100 the comb gives 10 across and 8 down, before
 * the random length factor.
 */
const FACE_FUR = fur(41, 110, [-125, 60, 130, 230], (x, y) => [(x - 4) * 0.1, 8 + (y - 100) * 0.05])

type Side = 'left' | 'right'

/** As low as the touch zones of the face-to-face screen expect them. */
export const earPlace = (side: Side, angle: number) =>
  side === 'left'
    ? `translate(-99 138) scale(-1 1) rotate(${n(32 - angle)})`
    : `translate(107 136) rotate(${n(32 - angle)})`

function ear(side: Side, angle: number) {
  // The sides need separate ids because their fills differ and each brings its own clip path.
  // Mirroring lets a larger angle lift both ears alike.
  const id = `ear-${side}`
  const inner =
    '<path d="M4 -6 C16 -21 40 -21 48 -7 C52 6 38 13 26 13 C16 13 8 10 4 -6Z" fill="#D98F72" opacity=".75" filter="url(#hair)"/>'
  return `<g transform="${earPlace(side, angle)}">${still(id, solid(id, EAR, { fill: side === 'left' ? '#E9BE80' : '#D6A061', depth: 11 }) + inner)}</g>`
}

const line = (width: number) =>
  `fill="none" stroke="${INK}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"`

/** Drawn as the left eye; the right one is its mirror image, but for the light in it and where it looks. */
function eye(side: Side, p: Pose) {
  // The negative scale mirrors the right eye, so the openEye code has to undo the mirroring
  // wherever a direction counts.
  const place = side === 'left' ? 'translate(-51 130) scale(1.03)' : 'translate(59 130) scale(-1.03 1.03)'
  return `<g transform="${place}">${p.eyes === 'open' ? openEye(side, p) : SHUT[p.eyes]}</g>`
}

/**
 * These ignore lids and gaze; only the open eye uses them.
 */
const SHUT = {
  closed: `<path d="M-29 4 C-18 20 16 20 27 4" ${line(8)}/><path d="M-27 7l-11 5M-19 13l-8 10" ${line(5)}/>`,
  smile: `<path d="M-28 12 Q-2 -30 27 12" ${line(9.5)}/><path d="M-27 8l-12 -3" ${line(5.5)}/>`,
  squint: `<path d="M-24 -17 L22 3 L-24 21" ${line(9.5)}/>`,
}

function openEye(side: Side, p: Pose) {
  // The edge of the upper lid sinks from an arch over the eye to a line below its middle.
  const inner = -11 + p.lids * 12
  // A positive browSlant lowers the outer corner here while it raises the inner end of the brow,
  // so both pull towards the same worried look.
  const outer = inner + 9 + p.browSlant * 9
  // Solves for the curve's control height, so that the middle of the lid lands near -33 + 46 *
  // lids whatever the corners add: about -32 at lids 0 and about 14 at lids 1.
  const arch = (-33 + p.lids * 46 - (inner + 1) * 0.25) / 0.75
  // Left unclosed, because it is used twice: closed upwards as the skin of the lid, and closed by
  // a second curve as the dark lash line.
  const edge = `M-31 ${n(outer)} C-25 ${n(arch)} 19 ${n(arch)} 28 ${n(inner)}`
  const mirror = side === 'left' ? 1 : -1
  // Multiplying by mirror makes both irises move the same way on the picture.
  const x = p.gazeX * 7 * mirror
  const y = p.gazeY * 6
  // Keeps the light in the eye from vanishing under the lid: with lids 0.5 and a level gaze the
  // iris would put it at -8, but it is held at 4, below the edge.
  const glint = Math.max(y - 8, p.lids * 46 - 19)
  return `<clipPath id="eye-${side}"><ellipse rx="28" ry="33"/></clipPath><ellipse rx="28" ry="33" fill="#FFF9EC"/>
<g clip-path="url(#eye-${side})"><ellipse cx="${n(x)}" cy="${n(2 + y)}" rx="26.5" ry="31" fill="url(#iris)"/><g fill="#fff"><circle cx="${n(x - 9 * mirror)}" cy="${n(glint)}" r="${n(9.5 - p.lids * 3)}"/><circle cx="${n(x + 9 * mirror)}" cy="${n(y + 14)}" r="4.6" opacity=".85"/></g>
<path d="${edge} V-60 H-31Z" fill="#EFC88E"/><path d="M-26 ${n(inner - 7)} C-20 ${n(arch - 8)} 14 ${n(arch - 8)} 24 ${n(inner - 11)}" fill="none" stroke="#B97F46" stroke-width="3" opacity="${n(Math.min(0.6, p.lids))}"/></g>
<path d="${edge} C18 ${n(arch - 8)} -27 ${n(arch - 10)} -34 ${n(outer - 1)}Z" fill="${INK}" stroke="${INK}" stroke-width="3.4" stroke-linejoin="round"/><path d="M-31 ${n(outer)}l-11 -1M-29 ${n(outer - 10)}l-10 -8" ${line(5.5)}/>`
}

function brow(side: Side, p: Pose) {
  // Each side takes its own height; an `up` of 1 lifts the brow by 8.
  const [x, mirror, up] = side === 'left' ? [-62, 1, p.browUp[0]] : [70, -1, p.browUp[1]]
  return `<path transform="translate(${x} ${n(83 - up * 8)}) scale(${mirror} 1) rotate(${n(-p.browSlant * 20)})" d="M-14 6 Q0 -7 15 -4" fill="none" stroke="#7A4A24" stroke-width="7.5" stroke-linecap="round"/>`
}

/**
 * Puts the short line below the nose in front of the given path; with an empty path only that line
 * is drawn.
 */
const lips = (d: string) => `<path d="M4 194V206${d}" ${line(6.5)}/>`
/**
 * The tongue shape reaches below the mouth and is cut to it by the clip, then the outline goes on
 * top to cover the cut. The fixed id suffices because a head wears one mouth at a time.
 */
const open = (d: string, tongue: string) =>
  `<clipPath id="mouth"><path d="${d}"/></clipPath><path d="${d}" fill="#6B2B22"/><path d="${tongue}" fill="#EE8C7C" clip-path="url(#mouth)"/><path d="${d}" ${line(6.5)}/>`

const MOUTHS: Record<Pose['mouth'], string> = {
  smile: lips('M-36 202 Q-16 222 4 206 Q26 222 46 199q5 -4 9 -3'),
  closed: lips('M-24 212 Q-10 216 4 206 Q18 216 32 212'),
  half:
    lips('') +
    open('M-24 209 Q-10 213 4 206 Q18 213 32 209 Q28 230 4 230 Q-20 230 -24 209Z', 'M-18 226 Q4 212 26 226 V250 H-18Z'),
  open:
    lips('') +
    open('M-28 207 Q-12 211 4 205 Q20 211 36 207 Q38 246 4 247 Q-30 246 -28 207Z', 'M-22 238 Q4 216 30 238 V260 H-22Z'),
  laugh:
    lips('') +
    open('M-40 202 Q-16 214 4 205 Q24 214 48 202 Q46 248 4 249 Q-38 248 -40 202Z', 'M-28 240 Q4 214 36 240 V262 H-28Z'),
  aside: lips('M-8 214 Q6 210 14 208 Q28 204 40 212'),
  coy: lips('M-16 209 Q-6 218 4 207 Q14 218 24 209'),
  wail: lips('M-28 224 Q-18 206 -6 216 Q4 226 14 215 Q26 206 36 223'),
  lick: `${lips('M-34 203 Q-14 220 4 206 Q22 220 42 203')}<path d="M8 211 Q22 218 36 208 C44 226 38 240 26 240 C14 240 8 226 8 211Z" fill="#EE8C7C" stroke="${INK}" stroke-width="5"/><path d="M23 214L25 228" fill="none" stroke="#C25C50" stroke-width="4" stroke-linecap="round"/>`,
  yawn: open(
    'M4 196 C28 194 38 210 36 228 C34 250 20 256 4 256 C-12 256 -26 250 -28 228 C-30 210 -20 194 4 196Z',
    'M-22 248 Q4 222 30 248 V270 H-22Z',
  ),
  round:
    lips('') +
    open(
      'M4 206 C16 206 20 214 19 222 C18 231 12 234 4 234 C-4 234 -10 231 -11 222 C-12 214 -8 206 4 206Z',
      'M-10 230 Q4 220 18 230 V250 H-10Z',
    ),
}

/**
 * Read from right to left: the root at (4, 108) goes to the origin, is scaled, turned and skewed
 * there, then set at (4, 92). The root therefore stays fixed at any sway.
 */
export const tuftPlace = (sway: number) =>
  `translate(4 92) skewX(${n(-sway * 16)}) rotate(${n(sway * 5)}) scale(.82 .68) translate(-4 -108)`

function tuft(sway: number) {
  const curl = `<g fill="none" stroke="#E3B072" stroke-linecap="round"><path d="${CURL}" stroke-width="7.5"/><path d="M-50 60 C-54 70 -54 78 -50 86 M58 62 C60 70 58 78 52 86" stroke-width="5" opacity=".55"/></g>`
  return `<g transform="${tuftPlace(sway)}">${still('tuft', wool('tuft', TUFT, 15) + curl)}</g>`
}

const NOSTRILS = `<path d="M-27 176q7 -11 17 -3q-3 9 -13 8M35 176q-7 -11 -17 -3q3 9 13 8" fill="${INK}" stroke="${INK}" stroke-width="3" stroke-linejoin="round" opacity=".85"/>`
const CHEEKS =
  '<g fill="#EE7D66" filter="url(#fine)"><ellipse cx="-88" cy="176" rx="22" ry="13"/><ellipse cx="96" cy="176" rx="22" ry="13"/></g>'

/**
 * The drop keeps its size and only slides, from y = 144 at 0 to 156 at 1.
 */
const drop = (fallen: number) =>
  `<g transform="translate(-78 ${n(144 + fallen * 12)})"><path d="M0 0q-17 27 0 32q17 -5 0 -32z" fill="#BFE4F2" stroke="#7DB7CF" stroke-width="2.5"/><circle cx="-4" cy="22" r="3.6" fill="#fff"/></g>`

export function head(p: Pose) {
  // Moves what lies on the face by up to 16 across and 12 down for values within 1, while skull,
  // ears and tuft stay.
  const onFace = (art: string) => `<g transform="translate(${n(p.faceX * 16)} ${n(p.faceY * 12)})">${art}</g>`
  const muzzle = still(
    'muzzle',
    solid('muzzle', MUZZLE, { fill: 'url(#muzzle)', depth: 15, shade: '#B97C44', light: '#FFFFFF' }),
  )
  // Order matters: ears go behind the skull, brows over the tuft. The cheeks are clipped to the
  // unmoved skull, because a full faceX would push the right one past its edge.
  return `${ear('left', p.ears[0])}${ear('right', p.ears[1])}${still('skull', solid('skull', SKULL, { fill: 'url(#face)', depth: 26, inside: FACE_FUR }))}
${onFace(muzzle)}<clipPath id="cheeks"><path d="${SKULL}"/></clipPath><g clip-path="url(#cheeks)" opacity="${n(p.blush)}">${onFace(still('cheeks', CHEEKS))}</g>
${onFace(`<g transform="translate(0 -8)">${NOSTRILS}${MOUTHS[p.mouth]}</g>${eye('left', p)}${eye('right', p)}${p.tear > 0 ? drop(p.tear) : ''}`)}
${tuft(p.tuft)}${onFace(brow('left', p) + brow('right', p))}`
}
