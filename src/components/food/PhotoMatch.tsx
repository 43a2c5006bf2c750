import { type ReactNode, useEffect, useRef, useState } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { subscribeAiConsent } from '@/api/consent'
import { priceText } from '@/api/menu'
import { petText } from '@/companion/mascot/activity'
import { CardButton, CardText, DimmedCard } from '@/components/basic/DimmedCard'
import { Pressable } from '@/components/basic/Pressable'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import {
  createPhotoMatch,
  type MatchedDish,
  type PhotoMatch,
  type PhotoMatchEvents,
} from '@/services/ordering/photoMatch'
import { DishPicture } from './DishPicture'

/** For a screen that finds dishes by photo: it places `modal` in its layout and calls `start`. */
export function usePhotoMatch(events: PhotoMatchEvents = {}): { start: () => void; modal: ReactNode; busy: boolean } {
  const latest = useRef(events)
  const [match] = useState(() =>
    createPhotoMatch({
      onAdded: (dish) => latest.current.onAdded?.(dish),
      onClosed: () => latest.current.onClosed?.(),
    }),
  )
  useEffect(() => {
    latest.current = events
  })
  useEffect(() => () => match.close(true), [match])
  const busy = useStore(match, ({ step }) => step === 'looking')
  return { start: () => void match.start(), modal: <PhotoMatchDialog match={match} />, busy }
}

function PhotoMatchDialog({ match }: { match: PhotoMatch }) {
  const { step, text, dishes } = useStore(match)
  const looking = step === 'looking'
  // This dialog stays hidden while the AI consent is asked for: without that, no photo was sent.
  const [consentAsked, setConsentAsked] = useState(false)
  useEffect(() => subscribeAiConsent(({ asking }) => setConsentAsked(asking)), [])
  return (
    <DimmedCard label="拍照找菜" visible={step !== 'closed' && !consentAsked} onBack={() => match.close(true)}>
      <DoujuanLive
        size={110}
        shadow={false}
        state={looking ? 'thinking' : dishes.length ? 'happy' : 'idle'}
        style={styles.mascot}
      />
      {looking ? (
        <View style={styles.looking}>
          <ActivityIndicator color={colors.goldDeep} />
          <CardText>豆卷在看……</CardText>
        </View>
      ) : (
        <>
          {text !== '' && <CardText style={styles.text}>{petText(text)}</CardText>}
          {dishes.map((dish, index) => (
            <DishChoice key={dish.id} dish={dish} best={index === 0} onPress={() => match.choose(dish)} />
          ))}
          <CardButton label={dishes.length ? '都不是' : '好'} quiet={dishes.length > 0} onPress={() => match.close()} />
        </>
      )}
    </DimmedCard>
  )
}

function DishChoice({ dish, best, onPress }: { dish: MatchedDish; best: boolean; onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [styles.dish, best && styles.best, pressed && styles.pressed]}
    >
      <DishPicture item={dish} style={styles.picture} emojiSize={26} />
      <View style={styles.words}>
        <Text numberOfLines={2} style={styles.name}>
          {dish.name}
        </Text>
        <Text style={styles.price}>{priceText(dish.price)}</Text>
      </View>
      <Text style={[styles.pick, best && styles.bestPick]}>{best ? '就是它' : '是这个'}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  mascot: { alignSelf: 'center' },
  looking: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 10, paddingBottom: 12 },
  text: { textAlign: 'center' },
  dish: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 8,
    paddingRight: 14,
    borderRadius: radii.lg,
    borderWidth: 2,
    borderColor: colors.panelSoft,
    backgroundColor: colors.panelSoft,
  },
  best: { borderColor: colors.goldDeep, backgroundColor: food.goldTint },
  pressed: { opacity: 0.7 },
  picture: { width: 52, height: 52, borderRadius: radii.md },
  words: { flex: 1, gap: 2 },
  name: { color: colors.white, fontSize: 16, lineHeight: 21, fontWeight: '700' },
  price: { color: colors.muted, fontSize: 14 },
  pick: { color: colors.muted, fontSize: 14, fontWeight: '600' },
  bestPick: { color: food.goldInk, fontWeight: '800' },
})
