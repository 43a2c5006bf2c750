/*
 * Turns one `ReadingPage` into a sheet of paper: the heading if it is the first, then its blocks
 * of text and photos in order, then the ending its flags ask for. `sign` adds the author and date,
 * `signOnly` adds the ways on to the discussion and to listening, and a last page without
 * `signOnly` has a hint at its foot instead. Nothing is measured or remembered here, so the look
 * follows from the props alone, and presses go out through callbacks or to the author.
 */
import { StyleSheet, Text, View } from 'react-native'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { AuthorAvatar } from '@/components/writing/AuthorAvatar'
import { Paper } from '@/components/writing/LetterPaper'
import { LetterPhoto } from '@/components/writing/TapedPhoto'
import { READING_TEXT } from '@/constants/reading'
import { radii } from '@/constants/theme'
import { bjDate } from '@/lib/bjDate'
import type { ReadingPage } from '@/services/writing/pagination'
import { discussionTitle } from '../reader/discussion'
import { photoWidth } from '../reader/layout'
import type { Post } from '../reader/post'
import { type LetterStyles, pressedStyle } from './letterStyles'
import { useOpenAuthor } from './useOpenAuthor'

/**
 * Serves as the hint's height and as the paper's bottom padding under it, so the room kept free
 * and the hint stay equal.
 */
const HINT_HEIGHT = 40

/**
 * `Strip` wraps `Page` in `memo`, so these values should keep their identity between renders. A
 * fresh object or function each time would redraw every page at hand.
 */
export interface PageProps {
  page: ReadingPage
  /**
   * Decided by the page's place in the book, as is `last`. In a letter of a single page both are
   * true.
   */
  first: boolean
  last: boolean
  /**
   * The width of the whole page, from which `photoWidth` works out how wide a photo may be.
   */
  width: number
  post: Post
  letterStyles: LetterStyles
  onDiscuss(): void
  /** Absent while the letter is being read aloud. */
  onListen?: () => void
}

/** One sheet of the letter. Its words keep their size whatever the system's is: the pages were cut for that size. */
export function Page({ page, first, last, width, post, letterStyles, onDiscuss, onListen }: PageProps) {
  const hand = { color: letterStyles.ink, fontFamily: letterStyles.fontFamily }
  // A page with `signOnly` already has an entry that leads to the discussion, so it needs no hint.
  const hinted = last && !page.signOnly
  // The hint is placed absolutely beside the paper, not in it, so the caller's view must have the
  // page's bounds. A text block with `indent` starts with two full-width spaces; without it,
  // leading space is cut, so that "  abc" is drawn as "abc" and the line starts at the margin.
  return (
    <>
      <Paper fit style={[styles.paper, { backgroundColor: letterStyles.bg }, hinted && { paddingBottom: HINT_HEIGHT }]}>
        {first && (
          <View style={styles.heading}>
            <Text allowFontScaling={false} style={[styles.brand, { color: letterStyles.inkSoft }]}>
              岚禾 · 写下来的心里话
            </Text>
            <Text accessibilityRole="header" allowFontScaling={false} style={[styles.title, hand]}>
              {post.title}
            </Text>
          </View>
        )}
        {page.blocks.map((block, at) =>
          block.type === 'photo' ? (
            <LetterPhoto
              // biome-ignore lint/suspicious/noArrayIndexKey: a page's blocks never change places
              key={at}
              photo={block.photo}
              width={photoWidth(width)}
              fontFamily={letterStyles.fontFamily}
              style={[styles.photo, letterStyles.night && styles.dimmed]}
            />
          ) : (
            // biome-ignore lint/suspicious/noArrayIndexKey: as above
            <Text key={at} testID="words" allowFontScaling={false} style={[styles.words, hand]}>
              {block.indent ? `　　${block.text}` : block.text.trimStart()}
            </Text>
          ),
        )}
        {page.sign && <SignOff post={post} letterStyles={letterStyles} alone={Boolean(page.signOnly)} />}
        {page.signOnly && (
          <View style={styles.entries}>
            <Entry
              icon="comment-multiple-outline"
              title={discussionTitle(post.comments)}
              note="看大家怎么说，或说两句"
              letterStyles={letterStyles}
              onPress={onDiscuss}
            />
            {onListen && (
              <Entry
                icon="headphones"
                title="听主持人念这封信"
                note="AI 朗读 · 睡前不看字"
                letterStyles={letterStyles}
                onPress={onListen}
              />
            )}
          </View>
        )}
      </Paper>
      {hinted && (
        <Pressable accessibilityRole="button" onPress={onDiscuss} style={styles.hint}>
          <Text allowFontScaling={false} style={[styles.small, { color: letterStyles.inkSoft }]}>
            再往左翻，或往上推 ── 看大家怎么说 →
          </Text>
        </Pressable>
      )}
    </>
  )
}

