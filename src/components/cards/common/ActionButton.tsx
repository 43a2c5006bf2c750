import { StyleSheet, Text } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { packet } from '@/components/promotions/packetStyles'
import { colors } from '@/constants/theme'
import type { Fields } from '@/lib/shape'
import { GO_GREEN } from './cardStyles'
import type { ActionCta, CardProps } from './cta'

const TONES = {
  gold: { ground: colors.gold, ink: colors.white },
  green: { ground: GO_GREEN, ink: '#FFFFFF' },
  red: { ground: packet.red, ink: '#FFFFFF' },
}

interface Props extends Partial<CardProps> {
  intent: ActionCta | null
  tone?: keyof typeof TONES
  /** What the button of a red packet claims. */
  promo?: Fields
}

function pressOf(intent: ActionCta, { promo = {}, action = {}, ...on }: Props): (() => void) | undefined {
  const { onSendText, onNavigate, onClaimPromo, onOpenPromo } = on
  switch (intent.kind) {
    case 'reply':
      // What the button says the user has seen.
      return onSendText && (() => onSendText(intent.text, { handedOver: intent.text !== intent.label }))
    case 'navigate':
      return onNavigate && (() => onNavigate(intent.route, intent.params))
    case 'claim':
      return onClaimPromo && (() => onClaimPromo(promo, action))
    case 'open_promo':
      return onOpenPromo && (() => onOpenPromo(action))
  }
}

/** A card's button. Where nothing would come of a press, there is none. */
export function ActionButton(props: Props) {
  const { intent, tone = 'gold' } = props
  const press = intent && pressOf(intent, props)
  if (!intent || !press) return null
  const { ground, ink } = TONES[tone]
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={intent.label}
      onPress={press}
      style={({ pressed }) => [styles.button, { backgroundColor: ground }, pressed && styles.pressed]}
    >
      <Text style={[styles.label, { color: ink }]}>{intent.label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  button: { justifyContent: 'center', minHeight: 42, paddingHorizontal: 14, paddingVertical: 8, borderRadius: 21 },
  pressed: { opacity: 0.75 },
  label: { fontSize: 15, lineHeight: 20, fontWeight: '700', textAlign: 'center' },
})
