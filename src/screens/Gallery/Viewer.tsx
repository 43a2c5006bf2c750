import { Image, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { GalleryItem } from '@/api/gallery'
import type { MenuItem } from '@/api/menu'
import { Pressable } from '@/components/basic/Pressable'
import { useLightStatusBar } from '@/components/basic/useLightStatusBar'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { dark } from '@/constants/theme'
import { Film } from '@/platform/views/Film'
import { ModalWindow } from '@/platform/views/ModalWindow'
import { addressOf } from './gallery'

interface Props {
  item: GalleryItem
  /** The dish that it shows, if that is on the menu. */
  dish: MenuItem | undefined
  sharing: boolean
  onShare: () => void
  onDish: (dish: MenuItem) => void
  onClose: () => void
}

/** One picture or film over the whole screen. */
export function Viewer({ item, dish, sharing, onShare, onDish, onClose }: Props) {
  const { top, bottom } = useSafeAreaInsets()
  const shown = useScreenShown()
  useLightStatusBar()
  const uri = addressOf(item)
  return (
    <ModalWindow
      transparent
      statusBarTranslucent
      animationType="fade"
      visible={shown}
      onRequestClose={onClose}
      aria-label={item.title || item.file}
    >
      <View style={[styles.backdrop, { paddingTop: top + 8, paddingBottom: bottom + 24 }]}>
        <Pressable accessibilityRole="button" accessibilityLabel="关闭" onPress={onClose} style={styles.close}>
          <Text style={styles.cross}>✕</Text>
        </Pressable>
        <View style={styles.stage}>
          {item.type === 'image' && <Image source={{ uri }} resizeMode="contain" style={styles.media} />}
          {item.type === 'video' && <Film source={uri} loop controls fit="contain" style={styles.media} />}
        </View>
        <Text style={styles.caption}>{item.title}</Text>
        <View style={styles.buttons}>
          <Pressable
            accessibilityRole="button"
            disabled={sharing}
            onPress={onShare}
            style={({ pressed }) => [styles.button, (pressed || sharing) && styles.faded]}
          >
            <Text style={styles.label}>{sharing ? '准备中…' : '🔗 分享图片/视频'}</Text>
          </Pressable>
          {dish && (
            <Pressable
              accessibilityRole="button"
              onPress={() => onDish(dish)}
              style={({ pressed }) => [styles.button, styles.filled, pressed && styles.faded]}
            >
              <Text style={[styles.label, styles.onFilled]}>想吃这个 →</Text>
            </Pressable>
          )}
        </View>
      </View>
    </ModalWindow>
  )
}

const styles = StyleSheet.create({
  backdrop: { flex: 1, backgroundColor: '#040A07' },
  close: { alignSelf: 'flex-end', alignItems: 'center', justifyContent: 'center', width: 48, height: 48, right: 8 },
  cross: { color: dark.white, fontSize: 22 },
  stage: { flex: 1 },
  media: { position: 'absolute', width: '100%', height: '100%' },
  caption: { margin: 16, color: dark.white, fontSize: 16, lineHeight: 24, textAlign: 'center' },
  buttons: { flexDirection: 'row', gap: 12, paddingHorizontal: 16 },
  button: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 48,
    paddingHorizontal: 8,
    borderWidth: 1,
    borderColor: dark.gold,
    borderRadius: 24,
  },
  filled: { backgroundColor: dark.gold },
  faded: { opacity: 0.6 },
  label: { color: dark.gold, fontSize: 15, fontWeight: '700', textAlign: 'center' },
  onFilled: { color: dark.darkBg },
})
