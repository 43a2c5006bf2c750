import { useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import type { ReadAloud } from './readAloud'
import { shareRead } from './wording'

/** How far a screen reader's swipe moves. */
const STEP = 0.1
const ACTIONS = [{ name: 'increment' }, { name: 'decrement' }]

export function Progress({ player, track }: { player: ReadAloud; track: string }) {
  const share = useStore(player, shareRead)
  const width = useRef(0)
  return (
    <View
      accessible
      role="slider"
      aria-label="朗读进度"
      aria-valuemin={0}
      aria-valuemax={100}
      aria-valuenow={Math.round(share * 100)}
      accessibilityActions={ACTIONS}
      onAccessibilityAction={({ nativeEvent }) =>
        player.seek(share + (nativeEvent.actionName === 'increment' ? STEP : -STEP))
      }
      hitSlop={{ top: 10 }}
      onLayout={({ nativeEvent }) => {
        width.current = nativeEvent.layout.width
      }}
      // A press does not tell its place in a browser; a touch does.
      onStartShouldSetResponder={() => true}
      onResponderRelease={({ nativeEvent }) => player.seek(nativeEvent.locationX / (width.current || 1))}
      style={styles.touch}
    >
      <View style={[styles.track, { backgroundColor: track }]}>
        <View style={[styles.fill, { width: `${share * 100}%` }]} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  touch: { height: 16, paddingTop: 4, cursor: 'pointer' },
  track: { height: 4, borderRadius: 2, overflow: 'hidden', pointerEvents: 'none' },
  fill: { height: 4, borderRadius: 2, backgroundColor: colors.goldDeep },
})
