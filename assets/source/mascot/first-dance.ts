/*
 * Draws one frame of a film from the time in seconds, as SVG markup without the enclosing svg
 * element. The scenery is scattered once, when the module loads, so stars, grass and flowers keep
 * their places from frame to frame and only twinkle or sway. For each frame a single measure of
 * nearness gives the camel's size, ground line and sideways drift, while the pose comes from step
 * during the dance and from smileAtYou after it. The figure is painted last, over the landscape.
 */
import { camel } from './camel'
import { smooth, step } from './clips'
import { random } from './paint'
import type { Pose } from './pose'
import { BEAT } from './tune'

/**
 * The film of the first launch: 豆卷 comes dancing over the night steppe, from the horizon to the
 * glass of the phone, in three seconds, dances there and stops with a smile. The last picture stays on
 * while letters and a button appear over the lower part, so the face keeps to the upper half.
 */
export const FILM = { width: 720, height: 1280, beats: 12, seconds: 12 * BEAT }

const HORIZON = 760
/**
 * One seeded source feeds stars, grass and flowers in that order. An extra draw, or a changed
 * count, moves everything scattered after it.
 */
const r = random(11)
const STARS = Array.from({ length: 70 }, () => ({
  x: r() * 720,
  y: r() * 640,
  size: 0.8 + r() * 1.9,
  phase: r() * 6.3,
}))
const GRASS = Array.from({ length: 150 }, () => {
  // The power pulls values towards 0, so blades crowd near the horizon: a draw of 0.5 becomes
  // about 0.38. Depth 0 gives a blade 9 high at y = 800, depth 1 one 53 high at y = 1280.
  const depth = r() ** 1.4
  return { x: r() * 760 - 20, y: HORIZON + 40 + depth * 480, h: 9 + depth * 44, bow: r() - 0.5, phase: r() * 6.3 }
})
const FLOWERS = Array.from({ length: 34 }, () => {
  const depth = r() ** 1.2
  return {
    x: r() * 720,
    y: HORIZON + 50 + depth * 450,
    size: 1.6 + depth * 5,
    colour: r() < 0.6 ? '#F0CF8A' : '#F4E9D8',
  }
})

/**
 * These ids share one SVG document with those in PAINT, which camel brings along, so they must not
 * repeat any of them.
 */
const DEFS = `<linearGradient id="sky" x1="0" x2="0" y1="0" y2="1"><stop offset="0" stop-color="#06150D"/><stop offset=".45" stop-color="#0F3D2E"/><stop offset=".78" stop-color="#3E7658"/><stop offset="1" stop-color="#E3B877"/></linearGradient>
<linearGradient id="meadow" x1="0" x2="0" y1="0" y2="1"><stop offset="0" stop-color="#2C6248"/><stop offset=".35" stop-color="#164834"/><stop offset="1" stop-color="#081C13"/></linearGradient>
<radialGradient id="glow"><stop offset="0" stop-color="#FFE9B8" stop-opacity=".6"/><stop offset=".25" stop-color="#F8DBA0" stop-opacity=".26"/><stop offset=".55" stop-color="#CFE0B0" stop-opacity=".08"/><stop offset="1" stop-color="#F3CF8D" stop-opacity="0"/></radialGradient>
<radialGradient id="moon" cx=".4" cy=".35" r=".7"><stop offset="0" stop-color="#FFF8E4"/><stop offset="1" stop-color="#F1D59B"/></radialGradient>
<radialGradient id="lamp"><stop offset="0" stop-color="#FFD98A" stop-opacity=".8"/><stop offset="1" stop-color="#FFD98A" stop-opacity="0"/></radialGradient>
<radialGradient id="pool"><stop offset="0" stop-color="#F2D08E" stop-opacity=".34"/><stop offset="1" stop-color="#F2D08E" stop-opacity="0"/></radialGradient>
<radialGradient id="dark"><stop offset="0" stop-color="#03100A" stop-opacity=".75"/><stop offset=".6" stop-color="#03100A" stop-opacity=".4"/><stop offset="1" stop-color="#03100A" stop-opacity="0"/></radialGradient>`

/**
 * Drawn with its foot at y = 0, so y is the ground line and k scales the tent upwards from there.
 */
const yurt = (x: number, y: number, k: number) =>
  `<g transform="translate(${x} ${y}) scale(${k})"><ellipse cx="0" cy="-6" rx="80" ry="40" fill="url(#lamp)" opacity=".5"/><path d="M-44 0 V-26 Q-40 -34 -10 -50 Q0 -54 10 -50 Q40 -34 44 -26 V0Z" fill="#E9DCC0"/><path d="M-48 -25 Q-40 -36 -10 -50 Q0 -54 10 -50 Q40 -36 48 -25 Q0 -18 -48 -25Z" fill="#CDB88E"/><path d="M-44 -20 Q0 -13 44 -20" stroke="#17503C" stroke-width="4" fill="none"/><path d="M-8 0 V-17 H8 V0Z" fill="#FFC45E"/></g>`

/** The dance stops where its swing passes the middle. */
const LAST_STEP = 10 * BEAT

