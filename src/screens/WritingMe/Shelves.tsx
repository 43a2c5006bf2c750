/*
 * Shows the tab strip and the list beneath it. Neither part holds state: `Tabs` reports a press
 * through `onTab`, and the caller passes the chosen tab and a length back to `Shelf`. The tab keys
 * are also the names of the lists in `Profile`, so `profile[tab]` finds the entries. Drafts become
 * rows that open the editor; the other lists go to `Grid` as cards that open for reading.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useCallback } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { PAPER } from '@/constants/reading'
import { SQUARE } from '@/constants/squareStyles'
import { radii } from '@/constants/theme'
import type { RouteParams } from '@/services/navigation'
import { Grid } from './Grid'
import { draftLines } from './lines'
import type { Profile } from './profile'

// The four lists of a writer's page, and the tabs that choose one.

export type Tab = 'posts' | 'drafts' | 'favs' | 'liked'

/**
 * `Record<Tab, string>` makes the compiler ask for a text here whenever a tab is added.
 */
const EMPTY: Record<Tab, string> = {
  posts: '还没发过。点「写长文」或首页「大家在写」里的「＋ 写一篇」，几百个 AI 网友来围观。',
  drafts: '没有没写完的。',
  favs: '还没收藏。看到喜欢的点 ☆。',
  liked: '还没赞过。',
}

/**
 * Drawn before the profile is there too, with counts of 0, so that a tab can be chosen while
 * loading.
 */
export function Tabs({ profile, tab, onTab }: { profile: Profile | null; tab: Tab; onTab: (tab: Tab) => void }) {
  const tabs: [Tab, string][] = [
    ['posts', `作品 ${profile?.posts.length ?? 0}`],
    ['drafts', `草稿 ${profile?.drafts.length ?? 0}`],
    ['favs', '收藏'],
    ['liked', '赞过'],
  ]
  return (
    <View accessibilityRole="tablist" style={styles.tabs}>
      {tabs.map(([key, word]) => (
        <Pressable
          key={key}
          accessibilityRole="tab"
          aria-selected={key === tab}
          onPress={() => onTab(key)}
          style={styles.tab}
        >
          <Text style={[styles.word, key === tab && styles.current]}>{word}</Text>
          {key === tab && <View style={styles.underline} />}
        </Pressable>
      ))}
    </View>
  )
}

/** The first `length` entries of a tab. */
export function Shelf({ profile, tab, length }: { profile: Profile; tab: Tab; length: number }) {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  // Kept the same between renders for the memoised cards in `Grid`; an inline function would
  // redraw them each time.
  const openPost = useCallback((id: string) => navigate('WritingRead', { id }), [navigate])

  // Looks at the whole list, not the slice. The caller draws a shelf only once there is a profile,
  // so this text means "loaded and empty", not "still loading".
  if (profile[tab].length === 0) return <Text style={styles.empty}>{EMPTY[tab]}</Text>
  // A `length` past the end is harmless: `slice(0, 20)` of 7 posts gives all 7. Ruling out
  // `drafts` also narrows the type of `profile[tab]` to lists of cards.
  if (tab !== 'drafts') return <Grid cards={profile[tab].slice(0, length)} dated={tab === 'posts'} onOpen={openPost} />
  // The rows are returned as a bare array, so they become direct children of the caller's
  // container and take their spacing from its `gap`.
  return profile.drafts
    .slice(0, length)
    .map((draft) => (
      <DraftRow
        key={draft.id}
        {...draftLines(draft)}
        onPress={() => navigate('WritingEditor', { draftId: draft.id })}
      />
    ))
}

function DraftRow({ title, note, onPress }: { title: string; note: string; onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={onPress}
      style={({ pressed }) => [styles.draft, pressed && styles.pressed]}
    >
      <Text numberOfLines={1} style={styles.title}>
        {title}
      </Text>
      <Text style={styles.note}>{note}</Text>
    </Pressable>
  )
}

/**
 * The underline is positioned absolutely and takes no room, so the words stay put when another tab
 * is chosen.
 */
const styles = StyleSheet.create({
  tabs: { flexDirection: 'row', borderBottomWidth: StyleSheet.hairlineWidth, borderBottomColor: PAPER.line },
  tab: { flex: 1, alignItems: 'center', justifyContent: 'center', minHeight: 44 },
  word: { color: PAPER.inkSoft, fontSize: 15 },
  current: { color: PAPER.ink, fontWeight: '800' },
  underline: { position: 'absolute', bottom: 0, width: 28, height: 3, borderRadius: 2, backgroundColor: SQUARE.pine },
  empty: { padding: 28, color: PAPER.inkSoft, fontSize: 14, lineHeight: 23, textAlign: 'center' },
  draft: { gap: 4, padding: 14, borderRadius: radii.md, backgroundColor: SQUARE.card },
  pressed: { opacity: 0.7 },
  title: { color: PAPER.ink, fontSize: 15, lineHeight: 22, fontWeight: '700' },
  note: { color: PAPER.inkSoft, fontSize: 12, lineHeight: 18 },
})
