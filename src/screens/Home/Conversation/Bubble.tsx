import { memo, useEffect } from 'react'
import { Image, StyleSheet, Text, View } from 'react-native'
import type { ChatMessage } from '@/companion/turn/chat/chat'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { Pressable } from '@/components/basic/Pressable'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useCart } from '@/services/ordering/cart'
import head from '../../../../assets/doujuan/head.webp'
import { chatStyles } from '../chatStyles'
import { fetchLateViews, type Home, lateViews } from '../home'
import { offerMessageMenu } from './messageMenu'

interface Props {
  home: Home
  message: ChatMessage
  /** Stands above it; may be empty. */
  time: string
  /** The companion's first message says that the AI wrote it. */
  labelled: boolean
}

/** One message. It follows its own content, so a word that is streamed into it draws nothing else. */
export const Bubble = memo(function Bubble({ home, message, time, labelled }: Props) {
  const { text, menu, menuRate, order, actions } = useStore(message)
  const wantsCards = Boolean(menu || actions?.length)
  const late = useStore(lateViews, (views) => (wantsCards ? views : null))
  useEffect(() => {
    if (wantsCards) fetchLateViews()
  }, [wantsCards])

  const hasCards = useCart((cart) => Boolean(late && (menu || late.hasCards(actions, cart))))
  if (!text && !order && !hasCards) return null
  const mine = message.from === 'me'
  const offerMenu = () => void offerMessageMenu(home.chat, message)

  return (
    <View style={styles.message}>
      {time !== '' && <Text style={styles.time}>{time}</Text>}
      <View style={[styles.row, mine && styles.myRow]}>
        {!mine && <Image source={head} aria-hidden style={styles.head} />}
        <View style={[styles.bubble, mine ? styles.mine : styles.theirs, hasCards && styles.wide]}>
          {text !== '' && (
            <Pressable
              accessibilityRole="text"
              accessibilityHint="长按可以复制或删除这条消息"
              onPressIn={home.chat.interrupt}
              // A browser tells of a press only when it lasts.
              onTouchStart={home.chat.interrupt}
              onLongPress={offerMenu}
              // A browser would make a click of the lifted finger, on the menu that has opened under it.
              onTouchEnd={(event) => event.cancelable && event.preventDefault()}
            >
              <Text style={[styles.text, mine && styles.myText]}>{text}</Text>
            </Pressable>
          )}
          {late && menu && (
            <View style={styles.menu}>
              <late.MenuShowcaseCard
                items={menu}
                rate={menuRate}
                onPressItem={(item) => home.go('DishDetail', { item })}
              />
            </View>
          )}
          {order && (
            <Pressable
              accessibilityRole="button"
              onPress={() => home.go('Pickup', { order })}
              style={({ pressed }) => [styles.pickup, pressed && chatStyles.pressed]}
            >
              <Text style={styles.pickupText}>{`取餐号 ${order.pickup_no} · 看进度 →`}</Text>
            </Pressable>
          )}
          {labelled && <AiGenLabel />}
          {late && <late.MessageCards home={home} actions={actions} />}
        </View>
      </View>
    </View>
  )
})

const styles = StyleSheet.create({
  message: { paddingHorizontal: 12, paddingVertical: 6 },
  time: { marginTop: 4, marginBottom: 12, color: colors.muted, fontSize: 12, textAlign: 'center' },
  row: { flexDirection: 'row', alignItems: 'flex-start', gap: 8 },
  myRow: { justifyContent: 'flex-end' },
  head: { width: 32, height: 32, marginTop: 5, borderRadius: 16, backgroundColor: colors.panelSoft },
  bubble: { flexShrink: 1, maxWidth: '82%', paddingHorizontal: 13, paddingVertical: 10, borderRadius: radii.lg },
  mine: { borderTopRightRadius: 4, backgroundColor: chatStyles.green },
  theirs: { borderTopLeftRadius: 4, backgroundColor: colors.panel },
  wide: { width: '88%', maxWidth: '88%' },
  // A long press opens the menu; it must not begin a selection as well.
  text: { color: chatStyles.ink, fontSize: 16, lineHeight: 24, userSelect: 'none' },
  myText: { color: chatStyles.onGreen },
  menu: { marginTop: 6, marginHorizontal: -10 },
  pickup: { justifyContent: 'center', minHeight: 40 },
  pickupText: { color: chatStyles.green, fontSize: 15, fontWeight: '700' },
})
