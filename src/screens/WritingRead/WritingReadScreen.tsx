/*
 * Shows one post of the square as a web page with a native bar below it, and carries messages
 * between the two. Taps and texts go to the page through `inject`; counts, the name of whoever is
 * being replied to and the readiness for text come back through `onOther`. A text is queued first,
 * then the page is asked whether it takes text, and its answer empties the queue. The reply name
 * and the counts decide what the row above the talk bar shows.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useRef, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { encode } from '@/api/request'
import { AfterAWhile } from '@/components/basic/AfterAWhile'
import { Icon } from '@/components/basic/Icon'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { Pressable } from '@/components/basic/Pressable'
import type { ServerPageHandle } from '@/components/page/ServerPage'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { ASK_WHETHER_TAKES_TEXT, pageCall, SquareWeb } from '@/components/writing/SquarePage/SquarePage'
import { PAPER } from '@/constants/reading'
import { SQUARE } from '@/constants/squareStyles'
import { type Fields, textOf } from '@/lib/shape'
import { createStore, useStore } from '@/lib/store'
import type { RouteParams } from '@/services/navigation'
import { type Action, actionsOf } from './actions'

type Props = NativeStackScreenProps<RouteParams, 'WritingRead'>

/** A post of the square. Another id on the same route is another post: no count and no reply stays. */
export function WritingReadScreen({ navigation, route }: Props) {
  const id = textOf(route.params?.id)
  // The key gives another post a fresh `Reading`, and with it an empty queue: a text still waiting
  // under one post can't go out under the next.
  return <Reading key={id} id={id} navigation={navigation} />
}

/** The page does the work; the bar hands it taps and words, and shows what it reports. */
function Reading({ id, navigation }: Pick<Props, 'navigation'> & { id: string }) {
  const { top } = useSafeAreaInsets()
  const page = useRef<ServerPageHandle>(null)
  const [counts, setCounts] = useState<Fields>({})
  // Also tells the mode of the bar: '' means a comment on the post, a name means a reply.
  const [replyName, setReplyName] = useState('')
  /** Texts for a page that may still be loading, or have failed. They go once it says that it takes them. */
  const [unsent] = useState(() => createStore<string[]>([]))
  const waiting = useStore(unsent)

  // Taps aren't queued as texts are: while the ref is empty, a tap is dropped.
  const ask = (act: Action['act'] | 'unreply') => page.current?.inject(pageCall('__lanheAct', act))
  // The answer comes back as `takes_text`, which runs `handOver`. Without an answer the queue
  // stays as it is.
  const offer = () => page.current?.inject(ASK_WHETHER_TAKES_TEXT)
  function send(text: string) {
    if (!text) return
    unsent.update((texts) => [...texts, text])
    offer()
  }
  function handOver() {
    // Read from the store, since `waiting` is only as new as the last render. Emptying the queue
    // keeps a second `takes_text` from sending anything twice: after two quick sends the first
    // answer can hand over both texts, and the second then finds none.
    const texts = unsent.getSnapshot()
    unsent.set([])
    for (const text of texts) page.current?.inject(pageCall('__lanheSend', text))
  }
  // The page has to be told too: `handOver` passes the text alone, without the name of whoever it
  // replies to.
  const endReply = () => {
    setReplyName('')
    ask('unreply')
  }

  return (
    <KeyboardSafeView safeBottom style={styles.ground}>
      <SquareWeb
        ref={page}
        path={`/j/w/p/${encode(id)}`}
        title="这一篇"
        navigation={navigation}
        onOther={{
          counts(given) {
            setCounts(given)
            // A page that reports counts is running, so texts queued while it loaded get another
            // chance here.
            offer()
          },
          // A report without a usable name gives '', which brings the action buttons back.
          reply: ({ name }) => setReplyName(textOf(name)),
          takes_text: handOver,
        }}
        bare
        style={{ paddingTop: top }}
      />
      <View style={styles.band}>
        {waiting.length > 0 && (
          <AfterAWhile>
            <Text accessibilityLiveRegion="polite" style={styles.unsent}>
              {`还没发出去，这一页打开了就发：${waiting.join('\n')}`}
            </Text>
          </AfterAWhile>
        )}
        {replyName ? (
          <ReplyRow name={replyName} onClose={endReply} />
        ) : (
          <View style={[styles.row, styles.spread]}>
            {actionsOf(counts).map((action) => (
              <ActionButton key={action.act} {...action} onPress={() => ask(action.act)} />
            ))}
          </View>
        )}
        <TalkBar
          variant="pine"
          hint={replyName ? '按住说 · 回复 Ta' : '按住说 · 评这篇'}
          placeholder={replyName ? `回复 ${replyName}…` : '说点什么…'}
          onText={(text) => send(text.trim())}
        />
      </View>
    </KeyboardSafeView>
  )
}

function ActionButton({ label, icon, text, on, onPress }: Action & { onPress: () => void }) {
  // `on` is undefined for comments and sharing, so these two stay in the soft colour and have no
  // selected state.
  const color = on ? SQUARE.pine : PAPER.inkSoft
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-selected={on}
      onPress={onPress}
      style={({ pressed }) => [styles.row, styles.button, pressed && styles.pressed]}
    >
      <Icon name={icon} size={21} color={color} />
      <Text numberOfLines={1} style={[styles.count, { color }, on && styles.bold]}>
        {text}
      </Text>
    </Pressable>
  )
}

/**
 * The text takes the free width and is cut to one line, so a long name can't push the close button
 * off the row.
 */
function ReplyRow({ name, onClose }: { name: string; onClose: () => void }) {
  return (
    <View style={styles.row}>
      <Text numberOfLines={1} accessibilityLiveRegion="polite" style={styles.reply}>
        {`回复 ${name}（说或打，松手就发给 Ta）`}
      </Text>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="不回复了"
        onPress={onClose}
        style={({ pressed }) => [styles.row, styles.button, pressed && styles.pressed]}
      >
        <Icon name="close" size={20} color={PAPER.inkSoft} />
      </Pressable>
    </View>
  )
}

/**
 * `button` and `count` both shrink, so a long count, such as likes with an AI part, is cut short
 * instead of crowding out its neighbours.
 */
const styles = StyleSheet.create({
  ground: { backgroundColor: SQUARE.card },
  band: { paddingHorizontal: 12, paddingBottom: 8, borderTopWidth: StyleSheet.hairlineWidth, borderColor: PAPER.line },
  // Both rows are equally high: the page above does not jump when one takes the other's place.
  row: { flexDirection: 'row', alignItems: 'center', minHeight: 46 },
  spread: { justifyContent: 'space-around' },
  button: { flexShrink: 1, justifyContent: 'center', gap: 5, minWidth: 48, paddingHorizontal: 6 },
  pressed: { opacity: 0.6 },
  count: { flexShrink: 1, fontSize: 13 },
  bold: { fontWeight: '700' },
  unsent: { paddingTop: 10, paddingHorizontal: 4, color: PAPER.ink, fontSize: 13, lineHeight: 20 },
  reply: { flex: 1, paddingLeft: 4, color: SQUARE.pine, fontSize: 13 },
})
