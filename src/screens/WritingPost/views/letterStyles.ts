/*
 * Puts together the colours and font for the reading views from the reader's `night` and `font`,
 * and holds the fade that their buttons share while pressed.
 */
import { useMemo } from 'react'
import { StyleSheet } from 'react-native'
import { food } from '@/constants/foodStyles'
import { NIGHT, PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { readingFontFamily, useReadingFonts } from '@/services/writing/readingFonts'
import type { Reader } from '../reader/reader'

export type LetterStyles = ReturnType<typeof useLetterStyles>

/** The paper of the hour and the hand that the letter is written in. */
export function useLetterStyles(reader: Reader) {
  const night = useStore(reader, (state) => state.night)
  const fontFamily = readingFontFamily(
    useStore(reader, (state) => state.font),
    useReadingFonts(),
  )
  // Keeps one object until `night` or the font changes, so memoised pages are not redrawn for it.
  // `gold` follows the spread and wins over a palette's own.
  return useMemo(
    () => ({ ...(night ? NIGHT : PAPER), gold: night ? colors.goldDeep : food.goldInk, night, fontFamily }),
    [night, fontFamily],
  )
}

export const { pressedStyle } = StyleSheet.create({ pressedStyle: { opacity: 0.6 } })
