import type { PhoneNote } from '../note'

// Answers a question from the notes, so that neither has to leave the phone.

const QUESTION = /[哪啥几吗么呢？?]|多少|记得|还记/
const NEW_NOTE = /只在手机[上里]?(?:记[住着下]|留着)/
const MARKS = /[，,。！!？?\s“”「」"]/g
const WORD = /[\u4e00-\u9fffA-Za-z0-9]{2}/
const STOP_WORD = /^(?:只在|手机|记住|记得|在哪|哪里|叫?什么|[我俺你]的|今天|这个|那个|一下|是不|的是|不是|吗)$/
const SMALL_WORDS_AROUND = /^[我俺你的]+|(?:在哪|[在是叫的])+$/g

const SHORTEST = 2
const LONGEST = 12
/** Once only a run this long can do better, such runs are looked up: among digits, every pair is everywhere. */
const RARE_WIDTH = 4

/** From each place of the question, as much as an object can be long; in order, without repeats. */
function stretchesOf(question: string): string[] {
  const bare = question.replace(MARKS, '')
  const stretches = new Set<string>()
  for (let start = 0; start + SHORTEST <= bare.length; start++) stretches.add(bare.slice(start, start + LONGEST))
  return [...stretches].filter((stretch) => WORD.test(stretch))
}

/** A number for the characters from `index` on. Other characters may give the same one. */
function keyAt(text: string, index: number, width: number): number {
  let key = 0
  for (let at = index; at < index + width; at++) key = (key * 31 + text.charCodeAt(at)) & 0xffffff
  return key
}

/** Where each run of that width stands, so that the note is not searched anew for each place of a long question. */
function placesOfRuns(note: string, width: number): Map<number, number[]> {
  const places = new Map<number, number[]>()
  for (let index = 0; index + width <= note.length; index++) {
    const key = keyAt(note, index, width)
    const known = places.get(key)
    if (known) known.push(index)
    else places.set(key, [index])
  }
  return places
}

/** The longest words that question and note share, the earliest among equals; empty when there are none. */
function sharedObject(stretches: string[], note: string): string {
  let width = SHORTEST
  let places = placesOfRuns(note, width)
  let best = ''
  for (const stretch of stretches) {
    if (best.length === LONGEST) break
    if (width < RARE_WIDTH && best.length + 1 >= RARE_WIDTH) {
      width = RARE_WIDTH
      places = placesOfRuns(note, width)
    }
    const found = places.get(keyAt(stretch, 0, width))
    if (!found) continue
    let length = 0
    for (const place of found) {
      let same = 0
      while (same < stretch.length && stretch.charCodeAt(same) === note.charCodeAt(place + same)) same++
      length = Math.max(length, same)
    }
    for (; length > best.length; length--) {
      const run = stretch.slice(0, length)
      if (WORD.test(run) && !STOP_WORD.test(run)) best = run
    }
  }
  const object = best.replace(SMALL_WORDS_AROUND, '')
  return object.length >= SHORTEST && !STOP_WORD.test(object) ? object : ''
}

export const asksToRecall = (text: string): boolean => QUESTION.test(text) && !NEW_NOTE.test(text)

/** The note that shares most with the question, the newest among equals, as 豆卷's answer. */
export function recallFrom(notes: PhoneNote[], question: string): string | null {
  if (!notes.length || !asksToRecall(question)) return null
  const stretches = stretchesOf(question)
  const [best] = notes
    .map((note) => ({ ...note, shared: sharedObject(stretches, note.text).length }))
    .sort((a, b) => b.shared - a.shared || b.at - a.at)
  return best?.shared ? `你只在手机记了：${best.text}` : null
}
