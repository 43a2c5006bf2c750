/** The gallery's film and poster, in a space of 1000 by 1000: five dishes to the dance music, then 豆卷 bows. */
import { camel } from '../mascot/camel'
import { smooth, step } from '../mascot/clips'
import { n } from '../mascot/paint'
import type { Pose } from '../mascot/pose'
import { BEAT } from '../mascot/tune'
import { haze, photo, shades, words } from './props'

const COURSES = [
  ['chuanr', '羊肉串'],
  ['burger_naipi', '奶皮堡'],
  ['lamb_rib', '炭烤羊排'],
  ['bing_pineapple', '菠萝拉丝饼'],
  ['milk_tea', '咸奶茶'],
] as const

export const BEATS = 16
/**
 * Five dishes take 5 × 2.2 = 11 of the 16 beats; the rest is left for the signboard.
 */
const COURSE_SECONDS = 2.2 * BEAT
const FADE_SECONDS = 0.25

export const signboard = (pose: Partial<Pose>) =>
  `<defs>${shades('night', '#0A1F15', '#17503B')}${haze('spot', '#FFD98A')}</defs><rect width="1000" height="1000" fill="url(#night)"/><circle cx="330" cy="480" r="520" fill="url(#spot)" opacity=".28"/><ellipse cx="320" cy="900" rx="220" ry="20" opacity=".35"/>
<g transform="translate(330 100) scale(.82)">${camel(pose)}</g>${words('岚', 750, 390, 190)}${words('禾', 750, 600, 190)}${words('现做现卖', 744, 720, 52, '#F2F2ED')}`

/** The camera moves slowly in on one dish and away from the next. */
function course(index: number, t: number) {
  const [dish, name] = COURSES[index] ?? COURSES[0]
  // Runs from 0 to 1 while the dish has its turn, and a little past 1 while the next one fades in
  // over it, so the camera doesn't halt during the fade.
  const gone = t / COURSE_SECONDS - index
  // Even dishes grow from 1.02 to 1.07, odd ones shrink from 1.08 to 1.03. The zoom has to stay
  // above 1, or the picture's edges would show.
  const zoom = index % 2 ? 1.08 - 0.05 * gone : 1.02 + 0.05 * gone
  return `<g transform="translate(500 500) scale(${zoom.toFixed(4)})">${photo(dish, -500, -500, 1000, 1000)}</g><rect y="870" width="1000" height="130" fill="#0A1F15" opacity=".72"/>${words(name, 500, 956, 60, '#F2F2ED')}`
}

export function aTable(t: number) {
  const scene = (index: number) => (index < COURSES.length ? course(index, t) : signboard(step(t, BEATS)))
  const index = Math.min(COURSES.length, Math.floor(t / COURSE_SECONDS))
  // The first dish has none before it to fade from, so it is there at once.
  const arrived = index === 0 ? 1 : smooth((t - index * COURSE_SECONDS) / FADE_SECONDS)
  return arrived < 1 ? `${scene(index - 1)}<g opacity="${n(arrived)}">${scene(index)}</g>` : scene(index)
}
