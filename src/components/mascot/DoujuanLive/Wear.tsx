import { StyleSheet, Text, View } from 'react-native'
import { cloth } from './cloth'

interface Props {
  items: readonly string[]
  w: number
  h: number
}

/** What the mascot has earned and wears. Names without a drawing are left out. */
export function Wear({ items, w, h }: Props) {
  const wears = (item: string) => items.includes(item)
  return (
    <View aria-hidden style={styles.over}>
      {wears('glow') && (
        <View style={[styles.glow, { left: 0.08 * w, top: 0.02 * h, width: 0.84 * w, height: 0.96 * h }]} />
      )}
      {wears('scarf') && (
        <View
          style={[
            styles.scarf,
            { left: 0.46 * w, top: 0.43 * h, width: 0.24 * w, height: 0.04 * h, borderRadius: 0.02 * h },
          ]}
        />
      )}
      {wears('bell') && (
        <View
          style={[styles.bell, { left: 0.54 * w, top: 0.465 * h, width: 0.07 * w, height: 0.07 * w, borderRadius: w }]}
        />
      )}
      {wears('beret') && !wears('crown') && (
        <View
          style={[
            styles.beret,
            {
              left: 0.33 * w,
              top: 0.03 * h,
              width: 0.34 * w,
              height: 0.05 * h,
              borderTopLeftRadius: 0.05 * h,
              borderTopRightRadius: 0.05 * h,
            },
          ]}
        />
      )}
      {wears('crown') && (
        <Text
          allowFontScaling={false}
          style={[styles.sign, { left: 0.43 * w, top: -0.04 * h, fontSize: Math.max(10, 0.08 * h) }]}
        >
          ♛
        </Text>
      )}
      {wears('star') && (
        <Text
          allowFontScaling={false}
          style={[styles.sign, { left: 0.76 * w, top: 0.06 * h, fontSize: Math.max(9, 0.07 * h) }]}
        >
          ☆
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  over: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  glow: { position: 'absolute', borderRadius: '50%', borderWidth: 1, borderColor: 'rgba(201, 162, 74, 0.35)' },
  scarf: {
    position: 'absolute',
    backgroundColor: cloth.dark,
    borderWidth: 1,
    borderColor: cloth.gold,
    transform: [{ rotate: '-8deg' }],
  },
  bell: { position: 'absolute', backgroundColor: cloth.gold },
  beret: {
    position: 'absolute',
    backgroundColor: cloth.dark,
    borderBottomWidth: 1.5,
    borderBottomColor: cloth.gold,
    transform: [{ rotate: '-10deg' }],
  },
  sign: { position: 'absolute', color: cloth.gold },
})
