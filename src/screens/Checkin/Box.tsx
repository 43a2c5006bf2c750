/*
 * Supplies the frame shared by the check-in page: titled boxes, text styles and the measurements
 * from which rows of square tiles are sized. Box draws a Heading when it has a title, and takes
 * its padding from the same constant that other components use to work out the width inside it.
 */
import type { ReactNode } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { RV } from '@/components/reviews/reviewStyles'
import { radii } from '@/constants/theme'

export const PAGE_MARGIN = 16
/** From a box's outer edge to what is in it. */
export const BOX_INSET = 16
export const TILE_GAP = 8

/** The side of three squares that fill a row; rounded down, or the third could wrap. */
export const thirdOf = (width: number) => Math.floor((width - 2 * TILE_GAP) / 3)

/**
 * The space before the aside sits inside the title's string, because JSX drops the line break
 * between the two.
 */
export function Heading({ title, aside }: { title: string; aside?: string }) {
  return (
    <Text accessibilityRole="header" style={styles.title}>
      {aside ? `${title} ` : title}
      {aside ? <Text style={styles.aside}>{aside}</Text> : null}
    </Text>
  )
}

export function Box({ title, aside, children }: { title?: string; aside?: string; children: ReactNode }) {
  return (
    <View style={styles.box}>
      {title ? <Heading title={title} aside={aside} /> : null}
      {children}
    </View>
  )
}

export const words = StyleSheet.create({
  plain: { color: RV.ink, fontSize: 14, lineHeight: 22 },
  small: { color: RV.mute, fontSize: 13, lineHeight: 20 },
  centred: { textAlign: 'center' },
})

/**
 * The border takes 1 of the 16 in BOX_INSET and the padding the other 15, so content starts
 * exactly BOX_INSET from the outer edge.
 */
const styles = StyleSheet.create({
  box: {
    gap: 10,
    padding: BOX_INSET - 1,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: RV.line,
    backgroundColor: RV.card,
  },
  title: { color: RV.pine, fontSize: 16, lineHeight: 22, fontWeight: '800' },
  aside: { color: RV.mute, fontSize: 12, fontWeight: '400' },
})
