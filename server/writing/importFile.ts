import { Refusal } from '../http'

// The text of a file that a writer hands in.

const LARGEST_FILE = 3 * 1024 * 1024

/** Notepad on a Chinese Windows still writes the older encodings. */
function plainText(bytes: Buffer): string {
  const encodings = bytes[0] === 0xff && bytes[1] === 0xfe ? ['utf-16le'] : ['utf-8', 'gb18030']
  for (const encoding of encodings) {
    try {
      const text = new TextDecoder(encoding, { fatal: true }).decode(bytes)
      if (!text.includes('\0')) return text
    } catch {
      // The text has another encoding.
    }
  }
  throw new Refusal(422, '这个文件里不是文字', 'NOT_TEXT')
}

async function wordText(buffer: Buffer): Promise<string> {
  // Loaded only now: every test starts a server, and hardly any reads a Word file.
  const { default: mammoth } = await import('mammoth')
  try {
    return (await mammoth.extractRawText({ buffer })).value
  } catch {
    throw new Refusal(422, '这个 Word 文件打不开', 'BAD_DOCX')
  }
}

export async function textOfFile(name: string, base64: string): Promise<string> {
  const ending = name.toLowerCase().match(/\.(txt|md|docx)$/)?.[1]
  if (!ending) throw new Refusal(415, '只收 .txt .md .docx 文件', 'BAD_FILE_TYPE')
  const bytes = Buffer.from(base64, 'base64')
  if (bytes.length > LARGEST_FILE) throw new Refusal(413, '文件太大，最多 3MB', 'FILE_TOO_LARGE')
  const text = (ending === 'docx' ? await wordText(bytes) : plainText(bytes)).replace(/\r\n?/g, '\n').trim()
  if (!text) throw new Refusal(422, '这个文件里没有字', 'EMPTY_FILE')
  return text
}
