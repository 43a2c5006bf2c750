import { useState } from 'react'
import { Image, type StyleProp, StyleSheet, Text, TextInput, View, type ViewStyle } from 'react-native'
import { mediaUrl } from '@/api/addresses'
import { BASE_URL } from '@/api/server'
import type { WritingPhoto } from '@/api/writing'
import { Pressable } from '@/components/basic/Pressable'
import { PAPER } from '@/constants/reading'
import { numberOf } from '@/lib/shape'

const LONGEST_CAPTION = 30

export const photoUri = (photo?: WritingPhoto | null): string => mediaUrl(photo?.url) ?? BASE_URL

interface Props {
  photo?: WritingPhoto | null
  /** Of the frame. */
  width: number
  fontFamily?: string
  /** The caption can be typed and the photo taken out. */
  editable?: boolean
  /** No caption can be typed for the moment. */
  frozen?: boolean
  /** With each change. A phone leaves the cursor in the field while a button is pressed, so `onCaption` may never come. */
  onType?: (caption: string) => void
  /** Typing has ended. */
  onCaption?: () => void
  onRemove?: () => void
  style?: StyleProp<ViewStyle>
}

/** A printed photo, taped into a letter a little askew, with one line written under it. */
export function LetterPhoto({ photo, width, fontFamily, editable = false, onRemove, style, ...typing }: Props) {
  if (!photo) return null
  const caption = photo.caption ?? ''
  const inset = Math.max(10, Math.round(width * 0.05))
  const shape = photo.width && photo.height ? photo.height / photo.width : 0.75
  const picture = { width: width - 2 * inset, height: Math.round((width - 2 * inset) * shape) }
  const tape = Math.max(46, Math.round(width * 0.17))
  const overhang = -Math.round(tape * 0.34)
  const tilt = { transform: [{ rotate: `${numberOf(photo.tilt) ?? -2}deg` }] }

  return (
    <View style={[styles.outer, style]}>
      <View style={[styles.print, { width, paddingTop: inset, paddingHorizontal: inset }, tilt]}>
        <Image
          source={{ uri: photoUri(photo) }}
          accessibilityLabel="照片"
          resizeMethod="resize"
          style={[styles.picture, picture]}
        />
        <View style={[styles.foot, { height: inset + (editable ? 44 : 30) }]}>
          {editable ? (
            <CaptionField key={photo.id} caption={caption} fontFamily={fontFamily} {...typing} />
          ) : (
            <Text numberOfLines={1} style={[styles.caption, { fontFamily }]}>
              {caption || ' '}
            </Text>
          )}
        </View>
        <View style={[styles.tape, { width: tape, left: overhang, top: 2 }]} />
        <View style={[styles.tape, { width: tape, right: overhang, bottom: 2 }]} />
      </View>
      {editable && (
        <Pressable accessibilityRole="button" onPress={onRemove} style={styles.remove}>
          <Text style={styles.removeText}>拿掉这张</Text>
        </Pressable>
      )}
    </View>
  )
}

/** The server writes a caption of its own some seconds after the upload: never under the user's fingers. */
function CaptionField({
  caption,
  fontFamily,
  frozen,
  onType,
  onCaption,
}: { caption: string } & Pick<Props, 'fontFamily' | 'frozen' | 'onType' | 'onCaption'>) {
  const [underFingers, setUnderFingers] = useState<string | null>(null)
  return (
    <TextInput
      accessibilityLabel="照片下面的一句话"
      value={underFingers ?? caption}
      placeholder="豆卷帮你起一句"
      placeholderTextColor="#A2957F"
      maxLength={LONGEST_CAPTION}
      returnKeyType="done"
      editable={!frozen}
      onFocus={() => setUnderFingers(caption)}
      onChangeText={(text) => {
        setUnderFingers(text)
        onType?.(text)
      }}
      onBlur={() => {
        setUnderFingers(null)
        onCaption?.()
      }}
      style={[styles.caption, styles.field, { fontFamily }]}
    />
  )
}

const styles = StyleSheet.create({
  outer: { alignSelf: 'center', alignItems: 'center', marginVertical: 18 },
  print: { backgroundColor: '#FFFDF7', boxShadow: '2px 4px 10px rgba(60,40,10,0.22)' },
  picture: { backgroundColor: '#EDE5D3' },
  foot: { justifyContent: 'center' },
  caption: { color: '#6E5B45', fontSize: 15, textAlign: 'center' },
  field: { height: 38, padding: 0, borderBottomWidth: 1, borderBottomColor: PAPER.line },
  tape: {
    position: 'absolute',
    height: 12,
    backgroundColor: 'rgba(214,178,104,0.55)',
    transform: [{ rotate: '-40deg' }],
    pointerEvents: 'none',
  },
  remove: { minHeight: 44, marginTop: 4, paddingHorizontal: 16, justifyContent: 'center' },
  removeText: { color: PAPER.inkSoft, fontSize: 13, textDecorationLine: 'underline' },
})
