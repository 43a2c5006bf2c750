import { useState } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import { BASE_URL } from '@/api/server'
import { withCall } from '@/companion/mascot/callForm'
import { tapBlock, visibleChoices } from '@/companion/safety/dairyGuard'
import { Pressable } from '@/components/basic/Pressable'
import { DishPicture } from '@/components/food/DishPicture'
import { PriceTag } from '@/components/food/PriceTag'
import { colors, radii } from '@/constants/theme'
import { fieldsOf, isFields } from '@/lib/shape'
import { cardStyles, QUIET_INK, WARNING_INK } from '../common/cardStyles'
import { cardText } from '../common/cardText'
import type { CardProps } from '../common/cta'
import { type Choice, choiceOf } from './ordering'

/** Dishes to choose from. A choice goes back to the companion as the user's own words. */
export function CatalogChoices({ action, onSendText }: CardProps) {
  const [refusal, setRefusal] = useState('')
  const payload = fieldsOf(action.payload)
  const items = visibleChoices(payload).filter(isFields)
  // The refusal stays readable when the refused dish was the last one on the card.
  if (!items.length && !refusal) return null
  const prompt = cardText(payload.prompt)
  return (
    <View style={[cardStyles.frame, cardStyles.soft, styles.card]}>
      <View style={styles.head}>
        <Text style={cardStyles.title}>{cardText(payload.title) || '挑一个喜欢的'}</Text>
        {prompt !== '' && <Text style={cardStyles.note}>{prompt}</Text>}
      </View>
      <View style={styles.tiles}>
        {items.map((item, index) => {
          const choice = choiceOf(item, BASE_URL)
          // The allergy may have come up since this card was drawn.
          const choose = () => {
            const line = tapBlock(item)
            if (line) setRefusal(withCall(line))
            else onSendText?.(choice.reply, { handedOver: true })
          }
          // biome-ignore lint/suspicious/noArrayIndexKey: a reply may name a dish twice, or none by its id
          return <Tile key={`${choice.id}-${index}`} choice={choice} alone={items.length === 1} onPress={choose} />
        })}
      </View>
      {refusal !== '' && (
        <Text accessibilityRole="alert" style={[cardStyles.note, styles.head, styles.warning]}>
          {refusal}
        </Text>
      )}
    </View>
  )
}

function Tile({ choice, alone, onPress }: { choice: Choice; alone: boolean; onPress: () => void }) {
  const { id, name, emoji, address, photoKey, price, priceText, description, ingredients, warning } = choice
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={`选择${name}`}
      onPress={onPress}
      style={({ pressed }) => [styles.tile, alone && styles.alone, pressed && styles.pressed]}
    >
      <View>
        {/* The plate shows while a photo is on its way, and stays when none comes. */}
        <DishPicture item={{ id: address ? '' : photoKey, emoji }} emojiSize={alone ? 72 : 38} style={styles.picture} />
        {address !== '' && <Image source={{ uri: address }} resizeMethod="resize" style={StyleSheet.absoluteFill} />}
      </View>
      <View style={[styles.words, alone && styles.roomy]}>
        <Text numberOfLines={alone ? 1 : 2} style={alone ? cardStyles.title : styles.name}>
          {name}
        </Text>
        {price === null ? (
          <Text style={styles.name}>{priceText}</Text>
        ) : (
          <PriceTag price={price} id={id} size={15} wraps />
        )}
        {description !== '' && (
          <Text numberOfLines={2} style={styles.small}>
            {description}
          </Text>
        )}
        {alone && ingredients !== '' && <Text style={styles.small}>配料：{ingredients}</Text>}
        {warning !== '' && <Text style={[styles.small, styles.warning]}>注意：{warning}</Text>}
      </View>
      <View style={[styles.pill, alone && styles.widePill]}>
        <Text style={styles.pillText}>选这个</Text>
      </View>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  // Two tiles need all the width there is.
  card: { padding: 8, paddingTop: 12 },
  head: { gap: 2, paddingHorizontal: 4 },
  tiles: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', rowGap: 10 },
  tile: { width: '48.6%', borderRadius: radii.md, backgroundColor: colors.panel, overflow: 'hidden' },
  alone: { width: '100%' },
  pressed: { opacity: 0.75 },
  picture: { aspectRatio: 1.15 },
  words: { flexGrow: 1, gap: 3, padding: 7 },
  roomy: { padding: 12 },
  name: { color: colors.white, fontSize: 14, lineHeight: 19, fontWeight: '700' },
  small: { color: QUIET_INK, fontSize: 12, lineHeight: 17 },
  warning: { color: WARNING_INK },
  pill: {
    justifyContent: 'center',
    minHeight: 32,
    margin: 7,
    marginTop: 0,
    borderRadius: 21,
    backgroundColor: colors.gold,
  },
  widePill: { minHeight: 42, margin: 12 },
  pillText: { color: colors.white, fontSize: 14, fontWeight: '700', textAlign: 'center' },
})
