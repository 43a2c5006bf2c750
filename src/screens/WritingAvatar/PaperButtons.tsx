/*
 * Dresses `WritingButton` for use on the paper background, once as the main action and once as a
 * quieter one.
 */
import type { ComponentProps } from 'react'
import { StyleSheet } from 'react-native'
import { WritingButton } from '@/components/writing/WritingButton'
import { PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'

/**
 * Taken from `WritingButton` itself, so the props here follow any change there.
 */
type Props = ComponentProps<typeof WritingButton>

/** The usual gold would hardly stand out from the paper. */
export const BigButton = (props: Props) => <WritingButton {...props} gold style={styles.big} />

/**
 * The caller's `style` comes last and can override single values, as the `flex` of the roll button
 * does. `BigButton` instead replaces any `style` it is given.
 */
export const PlainButton = ({ style, ...props }: Props) => (
  <WritingButton {...props} style={[styles.plain, style]} labelStyle={styles.plainText} />
)

const styles = StyleSheet.create({
  big: { backgroundColor: colors.goldDeep },
  plain: { minHeight: 44, borderColor: PAPER.line, backgroundColor: PAPER.bgSoft },
  plainText: { color: PAPER.ink, fontSize: 13, fontWeight: '400' },
})
