import { fieldsOf } from '@/lib/shape'
import { succeeds } from '@/lib/succeeds'
import { readRecord, valueOr, writeRecord } from '@/services/storage/record'

// Where the floating mascot sits. Points are those of its top left corner.

const KEY = 'lanhe_doujuan_float_pos_v1'

export interface DoujuanFloatPos {
  side: 'left' | 'right'
  /** From 0 at the top of the free range to 1 at its bottom. */
  ry: number
}

export type Bounds = Record<'left' | 'right' | 'minY' | 'maxY', number>

interface Point {
  x: number
  y: number
}

const BOTTOM_RIGHT: DoujuanFloatPos = { side: 'right', ry: 1 }

const share = (value: number) => Math.min(1, Math.max(0, value))

export const bodyOf = (size: number) => Math.round((size * 2) / 3)

/** `top` and `bottom` are what must stay free of it. */
export function boundsOf(room: Record<'width' | 'height' | 'top' | 'bottom' | 'size' | 'peek', number>): Bounds {
  const body = bodyOf(room.size)
  return {
    left: -Math.round(body * (1 - room.peek)),
    right: room.width - Math.round(body * room.peek),
    minY: room.top,
    maxY: room.height - room.bottom - room.size,
  }
}

export const pointOf = ({ side, ry }: DoujuanFloatPos, bounds: Bounds): Point => ({
  x: bounds[side],
  y: bounds.minY + (bounds.maxY - bounds.minY) * share(ry),
})

export const nearestSpot = ({ x, y }: Point, { left, right, minY, maxY }: Bounds): DoujuanFloatPos => ({
  side: x + 20 < (left + right) / 2 ? 'left' : 'right',
  ry: share((y - minY) / Math.max(1, maxY - minY)),
})

function spotOf(value: unknown): DoujuanFloatPos | null {
  const { side, ry } = fieldsOf(value)
  return typeof ry === 'number' ? { side: side === 'left' ? 'left' : 'right', ry } : null
}

export const readSpot = async () => valueOr(await readRecord(KEY, spotOf), BOTTOM_RIGHT)

export const keepSpot = (spot: DoujuanFloatPos): void => void succeeds(writeRecord(KEY, spot))
