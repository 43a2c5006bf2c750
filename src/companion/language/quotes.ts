// Quoted words are not the speaker's own. Which marks quote, and how far, each rule says for itself.

export interface QuoteMarks {
  open: string
  close: string
  /** A span ends only at the closing mark in the same place as its opening mark. Else any closing mark ends it. */
  paired?: boolean
  /** A span that is never closed runs to the end of the text. Else it is no span. */
  openEnded?: boolean
  /** Only spans with 1 to this many characters between the marks count. */
  longest?: number
}

export interface QuotedSpan {
  /** Where the opening mark stands. */
  start: number
  /** Just behind the closing mark. */
  end: number
  /** The words between the marks. */
  inner: string
}

export const DOUBLE_QUOTES: QuoteMarks = { open: '“"「『', close: '”"」』' }
export const PAIRED_QUOTES: QuoteMarks = { open: '“「『‘"\'', close: '”」』’"\'', paired: true }

/** The quoted spans, left to right and without overlap. */
export function quotedSpans(text: string, { open, close, paired, openEnded, longest }: QuoteMarks): QuotedSpan[] {
  // Each closing mark's next place is kept, or a text of opening marks would be searched once for each of them.
  const closers = [...close].map((mark) => ({ mark, at: -1 }))
  function closingAfter(start: number, kind: number): number {
    let nearest = text.length
    for (const closer of paired ? closers.slice(kind, kind + 1) : closers) {
      if (closer.at <= start) {
        const at = text.indexOf(closer.mark, start + 1)
        closer.at = at < 0 ? text.length : at
      }
      nearest = Math.min(nearest, closer.at)
    }
    return nearest
  }

  const spans: QuotedSpan[] = []
  for (let start = 0; start < text.length; start++) {
    const kind = open.indexOf(text.charAt(start))
    if (kind < 0) continue
    const closing = closingAfter(start, kind)
    const length = closing - start - 1
    if (closing === text.length && !openEnded) continue
    if (longest !== undefined && (length < 1 || length > longest)) continue
    spans.push({ start, end: Math.min(closing + 1, text.length), inner: text.slice(start + 1, closing) })
    start = closing
  }
  return spans
}

/** The text with something else in place of each quoted span, marks included. */
export function replaceQuoted(
  text: string,
  marks: QuoteMarks,
  by: string | ((span: QuotedSpan) => string) = '〔引〕',
): string {
  let result = ''
  let from = 0
  for (const span of quotedSpans(text, marks)) {
    result += text.slice(from, span.start) + (typeof by === 'string' ? by : by(span))
    from = span.end
  }
  return result + text.slice(from)
}

/** The text with its quoted spans covered, equally long: a place found in it is the same place in the text. */
export const coverQuoted = (text: string, marks: QuoteMarks): string =>
  replaceQuoted(text, marks, ({ start, end }) => '□'.repeat(end - start))
