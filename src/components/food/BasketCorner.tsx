import { useEffect, useRef, useState } from 'react'
import { Animated, Image, type StyleProp, StyleSheet, Text, View, type ViewStyle } from 'react-native'
import { petText } from '@/companion/mascot/activity'
import { basketAsk } from '@/companion/mascot/mascotRules'
import { mayAskToPay } from '@/companion/safety/askToPay'
import { useAnimatedValue } from '@/components/basic/animation'
import { Icon } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, led, radii } from '@/constants/theme'
import { nativeDriver } from '@/platform/views/driver'
import { cart, useCart } from '@/services/ordering/cart'
import head from '../../../assets/doujuan/head.webp'

const SHOWN_MS = 8000

interface Props {
  onOpen: () => void
  style?: StyleProp<ViewStyle>
  /** Pause between the last change and the question whether to pay. */
  askAfterMs?: number
  showAsk?: boolean
  /** A pill with words, there also while the basket is empty, instead of the round basket. */
  labeled?: boolean
}

/** The basket that 豆卷 carries along: hops when something comes in, and later asks whether to pay. */
export function BasketCorner({ onOpen, style, askAfterMs = 6000, showAsk = true, labeled = false }: Props) {
  const count = useCart((state) => state.count)
  const content = useCart(({ lines }) => lines.map(({ id, qty }) => `${id}:${qty}`).join())
  const [question, setQuestion] = useState('')
  const seen = useRef(0)
  const hop = useAnimatedValue()

  // biome-ignore lint/correctness/useExhaustiveDependencies: other dishes with the same count begin the pause anew
  useEffect(() => {
    setQuestion('')
    if (count > seen.current) {
      hop.setValue(0)
      Animated.spring(hop, { toValue: 1, friction: 4, useNativeDriver: nativeDriver }).start(
        ({ finished }) => finished && hop.setValue(0),
      )
    }
    seen.current = count
    if (!count || !showAsk) return
    const timer = setTimeout(() => {
      if (mayAskToPay()) setQuestion(petText(basketAsk(cart.getSnapshot().lines)))
    }, askAfterMs)
    return () => clearTimeout(timer)
  }, [count, content, showAsk, askAfterMs, hop])

  useEffect(() => {
    if (!question) return
    const timer = setTimeout(() => setQuestion(''), SHOWN_MS)
    return () => clearTimeout(timer)
  }, [question])

  if (!count && !labeled) return null
  const scale = hop.interpolate({ inputRange: [0, 0.5, 1], outputRange: [1, labeled ? 1.12 : 1.25, 1] })
  const answer = () => {
    setQuestion('')
    onOpen()
  }
  return (
    <View style={[styles.corner, style]}>
      {question !== '' && (
        <Pressable accessibilityRole="button" onPress={answer} style={styles.bubble}>
          <Image source={head} style={styles.head} />
          <Text style={styles.question}>{question}</Text>
        </Pressable>
      )}
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`豆卷拎的篮子，${count} 件`}
        hitSlop={10}
        onPress={onOpen}
        style={({ pressed }) => pressed && styles.pressed}
      >
        <Animated.View style={[labeled ? styles.pill : styles.basket, { transform: [{ scale }] }]}>
          {labeled ? (
            <>
              <Icon name="cart-outline" size={22} color={food.onBasket} />
              <Text style={[styles.label, count > 0 && styles.lit]}>{count ? `购物车 · ${count} 件` : '购物车'}</Text>
            </>
          ) : (
            <>
              <Icon name="basket-outline" size={24} color={food.basket} />
              <View style={styles.badge}>
                <Text allowFontScaling={false} style={styles.count}>
                  {count}
                </Text>
              </View>
            </>
          )}
        </Animated.View>
      </Pressable>
    </View>
  )
}

const SHADOW = { boxShadow: '0 4px 12px rgba(0,0,0,0.16)' }

const styles = StyleSheet.create({
  corner: { alignItems: 'flex-end', gap: 10, pointerEvents: 'box-none' },
  pressed: { opacity: 0.8 },
  bubble: {
    ...SHADOW,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    maxWidth: 260,
    paddingVertical: 10,
    paddingHorizontal: 12,
    borderRadius: radii.lg,
    borderBottomRightRadius: 4,
    backgroundColor: colors.panel,
  },
  head: { width: 32, height: 32, borderRadius: 16 },
  question: { flexShrink: 1, color: colors.white, fontSize: 14, lineHeight: 20 },
  pill: {
    ...SHADOW,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 50,
    paddingHorizontal: 20,
    borderRadius: 25,
    backgroundColor: food.basket,
  },
  label: { color: food.onBasket, fontSize: 16, fontWeight: '700' },
  lit: { color: led.amber, ...led.glow },
  basket: {
    ...SHADOW,
    alignItems: 'center',
    justifyContent: 'center',
    width: 44,
    height: 44,
    borderRadius: 22,
    backgroundColor: '#FBF6EC',
  },
  badge: {
    position: 'absolute',
    top: -5,
    right: -5,
    minWidth: 20,
    height: 20,
    paddingHorizontal: 5,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
    backgroundColor: food.basket,
  },
  count: { color: food.onBasket, fontSize: 11, fontWeight: '700' },
})
