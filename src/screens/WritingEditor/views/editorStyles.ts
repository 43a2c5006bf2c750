import { StyleSheet } from 'react-native'
import { buttonStyles } from '@/components/writing/WritingButton'
import { food } from '@/constants/foodStyles'
import { PAPER, READING_FONT, READING_TEXT } from '@/constants/reading'
import { radii } from '@/constants/theme'
import { growingField } from '@/platform/views/growingField'
import { readingFontFamily, useReadingFonts } from '@/services/writing/readingFonts'
import type { Editor } from '../editor/editor'

export interface EditorProps {
  editor: Editor
}

export const BROWN = food.goldInk
export const PLACEHOLDER = '#9A8D78'
export const TITLE_LENGTH = 60

/** The hand that letters are written in, once it is loaded. */
export const useHand = () => readingFontFamily(READING_FONT, useReadingFonts())

export const editorStyles = StyleSheet.create({
  ...buttonStyles,
  paper: { paddingHorizontal: 22, paddingVertical: 16, borderRadius: radii.sm },
  titleField: {
    paddingHorizontal: 0,
    paddingVertical: 10,
    borderBottomWidth: 1,
    borderBottomColor: PAPER.line,
    color: PAPER.ink,
    fontSize: 20,
  },
  bodyField: {
    ...growingField,
    minHeight: 360,
    marginTop: 6,
    padding: 0,
    color: PAPER.ink,
    fontSize: READING_TEXT.fontSize,
    lineHeight: READING_TEXT.lineHeight,
    textAlignVertical: 'top',
  },
})
