import { memo, useCallback, useEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, Text, TextInput, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { dark, radii } from '@/constants/theme'
import { createStore, useStore } from '@/lib/store'
import { type ChatMessage, createLiveChat } from './liveChat'
import { moderate } from './moderation'

const LONGEST_TEXT = 80

export function Chat({ memberId }: { memberId: string }) {
  const [chat] = useState(createLiveChat)
  const messages = useStore(chat)
  useEffect(() => chat.start(), [chat])

  const list = useRef<ScrollView>(null)
  const showLatest = () => list.current?.scrollToEnd({ animated: true })

  const openActions = useCallback(
    (message: ChatMessage) => {
      if (message.authorId && message.authorId !== memberId) void moderate(message, chat)
    },
    [chat, memberId],
  )

  return (
    <View style={styles.chat}>
      <Text style={styles.hint}>长按他人咨询可举报或拉黑</Text>
      <ScrollView
        ref={list}
        onContentSizeChange={showLatest}
        onLayout={showLatest}
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.messages}
      >
        {messages.length === 0 && <Text style={styles.empty}>有问题在这问，主播看得见。</Text>}
        {messages.map((message) => (
          <Row key={message.id} message={message} own={message.authorId === memberId} onActions={openActions} />
        ))}
      </ScrollView>
      <InputBar onSend={(text) => void chat.send(text)} />
    </View>
  )
}

interface RowProps {
  message: ChatMessage
  own: boolean
  onActions: (message: ChatMessage) => void
}

const Row = memo(function Row({ message, own, onActions }: RowProps) {
  return (
    <View style={styles.row}>
      {/* The long press is a shortcut; for those who can't see, the button beside it does the same. */}
      <Pressable accessible={false} tabIndex={-1} onLongPress={() => onActions(message)} style={styles.words}>
        <Text style={styles.text}>
          <Text style={styles.name}>{message.name}</Text>：{message.text}
        </Text>
      </Pressable>
      {!own && (
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="举报或拉黑"
          onPress={() => onActions(message)}
          style={({ pressed }) => [styles.more, pressed && styles.pressed]}
        >
          <Text style={styles.dots}>•••</Text>
        </Pressable>
      )}
    </View>
  )
})

function InputBar({ onSend }: { onSend: (text: string) => void }) {
  // In a store: a busy phone draws the last word later than it is sent.
  const [typed] = useState(() => createStore(''))
  const typedText = useStore(typed)
  const send = () => {
    const text = typed.getSnapshot().trim()
    if (!text) return
    typed.set('')
    onSend(text)
  }
  return (
    <View style={styles.bar}>
      <TextInput
        accessibilityLabel="直播咨询"
        placeholder="想问点什么…"
        placeholderTextColor={dark.fog}
        maxLength={LONGEST_TEXT}
        returnKeyType="send"
        value={typedText}
        onChangeText={typed.set}
        onSubmitEditing={send}
        style={styles.field}
      />
      <Pressable
        accessibilityRole="button"
        onPress={send}
        style={({ pressed }) => [styles.send, pressed && styles.pressed]}
      >
        <Text style={styles.sendText}>发</Text>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  chat: { flex: 1, minHeight: 150 },
  hint: { paddingHorizontal: 16, paddingTop: 10, paddingBottom: 4, color: dark.muted, fontSize: 12, lineHeight: 16 },
  messages: { flexGrow: 1, paddingLeft: 16, paddingRight: 4 },
  empty: { margin: 'auto', paddingRight: 12, color: dark.muted, fontSize: 14 },
  row: { flexDirection: 'row', alignItems: 'flex-start' },
  words: { flex: 1, paddingVertical: 9 },
  // A browser would take the long press for marking the text.
  text: { color: dark.white, fontSize: 15, lineHeight: 22, userSelect: 'none' },
  name: { color: dark.gold, fontWeight: '700' },
  more: { alignItems: 'center', justifyContent: 'center', width: 48, height: 40 },
  dots: { color: dark.fog, fontSize: 14 },
  pressed: { opacity: 0.6 },
  bar: { flexDirection: 'row', gap: 8, paddingHorizontal: 12, paddingVertical: 8 },
  field: {
    flex: 1,
    minWidth: 0,
    minHeight: 44,
    paddingHorizontal: 16,
    borderRadius: radii.xl,
    backgroundColor: dark.panel,
    color: dark.white,
    fontSize: 16,
  },
  send: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 60,
    borderRadius: radii.xl,
    backgroundColor: dark.gold,
  },
  sendText: { color: dark.darkBg, fontSize: 16, fontWeight: '700' },
})