/**
 * Runs from k = 0 to 1 and then holds. It starts at shiftX 12 because the dance stands there at
 * beat 10, where the swing is zero; any other start would make the figure jump sideways. The
 * squash dips in between and is zero at both ends.
 */
const smileAtYou = (k: number): Partial<Pose> => ({
  eyes: k < 0.95 ? 'smile' : 'open',
  lids: 0.05,
  mouth: 'laugh',
  blush: 0.8,
  browUp: [0.5, 0.5],
  ears: [24 * k, 24 * k],
  headTurn: -4 * k,
  feet: [0, 0, 0, 0.8 * k],
  tail: 0.5 * k,
  squash: -0.02 * Math.sin(Math.PI * k),
  shiftX: 12 * (1 - k),
})

export function firstDance(t: number): string {
  // Reaches 1 at three seconds and stays there. The power delays the approach: at 1.5 s near is
  // only about 0.35, which gives a size of about 0.37 on the way from 0.13 to 0.82.
  const near = smooth(t / 3) ** 1.5
  const size = 0.13 + 0.69 * near
  const ground = HORIZON + 22 + 240 * near
  // The weaving path narrows as the camel comes closer and ends in the middle.
  const way = Math.sin(near * Math.PI * 2.2) * 130 * (1 - near)
  const pose = t < LAST_STEP ? step(t, FILM.beats) : smileAtYou(smooth((t - LAST_STEP) / 0.4))
  // One hop per beat, landing on whole beats. It fades out between 2.6 and 3 s, so that only the
  // hops of the dance itself remain.
  const hop =
    near < 1 ? Math.abs(Math.sin((Math.PI * t) / BEAT)) * 70 * (1 - near * 0.6) * (1 - smooth((t - 2.6) / 0.4)) : 0

  const stars = STARS.map(
    (s) =>
      `<circle cx="${s.x.toFixed(1)}" cy="${s.y.toFixed(1)}" r="${s.size.toFixed(1)}" opacity="${(0.55 + 0.4 * Math.sin(t * 2.4 + s.phase)).toFixed(2)}"/>`,
  ).join('')
  // The blades are joined into one path, drawn by a single element. Sway grows with height, while
  // the foot of each blade stays put.
  const blades = GRASS.map((g) => {
    const sway = (g.bow * 16 + 5 * Math.sin(t * 2 + g.phase)) * (g.h / 40)
    return `M${g.x.toFixed(1)} ${g.y.toFixed(1)}q${(sway * 0.2).toFixed(1)} ${(-g.h * 0.6).toFixed(1)} ${sway.toFixed(1)} ${(-g.h).toFixed(1)}`
  }).join('')
  const flowers = FLOWERS.map(
    (f) =>
      `<circle cx="${(f.x + Math.sin(t * 2 + f.x) * f.size * 0.4).toFixed(1)}" cy="${f.y.toFixed(1)}" r="${f.size.toFixed(1)}" fill="${f.colour}"/>`,
  ).join('')
  // Painted from back to front. The pool of light and the shadow use the ground line without the
  // hop, so they stay on the grass while the figure rises. Moving up by 970 before scaling puts
  // the camel's feet on that line at any size.
  return `<defs>${DEFS}</defs><rect width="720" height="${HORIZON + 40}" fill="url(#sky)"/><g fill="#FFF3D2">${stars}</g>
<circle cx="566" cy="176" r="330" fill="url(#glow)"/><circle cx="566" cy="176" r="64" fill="url(#moon)"/><g fill="#E2C283" opacity=".5"><circle cx="547" cy="164" r="11"/><circle cx="583" cy="194" r="15"/><circle cx="587" cy="149" r="7"/></g>
<path d="M0 ${HORIZON - 20} Q130 ${HORIZON - 92} 300 ${HORIZON - 26} T720 ${HORIZON - 62} V${HORIZON + 60} H0Z" fill="#255A43"/>
<path d="M0 ${HORIZON + 16} Q220 ${HORIZON - 34} 430 ${HORIZON + 6} T720 ${HORIZON} V1280 H0Z" fill="url(#meadow)"/>
${yurt(112, HORIZON + 2, 0.9)}${yurt(206, HORIZON + 2, 0.55)}${yurt(634, HORIZON + 6, 0.7)}
<path d="${blades}" fill="none" stroke="#5F9A74" stroke-width="2.4" stroke-linecap="round" opacity=".5"/><g opacity=".6">${flowers}</g>
<ellipse cx="${(360 + way).toFixed(1)}" cy="${ground.toFixed(1)}" rx="${(430 * size).toFixed(1)}" ry="${(95 * size).toFixed(1)}" fill="url(#pool)"/>
<ellipse cx="${(352 + way).toFixed(1)}" cy="${(ground - 4 * size).toFixed(1)}" rx="${(235 * size).toFixed(1)}" ry="${(26 * size).toFixed(1)}" fill="url(#dark)"/>
<g transform="translate(${(376 + way).toFixed(2)} ${(ground - hop * size).toFixed(2)}) scale(${size.toFixed(4)}) translate(0 -970)">${camel(pose)}</g>`
}
