import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'

export const AI_GEN_TEXT = '本内容由AI生成'
export const AI_GEN_VOICE_TEXT = '本内容由AI生成 · 语音为AI合成'

interface Props {
  /** The content is also spoken by a synthetic voice. */
  voice?: boolean
  text?: string
  /** For dark grounds. */
  dark?: boolean
  /** Laid over a picture's lower left corner; goes with `dark`. */
  overlay?: boolean
  style?: StyleProp<ViewStyle>
}

/** The label under everything that the AI wrote or spoke. */
export function AiGenLabel({ voice = false, text, dark = false, overlay = false, style }: Props) {
  const label = text || (voice ? AI_GEN_VOICE_TEXT : AI_GEN_TEXT)
  return (
    <View
      accessible
      accessibilityLabel={label}
      style={[styles.capsule, dark && styles.capsuleDark, overlay && styles.overlay, style]}
    >
      <View style={[styles.badge, dark && styles.badgeDark]}>
        <Text style={[styles.badgeText, dark && styles.badgeTextDark]}>AI</Text>
      </View>
      <Text style={[styles.label, dark && styles.labelDark]}>{label}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  capsule: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'flex-start',
    gap: 5,
    marginTop: 6,
    paddingVertical: 3,
    paddingLeft: 4,
    paddingRight: 8,
    borderRadius: 999,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: 'rgba(47,74,53,0.28)',
    backgroundColor: 'rgba(47,74,53,0.07)',
  },
  capsuleDark: { borderColor: 'rgba(255,255,255,0.28)', backgroundColor: 'rgba(255,255,255,0.10)' },
  overlay: { position: 'absolute', left: 6, bottom: 6, marginTop: 0, backgroundColor: 'rgba(0,0,0,0.55)' },
  badge: { borderRadius: 999, paddingHorizontal: 5, paddingVertical: 1, backgroundColor: '#2F4A35' },
  badgeDark: { backgroundColor: '#E3B866' },
  badgeText: { color: '#FFFFFF', fontSize: 10, fontWeight: '800' },
  badgeTextDark: { color: '#1B241E' },
  label: { color: '#2F4A35', fontSize: 12, fontWeight: '600', flexShrink: 1 },
  labelDark: { color: '#F2EADB' },
})
