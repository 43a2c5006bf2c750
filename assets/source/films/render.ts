/**
 * Makes what the stand-in server shows as its camera and in its gallery, from the dish pictures and the mascot:
 *
 *   npx tsx assets/source/films/render.ts
 *
 * It needs rsvg-convert, ImageMagick, ffmpeg and the font Noto Serif CJK. The results are committed.
 */
import { picture } from '../mascot/camel'
import { BEAT } from '../mascot/tune'
import { draw, FPS, shoot } from '../mascot/workshop'
import { atTheGrill, ROUND_SECONDS } from './grill'
import { aTable, BEATS, signboard } from './table'

const SEED = '../server/seed'

const square = (art: string, side: number) => picture(art, side, side, [0, 0, 1000, 1000])

/** Pieces of two seconds that each play by themselves, so that the server can send them round and round. */
const IN_PIECES = `-g ${2 * FPS} -sc_threshold 0 -bf 0 -movflags empty_moov+frag_keyframe+default_base_moof+skip_trailer`

async function main() {
  await shoot({
    file: `${SEED}/camera.mp4`,
    seconds: ROUND_SECONDS,
    // The last frame stops short of the round's end, which is the first frame again.
    frame: (t) => picture(atTheGrill(t * (1 - 1 / (ROUND_SECONDS * FPS))), 768, 432, [0, 0, 1280, 720]),
    encoding: `-crf 27 ${IN_PIECES}`.split(' '),
  })
  await shoot({
    file: `${SEED}/gallery/table.mp4`,
    seconds: BEATS * BEAT + 0.4,
    beats: BEATS,
    frame: (t) => square(aTable(t), 640),
    encoding: ['-crf', '28'],
  })
  await draw({ file: `${SEED}/gallery/doujuan.jpg`, svg: square(signboard({ mouth: 'laugh', ears: [16, 16] }), 900) })
}

main().catch((error: unknown) => {
  console.error(error)
  process.exitCode = 1
})
