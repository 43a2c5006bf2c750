import { readdirSync, readFileSync } from 'node:fs'
import { basename, join } from 'node:path'

// Who is in the writing community before anyone signs up, and what they wrote. All of it is made up.

/** `preset` is the number of a ready-made avatar; `follows` names authors. */
export const AUTHORS = [
  { id: 'w1', nickname: '其其格', preset: 1, follows: ['w2', 'w7'] },
  { id: 'w2', nickname: '末班车老周', preset: 2, follows: ['w1'] },
  { id: 'w3', nickname: '苇溪边的阿禾', preset: 5, follows: ['w1', 'w2'] },
  { id: 'w4', nickname: '三楼的小林', preset: 3, follows: ['w3', 'w7'] },
  { id: 'w5', nickname: '修鞋的儿子', preset: 4, follows: ['w1', 'w6'] },
  { id: 'w6', nickname: '巴图在路上', preset: 6, follows: ['w1', 'w5'] },
  { id: 'w7', nickname: '退休的宋老师', preset: 7, follows: ['w4', 'w8'] },
  { id: 'w8', nickname: 'Tom 学中文', preset: 8, follows: ['w3', 'w7'] },
]

const LETTERS = 'server/seed/writingLetters'

/**
 * A letter is a text file named after its id, in three pieces with a line "---" between them: facts,
 * the text, and the comments. Facts and comments are lines "name: words"; a comment that is indented
 * answers the one above. People are named by an author's id or an AI commenter's key.
 */
function letterIn(file: string) {
  const [head = '', body = '', talk = ''] = readFileSync(join(LETTERS, file), 'utf8')
    .replaceAll('\r', '')
    .split('\n---\n')
  const linesOf = (piece: string) =>
    [...piece.matchAll(/^( *)([\w ]+): (.+)$/gm)].map(([, indent = '', name = '', words = '']) => ({
      depth: indent.length,
      name,
      words,
    }))
  const facts = (name: string) => linesOf(head).flatMap((line) => (line.name === name ? line.words : []))
  const fact = (name: string) => facts(name)[0] ?? ''
  return {
    id: basename(file, '.txt'),
    title: fact('title'),
    by: fact('by'),
    hoursAgo: Number(fact('hours ago')),
    lang: fact('lang') || 'zh',
    topic: fact('topic'),
    /** The title of the book that this is one chapter of. */
    book: fact('book'),
    chapter: Number(fact('chapter')),
    /** Above 0 when this is a whole book. */
    chapters: Number(fact('chapters')),
    /** Each is one of the guests' photos and a caption. */
    photos: facts('photo').map((words) => words.split(' ')),
    likedBy: fact('liked by').split(' ').filter(Boolean),
    body: body.trim(),
    comments: linesOf(talk),
  }
}

export type Letter = ReturnType<typeof letterIn>

/** Newest first. */
export const readLetters = (): Letter[] =>
  readdirSync(LETTERS)
    .filter((file) => file.endsWith('.txt'))
    .map(letterIn)
    .sort((one, other) => one.hoursAgo - other.hoursAgo)
