import type { WritingPhoto } from '@/api/writing'

// Which words and photos go on which page. Nothing is measured: a page is so many lines, a line so many cells,
// and a character takes one cell or half of one. The pages are therefore the same in every font.

export interface PageLayout {
  charsPerLine: number
  linesPerPage: number
}

export interface PagePhoto {
  /** Counted from 0. */
  afterParagraph?: number
  photo: WritingPhoto
  lines?: number
}

export interface PaginateOptions extends Partial<PageLayout> {
  /** What the heading leaves of the first page. */
  firstPageLines?: number
  photos?: PagePhoto[]
  /** Wanted under the last text for the author's sign-off. */
  signLines?: number
}

export type PageBlock =
  { type: 'text'; text: string; indent: boolean; lines: number } | { type: 'photo'; photo: WritingPhoto; lines: number }

export interface ReadingPage {
  blocks: PageBlock[]
  lines: number
  /** How much text the pages before it hold. */
  offset: number
  sign?: true
  /** An extra last page, for a sign-off that found no room under the text. */
  signOnly?: true
}

const FEWEST_CELLS = 6
const FEWEST_LINES = 3
const INDENT_CELLS = 2

/** Ideographs, kana and their punctuation; the most common first. */
const FULL_WIDTH = [
  { from: 0x4e00, to: 0x9fff },
  { from: 0xff00, to: 0xffef },
  { from: 0x3000, to: 0x312f },
  { from: 0x2e80, to: 0x2fdf },
  { from: 0x3200, to: 0x32ff },
  { from: 0x3400, to: 0x4dbf },
  { from: 0xf900, to: 0xfaff },
]

const SENTENCE = /[^。！？!?；;…]*[。！？!?；;…]?/g

function cellsOf(code: number): number {
  for (const { from, to } of FULL_WIDTH) if (code >= from && code <= to) return 1
  return 0.5
}

export const cellWidth = (character: string): number => cellsOf(character.codePointAt(0) ?? 0)

/** Writes the text from `from` into at most `room` lines. Tells where it had to stop and how many lines it took. */
function write(text: string, from: number, charsPerLine: number, indent: boolean, room: number) {
  let end = from
  let lines = 1
  let width = indent ? INDENT_CELLS : 0
  while (end < text.length) {
    const code = text.codePointAt(end) ?? 0
    const cells = cellsOf(code)
    width += cells
    if (width > charsPerLine) {
      lines++
      width = cells
    }
    if (lines > room) break
    end += code > 0xffff ? 2 : 1
  }
  return { end, lines }
}

export const linesOf = (text: string, charsPerLine: number, indent = true): number =>
  write(text, 0, charsPerLine, indent, Number.POSITIVE_INFINITY).lines

/** Cuts after every single mark. Reading aloud keeps a run of marks together: the two differ on purpose. */
export const splitSentences = (paragraph: string): string[] =>
  (paragraph.match(SENTENCE) ?? []).filter((sentence) => sentence.trim())

export const paragraphs = (body?: string | null): string[] =>
  (body ?? '')
    .split('\n')
    .map((paragraph) => paragraph.trim())
    .filter(Boolean)

