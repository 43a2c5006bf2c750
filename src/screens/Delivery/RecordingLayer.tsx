/*
 * Shows what letting go of the talk button will do: fill the form, or drop the recording. The one
 * flag from the caller switches colours, sizes and words together, so the bubble, the cross and
 * the foot can't disagree. It holds no state and takes no touches; the finger stays with the
 * button underneath.
 */
import { StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { RecWave } from '@/components/talk/RecWave'
import { colors, dark } from '@/constants/theme'

/**
 * The red style stands behind the base style in each array, since the later entry wins. It sets a
 * text colour as well because the cross is a Text.
 */
const RED = '#C8452F'

/** Lies over the screen while the finger holds the talk button; touches go through to it. */
export function RecordingLayer({ cancelling }: { cancelling: boolean }) {
  // The foot keeps its height of 140 and the inset comes out of it: with 34 at the bottom, the
  // words are centred in the upper 106.
  const insets = useSafeAreaInsets()
  return (
    <View style={[StyleSheet.absoluteFill, styles.layer]}>
      <View style={styles.middle}>
        <View style={[styles.bubble, cancelling && styles.red]}>
          <RecWave color={cancelling ? '#FFFFFF' : dark.darkGreen} />
          <View style={[styles.tail, cancelling && styles.red]} />
        </View>
      </View>
      <View style={styles.target}>
        <Text style={[styles.cross, cancelling && styles.red, cancelling && styles.crossNear]}>✕</Text>
        <Text style={styles.cancel}>取消</Text>
      </View>
      <View style={[styles.foot, { paddingBottom: insets.bottom }]}>
        <View style={[styles.arc, cancelling && styles.arcLeft]} />
        <Text accessibilityLiveRegion="polite" style={[styles.release, cancelling && styles.releaseLeft]}>
          {cancelling ? '松开手指 取消' : '松开 岚禾自动填'}
        </Text>
      </View>
    </View>
  )
}

/**
 * The arc is centred because -75% plus half of 250% is 50%. On a screen 400 wide it is a circle of
 * radius 500, whose edge lies about 42 lower at the sides than in the middle; the layer's hidden
 * overflow cuts off the rest.
 */
const styles = StyleSheet.create({
  layer: { overflow: 'hidden', backgroundColor: 'rgba(6,21,13,0.82)', pointerEvents: 'none' },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  bubble: { paddingHorizontal: 36, paddingVertical: 18, borderRadius: 20, backgroundColor: colors.gold },
  tail: {
    position: 'absolute',
    bottom: -7,
    alignSelf: 'center',
    width: 16,
    height: 16,
    borderRadius: 3,
    backgroundColor: colors.gold,
    transform: [{ rotate: '45deg' }],
  },
  red: { backgroundColor: RED, color: '#FFFFFF' },
  target: { alignSelf: 'flex-start', alignItems: 'center', gap: 6, marginLeft: 32, marginBottom: 20 },
  cross: {
    width: 64,
    height: 64,
    borderRadius: 32,
    overflow: 'hidden',
    backgroundColor: 'rgba(255,255,255,0.16)',
    color: dark.white,
    fontSize: 24,
    lineHeight: 64,
    textAlign: 'center',
  },
  crossNear: { transform: [{ scale: 1.12 }] },
  cancel: { color: dark.white, fontSize: 14 },
  foot: { alignItems: 'center', justifyContent: 'center', height: 140 },
  /** The top of a circle far wider than the screen. */
  arc: {
    position: 'absolute',
    top: 0,
    left: '-75%',
    width: '250%',
    aspectRatio: 1,
    borderRadius: 9999,
    backgroundColor: colors.gold,
  },
  arcLeft: { backgroundColor: dark.panelSoft },
  release: { color: colors.white, fontSize: 17, fontWeight: '700' },
  releaseLeft: { color: dark.white },
})
