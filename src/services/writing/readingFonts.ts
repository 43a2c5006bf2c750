import { useEffect } from 'react'
import { READING_FONT } from '@/constants/reading'
import { createStore, useStore } from '@/lib/store'
import { succeeds } from '@/lib/succeeds'
import { fonts } from '@/platform/fonts'
import longCang from '../../../assets/fonts/LongCang-Regular.ttf'
import wenKai from '../../../assets/fonts/LXGWWenKai-Regular.ttf'
// Their licences have to come with every build.
import '../../../assets/fonts/LongCang-OFL.txt'
import '../../../assets/fonts/LXGWWenKai-OFL.txt'

// The two hands that letters are written in. They hold the common characters only; the system's font draws the rest.

export const READING_FONTS = {
  wenkai: { family: 'LXGWWenKai', label: '文楷', file: wenKai },
  longcang: { family: 'LongCang', label: '龙藏', file: longCang },
} as const

export type ReadingFont = keyof typeof READING_FONTS

const KEYS = Object.keys(READING_FONTS) as ReadingFont[]

const loaded = createStore(false)
const loads = new Map<ReadingFont, Promise<boolean>>()

async function load(key: ReadingFont): Promise<boolean> {
  const { family, file } = READING_FONTS[key]
  const loading = loads.get(key) ?? succeeds(fonts.load(family, file))
  loads.set(key, loading)
  if (await loading) return true
  // In a browser the font comes over the network: the next view that wants it tries again.
  loads.delete(key)
  return false
}

/** Loads both fonts in the background when they are first wanted. True once texts can name them. */
export function useReadingFonts(): boolean {
  useEffect(() => void Promise.all(KEYS.map(load)).then((done) => done.every(Boolean) && loaded.set(true)), [])
  return useStore(loaded)
}

/** For a text's `fontFamily`: nothing, and so the system's font, until the fonts are loaded. */
export function readingFontFamily(key: string, fontsLoaded: boolean): string | undefined {
  return fontsLoaded ? READING_FONTS[KEYS.find((known) => known === key) ?? READING_FONT].family : undefined
}

export const nextReadingFont = (key: string): ReadingFont =>
  KEYS[(KEYS.indexOf(key as ReadingFont) + 1) % KEYS.length] ?? READING_FONT
