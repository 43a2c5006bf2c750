import { StyleSheet, Text, View } from 'react-native'
import { packet } from './packetStyles'

interface Props {
  width: number
  height: number
  /** Has the restaurant's name on its flap. */
  named?: boolean
}

/** A red envelope, sealed with 福. */
export function Envelope({ width, height, named = false }: Props) {
  const seal = Math.round(width * 0.58)
  const flapEnd = height * (named ? 0.52 : 0.46)
  // The flap is the lower edge of a disc that is wider than the envelope.
  const disc = width * 1.5
  return (
    <View aria-hidden style={[styles.envelope, { width, height, borderRadius: width / 6 }]}>
      <View style={[styles.flap, { top: flapEnd - disc, width: disc, height: disc, borderRadius: disc / 2 }]} />
      {named && (
        <Text allowFontScaling={false} style={styles.name}>
          岚禾
        </Text>
      )}
      <View style={[styles.seal, { width: seal, height: seal, borderRadius: seal / 2 }]}>
        <Text allowFontScaling={false} style={[styles.luck, { fontSize: seal * 0.6, lineHeight: seal }]}>
          福
        </Text>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  envelope: {
    alignItems: 'center',
    justifyContent: 'center',
    borderWidth: 1,
    borderColor: packet.gold,
    backgroundColor: packet.red,
    overflow: 'hidden',
  },
  flap: { position: 'absolute', borderWidth: 1, borderColor: packet.gold, backgroundColor: packet.flap },
  name: { marginTop: -5, marginBottom: 3, color: packet.paleGold, fontSize: 10, lineHeight: 14, fontWeight: '600' },
  seal: { backgroundColor: packet.paleGold },
  luck: { color: packet.red, fontWeight: '800', textAlign: 'center', includeFontPadding: false },
})
