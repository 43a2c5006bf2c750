import { expect, test } from 'vitest'
import { measure } from './picture'

/** The head of a JPEG of 4 × 3 dots, with a camera's note on how it is to be turned. */
function photo(order: 'II' | 'MM', orientation: number): Buffer {
  const number = (value: number, size: number) => {
    const bytes = Buffer.alloc(size)
    if (order === 'II') bytes.writeUIntLE(value, 0, size)
    else bytes.writeUIntBE(value, 0, size)
    return bytes
  }
  const entry = (tag: number, value: number) => [
    number(tag, 2),
    number(3, 2),
    number(1, 4),
    number(value, 2),
    number(0, 2),
  ]
  const entries = [...entry(0x100, 9), ...entry(0x112, orientation)]
  const note = Buffer.concat([Buffer.from(`Exif\0\0${order}`), number(42, 2), number(8, 4), number(2, 2), ...entries])
  const size = Buffer.from([0xff, 0xc0, 0, 17, 8, 0, 3, 0, 4, 3, 1, 0x22, 0, 2, 0x11, 1, 3, 0x11, 1])
  return Buffer.concat([Buffer.from([0xff, 0xd8, 0xff, 0xe1, 0, note.length + 2]), note, size])
}

test.each([
  ['II', 1, 4, 3],
  ['II', 6, 3, 4],
  ['MM', 8, 3, 4],
  ['MM', 3, 4, 3],
] as const)('a photo with %s and orientation %i is %i × %i', (order, orientation, width, height) => {
  expect(measure(photo(order, orientation))).toEqual({ type: 'image/jpeg', width, height })
})
