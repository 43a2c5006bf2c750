import type { ReactNode } from 'react'
import { type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { petText } from '@/companion/mascot/activity'
import { describeRecipe, triggersOf } from '@/companion/skills/recipe'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'

interface ButtonProps {
  label: string
  /** "link" and "danger" are words alone. */
  kind?: 'main' | 'plain' | 'link' | 'danger'
  /** Its request is on its way. */
  busy?: boolean
  onPress(): void
  style?: StyleProp<ViewStyle>
}

const INKS = { main: food.onBasket, plain: food.basket, link: food.basket, danger: colors.danger }

export function SmallButton({ label, kind = 'link', busy = false, onPress, style }: ButtonProps) {
  return (
    <Pressable
      role="button"
      aria-busy={busy}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        (kind === 'main' || kind === 'plain') && [styles.pill, styles[kind]],
        kind === 'link' && styles.link,
        (pressed || busy) && shared.faded,
        style,
      ]}
    >
      <Text style={[styles.label, { color: INKS[kind] }]}>{label}</Text>
    </Pressable>
  )
}

/** A skill, mine or from the square: what to say, what then happens, and a row of things to do with it. */
export function RecipeCard({ recipe, aside, children }: { recipe: unknown; aside: string; children: ReactNode }) {
  const triggers = triggersOf(recipe)
    .map((trigger) => `『${trigger}』`)
    .join('')
  return (
    <View role="group" aria-label={triggers} style={[shared.card, styles.recipe]}>
      <View style={styles.head}>
        <Text style={[shared.title, styles.triggers]}>{triggers}</Text>
        <Text numberOfLines={1} style={[shared.note, styles.aside]}>
          {aside}
        </Text>
      </View>
      <Text style={shared.text}>{petText(describeRecipe(recipe))}</Text>
      <View style={styles.deeds}>{children}</View>
    </View>
  )
}

export const shared = StyleSheet.create({
  card: { backgroundColor: colors.panel, borderRadius: radii.lg, padding: 16, gap: 10 },
  title: { color: colors.white, fontSize: 17, lineHeight: 24, fontWeight: '700' },
  text: { color: colors.muted, fontSize: 14, lineHeight: 21 },
  note: { color: colors.fog, fontSize: 12, lineHeight: 18 },
  faded: { opacity: 0.55 },
})

const styles = StyleSheet.create({
  button: { minHeight: 44, minWidth: 44, alignItems: 'center', justifyContent: 'center' },
  pill: { paddingHorizontal: 14, borderRadius: 22 },
  link: { paddingRight: 12 },
  main: { backgroundColor: food.basket },
  plain: { backgroundColor: colors.panelSoft },
  label: { fontSize: 14, fontWeight: '700' },
  recipe: { gap: 4, paddingBottom: 10 },
  head: { flexDirection: 'row', gap: 8 },
  triggers: { flex: 1 },
  aside: { maxWidth: '35%', lineHeight: 24 },
  deeds: { flexDirection: 'row', alignItems: 'center', flexWrap: 'wrap', columnGap: 8, marginTop: 4 },
})
