import { createContext, type ReactNode, useContext, useEffect, useId, useRef } from 'react'
import { ScrollView, StyleSheet, Text, type TextProps } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { createStore, useStore } from '@/lib/store'
import { ModalWindow } from '@/platform/views/ModalWindow'
import { KeyboardSafeView } from './KeyboardSafeView'
import { Pressable, useMeant } from './Pressable'

interface Props {
  visible: boolean
  /** The system's back action; without it the card stays until one of its buttons closes it. */
  onBack?: () => void
  /** The name of a card that has no `CardTitle`. */
  label?: string
  /** Shows the card above an open sheet, for a question about a press in it. Others wait for the sheet to close. */
  above?: boolean
  children: ReactNode
}

/** Not in the style sheet below: the page's own rule for focus would win over it. */
export const NO_RING = { outlineWidth: 0 }

/** A card is named by its title. */
const TitleId = createContext<string | undefined>(undefined)

/** A card in the middle of the dimmed app: the shape of every question that the app itself asks. */
export function DimmedCard({ visible, onBack, label, above, children }: Props) {
  const insets = useSafeAreaInsets()
  const titleId = useId()
  // The card keeps its content while it fades out.
  const shown = useRef(children)
  if (visible) shown.current = children
  return (
    <ModalWindow
      transparent
      statusBarTranslucent
      animationType="fade"
      visible={visible}
      above={above}
      onRequestClose={onBack}
      aria-label={label}
      aria-labelledby={label ? undefined : titleId}
    >
      <KeyboardSafeView
        style={[styles.dim, { paddingTop: insets.top + 16 }]}
        safeBottom
        pointerEvents={visible ? 'auto' : 'none'}
      >
        <ScrollView
          // A browser moves the focus into the dialog: to the card, not to its first answer.
          tabIndex={-1}
          style={[styles.card, NO_RING]}
          contentContainerStyle={styles.content}
          keyboardShouldPersistTaps="handled"
          bounces={false}
        >
          <TitleId value={titleId}>{shown.current}</TitleId>
        </ScrollView>
      </KeyboardSafeView>
    </ModalWindow>
  )
}

export function CardTitle(props: TextProps) {
  return (
    <Text accessibilityRole="header" nativeID={useContext(TitleId)} {...props} style={[styles.title, props.style]} />
  )
}

export function CardText(props: TextProps) {
  return <Text {...props} style={[styles.text, props.style]} />
}

interface LinkProps extends TextProps {
  label: string
  onPress: () => void
}

/** A button among the card's words. */
export function CardLink({ label, onPress, style, ...props }: LinkProps) {
  return (
    <Text accessibilityRole="link" {...props} style={[styles.link, style]} onPress={useMeant(onPress)}>
      {label}
    </Text>
  )
}

interface ButtonProps {
  label: string
  onPress: () => void
  /** A plain text button, for the way out. */
  quiet?: boolean
  disabled?: boolean
}

export function CardButton({ label, onPress, quiet = false, disabled = false }: ButtonProps) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [
        styles.button,
        quiet ? styles.quiet : styles.main,
        (pressed || disabled) && styles.faded,
      ]}
    >
      <Text style={[styles.buttonText, quiet && styles.quietText]}>{label}</Text>
    </Pressable>
  )
}

const waiting = createStore<string[]>([])

/**
 * Lets the app's own questions show one after another, in the order in which they came up, so that
 * none appears under a finger that is about to answer another. True when it is this one's turn.
 */
export function useTurn(wanted: boolean): boolean {
  const id = useId()
  const [first] = useStore(waiting)
  useEffect(() => {
    if (!wanted) return
    waiting.update((ids) => [...ids, id])
    return () => waiting.update((ids) => ids.filter((other) => other !== id))
  }, [wanted, id])
  return wanted && first === id
}

const styles = StyleSheet.create({
  dim: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: 24,
    backgroundColor: 'rgba(10,31,21,0.55)',
  },
  card: {
    flexGrow: 0,
    width: '100%',
    maxWidth: 360,
    marginBottom: 16,
    borderRadius: radii.xl,
    backgroundColor: colors.panel,
  },
  content: { padding: 24, paddingBottom: 16, gap: 12 },
  title: { color: colors.white, fontSize: 21, lineHeight: 28, fontWeight: '800', textAlign: 'center' },
  text: { color: colors.muted, fontSize: 15, lineHeight: 23 },
  link: { color: food.goldInk, fontSize: 15, fontWeight: '600' },
  button: {
    minHeight: 48,
    paddingHorizontal: 16,
    borderRadius: radii.md,
    alignItems: 'center',
    justifyContent: 'center',
  },
  main: { backgroundColor: colors.gold, marginTop: 4 },
  quiet: { minHeight: 44 },
  faded: { opacity: 0.6 },
  buttonText: { color: colors.white, fontSize: 17, fontWeight: '700', textAlign: 'center' },
  quietText: { color: colors.muted, fontSize: 15, fontWeight: '500' },
})
