import { readFile } from 'node:fs/promises'
import { setTimeout as wait } from 'node:timers/promises'

// A camera that never ends, made of a short film. The app's player does not loop, so the server does: the film is
// an MP4 in pieces (`assets/source/films`), and they go out round and round, each with a new number and time.

const FILM = 'server/seed/camera.mp4'
const PIECE_SECONDS = 2
/** Sent at once: a player starts only when it has some seconds in hand. */
const PIECES_AHEAD = 4

/** Where a field lies in a box, counted from the box's name. */
const NUMBER_IN_MFHD = 8
const TIME_IN_TFDT = 8
const TICKS_IN_MDHD = 16

/** The first two boxes describe the film; every further pair is a piece. */
function cut(film: Buffer): Buffer[] {
  const pairs: Buffer[] = []
  for (let from = 0; from < film.length; ) {
    const second = from + film.readUInt32BE(from)
    const to = second + film.readUInt32BE(second)
    pairs.push(film.subarray(from, to))
    from = to
  }
  return pairs
}

/** The bytes of the stream, at the pace of the clock, until the viewer has left. */
export async function* cameraStream(left: AbortSignal): AsyncGenerator<Buffer> {
  const [head, ...pieces] = cut(await readFile(FILM))
  if (!head) return
  const ticksPerSecond = head.readUInt32BE(head.indexOf('mdhd') + TICKS_IN_MDHD)
  const began = Date.now()
  yield head
  for (let sent = 0; !left.aborted; sent++) {
    const piece = Buffer.from(pieces[sent % pieces.length] ?? [])
    piece.writeUInt32BE(sent + 1, piece.indexOf('mfhd') + NUMBER_IN_MFHD)
    piece.writeBigUInt64BE(BigInt(sent * PIECE_SECONDS * ticksPerSecond), piece.indexOf('tfdt') + TIME_IN_TFDT)
    yield piece
    const due = began + (sent + 2 - PIECES_AHEAD) * PIECE_SECONDS * 1000
    await wait(Math.max(0, due - Date.now()), undefined, { signal: left }).catch(() => {})
  }
}
