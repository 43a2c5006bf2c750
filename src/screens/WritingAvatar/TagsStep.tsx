/*
 * Offers the first step of making an avatar: take a preset, or choose tags and perhaps a reference
 * photo and have pictures drawn. All choices live in the maker; this code reads its state and
 * calls back on each tap, so a chip or ring changes only after the maker's state has. The presets,
 * the tag groups and the photo box are independent blocks, and the presets alone depend on
 * something being loaded.
 */
import type { ReactNode } from 'react'
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native'
import type { AvatarTags } from '@/api/writing'
import { Icon } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { MAX_HOBBIES } from '@/constants/avatarTags'
import { PAPER } from '@/constants/reading'
import { colors, dark, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { type AvatarMaker, PHOTO_NOTE } from './avatarMaker'
import { BigButton } from './PaperButtons'
import { PortraitChoice } from './Portrait'

/**
 * The order here is the order on the screen. Each `group` names both the list of tags on offer in
 * `tags` and the field of the maker's state that holds the choice, so the two must keep the same
 * names.
 */
const GROUPS: { group: keyof AvatarTags; title: string; hint?: string }[] = [
  { group: 'gender', title: '你是' },
  { group: 'era', title: '几零后' },
  { group: 'hobbies', title: '平时喜欢', hint: `可多选，最多 ${MAX_HOBBIES} 个` },
  { group: 'style', title: '画成什么样' },
]

/**
 * Shared by the portraits and the least height of their row. If the two differed, the row would
 * change its height when the pictures arrive.
 */
const PRESET_SIZE = 68

export function TagsStep({ maker }: { maker: AvatarMaker }) {
  // The whole state is taken, without a selector, because the chosen tags are looked up by the
  // group's name further down.
  const state = useStore(maker)
  // `presets` has three cases: not there yet gives an unseen group that takes up room, an empty
  // list removes the group, and a filled one shows it.
  const { tags, presets, chosen, photo } = state
  // A choice may be a single tag or, for the hobbies, a list. Wrapping it and calling `flat` makes
  // a list of either: `'a'` becomes `['a']`, and `['a', 'b']` stays as it is. A preset is ringed
  // only if `chosen` is itself marked as a preset, so a drawn picture with an equal id rings
  // nothing. The photo box toggles: a tap drops the photo if there is one and otherwise opens the
  // choice of one.
  return (
    <>
      {presets?.length !== 0 && (
        // Keeps its room while the pictures load: the tags below must not slip from under a finger.
        <Group unseen={!presets} title="现成的，点了马上用" hint="或者往下让豆卷照你的标签画">
          <ScrollView horizontal showsHorizontalScrollIndicator={false} style={styles.presets}>
            {presets?.map((preset, index) => (
              <PortraitChoice
                key={preset.id}
                label={`现成的头像 ${index + 1}`}
                url={preset.url}
                size={PRESET_SIZE}
                ringed={chosen?.preset === true && chosen.id === preset.id}
                onPress={() => maker.choosePreset(preset)}
              />
            ))}
          </ScrollView>
        </Group>
      )}
      {GROUPS.map(({ group, ...words }) => (
        <Group key={group} {...words}>
          <View style={styles.chips}>
            {tags[group].map((tag) => (
              <Chip
                key={tag}
                text={tag}
                kind={group === 'hobbies' ? 'checkbox' : 'radio'}
                chosen={[state[group]].flat().includes(tag)}
                onPress={() => maker.tapTag(group, tag)}
              />
            ))}
          </View>
        </Group>
      ))}
      <Pressable
        accessibilityRole="button"
        onPress={() => void (photo ? maker.dropPhoto() : maker.pickPhoto())}
        style={({ pressed }) => [styles.photoBox, pressed && styles.pressed]}
      >
        {photo ? (
          <Image source={{ uri: photo.uri }} resizeMethod="resize" style={styles.thumbnail} />
        ) : (
          <Icon name="paperclip" size={20} color={PAPER.inkSoft} />
        )}
        <Text style={styles.photoText}>{photo ? '用这张当参考（点一下拿掉）' : '上传一张喜欢的照片（可不传）'}</Text>
      </Pressable>
      <Text style={styles.note}>{PHOTO_NOTE}</Text>
      <BigButton label="让豆卷照这些画出来" icon="brush" onPress={maker.draw} />
    </>
  )
}

interface GroupProps {
  title: string
  hint?: string
  /**
   * Keeps the group in the layout but makes it transparent and hides it from screen readers.
   */
  unseen?: boolean
  children: ReactNode
}

/**
 * The hint is nested in the title's `Text`, so it flows on in the same line and wraps with it.
 */
function Group({ title, hint, unseen = false, children }: GroupProps) {
  return (
    <View aria-hidden={unseen} style={[styles.group, unseen && styles.unseen]}>
      <Text style={styles.title}>
        {title}
        {hint ? <Text style={styles.hint}>{`  ${hint}`}</Text> : null}
      </Text>
      {children}
    </View>
  )
}

interface ChipProps {
  text: string
  /**
   * Becomes the role that screen readers announce; it does not limit how many chips can be chosen,
   * which is up to the maker.
   */
  kind: 'radio' | 'checkbox'
  chosen: boolean
  onPress: () => void
}

/**
 * A chip is at least 36 high, and `hitSlop` adds 4 on each side, which makes 44 for the finger.
 * The gap of 8 between chips is just twice that, so neighbouring touch areas meet without
 * overlapping.
 */
function Chip({ text, kind, chosen, onPress }: ChipProps) {
  return (
    <Pressable
      accessibilityRole={kind}
      aria-checked={chosen}
      hitSlop={4}
      onPress={onPress}
      style={({ pressed }) => [styles.chip, chosen && styles.chosen, pressed && styles.pressed]}
    >
      <Text style={[styles.chipText, chosen && styles.chosenText]}>{text}</Text>
    </Pressable>
  )
}

/**
 * In the chip's style list `chosen` follows `chip`, and `chosenText` follows `chipText`; the later
 * one wins, so the order matters for the colours.
 */
const styles = StyleSheet.create({
  group: { gap: 8, marginTop: 2 },
  unseen: { opacity: 0 },
  presets: { minHeight: PRESET_SIZE },
  title: { color: PAPER.ink, fontSize: 15, lineHeight: 22, fontWeight: '700' },
  hint: { color: PAPER.inkSoft, fontSize: 11, fontWeight: '400' },
  chips: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  chip: {
    alignItems: 'center',
    justifyContent: 'center',
    minWidth: 52,
    minHeight: 36,
    paddingHorizontal: 9,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: PAPER.line,
    backgroundColor: PAPER.bgSoft,
  },
  chosen: { borderColor: colors.goldDeep, backgroundColor: dark.darkGreen },
  chipText: { color: PAPER.ink, fontSize: 14 },
  chosenText: { color: dark.white, fontWeight: '700' },
  pressed: { opacity: 0.7 },
  photoBox: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 10,
    minHeight: 68,
    marginTop: 6,
    paddingHorizontal: 12,
    borderRadius: radii.md,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: colors.goldDeep,
  },
  thumbnail: { width: 48, height: 48, borderRadius: radii.sm },
  photoText: { flexShrink: 1, color: PAPER.inkSoft, fontSize: 14 },
  note: { marginTop: -6, color: PAPER.inkSoft, fontSize: 12, lineHeight: 18, textAlign: 'center' },
})
