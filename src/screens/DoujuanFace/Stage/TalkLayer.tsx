import { useEffect, useMemo, useState } from 'react'
import { Animated, StyleSheet } from 'react-native'
import { mouthFrame } from '@/companion/mascot/mouth'
import { to, useAnimatedValue } from '@/components/basic/animation'
import { FrameStack } from '@/components/mascot/FrameStack'
import { type Readable, useStore } from '@/lib/store'
import { nativeDriver } from '@/platform/views/driver'
import { frameBox, GROUND, TALK_FRAMES } from './pictures'

const FADE_IN_MS = 140
const FADE_OUT_MS = 220

interface Props {
  on: boolean
  width: number
  height: number
  mouth: Readable<number>
}

/** The speaking camel: the louder the voice, the wider its mouth and the higher it stands. */
export function TalkLayer({ on, width, height, mouth }: Props) {
  const opacity = useAnimatedValue()
  useEffect(() => to(opacity, on ? 1 : 0, on ? FADE_IN_MS : FADE_OUT_MS).start(), [opacity, on])

  const [level] = useState(() => new Animated.Value(0, { useNativeDriver: nativeDriver }))
  useEffect(() => mouth.subscribe(() => level.setValue(mouth.getSnapshot())), [mouth, level])

  const placed = useMemo(() => {
    const inputRange = [0, 1]
    const transform = [
      { translateY: level.interpolate({ inputRange, outputRange: [0, -0.012 * height] }) },
      { rotate: level.interpolate({ inputRange, outputRange: ['0deg', '1.2deg'] }) },
      { scale: level.interpolate({ inputRange, outputRange: [1, 1.012] }) },
    ]
    return { ...frameBox(width, height), transform }
  }, [level, width, height])

  return (
    <Animated.View style={[styles.ground, { opacity }]}>
      <Animated.View style={placed}>
        <Lips mouth={mouth} />
      </Animated.View>
    </Animated.View>
  )
}

/** All that is drawn again while it speaks, and only when another frame is due. */
const Lips = ({ mouth }: Pick<Props, 'mouth'>) => (
  <FrameStack pictures={TALK_FRAMES} shown={useStore(mouth, mouthFrame)} />
)

const styles = StyleSheet.create({
  // Hides the still camel, which goes on breathing below: its tuft would rise above that of the speaking one.
  ground: { position: 'absolute', inset: 0, backgroundColor: GROUND },
})
