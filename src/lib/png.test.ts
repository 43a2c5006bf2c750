/*
 * Builds tiny PNG files chunk by chunk, has the label put in, and looks at the result both through
 * `readPngTextChunks` and byte by byte. Further cases cover refused files and the cleaning of ids.
 */
import { crc32, deflateSync } from 'node:zlib'
import { expect, test } from 'vitest'
import { createAigcMetadata, injectPngAigcMetadataBytes, readPngTextChunks } from './png'

const SIGNATURE = Buffer.from([0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a])

/** Checksums are left at zero: they are neither read nor changed. */
function chunk(type: string, data: Buffer | string = ''): Buffer {
  // latin1 gives one byte for each character, so the `\0` between keyword and value stays a single
  // byte. For a Buffer the encoding has no effect; the cast only suits the overloads.
  const content = Buffer.from(data as string, 'latin1')
  const length = Buffer.alloc(4)
  length.writeUInt32BE(content.length)
  return Buffer.concat([length, Buffer.from(type), content, Buffer.alloc(4)])
}

const png = (...chunks: Buffer[]) => new Uint8Array(Buffer.concat([SIGNATURE, ...chunks]))
const pixels = chunk('IDAT', deflateSync(Buffer.alloc(40)))
const end = chunk('IEND')

test('one label, right before the end, and nothing after it', () => {
  const note = chunk('tEXt', 'Title\0poster')
  // An old label and bytes behind the end are put in on purpose: both must be gone afterwards,
  // while the other note stays.
  const source = png(chunk('IHDR'), chunk('tEXt', 'AIGC\0old'), note, pixels, end, Buffer.from('left over'))
  const { bytes, metadata } = injectPngAigcMetadataBytes(source, { produceId: '订单 a/1' })
  const label = JSON.stringify(metadata)
  expect(metadata.AIGC).toMatchObject({ ProduceID: 'a1', PropagateID: 'a1' })
  expect(readPngTextChunks(bytes)).toEqual([
    { keyword: 'Title', value: 'poster' },
    { keyword: 'AIGC', value: label },
  ])
  const written = Buffer.from(bytes)
  expect(written.subarray(-end.length)).toEqual(end)
  // Counted back from the end: the IEND chunk, 4 bytes of checksum, the label, and 5 bytes for
  // `AIGC\0`. This holds while the label has one byte for each character.
  expect(written.indexOf('AIGC\0{')).toBe(written.length - end.length - 4 - label.length - 5)
})

test('the checksum is the one that PNG prescribes', () => {
  const written = Buffer.from(injectPngAigcMetadataBytes(png(end)).bytes)
  const at = written.length - end.length - 4
  // A PNG checksum covers type and data but not the length. The label is the first chunk here, so
  // its type starts at 12, after 8 bytes of signature and 4 of length.
  expect(written.readUInt32BE(at)).toBe(crc32(written.subarray(12, at)))
})

test.each<[string, Uint8Array, string]>([
  ['another file', new TextEncoder().encode('GIF89a: no picture of ours'), '不是有效的PNG文件'],
  ['a cut file', png(pixels), 'PNG缺少IEND结束块'],
  ['a length past the end', png(Buffer.from([0xff, 0xff, 0xff, 0xff, 0, 0, 0, 0, 0, 0, 0, 0])), 'PNG chunk长度无效'],
])('%s is refused', (_case, bytes, message) => {
  expect(() => injectPngAigcMetadataBytes(bytes)).toThrow(message)
})

test('ids are cleaned, cut, and made up when nothing is left of them', () => {
  // Nothing usable is left of `é/`, so an id is made up; `p 1` merely loses its blank.
  expect(createAigcMetadata({ produceId: 'é/', propagateId: 'p 1' }).AIGC).toMatchObject({
    ProduceID: expect.stringMatching(/^lanhe-[0-9a-z]+-[0-9a-z]+$/),
    PropagateID: 'p1',
  })
  expect(createAigcMetadata({ produceId: 'a'.repeat(200) }).AIGC.ProduceID).toHaveLength(96)
})
