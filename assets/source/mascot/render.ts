/**
 * Draws every picture and film of the mascot, and the app's icons:
 *
 *   npx tsx assets/source/mascot/render.ts                (all)
 *   npx tsx assets/source/mascot/render.ts clips/yawn icon  (files whose path has one of these in it)
 *
 * It needs rsvg-convert, cwebp, ImageMagick and ffmpeg. The app's build needs none of them: the results are committed.
 */
import { camel, picture } from './camel'
import { CLIPS } from './clips'
import { FACES } from './faces'
import { FILM, firstDance } from './first-dance'
import { HERO, headPortrait, icon, iconBackground, iconForeground, iconMonochrome, iconNotification } from './portraits'
import { CLIP_VIEW, GROUND, groundShadow, MOUTH_GROUND, STILLS_VIEW } from './stage'
import { draw, each, type Film, type Picture, shoot } from './workshop'

const STAGE_STILLS = ['idle', 'blink', 'listen', 'think']
const STAGE_MOUTHS = ['talk_closed', 'talk_half', 'talk_open']

// The writing home shows the layers more than twice as high as any other screen shows the whole faces.
const pictures: Picture[] = [
  ...Object.entries(FACES).flatMap(([name, face]) => [
    { file: `doujuan/live/${name}.webp`, svg: picture(camel(face), 480, 720) },
    { file: `doujuan/layers/head_${name}.webp`, svg: picture(camel(face, 'head'), 720, 1080) },
  ]),
  { file: 'doujuan/layers/body.webp', svg: picture(camel({}, 'body'), 720, 1080) },
  { file: 'doujuan/layers/neck.webp', svg: picture(camel({}, 'neck'), 720, 1080) },
  ...STAGE_STILLS.map((name) => ({
    file: `doujuan/stage/${name}.webp`,
    svg: picture(groundShadow() + camel(FACES[name]), 720, 1080, STILLS_VIEW),
  })),
  ...STAGE_MOUTHS.map((name) => ({
    file: `doujuan/stage/${name}.webp`,
    svg: picture(MOUTH_GROUND + groundShadow() + camel(FACES[name]), 720, 1080, STILLS_VIEW),
  })),
  { file: 'doujuan/hero.webp', svg: picture(groundShadow() + camel(HERO), 800, 1200) },
  { file: 'doujuan/head.webp', svg: headPortrait(480) },
  { file: 'icon.png', svg: icon(1024), colours: 256 },
  { file: 'android-icon-foreground.png', svg: iconForeground(1024), colours: 256 },
  { file: 'android-icon-background.png', svg: iconBackground(1024) },
  { file: 'android-icon-monochrome.png', svg: iconMonochrome(1024), colours: 16 },
  { file: 'notification-icon.png', svg: iconNotification(96), colours: 16 },
  { file: 'favicon.png', svg: icon(96, 0.22) },
]

const films: Film[] = [
  ...Object.entries(CLIPS).map(([name, { seconds, beats, at }]) => ({
    file: `doujuan/clips/${name}.mp4`,
    seconds,
    beats,
    frame: (t: number) => {
      const pose = at(t)
      return picture(GROUND + groundShadow(pose.lift, pose.shiftX) + camel(pose), 540, 960, CLIP_VIEW)
    },
  })),
  {
    file: 'doujuan/clips/first_dance.mp4',
    seconds: FILM.seconds,
    beats: FILM.beats,
    frame: (t) => picture(firstDance(t), FILM.width, FILM.height, [0, 0, FILM.width, FILM.height]),
  },
]

async function main(wanted: string[]) {
  const isWanted = ({ file }: { file: string }) => wanted.length === 0 || wanted.some((part) => file.includes(part))
  await each(pictures.filter(isWanted), draw)
  for (const film of films.filter(isWanted)) await shoot(film)
}

main(process.argv.slice(2)).catch((error: unknown) => {
  console.error(error)
  process.exitCode = 1
})
