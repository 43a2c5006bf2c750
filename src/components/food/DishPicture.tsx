import { useState } from 'react'
import { Image, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import type { MenuItem } from '@/api/menu'
import { BASE_URL } from '@/api/server'
import { food } from '@/constants/foodStyles'
import { dishCoverSource } from '@/services/ordering/dishes'

interface Props {
  item: Pick<MenuItem, 'id' | 'emoji' | 'image' | 'images'>
  /** Sets the size: the picture fills its place from the first moment, so nothing moves when it arrives. */
  style: StyleProp<ViewStyle>
  emojiSize: number
}

/** A dish's cover photo; its emoji on a plate when there is none or it can't be had. */
export function DishPicture({ item, style, emojiSize }: Props) {
  const [failed, setFailed] = useState(false)
  const source = failed ? null : dishCoverSource(item, BASE_URL)
  return (
    <View style={[styles.plate, source !== null && styles.table, style]}>
      {source ? (
        <Image
          source={source}
          resizeMode="cover"
          resizeMethod="resize"
          fadeDuration={120}
          onError={() => setFailed(true)}
          style={styles.photo}
        />
      ) : (
        <Text allowFontScaling={false} style={{ fontSize: emojiSize }}>
          {item.emoji}
        </Text>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  // A photo that ships with the app takes its own size unless told otherwise.
  photo: { position: 'absolute', width: '100%', height: '100%' },
  plate: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden', backgroundColor: food.plate },
  table: { backgroundColor: food.table },
})
