/*
 * Draws a panel that slides over the home chat, with a dark mask that closes it on a touch. One
 * animated value, `open`, drives both the mask's opacity and the panel's place. `visible` is what
 * the parent wants, while `mounted` keeps the panel drawn until the closing slide has ended.
 */
import { useEffect, useState } from 'react'
import { Animated, Dimensions, Easing, StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { to, useAnimatedValue } from '@/components/basic/animation'
import { Pressable } from '@/components/basic/Pressable'
import { useBack } from '@/components/basic/useBack'
import { colors } from '@/constants/theme'
import { type DineModeView, type DrawerProps, Entries } from './Entries'

export type { DineModeView }

const IN_MS = 220
const OUT_MS = 180
const WIDEST = 300

/** The home chat's other places, sliding in from the left. Lay it last into the screen: it covers its parent. */
export function ChatHomeDrawer<Mode extends DineModeView>(props: DrawerProps<Mode>) {
  const { visible, onClose } = props
  const insets = useSafeAreaInsets()
  // Four fifths of the window, at most 300: a window 360 wide gives 288, one 400 wide gives 300
  // instead of 320. It is measured once, at the first render.
  const [width] = useState(() => Math.min(WIDEST, Math.round(Dimensions.get('window').width * 0.8)))
  const [mounted, setMounted] = useState(visible)
  // Set while rendering, so React renders again at once and the drawer is there for the slide to
  // begin.
  if (visible && !mounted) setMounted(true)
  const open = useAnimatedValue()
  useBack(visible, onClose)

  // Each slide begins where the last one stands, so a change of mind turns it round.
  useEffect(() => {
    if (!mounted) return
    const slide = visible ? to(open, 1, IN_MS, Easing.out(Easing.cubic)) : to(open, 0, OUT_MS, Easing.in(Easing.cubic))
    // A slide that was stopped reports `finished` as false, so closing that is turned round midway
    // does not unmount the drawer.
    slide.start(({ finished }) => finished && setMounted(visible))
    return () => slide.stop()
  }, [visible, mounted, open])

  if (!mounted) return null
  const translateX = open.interpolate({ inputRange: [0, 1], outputRange: [-width, 0] })
  // While it slides out, the layer lets touches through to the chat beneath and is no longer modal
  // for screen readers.
  return (
    <Animated.View accessibilityViewIsModal={visible} style={[styles.layer, !visible && styles.leaving]}>
      <Animated.View style={[styles.mask, { opacity: open }]}>
        <Pressable accessibilityRole="button" accessibilityLabel="收起菜单" style={styles.fill} onPress={onClose} />
      </Animated.View>
      <Animated.View
        style={[
          styles.pane,
          { width, paddingTop: insets.top, paddingBottom: insets.bottom, transform: [{ translateX }] },
        ]}
      >
        <Entries {...props} />
      </Animated.View>
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', inset: 0, zIndex: 50, overflow: 'hidden' },
  leaving: { pointerEvents: 'none' },
  mask: { position: 'absolute', inset: 0, backgroundColor: 'rgba(10,31,21,0.45)' },
  fill: { flex: 1 },
  pane: { flex: 1, backgroundColor: colors.panel },
})
