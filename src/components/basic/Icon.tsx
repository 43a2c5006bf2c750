import { type StyleProp, StyleSheet, Text, type TextStyle } from 'react-native'
import { createStore, useStore } from '@/lib/store'
import { fonts } from '@/platform/fonts'
import glyphs from '../../../assets/icons/glyphs.json'
import font from '../../../assets/icons/icons.ttf'
// Its licence has to come with every build.
import '../../../assets/icons/icons-LICENSE.txt'

/** `npm run icons -- <name>` adds one. */
export type IconName = keyof typeof glyphs

const FAMILY = 'lanhe-icons'

const loaded = createStore(false)
fonts.load(FAMILY, font).then(
  () => loaded.set(true),
  () => {},
)

interface Props {
  name: IconName
  size: number
  color: string
  style?: StyleProp<TextStyle>
}

/** Holds its square from the start, so nothing moves when the font arrives. The control around it has the name. */
export function Icon({ name, size, color, style }: Props) {
  const ready = useStore(loaded)
  const square = { width: size, height: size, fontSize: size, lineHeight: size, color }
  return (
    <Text aria-hidden allowFontScaling={false} style={[styles.icon, ready && styles.font, square, style]}>
      {ready ? String.fromCodePoint(glyphs[name]) : ''}
    </Text>
  )
}

const styles = StyleSheet.create({
  icon: { textAlign: 'center', includeFontPadding: false, userSelect: 'none' },
  font: { fontFamily: FAMILY },
})
