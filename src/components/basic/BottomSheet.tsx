import { type ReactNode, useEffect } from 'react'
import { Animated, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { colors, radii } from '@/constants/theme'
import { ModalWindow } from '@/platform/views/ModalWindow'
import { to, useAnimatedValue } from './animation'
import { KeyboardSafeView } from './KeyboardSafeView'
import { Pressable } from './Pressable'
import { useScreenShown } from './useScreenShown'

interface Props {
  visible: boolean
  /** Called for a press beside the sheet and for the system's back action. */
  onClose: () => void
  /** The sheet's name for a screen reader. */
  label?: string
  /** What a screen reader calls the ground beside the sheet. */
  closeLabel?: string
  children: ReactNode
  style?: StyleProp<ViewStyle>
}

/** A sheet that rises from the lower edge over the dimmed screen. It waits while another screen covers its own. */
export function BottomSheet({ visible: wanted, onClose, label, closeLabel = '关闭', children, style }: Props) {
  const visible = useScreenShown() && wanted
  const insets = useSafeAreaInsets()
  const rise = useAnimatedValue()

  useEffect(() => {
    if (!visible) return
    rise.setValue(0)
    to(rise, 1, 220).start()
  }, [visible, rise])

  const translateY = rise.interpolate({ inputRange: [0, 1], outputRange: [320, 0] })
  return (
    <ModalWindow
      transparent
      statusBarTranslucent
      animationType="fade"
      visible={visible}
      onRequestClose={onClose}
      aria-label={label}
    >
      <KeyboardSafeView style={[styles.dim, { paddingTop: insets.top + 24 }]}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={closeLabel}
          style={StyleSheet.absoluteFill}
          onPress={onClose}
        />
        <Animated.View
          style={[styles.sheet, { paddingBottom: insets.bottom + 16, transform: [{ translateY }] }, style]}
        >
          <View style={styles.handle} />
          {children}
        </Animated.View>
      </KeyboardSafeView>
    </ModalWindow>
  )
}

const styles = StyleSheet.create({
  dim: { justifyContent: 'flex-end', backgroundColor: 'rgba(10,31,21,0.45)' },
  sheet: {
    maxHeight: '100%',
    paddingHorizontal: 20,
    paddingTop: 10,
    borderTopLeftRadius: radii.xl,
    borderTopRightRadius: radii.xl,
    backgroundColor: colors.panel,
  },
  handle: {
    alignSelf: 'center',
    width: 36,
    height: 4,
    marginBottom: 12,
    borderRadius: 2,
    backgroundColor: colors.line,
  },
})
