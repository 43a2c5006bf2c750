/*
 * Reads and writes text chunks in the bytes of a PNG. Reading and labelling both go through one
 * generator, which checks the signature and then steps from chunk to chunk by the lengths in the
 * file. Labelling leaves out chunks that already carry the keyword, builds a new one and joins the
 * pieces again. Other chunks are copied whole, with the checksums they came with.
 */
import { joinBytes } from './bytes'
import { ToldError } from './errorText'
import { randomPart, timePart } from './ids'

// Pictures made by the AI say so in the file itself: a PNG text chunk "AIGC" holds the label that the
// national standard for marking AI-made content (GB 45438-2025) asks for.

export interface AigcMetadata {
  AIGC: {
    Label: '1'
    ContentProducer: string
    ProduceID: string
    ReservedCode1: ''
    ContentPropagator: string
    PropagateID: string
    ReservedCode2: ''
  }
}

export interface AigcIds {
  produceId?: string | number
  propagateId?: string | number
}

export interface PngTextChunk {
  keyword: string
  value: string
}

const MAKER = 'InnerMongoliaSongguoDingdangSupplyChainCoLtd'
const KEYWORD = 'AIGC'
const SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a]
/** Length, type and checksum. */
const FRAME = 12

/**
 * Gives an empty text when no allowed character is left, which the callers treat as no id. "a b/7"
 * becomes "ab7"; the number 0 becomes "0" and counts as an id.
 */
const cleanId = (id: string | number = '') =>
  String(id)
    .replace(/[^A-Za-z0-9._:-]/g, '')
    .slice(0, 96)

export function createAigcMetadata({ produceId, propagateId }: AigcIds = {}): AigcMetadata {
  const ProduceID = cleanId(produceId) || `lanhe-${timePart()}-${randomPart()}`
  return {
    AIGC: {
      Label: '1',
      ContentProducer: MAKER,
      ProduceID,
      ReservedCode1: '',
      ContentPropagator: MAKER,
      PropagateID: cleanId(propagateId) || ProduceID,
      ReservedCode2: '',
    },
  }
}

const latin = (bytes: Uint8Array) => Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')

/**
 * One number for each character, so that each fits a byte. A character outside the 16-bit range
 * gives its first half here, which is above 127 and is refused too.
 */
function ascii(text: string): number[] {
  const codes = Array.from(text, (sign) => sign.charCodeAt(0))
  if (codes.some((code) => code > 127)) throw new ToldError('AIGC元数据字段必须使用ASCII字符')
  return codes
}

let crcTable: Uint32Array | undefined

/**
 * The table is built on the first call and kept for later ones. Bits are taken lowest first, hence
 * the shifts to the right.
 */
function crc32(bytes: Uint8Array): number {
  crcTable ??= Uint32Array.from({ length: 256 }, (_entry, index) => {
    let value = index
    for (let bit = 0; bit < 8; bit++) value = value & 1 ? (value >>> 1) ^ 0xedb88320 : value >>> 1
    return value
  })
  let crc = 0xffffffff
  for (const byte of bytes) crc = (crc >>> 8) ^ (crcTable[(crc ^ byte) & 0xff] ?? 0)
  // `~` gives a signed number; the shift by 0 brings it back to 0 to 2^32 - 1.
  return ~crc >>> 0
}

function textChunk(keyword: string, value: string): Uint8Array {
  const content = [...ascii('tEXt'), ...ascii(keyword), 0, ...ascii(value)]
  const chunk = new Uint8Array(content.length + 8)
  const view = new DataView(chunk.buffer)
  // The length field counts the data without the 4 type bytes, while the checksum covers both.
  // With "AIGC" and a value of 10 characters, content is 4 + 4 + 1 + 10 = 19, the length says 15
  // and the chunk takes 27 bytes.
  view.setUint32(0, content.length - 4)
  chunk.set(content, 4)
  view.setUint32(chunk.length - 4, crc32(chunk.subarray(4, -4)))
  return chunk
}

interface Chunk {
  type: string
  data: Uint8Array
  /** With length and checksum. */
  whole: Uint8Array
}

/** The file's chunks up to `IEND`, or up to where too little is left for another. */
function* chunksOf(png: Uint8Array): Generator<Chunk> {
  if (!(png instanceof Uint8Array) || SIGNATURE.some((byte, index) => png[index] !== byte)) {
    throw new ToldError('不是有效的PNG文件')
  }
  // The bytes may be a view into a larger buffer, so the offset has to go along.
  const view = new DataView(png.buffer, png.byteOffset, png.byteLength)
  let start = SIGNATURE.length
  while (png.length - start >= FRAME) {
    // A chunk at 8 with 13 bytes of data ends at 8 + 12 + 13 = 33. The length is unsigned, so each
    // round moves on by at least 12 bytes.
    const end = start + FRAME + view.getUint32(start)
    if (end > png.length) throw new ToldError('PNG chunk长度无效')
    const type = latin(png.subarray(start + 4, start + 8))
    yield { type, data: png.subarray(start + 8, end - 4), whole: png.subarray(start, end) }
    // Bytes after `IEND` are not given out, so a labelled picture no longer has them.
    if (type === 'IEND') return
    start = end
  }
}

function readText({ type, data }: Chunk): PngTextChunk | null {
  // The first zero byte parts keyword and value. With none (-1) or an empty keyword (0) the chunk
  // is no readable text.
  const end = type === 'tEXt' ? data.indexOf(0) : -1
  return end > 0 ? { keyword: latin(data.subarray(0, end)), value: latin(data.subarray(end + 1)) } : null
}

export const readPngTextChunks = (png: Uint8Array): PngTextChunk[] =>
  [...chunksOf(png)].map(readText).filter((text) => text !== null)

/** Puts the label right before the end of the picture, in place of any older one. */
export function injectPngAigcMetadataBytes(
  png: Uint8Array,
  ids?: AigcIds,
): { bytes: Uint8Array<ArrayBuffer>; metadata: AigcMetadata } {
  // Walks the whole file first, so a wrong length throws before anything is built.
  const chunks = [...chunksOf(png)]
  const end = chunks.pop()
  if (end?.type !== 'IEND') throw new ToldError('PNG缺少IEND结束块')
  const metadata = createAigcMetadata(ids)
  const bytes = joinBytes([
    png.subarray(0, SIGNATURE.length),
    ...chunks.filter((chunk) => readText(chunk)?.keyword !== KEYWORD).map(({ whole }) => whole),
    textChunk(KEYWORD, JSON.stringify(metadata)),
    end.whole,
  ])
  return { bytes, metadata }
}
