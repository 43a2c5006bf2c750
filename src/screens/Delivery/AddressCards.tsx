/*
 * Draws the saved address book as cards, each with a wide area that picks the entry and a small
 * cross that removes it. No state is kept here: the caller owns both the book and the address in
 * the form, and a press only hands the entry back through a callback. The marked card follows from
 * comparing the two on each render.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { colors, radii } from '@/constants/theme'
import type { AddressBookEntry } from '@/services/ordering/addressBook'

interface Props {
  book: AddressBookEntry[]
  /** The address in the form. */
  address: string
  onPick: (entry: AddressBookEntry) => void
  onRemove: (entry: AddressBookEntry) => void
}

/** The places that food was brought to before. */
export function AddressCards({ book, address, onPick, onRemove }: Props) {
  // The array has no wrapper, so the cards become children of the caller's scroll content, whose
  // gap sets them apart. An empty book draws nothing.
  return book.map((entry) => {
    // The texts must be equal to the character, so editing the address field takes the mark off
    // the picked card.
    const chosen = entry.address === address
    // Without a name, the phone 13812345678 gives "收货人 · 13812345678"; without a phone the dot
    // goes too. When both are empty the line below isn't drawn.
    const who = [entry.contact || '收货人', entry.phone].filter(Boolean).join(' · ')
    return (
      <View key={`${entry.phone} ${entry.address}`} style={[styles.card, chosen && styles.chosen]}>
        <Pressable
          accessibilityRole="radio"
          aria-checked={chosen}
          onPress={() => onPick(entry)}
          style={({ pressed }) => [styles.entry, pressed && styles.pressed]}
        >
          <View style={styles.texts}>
            {(entry.contact || entry.phone) !== '' && <Text style={styles.who}>{who}</Text>}
            <Text numberOfLines={2} style={styles.address}>
              {entry.address}
            </Text>
          </View>
          {chosen && <Text style={styles.check}>✓</Text>}
        </Pressable>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel={`删掉 ${entry.address}`}
          hitSlop={10}
          onPress={() => onRemove(entry)}
          style={({ pressed }) => [styles.remove, pressed && styles.pressed]}
        >
          <Text style={styles.cross}>✕</Text>
        </Pressable>
      </View>
    )
  })
}

const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    borderWidth: 1.5,
    borderColor: 'transparent',
    borderRadius: radii.lg,
    backgroundColor: colors.panel,
  },
  chosen: { borderColor: colors.gold },
  entry: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10, minHeight: 52, padding: 11, paddingRight: 4 },
  pressed: { opacity: 0.6 },
  texts: { flex: 1, gap: 3 },
  who: { color: colors.muted, fontSize: 13, lineHeight: 18 },
  address: { color: colors.white, fontSize: 15, lineHeight: 21 },
  check: {
    width: 24,
    height: 24,
    borderRadius: 12,
    overflow: 'hidden',
    backgroundColor: colors.gold,
    color: colors.white,
    fontSize: 14,
    lineHeight: 24,
    fontWeight: '700',
    textAlign: 'center',
  },
  remove: { alignItems: 'center', justifyContent: 'center', width: 44, height: 44 },
  cross: { color: colors.muted, fontSize: 15 },
})
