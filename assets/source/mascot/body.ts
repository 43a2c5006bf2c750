/*
 * Draws the mascot's trunk as pieces of SVG: tail, legs, torso, humps and saddle cloth in body,
 * and the neck by itself. Of these only the tail and the legs follow the pose; their movement sits
 * in a group around the art, so what goes to still under one id is the same in every pose. Later
 * pieces cover earlier ones, which makes the order in body's result the order of depth. Fills,
 * filters and the thigh mask are used here by id, and the finished SVG has to define them.
 */
import { fade, fur, INK, n, solid, still, wool } from './paint'
import type { Pose } from './pose'

const TORSO = `M-192 600 C-204 530 -206 450 -197 404 C-191 364 -179 344 -163 344 C-145 344 -137 368 -132 396 C-125 362 -117 332 -99 332 C-78 332 -70 366 -66 392 C-60 408 -46 408 -32 408
C0 416 50 404 90 420 C138 444 158 500 156 574 C154 676 110 768 -14 772 C-136 776 -182 704 -192 600Z`

/**
 * `x` is the middle of the leg and `w` half its width; far legs are a little slimmer. The outline
 * starts at 640, well inside the torso, which reaches down to 772, so the straight upper edge of a
 * far leg stays hidden.
 */
function leg(id: string, x: number, near: boolean, up: number) {
  const w = near ? 43 : 39.5
  const d = `M${n(x - w - 4)} 640 C${n(x - w - 6)} 740 ${n(x - w + 6)} 820 ${n(x - w + 7)} 890 C${n(x - w - 10)} 914 ${n(x - w - 13)} 940 ${n(x - w - 9)} 958 Q${n(x - w + 6)} 974 ${x} 972
Q${n(x + w - 4)} 974 ${n(x + w + 10)} 958 C${n(x + w + 14)} 938 ${n(x + w + 8)} 912 ${n(x + w - 6)} 890 C${n(x + w - 6)} 820 ${n(x + w + 14)} 740 ${n(x + w + 14)} 640Z`
  // Reaches 20 beyond `w` on each side, where the outline reaches at most 14, so the tint covers
  // the foot right to its edges.
  const hoof = `<path d="M${n(x - w - 20)} 930 Q${x} 912 ${n(x + w + 20)} 930 V990 H${n(x - w - 20)}Z" fill="${near ? '#C78D50' : '#9A6332'}" opacity=".55" filter="url(#fine)"/>`
  const toes = `<path d="M${x + 2} 972 Q${x - 2} 948 ${x + 2} 934" fill="none" stroke="${INK}" stroke-width="5" stroke-linecap="round" opacity="${near ? 0.55 : 0.35}"/>`
  const shadowOfBelly = `<rect x="${x - 80}" y="640" width="160" height="200" fill="url(#under)"/>`
  const skin = near
    ? { fill: 'url(#leg-near)', depth: 16, inside: hoof }
    : { fill: 'url(#leg-far)', depth: 16, shade: '#5E3515', light: '#D9A469', inside: hoof + shadowOfBelly }
  // An `up` of 1 lifts the leg by 46 and turns it by -7 degrees about a point high in the leg; 0.5
  // gives 23 and -3.5.
  return `<g transform="translate(0 ${n(-up * 46)}) rotate(${n(up * -7)} ${x} 700)">${still(id, solid(id, d, skin) + toes)}</g>`
}

function tail(swing: number) {
  const hair = wool(
    'tail',
    'M-246 640 C-262 672 -262 704 -242 730 C-240 716 -234 712 -232 722 C-214 702 -214 664 -226 640 Q-236 630 -246 640Z',
    9,
  )
  // Turns about the root of the tail. At rest it hangs at -5 degrees; a swing of 1 brings it to 6,
  // and of -1 to -16.
  return `<g transform="translate(12 0) rotate(${n(swing * 11 - 5)} -190 560)">${still('tail', `<path d="M-186 556 C-226 560 -240 610 -236 656" fill="none" stroke="#C58C4E" stroke-width="17" stroke-linecap="round"/>${hair}`)}</g>`
}

