import { crc32, deflateSync } from 'node:zlib'

type Colour = readonly [red: number, green: number, blue: number]

function chunk(type: string, data: Buffer): Buffer {
  const body = Buffer.concat([Buffer.from(type, 'latin1'), data])
  const frame = Buffer.alloc(8)
  frame.writeUInt32BE(data.length, 0)
  frame.writeUInt32BE(crc32(body), 4)
  return Buffer.concat([frame.subarray(0, 4), body, frame.subarray(4)])
}

/** A PNG picture, painted dot by dot. */
export function pngOf(width: number, height: number, colourAt: (x: number, y: number) => Colour): Buffer {
  const rows = Buffer.alloc(height * (1 + 3 * width))
  let at = 0
  for (let y = 0; y < height; y++) {
    // Each row begins with its filter: none.
    at++
    for (let x = 0; x < width; x++) for (const part of colourAt(x, y)) rows[at++] = part
  }
  const head = Buffer.alloc(13)
  head.writeUInt32BE(width, 0)
  head.writeUInt32BE(height, 4)
  // Eight bits for each of red, green and blue.
  head.set([8, 2], 8)
  const signature = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])
  return Buffer.concat([
    signature,
    chunk('IHDR', head),
    chunk('IDAT', deflateSync(rows)),
    chunk('IEND', Buffer.alloc(0)),
  ])
}

export interface Picture {
  type: string
  width: number
  height: number
}

const isFrameMark = (mark: number) => mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark)

const TURN = 0x112

/**
 * A phone that is held upright stores its photo lying on its side, with a note in the section before it of how to turn
 * it. 5 to 8 are the quarter turns.
 */
function isLying(section: Buffer): boolean {
  if (section.toString('latin1', 0, 6) !== 'Exif\0\0') return false
  const note = section.subarray(6)
  const isLittle = note.toString('latin1', 0, 2) === 'II'
  const read = (at: number, size: number) => {
    if (at + size > note.length) return 0
    return isLittle ? note.readUIntLE(at, size) : note.readUIntBE(at, size)
  }
  const first = read(4, 4)
  const entries = Array.from({ length: read(first, 2) }, (_entry, index) => first + 2 + 12 * index)
  return entries.some((at) => read(at, 2) === TURN && read(at + 8, 2) >= 5)
}

/** Type and size of a JPEG or PNG picture, as it is seen; null for anything else. */
export function measure(bytes: Buffer): Picture | null {
  if (bytes.length < 24) return null
  if (bytes.toString('latin1', 1, 4) === 'PNG') {
    return { type: 'image/png', width: bytes.readUInt32BE(16), height: bytes.readUInt32BE(20) }
  }
  if (bytes.readUInt16BE(0) !== 0xffd8) return null
  // A JPEG is a row of sections that each tell their length; one of them has the size.
  let lying = false
  for (let at = 2; at + 9 <= bytes.length; at += 2 + bytes.readUInt16BE(at + 2)) {
    lying ||= isLying(bytes.subarray(at + 4, at + 2 + bytes.readUInt16BE(at + 2)))
    if (!isFrameMark(bytes.readUInt8(at + 1))) continue
    const [height, width] = [bytes.readUInt16BE(at + 5), bytes.readUInt16BE(at + 7)]
    return { type: 'image/jpeg', width: lying ? height : width, height: lying ? width : height }
  }
  return null
}
