import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { StyleSheet, Text, TextInput, View } from 'react-native'
import { Avatar } from '@/components/basic/Avatar'
import { WritingButton } from '@/components/writing/WritingButton'
import { colors, radii } from '@/constants/theme'
import { textOf } from '@/lib/shape'
import { useStore } from '@/lib/store'
import type { RouteParams } from '@/services/navigation'
import { countLines } from './lines'
import type { Mine } from './mine'

/** What others see of the writer, and how to change it. */
export function NameCard({ mine, userId }: { mine: Mine; userId: string }) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const { summary, nickname, saving, avatarUrl } = useStore(mine)
  return (
    <View style={styles.card}>
      <View style={styles.picture}>
        <Avatar size={64} initial={summary?.display_name} seed={userId} uri={avatarUrl} />
        <WritingButton
          label={avatarUrl ? '换个头像' : '做一个你（画个头像）'}
          onPress={() =>
            navigation.navigate('WritingAvatar', { next: 'WritingMine', nickname: textOf(summary?.nickname) })
          }
          style={[styles.button, styles.shrinks]}
        />
      </View>
      <Text style={styles.note}>网名（前台只显示这个，不显示手机号）</Text>
      <View style={styles.name}>
        <TextInput
          accessibilityLabel="网名"
          value={nickname}
          // Cut when it is saved: for `maxLength` an iPhone counts the letters that are yet to become a word.
          onChangeText={mine.type}
          onSubmitEditing={mine.saveNick}
          placeholder="起一个"
          placeholderTextColor={colors.fog}
          returnKeyType="done"
          style={styles.field}
        />
        <WritingButton
          label="保存"
          gold
          disabled={saving || !nickname.trim()}
          onPress={mine.saveNick}
          style={styles.button}
        />
      </View>
      <Text style={styles.note}>{countLines(summary).join('\n')}</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  card: { gap: 10, padding: 16, borderRadius: radii.lg, backgroundColor: colors.panel },
  picture: { flexDirection: 'row', alignItems: 'center', gap: 14, marginBottom: 4 },
  button: { minHeight: 44, paddingHorizontal: 18, borderRadius: radii.md },
  shrinks: { flexShrink: 1 },
  name: { flexDirection: 'row', gap: 10 },
  field: {
    flex: 1,
    minWidth: 0,
    paddingHorizontal: 12,
    paddingVertical: 0,
    borderRadius: radii.md,
    backgroundColor: colors.panelSoft,
    color: colors.white,
    fontSize: 16,
  },
  note: { color: colors.muted, fontSize: 12, lineHeight: 20 },
})