/** Wool on the humps and the saddle cloth between them. */
function load() {
  const humps =
    wool(
      'hump-rear',
      'M-201 404 C-205 364 -189 330 -163 330 C-138 330 -127 362 -131 398 C-137 408 -144 404 -146 394 C-151 410 -162 410 -165 397 C-171 414 -182 412 -185 400 C-189 412 -200 414 -201 404Z',
      12,
    ) +
    wool(
      'hump-front',
      'M-136 390 C-138 350 -123 316 -99 317 C-74 318 -63 354 -65 392 C-71 402 -78 398 -81 387 C-86 403 -96 403 -100 390 C-105 406 -116 405 -119 391 C-123 402 -134 402 -136 390Z',
      12,
    )
  const cloth =
    'M-140 424 C-118 440 -88 436 -62 408 C-36 440 -30 520 -40 604 C-70 622 -124 622 -152 602 C-164 540 -160 470 -140 424Z'
  // The starting heights follow the curved hem. Threads lean outwards from the fourth, which hangs
  // straight because i - 3 is 0 there.
  const fringe = [603, 609, 612, 612, 609, 603]
    .map((y, i) => `M${-146 + i * 20} ${y}q${i - 3} 10 ${n((i - 3) * 0.6)} 19`)
    .join('')
  return `${humps}<path d="${cloth}" transform="translate(7 9)" fill="#5E3515" opacity=".4" filter="url(#fine)"/>
${solid('cloth', cloth, { fill: 'url(#cloth)', depth: 14, shade: '#04160F', light: '#6FBF9C' })}
<g fill="none" stroke="#E7C98E" stroke-width="5" stroke-linecap="round"><path d="M-150 590 C-122 608 -72 608 -42 592" stroke-width="7"/><path d="M-153 572 C-122 590 -72 590 -40 574" stroke-width="2.6" opacity=".8"/>
<path d="M-98 486c-18 0-30 14-28 28c2 14 20 16 24 4c2-8-8-12-11-5M-98 486c18 0 30 14 28 28c-2 14-20 16-24 4c-2-8 8-12 11-5M-98 486v46"/><path d="${fringe}"/></g>`
}

/**
 * Also the shape of the shadow on the chest, so a change here moves both.
 */
const NECK = `M-58 190 C-58 250 -48 300 -40 350 C-34 390 -38 412 -28 444 C-20 464 -8 458 -2 476 C10 464 18 484 32 488 C42 474 52 494 68 488 C76 472 88 480 98 464 C112 456 118 440 120 424 C122 384 104 342 90 300 C80 266 72 230 70 190Z`

/** The mane throws a shadow on the chest. */
const MANE_SHADOW = `<path d="${NECK}" transform="translate(5 15)" fill="#7A451D" opacity=".34" filter="url(#fine)"/>`
/**
 * Made once at loading, since body runs again for each pose.
 */
const TORSO_FUR = fur(7, 260, [-210, 330, 165, 780], (x, y) => [(x + 20) * 0.06, 20 + (y - 500) * 0.01])

export function body(p: Pose) {
  // `feet` goes rear far, front far, rear near, front near. One string serves for both drawings of
  // the near legs, so they can't come apart when a foot lifts.
  const near = leg('rear-near', -120, true, p.feet[2]) + leg('front-near', 28, true, p.feet[3])
  // The near legs stand behind the body, and once more before it, where they grow out of it without an edge.
  return `${tail(p.tail)}${leg('rear-far', -48, false, p.feet[0])}${leg('front-far', 90, false, p.feet[1])}${near}
${still('torso', solid('torso', TORSO, { fill: 'url(#fur)', depth: 32, inside: TORSO_FUR + MANE_SHADOW }))}
<g mask="url(#thigh)">${near}</g>${still('load', load())}`
}

const NECK_FUR = fur(23, 150, [-60, 230, 140, 520], (x) => [(x - 30) * 0.05, 24])

function neck() {
  const locks =
    '<path d="M-4 300 C0 360 6 420 26 470 M26 290 C30 350 44 410 62 462 M54 300 C62 350 78 400 96 444" fill="none" stroke="#FFF0CF" stroke-width="17" stroke-linecap="round" opacity=".38" filter="url(#fine)"/>'
  const shadowOfHead = '<rect x="-90" y="200" width="260" height="110" fill="url(#throat)"/>'
  // The head's shadow comes last, so that it darkens the locks and the fur as well.
  return still('neck', solid('neck', NECK, { fill: 'url(#neck)', depth: 24, inside: locks + NECK_FUR + shadowOfHead }))
}

/** The neck in one piece, for a head at rest. */
export const wholeNeck = neck
/** The part that stays on the chest, and the part above it that may bend and stretch; each fades out under the other. */
export const neckStub = () => `${fade('stub', 372, 346)}<g mask="url(#stub)">${neck()}</g>`
/**
 * The stub is whole from 372 downwards and this part down to 384. Those 12 units where both are
 * whole keep the seam closed; moving one fade without the other can open it.
 */
export const neckTop = () => `${fade('hem', 384, 424)}<g mask="url(#hem)">${neck()}</g>`
