/**
 * 豆卷, the little camel: one function turns a pose into SVG, and every picture and film of it comes from here.
 *
 * The figure stands in a space 1000 high; x = 0 is the middle, y = 0 the top.
 */
import { body, neckStub, neckTop, wholeNeck } from './body'
import { head } from './head'
import { n, PAINT } from './paint'
import { type Pose, REST } from './pose'

/** Where the layers meet. The live view stretches the neck about its base and turns the head about the joint. */
const NECK_BASE = 373
const JOINT = { x: 6.7, y: 236 }

export type Layer = 'body' | 'neck' | 'head'

/** The whole figure, or one layer of it. */
export function camel(pose: Partial<Pose> = {}, layer?: Layer) {
  const p = { ...REST, ...pose }
  const turned = `<g transform="translate(${n(p.headX)} ${n(p.headY)}) rotate(${n(p.headTurn)} ${JOINT.x} ${JOINT.y})">${head(p)}</g>`
  let art: string
  if (layer === 'body') art = body(p) + neckStub()
  else if (layer === 'neck') art = neckTop()
  else if (layer === 'head') art = turned
  else art = body(p) + neck(p) + turned

  const tall = 1 + p.squash
  const wide = 1 - p.squash / 2
  return `${PAINT}<g transform="translate(${n(p.shiftX)} ${n(975 - p.lift)}) skewX(${n(-p.lean)}) scale(${wide.toFixed(4)} ${tall.toFixed(4)}) translate(0 -975)">${art}</g>`
}

/** Bends and stretches from its base to wherever the head went. */
function neck({ headX, headY }: Pose) {
  if (headX === 0 && headY === 0) return wholeNeck()
  const length = NECK_BASE - JOINT.y
  const bend = `matrix(1 0 ${(-headX / length).toFixed(4)} ${(1 - headY / length).toFixed(4)} 0 0)`
  return `${neckStub()}<g transform="translate(0 ${NECK_BASE}) ${bend} translate(0 ${-NECK_BASE})">${neckTop()}</g>`
}

export type View = [left: number, top: number, width: number, height: number]

/** The 2:3 picture of the whole space. */
const WHOLE: View = [-1000 / 3, 0, 2000 / 3, 1000]

export const picture = (art: string, width: number, height: number, view: View = WHOLE) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="${view.map(n).join(' ')}">${art}</svg>`
