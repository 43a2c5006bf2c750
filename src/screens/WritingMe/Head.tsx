/*
 * Draws the green top of the page: a bar of buttons and, below it, whatever children the caller
 * passes. For a signed-in member that is `Writer`, for a visitor `Guest`. `Writer` takes its data
 * through props and copes with a profile that has not arrived, falling back on the account's own
 * name and picture. Reloading and editing are callbacks to the caller, while moves to other pages
 * are made here.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native'
import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { Avatar } from '@/components/basic/Avatar'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { HomePill } from '@/components/writing/HomePill'
import { WritingButton } from '@/components/writing/WritingButton'
import { SQUARE } from '@/constants/squareStyles'
import { device } from '@/platform/device'
import type { User } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { aiLine, statsOf } from './lines'
import type { Profile } from './profile'

interface HeadProps {
  children: ReactNode
  refreshing?: boolean
  /**
   * Left out for a guest, who has no profile to reload; the refresh mark is then not drawn even in
   * a browser.
   */
  onRefresh?: () => void
}

/** The green block at the top, with the ways out of the page. */
export function Head({ children, refreshing, onRefresh }: HeadProps) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  // There may be nothing to go back to, for instance when a browser opened this page directly. The
  // button then leads to the writing home instead of doing nothing.
  const back = () => (navigation.canGoBack() ? navigation.goBack() : navigation.navigate('WritingHome'))
  return (
    <View style={styles.head}>
      <View style={styles.bar}>
        <Mark icon="chevron-left" label="返回" onPress={back} />
        <HomePill word="豆卷首页" color={SQUARE.cream} />
        <View style={styles.rest} />
        {/* A browser has no pulling down. */}
        {device.os === 'web' && onRefresh && <Mark icon="refresh" label="刷新" busy={refreshing} onPress={onRefresh} />}
        <Mark icon="menu" label="会员与订单" onPress={() => navigation.navigate('Profile')} />
      </View>
      {children}
    </View>
  )
}

/**
 * A spinner takes the icon's place while `busy`, inside the same box of 44 by 44, so the bar does
 * not shift. Nothing here blocks a press during that time; it calls `onPress` again.
 */
function Mark({ icon, label, busy, onPress }: { icon: IconName; label: string; busy?: boolean; onPress: () => void }) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      aria-busy={busy}
      onPress={onPress}
      style={({ pressed }) => [styles.mark, pressed && styles.pressed]}
    >
      {busy ? <ActivityIndicator color={SQUARE.cream} /> : <Icon name={icon} size={26} color={SQUARE.cream} />}
    </Pressable>
  )
}

/**
 * `profile` is null until a load has succeeded. The name is then a bare "…", but the avatar
 * already has the account's initial and picture. `||` rather than `??` lets an empty string fall
 * through as well, and `seed` is the user's id in both states, so it does not change when the
 * profile arrives.
 */
export function Writer({ user, profile, onEdit }: { user: User; profile: Profile | null; onEdit: () => void }) {
  // An empty string when there is nothing to tell. The ternaries with `null` below keep such a
  // string from becoming a direct child of a `View`, where React Native does not accept text.
  const fromAi = aiLine(profile?.stats)
  // The hint in place of a missing bio is also what shows during the first load. Each figure is
  // grouped into one accessible element and read label first, such as "作品 12", instead of as two
  // loose texts.
  return (
    <>
      <View style={styles.row}>
        <View style={styles.ring}>
          <Avatar
            size={68}
            initial={profile?.name || user.name}
            seed={user.id}
            uri={profile?.avatar_url || user.writer_avatar_url}
          />
        </View>
        <View style={styles.rest}>
          <Text accessibilityRole="header" numberOfLines={1} style={styles.name}>
            {profile ? profile.name : '…'}
          </Text>
          {profile?.lanhe_no ? <Text style={styles.small}>{`岚禾号 ${profile.lanhe_no}`}</Text> : null}
        </View>
      </View>
      <Text style={[styles.line, !profile?.bio && styles.faint]}>{profile?.bio || '点「编辑资料」写一句介绍自己'}</Text>
      <View style={styles.row}>
        <View style={styles.stats}>
          {statsOf(profile?.stats).map(([value, label]) => (
            <View key={label} accessible accessibilityLabel={`${label} ${value}`} style={styles.stat}>
              <Text style={styles.figure}>{value}</Text>
              <Text style={styles.small}>{label}</Text>
            </View>
          ))}
        </View>
        <WritingButton label="编辑资料" onPress={onEdit} style={styles.edit} labelStyle={styles.editText} />
      </View>
      {fromAi ? <Text style={styles.small}>{fromAi}</Text> : null}
    </>
  )
}

/**
 * Takes the place of `Writer` inside `Head` when nobody is signed in, and borrows its `name` and
 * `line` styles so that both heads look alike.
 */
export function Guest() {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  return (
    <>
      <Text accessibilityRole="header" style={styles.name}>
        还没登录
      </Text>
      <Text style={styles.line}>登录以后，你写的、收藏的、赞过的都在这；会员积分和订单在右上角 ☰。</Text>
      <WritingButton label="用手机号登录" gold onPress={() => navigate('Register')} style={styles.signIn} />
    </>
  )
}

/**
 * Some sizes depend on each other. The ring's radius of 36 is half of the avatar's 68 plus two
 * borders of 2, so it must follow when the avatar's size changes. The bar's margin of -10 offsets
 * the empty edge of the marks: an icon of 26 in a box of 44 has 9 free on either side, which puts
 * it at 16 - 10 + 9 = 15, close to the text at 16. `rest` is also the bar's spacer, pushing the
 * later marks to the right.
 */
const styles = StyleSheet.create({
  head: { gap: 12, paddingHorizontal: 16, paddingTop: 6, paddingBottom: 16, backgroundColor: SQUARE.pine },
  bar: { flexDirection: 'row', alignItems: 'center', marginHorizontal: -10 },
  mark: { alignItems: 'center', justifyContent: 'center', width: 44, height: 44 },
  pressed: { opacity: 0.6 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 14 },
  rest: { flex: 1, gap: 2 },
  ring: { borderRadius: 36, borderWidth: 2, borderColor: SQUARE.cream },
  name: { color: SQUARE.cream, fontSize: 21, lineHeight: 30, fontWeight: '800' },
  line: { color: SQUARE.cream, fontSize: 14, lineHeight: 22 },
  faint: { color: SQUARE.faintCream },
  small: { color: SQUARE.faintCream, fontSize: 12, lineHeight: 18 },
  stats: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    justifyContent: 'space-between',
    columnGap: 6,
    maxWidth: 220,
  },
  stat: { alignItems: 'center' },
  figure: { color: SQUARE.cream, fontSize: 17, lineHeight: 24, fontWeight: '700' },
  edit: {
    minHeight: 40,
    marginLeft: 'auto',
    paddingHorizontal: 14,
    borderRadius: 20,
    borderColor: SQUARE.faintCream,
    backgroundColor: 'transparent',
  },
  editText: { color: SQUARE.cream, fontSize: 13 },
  signIn: { marginVertical: 8 },
})
