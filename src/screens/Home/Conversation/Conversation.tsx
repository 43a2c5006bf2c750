import { memo, useMemo, useRef, useState } from 'react'
import { FlatList, Image, StyleSheet, Text, View } from 'react-native'
import type { ChatMessage } from '@/companion/turn/chat/chat'
import { Pressable } from '@/components/basic/Pressable'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { device } from '@/platform/device'
import head from '../../../../assets/doujuan/head.webp'
import { chatStyles } from '../chatStyles'
import type { Home } from '../home'
import { timeTag } from '../homeRules'
import { Bubble } from './Bubble'
import { StatusRow, useStatusRoom } from './StatusRow'

const NEAR_THE_END = 24
/** Away from the end, what is in sight stays there. The list holds on to an older row, since the newest one grows. */
const HOLD_PLACE = { minIndexForVisible: 1 }
/**
 * At the end it holds on to the header below the newest message, which never moves. Holding nothing, an iPhone would
 * remember the row from before, and go where that one has gone as soon as the list is to hold its place again.
 */
const HOLD_END = { minIndexForVisible: -1 }
/** The list asks for the header's key as well, which has none. */
const keyOf = (message?: ChatMessage) => message?.id as string

export const Conversation = memo(function Conversation({ home }: { home: Home }) {
  const messages = useStore(home.chat.messages)
  return (
    <View style={styles.conversation}>
      {messages.length ? <MessageList home={home} messages={messages} /> : <Welcome onPress={home.closeInput} />}
      <StatusRow home={home} />
    </View>
  )
})

const Welcome = ({ onPress }: { onPress: () => void }) => (
  <Pressable accessible={false} tabIndex={-1} onPress={onPress} style={styles.welcome}>
    <Image source={head} aria-hidden style={styles.head} />
    <Text style={styles.hello}>你好，我是豆卷</Text>
    <Text style={styles.hint}>想吃什么、想问什么，按住说</Text>
  </Pressable>
)

/** Upside down, so that its end stays in sight while a reply grows, without any scrolling. */
function MessageList({ home, messages }: { home: Home; messages: readonly ChatMessage[] }) {
  const list = useRef<FlatList<ChatMessage>>(null)
  const newestFirst = useMemo(() => [...messages].reverse(), [messages])
  const firstAnswer = messages.find(({ from }) => from === 'ai')
  const statusRoom = useStatusRoom()
  const [awayFromEnd, setAwayFromEnd] = useState(false)
  const view = useRef({ height: 0, movedByHand: false, newest: newestFirst[0] }).current

  /** The newest message is shown from its top, however long it grows, until the user scrolls. */
  function followNewest(message: ChatMessage, height: number) {
    const isNew = message !== view.newest
    view.newest = message
    // Whoever has scrolled up while waiting for the reply is not fetched back by its first word.
    const firstWord = message.from === 'ai' && home.chat.state.getSnapshot().busy
    if (isNew && !firstWord) view.movedByHand = false
    if (view.movedByHand || !view.height) return
    list.current?.scrollToOffset({ offset: Math.max(0, height + statusRoom - view.height), animated: isNew })
  }

  function onDrag() {
    view.movedByHand = true
    home.closePlus()
  }

  return (
    <FlatList
      ref={list}
      inverted
      data={newestFirst}
      keyExtractor={keyOf}
      renderItem={({ item, index }) => (
        <View onLayout={({ nativeEvent }) => index === 0 && followNewest(item, nativeEvent.layout.height)}>
          <Bubble
            home={home}
            message={item}
            time={timeTag(item.ts, newestFirst[index + 1]?.ts)}
            labelled={item === firstAnswer}
          />
        </View>
      )}
      ListHeaderComponent={<View style={{ height: statusRoom }} />}
      ListHeaderComponentStyle={styles.header}
      windowSize={7}
      // Android would take away the row to hold on to, as soon as the newest fills the screen.
      removeClippedSubviews={false}
      contentContainerStyle={styles.content}
      keyboardShouldPersistTaps="handled"
      maintainVisibleContentPosition={awayFromEnd ? HOLD_PLACE : HOLD_END}
      onLayout={({ nativeEvent }) => {
        view.height = nativeEvent.layout.height
      }}
      onScroll={({ nativeEvent }) => setAwayFromEnd(nativeEvent.contentOffset.y > NEAR_THE_END)}
      onScrollBeginDrag={onDrag}
      // A browser tells of no drag.
      {...(device.os === 'web' && { onTouchMove: onDrag, onWheel: onDrag })}
    />
  )
}

const styles = StyleSheet.create({
  conversation: { flex: 1 },
  welcome: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 8, overflow: 'hidden', cursor: 'auto' },
  head: { width: 88, height: 88, marginBottom: 10, borderRadius: 44, backgroundColor: colors.panelSoft },
  hello: { color: chatStyles.ink, fontSize: 24, fontWeight: '700' },
  hint: { color: colors.muted, fontSize: 15 },
  // A short conversation begins at the top of the screen, which is this list's end. The header takes the room that is
  // left: were it pushed about itself, the phone would follow it.
  content: { flexGrow: 1, paddingBottom: 6 },
  header: { flexGrow: 1 },
})
