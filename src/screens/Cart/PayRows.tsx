/*
 * Shows the ways to pay as rows with a check mark. A free order gets one fixed row; otherwise the
 * points row comes first, and the online providers follow once the server has said that they are
 * open. Which row is marked is decided by the parent through paymentMethod and usePoints, and a
 * press only reports back. For a guest, a press on points or a provider calls onJoin instead.
 */
import { StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import type { DineMode } from '@/constants/dineMode'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { dialogs } from '@/platform/dialogs'
import type { PaymentMethod } from '@/services/ordering/checkout/payload'
import type { Provider } from '@/services/ordering/payment'
import type { Offers } from './offers'
import { type OnlineState, PROVIDERS } from './ways'

/**
 * states has to come from the same offers as the availability, since the latter decides whether
 * the provider rows appear and the former what each of them says.
 */
interface Props {
  trial: boolean
  allFree: boolean
  isMember: boolean
  mode: DineMode
  offers: Offers
  states: Record<Provider, OnlineState>
  paymentMethod: PaymentMethod
  pointsAvailable: number
  usePoints: boolean
  disabled: boolean
  onJoin: () => void
  onPick: (provider: Provider) => void
  onPoints: () => void
}

/**
 * void drops the promise, as nothing here waits for the dialog to be closed.
 */
const tell = (title: string, message: string) => void dialogs.show({ title, message, buttons: [{ text: '知道了' }] })

export function PayRows(props: Props) {
  const { trial, allFree, isMember, mode, offers, states, paymentMethod, disabled, onJoin, onPick } = props
  return (
    <View style={styles.card}>
      <Text style={styles.title}>支付方式</Text>
      {allFree ? (
        <PayRow
          emoji="🎁"
          label={trial ? '霸王餐 · 0 元，不用付钱' : '0 元 · 不用付钱'}
          note={mode === 'delivery' ? '直接提交，后厨马上做、骑手送过去' : '直接提交，后厨马上做'}
          selected
          disabled={disabled}
        />
      ) : (
        <PointsRow {...props} />
      )}
      {offers.availability?.enabled &&
        !allFree &&
        PROVIDERS.map(({ key, emoji, name }) => {
          // note has two uses: for an open provider it is the second line, for a closed one it
          // gives the reason right after the name.
          const { ok, note } = states[key]
          // Membership is asked first, because a provider is also not ok for a guest, who should
          // be led to sign up rather than be told to pay another way. A provider that is not ok
          // never reaches onPick.
          const press = () => {
            if (!isMember) onJoin()
            else if (ok) onPick(key)
            else tell('暂时用不了', `${name}这会儿用不了，换另一种付款方式试试。`)
          }
          return (
            <PayRow
              key={key}
              emoji={emoji}
              label={ok ? name : `${name} · ${note}`}
              note={ok ? note : isMember ? '暂时用不了，换一种付' : '验个手机号就能付'}
              selected={paymentMethod === key}
              disabled={disabled}
              onPress={press}
            />
          )
        })}
    </View>
  )
}

/** Points pay a part, together with one of the ways below. */
function PointsRow({ isMember, offers: { points }, pointsAvailable, usePoints, disabled, onJoin, onPoints }: Props) {
  // Rounded because the product may not be whole: 0.29 * 100 falls just short of 29. Until the
  // points are loaded, a cap of one half stands in, giving 50%.
  const share = Math.round((points?.cap ?? 0.5) * 100)
  // pointsAvailable is what this order can take, not the balance. 25 points at 50 cents make 1250
  // / 100 = 12.5; toFixed(2) gives '12.50', and Number drops the idle zero.
  const worth = Number(((pointsAvailable * (points?.cents ?? 100)) / 100).toFixed(2))
  // Also false while a dish has no price, since the cart screen then passes 0. The row loses its
  // mark, but the wish in usePoints is kept.
  const some = isMember && pointsAvailable > 0
  // Null points have to be ruled out before the balance is read in the two last texts.
  const note = () => {
    if (!isMember) return '验个手机号就有积分，1 积分 = 1 元'
    if (!points) return '积分加载中'
    if (some) return `你有 ${points.balance} 积分，点一下就抵，剩下的再用支付宝或微信付`
    return `你现在有 ${points.balance} 积分；转发给朋友、吃完晒单都得积分`
  }
  // With nothing to use, a press explains how points are earned and leaves usePoints as it was.
  const press = () => {
    if (!isMember) onJoin()
    else if (some) onPoints()
    else tell('还没有积分可抵', '转发给朋友注册、吃完晒一张都能得积分，1 积分 = 1 元，下单直接抵。')
  }
  return (
    <PayRow
      emoji="🪙"
      label={some ? `用积分抵 ¥${worth} · 最多抵 ${share}%` : `积分抵钱 · 一单最多抵 ${share}%`}
      note={note()}
      selected={usePoints && some}
      disabled={disabled}
      role="checkbox"
      onPress={press}
    />
  )
}

interface PayRowProps {
  emoji: string
  label: string
  note: string
  selected: boolean
  disabled: boolean
  /**
   * The providers exclude one another, hence radio by default. Points go together with a provider,
   * so their row is a checkbox.
   */
  role?: 'radio' | 'checkbox'
  /**
   * Left out for the free order, whose row is there to be read, not pressed.
   */
  onPress?: () => void
}

/**
 * The label for screen readers replaces the texts inside, so the note and the tick are not part of
 * it; the state is told by aria-checked.
 */
function PayRow({ emoji, label, note, selected, disabled, role = 'radio', onPress }: PayRowProps) {
  return (
    <Pressable
      accessibilityRole={role}
      aria-checked={selected}
      accessibilityLabel={label}
      disabled={disabled}
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && styles.pressed, disabled && styles.disabled]}
    >
      <Text allowFontScaling={false} style={styles.emoji}>
        {emoji}
      </Text>
      <View style={styles.words}>
        <Text style={styles.label}>{label}</Text>
        <Text style={styles.note}>{note}</Text>
      </View>
      <View style={[styles.mark, selected && styles.marked]}>
        {selected && (
          <Text allowFontScaling={false} style={styles.tick}>
            ✓
          </Text>
        )}
      </View>
    </Pressable>
  )
}

/**
 * The circle of 24 is drawn with or without the tick, so marking a row does not move its words.
 */
const styles = StyleSheet.create({
  card: { paddingTop: 14, paddingBottom: 6, borderRadius: radii.lg, backgroundColor: colors.panel, overflow: 'hidden' },
  title: { paddingHorizontal: 16, paddingBottom: 4, color: colors.muted, fontSize: 13, fontWeight: '600' },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 62,
    paddingHorizontal: 16,
    paddingVertical: 10,
  },
  pressed: { backgroundColor: colors.panelSoft },
  disabled: { opacity: 0.4 },
  emoji: { fontSize: 22 },
  words: { flex: 1, gap: 2 },
  label: { color: colors.white, fontSize: 15, lineHeight: 20, fontWeight: '600' },
  note: { color: colors.muted, fontSize: 13, lineHeight: 18 },
  mark: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 24,
    height: 24,
    borderRadius: 12,
    borderWidth: 1.5,
    borderColor: colors.fog,
  },
  marked: { borderColor: food.basket, backgroundColor: food.basket },
  tick: { color: food.onBasket, fontSize: 13, fontWeight: '800' },
})
