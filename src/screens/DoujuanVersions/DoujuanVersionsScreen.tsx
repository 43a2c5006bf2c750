import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { ActivityIndicator, FlatList, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { VersionHistory } from '@/api/tuning'
import { badgesOf } from '@/companion/persona/badges'
import { markBadgesSeen } from '@/companion/persona/seenBadges'
import { presentTuner } from '@/companion/persona/tuner'
import { WorkButton } from '@/components/talk/WorkButton'
import { workshop } from '@/constants/workshopStyles'
import { useStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import { useAuth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import type { RouteParams } from '@/services/navigation'
import { Badges } from './Badges'
import { VersionEntry } from './VersionEntry'
import { createVersionsFlow } from './versionsFlow'

/** Every version of the user's own companion, the badges earned by making them, and the way back to any. */
export function DoujuanVersionsScreen() {
  return <OwnVersions key={useAuth((state) => identityOf(state.user))} />
}

function OwnVersions() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const insets = useSafeAreaInsets()
  const [flow] = useState(() => createVersionsFlow({ tuner: presentTuner, markBadgesSeen, ask: dialogs.show }))
  const { history, error, newBadges, busy } = useStore(flow)
  const [opened, setOpened] = useState<string | null>(null)
  useFocusEffect(flow.show)

  if (!history && !error) {
    return <ActivityIndicator accessibilityLabel="正在拉版本史" color={workshop.gold} style={styles.page} />
  }
  const items = history?.items ?? []
  // An entry is known by its place, counted from the oldest: the server may list the same version twice.
  const placeOf = (index: number) => String(items.length - index)
  return (
    <FlatList
      style={styles.page}
      contentContainerStyle={[styles.content, { paddingBottom: insets.bottom + 24 }]}
      data={items}
      keyExtractor={(_entry, index) => placeOf(index)}
      renderItem={({ item, index }) => (
        <VersionEntry
          entry={item}
          current={index === 0}
          oldest={index === items.length - 1}
          open={opened === placeOf(index)}
          onToggle={() => setOpened((now) => (now === placeOf(index) ? null : placeOf(index)))}
          busy={busy}
          onRollBack={() => void flow.rollBackTo(item)}
        />
      )}
      ListHeaderComponent={
        <View style={styles.head}>
          {error ? (
            <Text accessibilityRole="alert" style={styles.error}>
              {error}
            </Text>
          ) : null}
          {history && <Summary history={history} newBadges={newBadges} />}
        </View>
      }
      ListEmptyComponent={history && <Text style={styles.dim}>还没改过。回去说一段话，第一版就有了。</Text>}
      ListFooterComponent={
        history && <WorkButton kind="text" label="再改一段" onPress={() => navigation.navigate('DoujuanRewrite')} />
      }
    />
  )
}

function Summary({ history, newBadges }: { history: VersionHistory; newBadges: string[] }) {
  const { label = '', creator_no, items = [] } = history
  const creator = creator_no === undefined ? '' : `创造者 #${creator_no} · `
  return (
    <>
      <Text accessibilityRole="header" style={styles.title}>{`我的豆卷 ${label}`}</Text>
      <Text
        style={styles.dim}
      >{`${creator}一共 ${items.length} 版。每一版都是服务端存的真快照，可以撤回到任一版。`}</Text>
      <Badges badges={badgesOf(history)} newIds={newBadges} />
    </>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: workshop.base },
  content: { padding: 16 },
  head: { gap: 8, marginBottom: 16 },
  title: { color: workshop.ink, fontSize: 21, lineHeight: 30, fontWeight: '800' },
  dim: { color: workshop.dim, fontSize: 13.5, lineHeight: 21 },
  error: { color: workshop.amber, fontSize: 14, lineHeight: 21 },
})
