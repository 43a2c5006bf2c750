// The letter-paper look and the settings of reading and reading aloud.

interface Paper {
  /** The paper itself, and pills and fields on it. */
  bg: string
  /** The ground of screens and bars around the paper. */
  bgSoft: string
  /** A deeper ground: behind cards, input fields at night. */
  deep: string
  ink: string
  inkSoft: string
  /** The two fold lines across a letter. */
  fold: string
  /** The shading of a page's left and right edges. */
  edge: string
  line: string
}

export const PAPER: Paper = {
  bg: '#F3E9D2',
  bgSoft: '#F7F0E1',
  deep: '#E8DCC0',
  ink: '#2A2521',
  inkSoft: '#6B5F52',
  fold: 'rgba(90,70,40,0.10)',
  edge: 'rgba(90,70,40,0.04)',
  line: 'rgba(90,70,40,0.14)',
}

export const NIGHT: Paper = {
  bg: '#2B2721',
  bgSoft: '#332E27',
  deep: '#1F1C18',
  ink: '#E6DCC6',
  inkSoft: '#A89C86',
  fold: 'rgba(255,240,210,0.06)',
  edge: 'rgba(0,0,0,0.18)',
  line: 'rgba(255,240,210,0.12)',
}

export const READING_TEXT = { fontSize: 20, lineHeight: 40, paddingH: 28, paddingV: 22 } as const

/** Key in the writing community's table of reading fonts. */
export const READING_FONT = 'wenkai'

export const LANG_OPTIONS = [
  { key: 'zh', label: '中文' },
  { key: 'en', label: 'English' },
] as const

export const READER_RATES = [1, 1.25, 1.5] as const

/** Minutes. */
export const SLEEP_TIMERS = [15, 30, 60] as const

export const AUTO_NEXT_DEFAULT = true

export const READER_HOST_KEY = 'lanhe_reader_host'

export const READER_HOSTS = [
  { key: 'doujuan', label: '女声朗读' },
  { key: 'pro', label: '男声朗读' },
] as const

export type ReaderHost = (typeof READER_HOSTS)[number]['key']

/** A stored voice that the app does not know reads as the female voice. */
export const readerHostFrom = (stored: unknown): ReaderHost => (stored === 'pro' ? 'pro' : 'doujuan')

export const GREETING = '今天心里有事吗？'
export const GREETING_SUB = '说给我听，或者听听别人的故事。'
