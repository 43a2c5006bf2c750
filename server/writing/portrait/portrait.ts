import { pngOf } from '../../media/picture'
import { figureOf, type Sitter } from './figure'
import { type Colour, colour, mix, within01 } from './shapes'

// No model draws here: a figure of ovals and strokes is painted in one of five manners.

export type { Sitter }

const SIDE = 288
const DOT = 100 / SIDE
const PIXEL = 100 / 36
const PAPER = colour(0xf8f2e4)
const INK = colour(0x2a2521)

interface Manner {
  /** Which point of the figure a dot of the picture shows. */
  at?(x: number, y: number): [number, number]
  /** The colour of a dot `depth` inside a shape. */
  tone?(own: Colour, depth: number, x: number, y: number): Colour
  /** Width of the line around each shape. */
  line?: number
  /** Width over which an edge fades. */
  edge?: number
}

const lightOf = ([red, green, blue]: Colour) => (0.3 * red + 0.6 * green + 0.1 * blue) / 255
const ripple = (x: number, y: number) => Math.sin(x * 0.31 + Math.sin(y * 0.23) * 2) * Math.cos(y * 0.27 + x * 0.11)
const onGrid = (value: number) => (Math.floor(value / PIXEL) + 0.5) * PIXEL

const MANNERS: Record<string, Manner> = {
  水彩: {
    at: (x, y) => [x + 0.5 * ripple(y * 2, x * 2), y + 0.5 * ripple(x * 2, y * 2)],
    // The water dries darker at the edge.
    tone: (own, depth, x, y) => mix(own, PAPER, within01(depth / 2) * (0.25 + 0.12 * ripple(x, y))),
    edge: 0.9,
  },
  版画: {
    tone: (own, _depth, x, y) =>
      mix(PAPER, INK, within01((Math.sin((x + y) * 2) * 0.2 + 0.5 - lightOf(own)) * 12 + 0.5)),
    line: 1,
  },
  像素: { at: (x, y) => [onGrid(x), onGrid(y)], edge: 0.001 },
  极简线条: { tone: (own) => mix(PAPER, own, 0.1), line: 0.8 },
}

export function paintPortrait(sitter: Sitter): Buffer {
  const { sky, layers } = figureOf(sitter)
  const { at = (x, y) => [x, y], tone = (own) => own, line = 0, edge = DOT }: Manner = MANNERS[sitter.style] ?? {}
  return pngOf(SIDE, SIDE, (column, row) => {
    const [x, y] = at(column * DOT, row * DOT)
    let dot = tone(sky, Number.POSITIVE_INFINITY, x, y)
    for (const [shape, own] of layers) {
      const distance = shape(x, y)
      if (distance > edge + line) continue
      dot = mix(dot, tone(own, -distance, x, y), within01(0.5 - distance / edge))
      if (line) dot = mix(dot, INK, within01(0.5 - (Math.abs(distance) - line / 2) / edge))
    }
    return dot
  })
}
