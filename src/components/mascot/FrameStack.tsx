import { memo } from 'react'
import { Image, StyleSheet, View } from 'react-native'

interface Props<Name extends string> {
  pictures: Readonly<Record<Name, number>>
  shown: NoInfer<Name>
}

/**
 * Pictures of one figure on top of each other, one of them visible. All stay loaded, so that a change
 * shows at once, without a flash.
 */
export function FrameStack<Name extends string>({ pictures, shown }: Props<Name>) {
  return (
    <View style={[StyleSheet.absoluteFill, styles.untouched]}>
      {Object.entries<number>(pictures).map(([name, source]) => (
        <Frame key={name} source={source} visible={name === shown} />
      ))}
    </View>
  )
}

const Frame = memo(function Frame({ source, visible }: { source: number; visible: boolean }) {
  return (
    <Image
      source={source}
      resizeMode="contain"
      // Decoded at the size it is shown in: a small mascot must not cost ten full pictures.
      resizeMethod="resize"
      fadeDuration={0}
      style={visible ? styles.visible : styles.hidden}
    />
  )
})

const frame = { position: 'absolute', width: '100%', height: '100%' } as const
const styles = StyleSheet.create({
  untouched: { pointerEvents: 'none' },
  visible: { ...frame, opacity: 1 },
  hidden: { ...frame, opacity: 0 },
})
