import type { WritingPhoto } from '@/api/writing'
import { READING_TEXT } from '@/constants/reading'
import { layoutFor, paginate, type ReadingPage } from '@/services/writing/pagination'
import type { Post } from './post'

export const HEADER_HEIGHT = 52
export const FOOTER_HEIGHT = 34
export const PLAYER_HEIGHT = 122

const HEADING_LINES = 4
const SIGN_LINES = 5

export interface Size {
  width: number
  height: number
}

/** `screen` is the window without its safe insets. */
export const pageSize = (screen: Size, listening: boolean): Size => ({
  width: screen.width,
  height: screen.height - HEADER_HEIGHT - FOOTER_HEIGHT - (listening ? PLAYER_HEIGHT : 0),
})

export const photoWidth = (pageWidth: number) => Math.round((pageWidth - 2 * READING_TEXT.paddingH) * 0.86)

/** The picture with its frame, caption and margins, and a line to spare. */
function photoLines({ width, height }: WritingPhoto, frameWidth: number): number {
  const print = Math.round((frameWidth - 20) * (width && height ? height / width : 0.75)) + 36
  return Math.ceil((print + 20 + 30) / READING_TEXT.lineHeight) + 1
}

export function pagesOf({ body, photos }: Pick<Post, 'body' | 'photos'>, size: Size): ReadingPage[] {
  const layout = layoutFor({ ...size, ...READING_TEXT })
  return paginate(body, {
    ...layout,
    firstPageLines: layout.linesPerPage - HEADING_LINES,
    signLines: SIGN_LINES,
    photos: photos.map((photo, afterParagraph) => ({
      photo,
      afterParagraph,
      lines: photoLines(photo, photoWidth(size.width)),
    })),
  })
}
