/*
 * Draws the steps that follow the choice of tags: waiting for the pictures, picking one and giving
 * it a name. The steps hold no state of their own; they read the maker through `useStore` and
 * report each tap back to it, and the maker's state decides what is shown next. The picked picture
 * is carried from step to step as `chosen`, which the last two steps both preview.
 */
import { ActivityIndicator, StyleSheet, Text, TextInput, View } from 'react-native'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import type { AvatarMaker } from './avatarMaker'
import { BigButton, PlainButton } from './PaperButtons'
import { Portrait, PortraitChoice } from './Portrait'

/**
 * The maker's methods are handed on as bare functions, such as `maker.draw`, so they must work
 * without `this`.
 */
interface Props {
  maker: AvatarMaker
}

/**
 * Takes no props, as nothing here depends on the maker. The polite live region lets Android's
 * screen reader announce the wait without cutting off other speech.
 */
export function DrawingStep() {
  return (
    <View accessibilityLiveRegion="polite" style={styles.drawing}>
      <ActivityIndicator size="large" color={colors.goldDeep} />
      <Text style={styles.line}>豆卷：在画了，给你画六个挑</Text>
      <Text style={styles.note}>一般要十几秒</Text>
    </View>
  )
}

/**
 * Null means that the number of rolls left is not known, so none is named: 3 gives `再摇一次（今天还剩 3
 * 次）`, null just `再摇一次`. Zero has its own text and must be kept apart from null; the button is
 * disabled for zero alone.
 */
function rollLabel(leftToday: number | null): string {
  if (leftToday === 0) return '今天摇完了'
  return leftToday === null ? '再摇一次' : `再摇一次（今天还剩 ${leftToday} 次）`
}

/**
 * The ring follows the id of `chosen`, so at first no candidate need have one. Until something is
 * chosen there is no preview, and the button that leads on to the name stays disabled.
 */
export function PickStep({ maker }: Props) {
  const { candidates, chosen, leftToday } = useStore(maker)
  return (
    <>
      <Text style={styles.line}>豆卷：挑一个，这个世上只有你有</Text>
      <View style={styles.grid}>
        {candidates.map((candidate, index) => (
          <PortraitChoice
            key={candidate.id}
            label={`第 ${index + 1} 个头像，AI生成`}
            url={candidate.url}
            size={96}
            ringed={chosen?.id === candidate.id}
            onPress={() => maker.chooseCandidate(candidate)}
          >
            <AiGenLabel dark overlay text="AI生成" style={styles.overlay} />
          </PortraitChoice>
        ))}
      </View>
      {chosen && <Preview url={chosen.url} />}
      <View style={styles.buttons}>
        <PlainButton label="改标签" onPress={maker.toTags} />
        <PlainButton
          label={rollLabel(leftToday)}
          icon="dice-5-outline"
          disabled={leftToday === 0}
          onPress={maker.draw}
          style={styles.roll}
        />
      </View>
      <BigButton label="就它了" disabled={!chosen} onPress={maker.toName} />
    </>
  )
}

export function NameStep({ maker }: Props) {
  const { chosen, nickname, busy } = useStore(maker)
  // Comes after `useStore`, as hooks must run on every render. Below it `chosen` is known to be
  // set, which the preview needs.
  if (!chosen) return null
  return (
    <>
      <Preview url={chosen.url} />
      <TextInput
        accessibilityLabel="网名"
        autoFocus
        value={nickname}
        // Cut when it is saved: for `maxLength` an iPhone counts the letters that are yet to become a word.
        onChangeText={maker.type}
        onSubmitEditing={maker.finish}
        placeholder="起个名字，别人就这么叫你"
        placeholderTextColor={PAPER.inkSoft}
        returnKeyType="done"
        style={styles.field}
      />
      <Text style={styles.note}>不放手机号、微信；不能叫得像官方</Text>
      <PlainButton label="换一个头像" disabled={busy} onPress={maker.changePicture} />
      <BigButton label="好了，去写" disabled={busy} spinning={busy} onPress={maker.finish} />
    </>
  )
}

/**
 * Always ringed, as it shows the choice already made. Of the 140 points the picture itself takes
 * 128, the rest being the ring and its gap.
 */
function Preview({ url }: { url: string }) {
  return (
    <View style={styles.preview}>
      <Portrait url={url} size={140} ringed />
      <AiGenLabel style={styles.label} />
    </View>
  )
}

/**
 * `overlay` sets `left` to `auto` and centres itself, so the small label sits at the middle of a
 * candidate's lower edge.
 */
const styles = StyleSheet.create({
  drawing: { alignItems: 'center', gap: 12, paddingVertical: 72 },
  line: { color: PAPER.ink, fontSize: 16, lineHeight: 24 },
  note: { color: PAPER.inkSoft, fontSize: 12, lineHeight: 18, textAlign: 'center' },
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-evenly', rowGap: 6 },
  overlay: { left: 'auto', bottom: 0, alignSelf: 'center', transform: [{ scale: 0.8 }] },
  preview: { alignItems: 'center' },
  label: { alignSelf: 'center' },
  buttons: { flexDirection: 'row', gap: 8 },
  roll: { flex: 1 },
  field: {
    paddingVertical: 8,
    borderBottomWidth: 1,
    borderBottomColor: colors.goldDeep,
    color: PAPER.ink,
    fontSize: 20,
    textAlign: 'center',
  },
})
