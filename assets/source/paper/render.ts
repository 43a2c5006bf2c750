/**
 * Makes the grain of letter paper: a see-through tile of specks and fibres whose edges meet.
 *
 *   npx tsx assets/source/paper/render.ts
 *
 * It needs ImageMagick.
 */
import { execFileSync } from 'node:child_process'

const SIDE = 128
const BROWN = [90, 70, 40]
const FIBRES = 36
/** Few steps of opacity keep the file small; each is this much of 255. */
const STEP = 3

// Seeded, so that running it again changes nothing.
let seed = 7
function random() {
  seed = (seed * 16_807) % 2_147_483_647
  return seed / 2_147_483_647
}

const steps = Array.from({ length: SIDE * SIDE }, () => Math.floor(random() ** 2 * 4))
const wrapped = (at: number) => (Math.round(at) + SIDE) % SIDE

for (let fibre = 0; fibre < FIBRES; fibre++) {
  let [x, y, heading] = [random() * SIDE, random() * SIDE, random() * 2 * Math.PI]
  for (let left = 5 + random() * 12; left > 0; left--) {
    steps[wrapped(y) * SIDE + wrapped(x)] = 4
    heading += (random() - 0.5) * 0.6
    x += Math.cos(heading)
    y += Math.sin(heading)
  }
}

execFileSync('convert', ['-size', `${SIDE}x${SIDE}`, '-depth', '8', 'rgba:-', '-strip', 'assets/paper-grain.png'], {
  input: Uint8Array.from(steps.flatMap((step) => [...BROWN, step * STEP])),
})
