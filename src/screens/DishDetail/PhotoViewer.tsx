import { FlatList, Image, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Pressable } from '@/components/basic/Pressable'
import { useLightStatusBar } from '@/components/basic/useLightStatusBar'
import { ModalWindow } from '@/platform/views/ModalWindow'

interface Props {
  photos: string[]
  /** The photo to begin with. */
  first: number
  onClose: () => void
}

export function PhotoViewer({ photos, first, onClose }: Props) {
  const { width, height } = useWindowDimensions()
  const { top } = useSafeAreaInsets()
  useLightStatusBar()
  return (
    <ModalWindow transparent statusBarTranslucent animationType="fade" onRequestClose={onClose} aria-label="评价照片">
      <View style={styles.ground}>
        <FlatList
          horizontal
          pagingEnabled
          data={photos}
          keyExtractor={(_photo, index) => String(index)}
          initialScrollIndex={first}
          getItemLayout={(_photos, index) => ({ index, length: width, offset: width * index })}
          showsHorizontalScrollIndicator={false}
          renderItem={({ item, index }) => (
            <Pressable
              accessibilityRole="button"
              accessibilityLabel={`第 ${index + 1} 张照片，点一下关闭`}
              onPress={onClose}
            >
              <Image source={{ uri: item }} resizeMode="contain" style={{ width, height }} />
            </Pressable>
          )}
        />
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="关闭"
          onPress={onClose}
          style={[styles.close, { top: top + 10 }]}
        >
          <Text style={styles.cross}>✕</Text>
        </Pressable>
      </View>
    </ModalWindow>
  )
}

const styles = StyleSheet.create({
  ground: { flex: 1, backgroundColor: 'rgba(0,0,0,0.94)' },
  close: {
    position: 'absolute',
    right: 12,
    alignItems: 'center',
    justifyContent: 'center',
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: 'rgba(255,255,255,0.16)',
  },
  cross: { color: '#fff', fontSize: 18, fontWeight: '600' },
})
