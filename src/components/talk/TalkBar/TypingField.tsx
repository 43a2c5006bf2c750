import type { Ref } from 'react'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { NIGHT, PAPER } from '@/constants/reading'
import { NIGHT_KEY } from './barStyles'

interface Props {
  field: Ref<TextInput>
  text: string
  placeholder: string
  autoFocus: boolean
  night: boolean
  onChange: (text: string) => void
  onSend: () => void
  /** Into the field or out of it. */
  onFocusMoved: () => void
}

export function TypingField({ field, text, placeholder, autoFocus, night, onChange, onSend, onFocusMoved }: Props) {
  const paper = night ? NIGHT : PAPER
  return (
    <View style={[styles.pill, { backgroundColor: paper.bg, borderColor: paper.line }]}>
      <View style={styles.line}>
        {/* A field's own placeholder gets no ellipsis: a long one is cut through a character, or wraps. */}
        {text === '' && (
          <Text aria-hidden numberOfLines={1} style={[styles.placeholder, { color: paper.inkSoft }]}>
            {placeholder}
          </Text>
        )}
        <TextInput
          ref={field}
          value={text}
          onChangeText={onChange}
          accessibilityLabel={placeholder}
          autoFocus={autoFocus}
          onFocus={onFocusMoved}
          onBlur={onFocusMoved}
          returnKeyType="send"
          submitBehavior="submit"
          // In a browser the field knows only this older name for `submitBehavior`.
          blurOnSubmit={false}
          onSubmitEditing={onSend}
          style={[styles.field, { color: paper.ink }]}
        />
      </View>
      <Pressable
        accessibilityRole="button"
        style={({ pressed }) => [
          styles.send,
          { backgroundColor: night ? NIGHT_KEY : paper.ink },
          pressed && styles.pressed,
        ]}
        onPress={onSend}
      >
        <Text style={[styles.sendText, { color: paper.bg }]}>好</Text>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  pill: {
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    minHeight: 52,
    paddingLeft: 16,
    paddingRight: 5,
    borderRadius: 26,
    borderWidth: 1,
  },
  line: { flex: 1, height: 50, justifyContent: 'center' },
  placeholder: { fontSize: 16 },
  field: { position: 'absolute', width: '100%', height: '100%', padding: 0, fontSize: 16 },
  send: {
    minWidth: 52,
    height: 42,
    borderRadius: 21,
    alignItems: 'center',
    justifyContent: 'center',
  },
  sendText: { fontSize: 16, fontWeight: '700' },
  pressed: { opacity: 0.6 },
})
