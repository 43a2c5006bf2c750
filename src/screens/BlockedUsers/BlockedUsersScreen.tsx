import { type NavigationProp, useFocusEffect, useNavigation } from '@react-navigation/native'
import { useState } from 'react'
import { FlatList, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { MainButton } from '@/components/basic/MainButton'
import { Pressable } from '@/components/basic/Pressable'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { useAuth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import type { RouteParams } from '@/services/navigation'
import { type Blocked, createBlockList } from './blockList'

const NOTE = '拉黑后双方互相看不到直播咨询和牧场好友状态，也不能添加好友、串门或偷取。举报记录不会因解除拉黑而删除。'

export function BlockedUsersScreen() {
  const user = useAuth((state) => state.user)
  return user ? <BlockedList key={identityOf(user)} /> : <SignIn />
}

function SignIn() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  return (
    <View style={styles.middle}>
      <Text accessibilityRole="header" style={styles.title}>
        登录后管理拉黑名单
      </Text>
      <MainButton label="去注册 / 登录" onPress={() => navigation.navigate('Register')} style={styles.signIn} />
    </View>
  )
}

function BlockedList() {
  const { bottom } = useSafeAreaInsets()
  const [list] = useState(createBlockList)
  const { users, loading } = useStore(list)
  useFocusEffect(list.load)

  if (users.length === 0) {
    return (
      <View style={styles.middle}>
        <Text style={styles.empty}>{loading ? '正在加载…' : '还没有拉黑任何用户'}</Text>
      </View>
    )
  }
  return (
    <FlatList
      data={users}
      keyExtractor={(user) => user.id}
      renderItem={({ item }) => <Row user={item} onUnblock={() => void list.confirmUnblock(item)} />}
      ListHeaderComponent={<Text style={styles.note}>{NOTE}</Text>}
      contentContainerStyle={{ padding: 16, paddingBottom: bottom + 24 }}
    />
  )
}

function Row({ user, onUnblock }: { user: Blocked; onUnblock: () => void }) {
  return (
    <View style={styles.row}>
      <View style={styles.words}>
        <Text style={styles.name}>{user.name}</Text>
        <Text style={styles.note}>拉黑时间：{user.since}</Text>
      </View>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`解除拉黑：${user.name}`}
        onPress={onUnblock}
        style={({ pressed }) => [styles.button, pressed && styles.pressed]}
      >
        <Text style={styles.label}>解除拉黑</Text>
      </Pressable>
    </View>
  )
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 20, padding: 24 },
  title: { color: colors.white, fontSize: 20, fontWeight: '700' },
  signIn: { alignSelf: 'stretch' },
  empty: { color: colors.muted, fontSize: 15 },
  note: { color: colors.muted, fontSize: 13, lineHeight: 20 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    marginTop: 12,
    padding: 14,
    borderRadius: radii.lg,
    backgroundColor: colors.panel,
  },
  words: { flex: 1, gap: 2 },
  name: { color: colors.white, fontSize: 16, lineHeight: 22, fontWeight: '700' },
  button: {
    justifyContent: 'center',
    minHeight: 44,
    paddingHorizontal: 14,
    borderRadius: 22,
    backgroundColor: food.goldTint,
  },
  pressed: { opacity: 0.6 },
  label: { color: food.goldInk, fontSize: 14, fontWeight: '700' },
})
