import { expect, test } from 'vitest'
import {
  cellWidth,
  layoutFor,
  linesOf,
  type PaginateOptions,
  pageForOffset,
  paginate,
  paragraphs,
  splitSentences,
} from './pagination'

const SMALL = { charsPerLine: 6, linesPerPage: 4 }
const photo = (id: string, afterParagraph?: number, lines?: number) => ({
  photo: { id, url: '' },
  afterParagraph,
  lines,
})

/** Each page as one text: ">" marks an indent, "[a]" a photo, "~" the sign-off. */
const sketch = (body: string, options: PaginateOptions) =>
  paginate(body, { ...SMALL, ...options }).map(({ blocks, sign }) => {
    const drawn = blocks.map((one) => (one.type === 'photo' ? `[${one.photo.id}]` : (one.indent ? '>' : '') + one.text))
    return drawn.join('|') + (sign ? '~' : '')
  })

test('cells, lines, sentences and paragraphs', () => {
  expect([...'汉，。カ　a!“…—😀𠀀'].map(cellWidth).join(' ')).toBe('1 1 1 1 1 0.5 0.5 0.5 0.5 0.5 0.5 0.5')
  expect([linesOf('', 6), linesOf('一二三四', 6), linesOf('一二三四五', 6), linesOf('一二三四五', 6, false)]).toEqual([
    1, 1, 2, 1,
  ])
  expect(splitSentences('“走吧。”他说……好; ok')).toEqual(['“走吧。', '”他说…', '…', '好;', ' ok'])
  expect(paragraphs(' 一\r\n\n　\n二 ')).toEqual(['一', '二'])
  const metrics = { fontSize: 20, lineHeight: 40, paddingH: 28, paddingV: 22 }
  expect(layoutFor({ width: 390, height: 700, ...metrics })).toEqual({ charsPerLine: 16, linesPerPage: 16 })
  expect(layoutFor({ width: 10, height: 10, ...metrics })).toEqual({ charsPerLine: 6, linesPerPage: 3 })
})

const LINE = '一二三四五。'

test.each<[string, string, PaginateOptions, string[]]>([
  ['nothing is one page', ' \n', { signLines: 4 }, ['~']],
  ['a sign-off without room gets its own page', '甲', { signLines: 4 }, ['>甲', '~']],
  ['the sign-off may use the heading’s room', '甲\n乙', { firstPageLines: 2, signLines: 2 }, ['>甲|>乙~']],
  ['a paragraph that just fits stays whole', `甲\n${LINE}${LINE}`, {}, [`>甲|>${LINE}${LINE}`]],
  ['a longer one breaks after a sentence', `甲\n${LINE.repeat(3)}\n乙`, {}, [`>甲|>${LINE}${LINE}`, `${LINE}|>乙`]],
  ['one without marks moves on whole', `甲\n${'字'.repeat(17)}`, {}, ['>甲', `>${'字'.repeat(17)}`]],
  ['a sentence longer than a page is cut', `${'字'.repeat(23)}。好。`, {}, [`>${'字'.repeat(22)}`, '字。好。']],
  ['never inside a character', '😀'.repeat(45), {}, [`>${'😀'.repeat(44)}`, '😀']],
  ['the first page holds two lines at least', '甲\n乙\n丙', { firstPageLines: 1 }, ['>甲|>乙', '>丙']],
  [
    'text overtakes a waiting photo, and no photo does',
    '甲\n乙\n丙',
    { linesPerPage: 9, photos: [photo('a', 0, 9), photo('b', 1, 1), photo('c', 7, 4)] },
    ['>甲|>乙|>丙', '[a]', '[b]|[c]'],
  ],
  [
    'a photo higher than a page stands alone',
    `甲\n${'字'.repeat(20)}`,
    { photos: [photo('a', 0, 9)] },
    ['>甲', '[a]', `>${'字'.repeat(20)}`],
  ],
  ['a photo without a paragraph is left out', '甲', { photos: [photo('a'), photo('b', -1), photo('c', 0.5)] }, ['>甲']],
])('%s', (_what, body, options, pages) => expect(sketch(body, options)).toEqual(pages))

test('every character comes once and in order, on a page that has room for it and that its offset finds', () => {
  const bits = ['风', '吹过', 'word ', '。', '……', '！”', '😀', '\n', '很长'.repeat(40)]
  let seed = 1
  const next = (below: number) => {
    seed = (seed * 48271) % 2147483647
    return seed % below
  }
  for (let round = 0; round < 200; round++) {
    const body = Array.from({ length: 80 }, () => bits[next(bits.length)]).join('')
    const layout = { charsPerLine: 6 + next(12), linesPerPage: 5 + next(12) }
    const pages = paginate(body, { ...layout, signLines: 5, photos: [photo('a', next(9), 5), photo('b', next(9))] })
    let text = ''
    pages.forEach((page, index) => {
      expect(page.offset).toBe(text.length)
      expect(page.lines).toBeLessThanOrEqual(layout.linesPerPage)
      text += page.blocks.map((block) => (block.type === 'text' ? block.text : '')).join('')
      if (text.length > page.offset) expect(pageForOffset(pages, text.length - 1)).toBe(index)
    })
    expect(text).toBe(paragraphs(body).join(''))
  }
})

test('an offset finds the page where the text goes on, and never the sign-off’s own', () => {
  const pages = paginate(`甲\n${'字'.repeat(20)}`, { ...SMALL, signLines: 3, photos: [photo('a', 0, 9)] })
  expect([0, 1, 999].map((offset) => pageForOffset(pages, offset))).toEqual([0, 2, 2])
  expect(pageForOffset([], 5)).toBe(0)
})
