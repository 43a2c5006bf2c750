import { Image, StyleSheet, Text, View } from 'react-native'
import type { PostSummary } from '@/api/writing'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { PAPER, READING_FONT } from '@/constants/reading'
import { radii } from '@/constants/theme'
import { bjMonthDay } from '@/lib/bjDate'
import { textOf } from '@/lib/shape'
import { readingFontFamily, useReadingFonts } from '@/services/writing/readingFonts'
import grain from '../../../assets/paper-grain.png'
import { AuthorAvatar } from './AuthorAvatar'

interface Props {
  item: PostSummary
  onPress: () => void
}

const bookLine = (book: NonNullable<PostSummary['book']>) =>
  book.whole
    ? `一本书 · 共 ${textOf(book.chapters_count)} 章`
    : `《${textOf(book.title)}》第 ${textOf(book.chapter_idx)} 章`

const countsLine = ({ photo_count, readers_today, likes, comments }: PostSummary) =>
  [
    Number(photo_count) > 0 && `夹了 ${photo_count} 张照片`,
    Number(readers_today) > 0 && `今天 ${readers_today} 人读过`,
    `♡ ${textOf(likes)}`,
    `💬 ${textOf(comments)}`,
  ]
    .filter(Boolean)
    .join('　')

/** A published post in a list: a letter that stands in its envelope. */
export function PostCard({ item, onPress }: Props) {
  const hand = { fontFamily: readingFontFamily(READING_FONT, useReadingFonts()) }
  const { book, author, is_ai } = item
  const title = (book && !book.whole && book.chapter_title) || item.title
  return (
    <Pressable accessibilityRole="button" onPress={onPress} style={({ pressed }) => pressed && styles.pressed}>
      <View style={styles.sheet}>
        <Image source={grain} resizeMode="repeat" style={styles.grain} />
        <View style={styles.envelope} />
      </View>
      {Number(item.photo_count) > 0 ? (
        <View style={styles.photo}>
          <View style={styles.tape} />
        </View>
      ) : (
        <View style={styles.postmark}>
          <Text allowFontScaling={false} style={styles.day}>
            {bjMonthDay(item.created_at).replace('-', '·')}
          </Text>
        </View>
      )}
      <View style={styles.content}>
        <View style={styles.head}>
          {book ? (
            <Text numberOfLines={1} style={styles.book}>
              {bookLine(book)}
            </Text>
          ) : null}
          <Text numberOfLines={1} style={[styles.title, hand]}>
            {title}
          </Text>
        </View>
        <Text numberOfLines={3} style={[styles.excerpt, hand]}>{`　　${textOf(item.excerpt)}`}</Text>
        <View style={styles.foot}>
          <View style={styles.author}>
            <AuthorAvatar size={20} author={author} ai={is_ai} />
            <Text numberOfLines={1} style={[styles.name, hand]}>
              {author?.name}
              {is_ai ? <Text style={styles.ai}> · AI 网友</Text> : null}
            </Text>
          </View>
          <Text style={styles.counts}>
            {`${countsLine(item)}　`}
            <Text style={styles.ai}>{`AI ${textOf(item.ai_comments)}`}</Text>
          </Text>
        </View>
      </View>
    </Pressable>
  )
}

const EDGE = 'rgba(140,110,60,0.28)'

const styles = StyleSheet.create({
  pressed: { opacity: 0.92 },
  sheet: {
    position: 'absolute',
    inset: 0,
    overflow: 'hidden',
    pointerEvents: 'none',
    borderTopLeftRadius: radii.lg,
    borderTopRightRadius: radii.lg,
    borderWidth: 1,
    borderBottomWidth: 0,
    borderColor: EDGE,
    backgroundColor: PAPER.bgSoft,
  },
  grain: { width: '100%', height: '100%' },
  // A phone dashes only a border that is alike on all sides: the lower one hangs outside the sheet.
  envelope: {
    position: 'absolute',
    inset: 6,
    bottom: -radii.lg,
    borderRadius: radii.lg - 4,
    borderWidth: 1,
    borderStyle: 'dashed',
    borderColor: EDGE,
  },
  postmark: {
    position: 'absolute',
    top: 12,
    right: 14,
    alignItems: 'center',
    justifyContent: 'center',
    width: 40,
    height: 40,
    borderRadius: 20,
    borderWidth: 1,
    borderColor: 'rgba(122,90,43,0.55)',
    transform: [{ rotate: '-12deg' }],
  },
  day: { color: food.goldInk, fontSize: 10 },
  photo: {
    position: 'absolute',
    top: -6,
    right: 18,
    alignItems: 'center',
    width: 34,
    height: 26,
    borderWidth: 1,
    borderColor: PAPER.line,
    backgroundColor: '#FFFFFF',
    transform: [{ rotate: '6deg' }],
  },
  tape: { width: 18, height: 8, marginTop: -4, backgroundColor: 'rgba(196,168,122,0.6)' },
  content: { gap: 8, paddingHorizontal: 20, paddingTop: 20, paddingBottom: 12 },
  head: { gap: 2, paddingRight: 40 },
  book: { color: PAPER.inkSoft, fontSize: 12, lineHeight: 17 },
  title: { color: PAPER.ink, fontSize: 19, lineHeight: 28 },
  excerpt: { color: PAPER.ink, fontSize: 15, lineHeight: 27 },
  // Long counts go under the name, where they would else squeeze it away.
  foot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: 10,
    rowGap: 4,
    paddingTop: 10,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: PAPER.line,
  },
  author: { flexDirection: 'row', alignItems: 'center', gap: 6, maxWidth: '100%' },
  name: { flexShrink: 1, color: PAPER.ink, fontSize: 13 },
  counts: { flexGrow: 1, flexShrink: 1, color: PAPER.inkSoft, fontSize: 11, lineHeight: 16, textAlign: 'right' },
  ai: { color: food.goldInk },
})
