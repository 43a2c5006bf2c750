import { type ReactNode, useState } from 'react'
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native'
import { petText } from '@/companion/mascot/activity'
import type { IconName } from '@/components/basic/Icon'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { Pressable } from '@/components/basic/Pressable'
import { WorkButton } from '@/components/talk/WorkButton'
import { radii } from '@/constants/theme'
import { workshop } from '@/constants/workshopStyles'
import { keyboards } from '@/platform/keyboards'

interface Props {
  heading: string
  /** At the heading's right. */
  aside?: string
  lead: string
  placeholder: string
  examples?: readonly string[]
  icon: IconName
  /** The phone's own answer, or empty. */
  care: string
  /** The text that is there at first. */
  draft: string
  onRun: (input: string) => void
  /** Below the button. */
  children: ReactNode
}

/** Where the paragraph is written. */
export function WriteView({
  heading,
  aside,
  lead,
  placeholder,
  examples = [],
  icon,
  care,
  draft,
  onRun,
  children,
}: Props) {
  const [input, setInput] = useState(draft)
  const run = () => {
    keyboards.dismiss()
    onRun(input)
  }

  return (
    <KeyboardSafeView safeBottom>
      <ScrollView contentContainerStyle={styles.page} keyboardShouldPersistTaps="handled">
        <View style={styles.head}>
          <Text accessibilityRole="header" style={styles.heading}>
            {heading}
          </Text>
          {aside ? <Text style={styles.aside}>{aside}</Text> : null}
        </View>
        <Text style={styles.lead}>{petText(lead)}</Text>
        <TextInput
          multiline
          accessibilityLabel="想怎么改豆卷"
          placeholder={placeholder}
          placeholderTextColor={workshop.dim}
          value={input}
          onChangeText={setInput}
          style={styles.input}
        />
        {care ? (
          <Text accessibilityRole="alert" aria-live="assertive" style={styles.care}>
            {petText(care)}
          </Text>
        ) : (
          examples.map((example) => (
            <Pressable
              key={example}
              accessibilityRole="button"
              onPress={() => setInput(example)}
              style={({ pressed }) => [styles.chip, pressed && styles.pressed]}
            >
              <Text numberOfLines={1} style={styles.chipText}>
                {example}
              </Text>
            </Pressable>
          ))
        )}
        <View style={styles.run}>
          <WorkButton kind="main" icon={icon} label="重写我的豆卷" disabled={!input.trim()} onPress={run} />
        </View>
        {children}
      </ScrollView>
    </KeyboardSafeView>
  )
}

const styles = StyleSheet.create({
  page: { gap: 8, padding: 16, paddingBottom: 32 },
  head: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'baseline', justifyContent: 'space-between' },
  heading: { color: workshop.ink, fontSize: 21, lineHeight: 30, fontWeight: '800' },
  aside: { color: workshop.gold, fontSize: 13, fontWeight: '600' },
  lead: { color: workshop.dim, fontSize: 13.5, lineHeight: 21 },
  input: {
    minHeight: 116,
    marginVertical: 4,
    padding: 14,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: workshop.line,
    backgroundColor: workshop.terminal,
    color: workshop.ink,
    fontSize: 16,
    lineHeight: 24,
    textAlignVertical: 'top',
  },
  care: {
    padding: 16,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: workshop.gold,
    backgroundColor: workshop.panel,
    color: workshop.ink,
    fontSize: 16,
    lineHeight: 26,
  },
  chip: {
    alignSelf: 'flex-start',
    maxWidth: '100%',
    justifyContent: 'center',
    minHeight: 36,
    paddingHorizontal: 12,
    borderRadius: 18,
    backgroundColor: workshop.panel,
  },
  chipText: { color: workshop.green, fontSize: 13 },
  pressed: { opacity: 0.6 },
  run: { marginVertical: 6 },
})
