import { useRef } from 'react'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import type { Chat } from '@/companion/turn/chat/chat'
import { Icon } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { useBack } from '@/components/basic/useBack'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { device } from '@/platform/device'
import { chatStyles } from './chatStyles'
import type { Home } from './home'
import { THINKING } from './homeRules'
import { RoundButton } from './RoundButton'

export function BottomBar({ home }: { home: Home }) {
  const { chat } = home
  const typing = useStore(chat.state, ({ inputMode }) => inputMode === 'text')
  const plusOpen = useStore(home.plusOpen)
  useBack(plusOpen, home.closePlus)
  return (
    <>
      <View style={styles.bar}>
        {typing ? (
          <TextField chat={chat} />
        ) : (
          <TalkBar
            variant="wechat"
            radius={26}
            hint="按住说话"
            showKeyboard={false}
            style={styles.talk}
            onText={(text, how) => {
              home.closePlus()
              void chat.sendChatText(text, how)
            }}
            onState={(state) => {
              if (state === 'rec') home.closePlus()
              chat.onTalkBar(state)
            }}
          />
        )}
        <RoundButton
          icon={typing ? 'microphone-outline' : 'keyboard-outline'}
          label={typing ? '切回按住说话' : '切到打字'}
          style={styles.round}
          onPress={home.switchInputMode}
        />
        <RoundButton
          icon={plusOpen ? 'close' : 'plus'}
          label={plusOpen ? '收起' : '更多'}
          color={plusOpen ? chatStyles.onGreen : chatStyles.ink}
          style={[styles.round, plusOpen && styles.filled]}
          onPress={home.togglePlus}
        />
      </View>
      {plusOpen && <PlusPanel home={home} />}
    </>
  )
}

/** The only view that follows the draft: a keystroke draws nothing else. */
function TextField({ chat }: { chat: Chat }) {
  const draft = useStore(chat.state, (state) => state.draft)
  const busy = useStore(chat.state, (state) => state.busy)
  const field = useRef<TextInput>(null)
  return (
    <View style={styles.field}>
      <TextInput
        ref={field}
        autoFocus
        value={draft}
        accessibilityLabel="发消息"
        placeholder={busy ? THINKING : '发消息…'}
        placeholderTextColor={colors.muted}
        returnKeyType="send"
        submitBehavior="submit"
        // In a browser the field knows only this older name for `submitBehavior`.
        blurOnSubmit={false}
        onChangeText={chat.setDraft}
        onFocus={chat.interrupt}
        onSubmitEditing={() => void chat.sendDraft()}
        style={styles.input}
      />
      {draft.trim() !== '' && (
        <RoundButton
          icon="arrow-up"
          label="发送"
          color={chatStyles.onGreen}
          style={[styles.send, styles.filled]}
          onPress={() => {
            // In a browser the button has taken the focus. Fetching it back later would interrupt the reply.
            if (device.os === 'web') field.current?.focus()
            void chat.sendDraft()
          }}
        />
      )}
    </View>
  )
}

function PlusPanel({ home }: { home: Home }) {
  return (
    <View style={styles.panel}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="玩游戏"
        onPress={home.openGame}
        style={({ pressed }) => [styles.tile, pressed && chatStyles.pressed]}
      >
        <View style={styles.tileIcon}>
          <Icon name="gamepad-variant-outline" size={30} color={chatStyles.green} />
        </View>
        <Text style={styles.tileText}>玩游戏</Text>
      </Pressable>
    </View>
  )
}

const RULED = { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: colors.line }
const OUTLINED = { borderWidth: 1, borderColor: 'rgba(0,0,0,0.10)', backgroundColor: colors.panel }

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'flex-end',
    gap: 8,
    paddingHorizontal: 12,
    paddingTop: 8,
    paddingBottom: 10,
    ...RULED,
  },
  talk: { flex: 1 },
  round: { ...OUTLINED, marginBottom: 4 },
  filled: { borderColor: chatStyles.green, backgroundColor: chatStyles.green },
  field: {
    ...OUTLINED,
    flex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    height: 52,
    paddingLeft: 18,
    paddingRight: 5,
    borderRadius: 26,
  },
  input: { flex: 1, minWidth: 0, height: 50, padding: 0, color: chatStyles.ink, fontSize: 16 },
  send: { width: 40, height: 40, marginLeft: 6 },
  panel: { ...RULED, flexDirection: 'row', padding: 20 },
  tile: { alignItems: 'center', gap: 8 },
  tileIcon: {
    ...OUTLINED,
    alignItems: 'center',
    justifyContent: 'center',
    width: 62,
    height: 62,
    borderRadius: radii.lg,
  },
  tileText: { color: colors.muted, fontSize: 13 },
})
