// A picture is a pile of shapes on a square of 100 by 100.

export type Colour = readonly [red: number, green: number, blue: number]

/** How far a point is from the edge; negative inside. */
export type Shape = (x: number, y: number) => number

export type Layer = [Shape, Colour]

export const colour = (hex: number): Colour => [hex >> 16, (hex >> 8) & 255, hex & 255]

export const mix = (under: Colour, over: Colour, share: number): Colour => [
  under[0] + (over[0] - under[0]) * share,
  under[1] + (over[1] - under[1]) * share,
  under[2] + (over[2] - under[2]) * share,
]

export const within01 = (value: number) => Math.min(1, Math.max(0, value))

const length = (x: number, y: number) => Math.sqrt(x * x + y * y)

export const oval =
  (middleX: number, middleY: number, radiusX: number, radiusY = radiusX): Shape =>
  (x, y) =>
    (length((x - middleX) / radiusX, (y - middleY) / radiusY) - 1) * Math.min(radiusX, radiusY)

/** A stroke with round ends. */
export const bar =
  (fromX: number, fromY: number, toX: number, toY: number, radius: number): Shape =>
  (x, y) => {
    const dx = toX - fromX
    const dy = toY - fromY
    const along = within01(((x - fromX) * dx + (y - fromY) * dy) / (dx * dx + dy * dy))
    return length(x - fromX - dx * along, y - fromY - dy * along) - radius
  }

export const ring =
  (shape: Shape, width: number): Shape =>
  (x, y) =>
    Math.abs(shape(x, y)) - width / 2

export const without =
  (shape: Shape, cut: Shape): Shape =>
  (x, y) =>
    Math.max(shape(x, y), -cut(x, y))

export const above = (line: number, shape: Shape): Shape => without(shape, (_x, y) => line - y)

/** The shape on the left, and its mirror image. */
export const pair =
  (shape: Shape): Shape =>
  (x, y) =>
    shape(Math.min(x, 100 - x), y)
