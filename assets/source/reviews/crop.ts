/**
 * Makes the photos of the stand-in server's reviews from the dish pictures: each a little askew and cut to its
 * shape, in full and small. It needs ImageMagick.
 *
 *   npx tsx assets/source/reviews/crop.ts
 */
import { execFileSync } from 'node:child_process'
import { join } from 'node:path'
import { partsOf, SHOTS } from '../../../server/seed/shots'

const DISHES = join(__dirname, '../../dishes')
const OUT = join(__dirname, '../../../server/seed/photos')
const TILTS = [-4, 2, 5, -2, 3]
const SMALL_WIDTH = 340

const convert = (from: string, steps: string, to: string) =>
  execFileSync('convert', [from, ...`${steps} -strip -sampling-factor 4:2:0 -quality 62`.split(' '), join(OUT, to)])

for (const [index, shot] of SHOTS.entries()) {
  const { dish, w, h } = partsOf(shot)
  const picture = join(DISHES, `${dish}.jpg`)
  const askew = `-virtual-pixel mirror -distort SRT 1.06,${TILTS[index % TILTS.length]}`
  const cut = `${askew} -resize ${w}x${h}^ -gravity center -extent ${w}x${h}`
  convert(picture, cut, `${shot}.jpg`)
  convert(picture, `${cut} -resize ${SMALL_WIDTH}x`, `${shot}-small.jpg`)
}