/** Fills one page after another. A photo that finds no room waits and opens the next page; text overtakes it. */
function createSheets({ charsPerLine, linesPerPage }: PageLayout, firstPageLines: number) {
  const pages: ReadingPage[] = []
  const waiting: PageBlock[] = []
  let page: ReadingPage = { blocks: [], lines: 0, offset: 0 }
  let capacity = firstPageLines
  let written = 0

  const room = () => capacity - page.lines

  function add(block: PageBlock) {
    page.blocks.push(block)
    page.lines += block.lines
    if (block.type === 'text') written += block.text.length
  }

  /** An empty page takes a photo of any height. */
  function placePending() {
    while (waiting[0] && (page.blocks.length === 0 || waiting[0].lines <= room())) {
      add(waiting[0])
      waiting.shift()
    }
  }

  function flush() {
    if (page.blocks.length > 0) pages.push(page)
    page = { blocks: [], lines: 0, offset: written }
    capacity = linesPerPage
    placePending()
  }

  const pushText = (text: string, indent: boolean) =>
    add({ type: 'text', text, indent, lines: linesOf(text, charsPerLine, indent) })

  /** Breaks at the end of a sentence, and between two characters only when a sentence is longer than a page. */
  function spread(paragraph: string) {
    const sentences = splitSentences(paragraph).reverse()
    let sentenceEnd = 0
    for (let from = 0; from < paragraph.length; ) {
      const { end } = write(paragraph, from, charsPerLine, from === 0, room())
      while (sentenceEnd + (sentences.at(-1)?.length ?? Number.POSITIVE_INFINITY) <= end) {
        sentenceEnd += sentences.pop()?.length ?? 0
      }
      const cut = sentenceEnd > from ? sentenceEnd : page.blocks.length === 0 ? end : from
      if (cut > from) pushText(paragraph.slice(from, cut), from === 0)
      if (cut < paragraph.length) flush()
      from = cut
    }
  }

  return {
    addParagraph(text: string) {
      const { end, lines } = write(text, 0, charsPerLine, true, room())
      if (end === text.length) add({ type: 'text', text, indent: true, lines })
      else spread(text)
    },

    addPhoto(photo: PageBlock) {
      if (waiting.length === 0 && photo.lines <= room()) add(photo)
      else waiting.push(photo)
    },

    finish(lastPhotos: PageBlock[], signLines: number): ReadingPage[] {
      waiting.push(...lastPhotos)
      placePending()
      while (waiting.length > 0) flush()
      flush()
      if (pages.length === 0) pages.push(page)
      const last = pages.at(-1) ?? page
      if (signLines <= 0) return pages
      if (last.lines + signLines <= linesPerPage) last.sign = true
      else pages.push({ blocks: [], lines: 0, offset: written, sign: true, signOnly: true })
      return pages
    },
  }
}

const wholeOf = (value: number | undefined, otherwise: number, least: number) =>
  Math.max(least, Math.floor(value || otherwise))

/** Never gives an empty list. */
export function paginate(body?: string | null, options: PaginateOptions = {}): ReadingPage[] {
  const linesPerPage = wholeOf(options.linesPerPage, 14, FEWEST_LINES)
  const charsPerLine = wholeOf(options.charsPerLine, 15, FEWEST_CELLS)
  const sheets = createSheets({ linesPerPage, charsPerLine }, wholeOf(options.firstPageLines, linesPerPage, 2))
  const photos = Array.isArray(options.photos) ? options.photos : []
  const photoBlock = ({ photo, lines }: PagePhoto): PageBlock => ({
    type: 'photo',
    photo,
    lines: Math.max(4, lines ? Math.ceil(lines) : Math.round(linesPerPage * 0.55)),
  })

  const texts = paragraphs(body)
  texts.forEach((text, index) => {
    sheets.addParagraph(text)
    for (const photo of photos) if (photo.afterParagraph === index) sheets.addPhoto(photoBlock(photo))
  })
  const lastPhotos = photos.filter(({ afterParagraph = -1 }) => afterParagraph >= texts.length)
  return sheets.finish(lastPhotos.map(photoBlock), wholeOf(options.signLines, 0, 0))
}

/** Of several pages with this offset it is the last one, where the text goes on; never the sign-off's own page. */
export function pageForOffset(pages: ReadingPage[] | null | undefined, offset: number): number {
  const beyond = pages?.findIndex((page) => page.signOnly || page.offset > offset) ?? 0
  return Math.max(0, (beyond < 0 ? (pages?.length ?? 0) : beyond) - 1)
}

type Area = Record<'width' | 'height' | 'fontSize' | 'lineHeight' | 'paddingH' | 'paddingV', number>

export const layoutFor = ({ width, height, fontSize, lineHeight, paddingH, paddingV }: Area): PageLayout => ({
  charsPerLine: Math.max(FEWEST_CELLS, Math.floor((width - 2 * paddingH) / fontSize)),
  linesPerPage: Math.max(FEWEST_LINES, Math.floor((height - 2 * paddingV) / lineHeight)),
})
