import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { PAPER } from '@/constants/reading'
import { appChips, type ChipNavigation, openWrite } from './appChips'

interface Props {
  navigation: ChipNavigation
  goDelivery: () => void
}

/** The last child of a writing screen. Whatever is said or typed into it becomes a new text. */
export function BottomTalk({ navigation, goDelivery }: Props) {
  const { bottom } = useSafeAreaInsets()
  return (
    <View style={[styles.band, { paddingBottom: bottom }]}>
      <TalkBar
        variant="pine"
        hint="按住说 · 写一篇"
        placeholder="想写什么，打几句，豆卷帮你整理成一篇…"
        chips={appChips(navigation, { goDelivery, write: true })}
        onText={(text) => text.trim() && openWrite(navigation, text)}
        style={styles.bar}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  band: { backgroundColor: PAPER.bg },
  // The ground is the bar's own too: it rises with the bar above the keyboard.
  bar: {
    paddingHorizontal: 12,
    paddingVertical: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: PAPER.line,
    backgroundColor: PAPER.bg,
  },
})
