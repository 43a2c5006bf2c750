import { Image, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { mediaUrl } from '@/api/addresses'
import { colors } from '@/constants/theme'
import { avatarShade } from './avatarShade'

interface Props {
  /** The name whose first character stands in for a photo. */
  initial?: string | null
  /** Picks the ground: something that stays with the person, such as their id. */
  seed?: string | number | null
  size?: number
  /** Marks an AI author or commenter. */
  ai?: boolean
  /** The photo: a path on the server, or a full address. */
  uri?: string | null
  style?: StyleProp<ViewStyle>
}

const circle = (size: number) => ({ width: size, height: size, borderRadius: size / 2 })

/** Someone's round picture, or the first character of their name. */
export function Avatar({ initial, seed, size = 34, ai = false, uri, style }: Props) {
  const photo = mediaUrl(uri)
  const [letter = '?'] = [...(initial ?? '')]
  return (
    <View style={[styles.disc, circle(size), { backgroundColor: avatarShade(seed, initial) }, style]}>
      {photo ? (
        <Image source={{ uri: photo }} resizeMethod="resize" style={circle(size - 2)} />
      ) : (
        <Text aria-hidden allowFontScaling={false} style={[styles.letter, { fontSize: Math.round(size * 0.44) }]}>
          {letter}
        </Text>
      )}
      {ai && (
        <View style={[styles.disc, styles.badge, circle(Math.max(10, size * 0.32))]}>
          <Text allowFontScaling={false} style={styles.ai}>
            AI
          </Text>
        </View>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center', borderWidth: 1, borderColor: colors.gold },
  letter: { color: colors.gold, fontWeight: '700', includeFontPadding: false },
  badge: { position: 'absolute', right: -3, bottom: -3, borderColor: '#8f8672', backgroundColor: '#2A2A2C' },
  ai: { color: '#b9b2a4', fontSize: 6, fontWeight: '800', includeFontPadding: false },
})
