import { cutText } from '@/lib/text'

// A post in pieces that are short enough to be spoken by one request each.

export type TtsPiece = string

export const PIECE_MAX = 110

/** A run of marks stays with its sentence. The pages cut after every single mark: the two differ on purpose. */
const SENTENCE = /[^。！？!?；;…]+[。！？!?；;…]*|[。！？!?；;…]+/g

export function paragraphsOf(title?: string | null, body?: string | null): string[] {
  const lines = (body ?? '').split('\n').map((line) => line.replace(/\s+/g, ' '))
  return [title ?? '', ...lines].map((line) => line.trim()).filter(Boolean)
}

export function piecesOf(line: string): TtsPiece[] {
  const pieces: TtsPiece[] = []
  let buffer = ''
  for (let sentence of line.match(SENTENCE) ?? []) {
    if (buffer && buffer.length + sentence.length > PIECE_MAX) {
      pieces.push(buffer)
      buffer = ''
    }
    while (sentence.length > PIECE_MAX) {
      const piece = cutText(sentence, PIECE_MAX)
      pieces.push(piece)
      sentence = sentence.slice(piece.length)
    }
    buffer += sentence
  }
  return buffer ? [...pieces, buffer] : pieces
}

/** From the beginning of the line in which that fraction of the text falls, to the end. */
export function piecesFrom(title?: string | null, body?: string | null, fraction = 0): TtsPiece[] {
  const lines = paragraphsOf(title, body)
  const target = (fraction || 0) * lines.reduce((sum, line) => sum + line.length, 0)
  let passed = 0
  const start = lines.findIndex((line) => {
    passed += line.length
    return passed > target
  })
  // Where no line reaches beyond the target, -1 leaves the last one.
  return lines.slice(start).flatMap(piecesOf)
}
