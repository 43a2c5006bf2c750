import { Pressable, StyleSheet, Text, TextInput, View } from 'react-native'
import { PAPER } from '@/constants/reading'

interface Props {
  text: string
  placeholder: string
  autoFocus: boolean
  onChange: (text: string) => void
  onSend: () => void
}

export function TypingField({ text, placeholder, autoFocus, onChange, onSend }: Props) {
  return (
    <View style={styles.pill}>
      <View style={styles.line}>
        {/* A field's own placeholder gets no ellipsis: a long one is cut through a character, or wraps. */}
        {text === '' && (
          <Text aria-hidden numberOfLines={1} style={styles.placeholder}>
            {placeholder}
          </Text>
        )}
        <TextInput
          value={text}
          onChangeText={onChange}
          accessibilityLabel={placeholder}
          autoFocus={autoFocus}
          returnKeyType="send"
          submitBehavior="submit"
          // The browser's field knows only this older word for the same.
          blurOnSubmit={false}
          onSubmitEditing={onSend}
          // Not in the style sheet: the page's own rule for focus would win and frame half of the pill.
          style={[styles.field, { outlineWidth: 0 }]}
        />
      </View>
      <Pressable
        accessibilityRole="button"
        style={({ pressed }) => [styles.send, pressed && styles.pressed]}
        onPress={onSend}
      >
        <Text style={styles.sendText}>好</Text>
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
    borderColor: PAPER.line,
    backgroundColor: PAPER.bg,
  },
  line: { flex: 1, height: 50, justifyContent: 'center' },
  placeholder: { fontSize: 16, color: PAPER.inkSoft },
  field: { position: 'absolute', width: '100%', height: '100%', padding: 0, fontSize: 16, color: PAPER.ink },
  send: {
    minWidth: 52,
    height: 42,
    borderRadius: 21,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: PAPER.ink,
  },
  sendText: { color: PAPER.bg, fontSize: 16, fontWeight: '700' },
  pressed: { opacity: 0.6 },
})