/**
 * `alone` is true on a page with `signOnly`. The sign-off then sits 8 from what is above it; after
 * the letter's words it keeps a distance of 22.
 */
function SignOff({ post, letterStyles, alone }: Pick<PageProps, 'post' | 'letterStyles'> & { alone: boolean }) {
  // The same hook serves comments in the drawer; here it is given the post, which has an author as
  // well.
  const openAuthor = useOpenAuthor()
  const soft = { color: letterStyles.inkSoft }
  // With 3 photos the line ends in " · 夹了 3 张照片"; with none it stops after the count of
  // characters.
  const photos = post.photo_count > 0 ? ` · 夹了 ${post.photo_count} 张照片` : ''
  // The notice shows only if it has words. The AI label needs either `is_ai` or a notice, so a
  // notice alone is enough to bring it.
  return (
    <View style={[styles.signOff, { marginTop: alone ? 8 : 22 }]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={post.author.name}
        hitSlop={8}
        onPress={() => openAuthor(post)}
        style={({ pressed }) => [styles.author, pressed && pressedStyle]}
      >
        <AuthorAvatar size={30} author={post.author} ai={post.is_ai} />
        <Text style={[styles.name, { color: letterStyles.ink, fontFamily: letterStyles.fontFamily }]}>
          {post.author.name}
        </Text>
      </Pressable>
      <Text style={[styles.small, styles.date, soft]}>{`${bjDate(post.created_at)} · ${post.chars} 字${photos}`}</Text>
      <Text style={[styles.small, styles.readers, soft]}>{`今天有 ${post.readers_today} 个人读过这封信`}</Text>
      {post.ai_notice ? <Text style={[styles.notice, soft]}>{post.ai_notice}</Text> : null}
      {post.is_ai || post.ai_notice ? <AiGenLabel dark={letterStyles.night} style={styles.label} /> : null}
    </View>
  )
}

interface EntryProps {
  icon: IconName
  title: string
  note: string
  letterStyles: LetterStyles
  onPress(): void
}

/**
 * The whole row is one button, so a tap on the icon, the note or the arrow does the same. The
 * words take the free width, which holds the arrow at the right edge.
 */
function Entry({ icon, title, note, letterStyles, onPress }: EntryProps) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [
        styles.entry,
        { borderColor: letterStyles.line, backgroundColor: letterStyles.bgSoft },
        pressed && pressedStyle,
      ]}
    >
      <Icon name={icon} size={24} color={letterStyles.gold} />
      <View style={styles.entryWords}>
        <Text style={[styles.entryTitle, { color: letterStyles.ink }]}>{title}</Text>
        <Text style={[styles.small, { color: letterStyles.inkSoft }]}>{note}</Text>
      </View>
      <Icon name="chevron-right" size={20} color={letterStyles.inkSoft} />
    </Pressable>
  )
}

/**
 * Padding, font size and line height come from READING_TEXT, and `Strip` makes its edge buttons as
 * wide as the same side padding, so they lie over the margin and not the words. The heading has
 * fixed sizes: with a title of one line it takes 22 + 16 + 10 + 40 + 32 = 120 of the first page's
 * height.
 */
const styles = StyleSheet.create({
  paper: { flex: 1, paddingHorizontal: READING_TEXT.paddingH, paddingVertical: READING_TEXT.paddingV },
  heading: { gap: 10, marginTop: 22, marginBottom: 32 },
  brand: { fontSize: 11, lineHeight: 16, letterSpacing: 2 },
  title: { fontSize: 26, lineHeight: 40 },
  words: { fontSize: READING_TEXT.fontSize, lineHeight: READING_TEXT.lineHeight },
  photo: { marginVertical: 10 },
  dimmed: { opacity: 0.82 },
  signOff: { alignItems: 'flex-end' },
  author: { flexDirection: 'row', alignItems: 'center', gap: 10, maxWidth: '100%' },
  name: { flexShrink: 1, fontSize: 18, lineHeight: 30 },
  small: { fontSize: 12, lineHeight: 17 },
  date: { marginTop: 2 },
  readers: { marginTop: 10 },
  notice: { marginTop: 12, fontSize: 11, lineHeight: 17, textAlign: 'right' },
  label: { alignSelf: 'center', marginTop: 10 },
  entries: { gap: 12, marginTop: 28 },
  entry: { flexDirection: 'row', alignItems: 'center', gap: 14, padding: 16, borderRadius: radii.lg, borderWidth: 1 },
  entryWords: { flex: 1, gap: 2 },
  entryTitle: { fontSize: 16, lineHeight: 24, fontWeight: '600' },
  hint: {
    position: 'absolute',
    left: READING_TEXT.paddingH,
    right: READING_TEXT.paddingH,
    bottom: 0,
    alignItems: 'center',
    justifyContent: 'center',
    height: HINT_HEIGHT,
  },
})
