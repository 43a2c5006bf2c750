import type { ReactNode } from 'react'
import { type PressableProps, StyleSheet, Text, View } from 'react-native'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { PAPER } from '@/constants/reading'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { READING_FONTS } from '@/services/writing/readingFonts'
import { FOOTER_HEIGHT, HEADER_HEIGHT } from '../reader/layout'
import type { Post } from '../reader/post'
import type { Reader } from '../reader/reader'
import { type LetterStyles, pressedStyle } from './letterStyles'

interface Props {
  reader: Reader
  letterStyles: LetterStyles
}

export function Header({ reader, letterStyles, onBack }: Props & { onBack(): void }) {
  const { label } = READING_FONTS[useStore(reader, (state) => state.font)]
  const listening = useStore(reader, (state) => state.listening)
  return (
    <View style={styles.header}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel="返回"
        onPress={onBack}
        style={({ pressed }) => [styles.back, pressed && pressedStyle]}
      >
        <Icon name="chevron-left" size={28} color={letterStyles.ink} />
      </Pressable>
      <Pill
        icon="format-font"
        word={label}
        accessibilityLabel={`字体：${label}`}
        letterStyles={letterStyles}
        onPress={reader.nextFont}
      />
      <Pill
        icon="headphones"
        word="听"
        on={listening}
        letterStyles={letterStyles}
        onPress={() => reader.listen(!listening)}
      />
    </View>
  )
}

export function Footer({ reader, letterStyles, post, onDiscuss }: Props & { post: Post; onDiscuss(): void }) {
  const { index, pages } = useStore(reader.book)
  const count = post.comments.length
  const news = useStore(reader.discussion, ({ open, seen }) => !open && count > seen)
  return (
    <View style={styles.footer}>
      <Text numberOfLines={1} maxFontSizeMultiplier={1.3} style={[styles.counter, { color: letterStyles.inkSoft }]}>
        {`${index + 1} / ${pages.length}　·　${post.author.name}`}
      </Text>
      <Pill
        small
        icon="comment-outline"
        word={`讨论 ${count}`}
        accessibilityLabel={`讨论 ${count}${news ? '，有新评论' : ''}`}
        letterStyles={letterStyles}
        onPress={onDiscuss}
      >
        {news && <View style={styles.dot} />}
      </Pill>
    </View>
  )
}

interface PillProps extends Pick<PressableProps, 'accessibilityLabel' | 'onPress'> {
  icon: IconName
  word: string
  letterStyles: LetterStyles
  /** For a pill that stays pressed. */
  on?: boolean
  small?: boolean
  children?: ReactNode
}

function Pill({ icon, word, letterStyles, on, small, children, ...button }: PillProps) {
  const color = on ? PAPER.bgSoft : letterStyles.ink
  return (
    <Pressable
      accessibilityRole="button"
      aria-expanded={on}
      hitSlop={{ top: 10, bottom: 10, left: 4, right: 4 }}
      {...button}
      style={({ pressed }) => [
        styles.pill,
        { borderColor: letterStyles.line, backgroundColor: letterStyles.bg },
        small && styles.small,
        on && styles.on,
        pressed && pressedStyle,
      ]}
    >
      <Icon name={icon} size={small ? 13 : 15} color={color} />
      <Text maxFontSizeMultiplier={1.3} style={{ color, fontSize: small ? 12 : 13 }}>
        {word}
      </Text>
      {children}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  header: { flexDirection: 'row', alignItems: 'center', gap: 8, height: HEADER_HEIGHT, paddingRight: 14 },
  back: { alignItems: 'center', justifyContent: 'center', width: 52, height: HEADER_HEIGHT, marginRight: 'auto' },
  footer: { flexDirection: 'row', alignItems: 'center', gap: 12, height: FOOTER_HEIGHT, paddingHorizontal: 14 },
  counter: { flex: 1, paddingLeft: 4, fontSize: 12, fontVariant: ['tabular-nums'] },
  pill: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 5,
    height: 32,
    paddingHorizontal: 12,
    borderRadius: 16,
    borderWidth: 1,
  },
  small: { height: 26, paddingHorizontal: 10 },
  on: { borderColor: colors.goldDeep, backgroundColor: PAPER.ink },
  dot: { position: 'absolute', top: -2, right: 0, width: 8, height: 8, borderRadius: 4, backgroundColor: '#D9A441' },
})
