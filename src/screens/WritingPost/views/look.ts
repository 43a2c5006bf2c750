/*
 * Builds one object of colours and font from the reader's `night` and `font`, along with a shared
 * fade for pressed buttons.
 */
import { useMemo } from 'react'
import { StyleSheet } from 'react-native'
import { food } from '@/constants/foodLook'
import { NIGHT, PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { readingFontFamily, useReadingFonts } from '@/services/writing/readingFonts'
import type { Reader } from '../reader/reader'

export type Look = ReturnType<typeof useLook>

/** The paper of the hour and the hand that the letter is written in. */
export function useLook(reader: Reader) {
  const night = useStore(reader, (state) => state.night)
  const fontFamily = readingFontFamily(
    useStore(reader, (state) => state.font),
    useReadingFonts(),
  )
  // The order matters: `gold`, `night` and `fontFamily` come after the palette and replace
  // anything of the same name in it.
  return useMemo(
    () => ({ ...(night ? NIGHT : PAPER), gold: night ? colors.goldDeep : food.goldInk, night, fontFamily }),
    [night, fontFamily],
  )
}

export const { pressedLook } = StyleSheet.create({ pressedLook: { opacity: 0.6 } })
