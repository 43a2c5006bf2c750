/*
 * Draws a poster from an optional order and the user's invitation, and shares it as a PNG picture.
 * The order arrives unchecked in the route's params and gets its box only when it passes
 * `isFields`; the invitation reads the phone number from the account instead. `usePosterShare`
 * links the two halves of the screen: its ref marks the poster view, and its `share` and `busy`
 * drive the button below. The button, the hint and the link to the gallery lie outside the marked
 * view, so they are no part of the poster.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { Image, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { MainButton } from '@/components/basic/MainButton'
import { Pressable } from '@/components/basic/Pressable'
import { usePosterShare } from '@/components/reviews/usePosterShare'
import { colors, dark, led, radii } from '@/constants/theme'
import { type Fields, isFields, textOf } from '@/lib/shape'
import { viewCapture } from '@/platform/viewCapture'
import { useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { APP_DOWNLOAD_URL } from '@/services/share'
import head from '../../../assets/doujuan/head.webp'
import { dayLine, itemsLine } from './posterLines'

export function SharePosterScreen({ route, navigation }: NativeStackScreenProps<RouteParams, 'SharePoster'>) {
  // The screen can be opened without params; the poster then has no order box but is otherwise
  // whole.
  const order = route.params?.order
  // Leaves 16 points on either side and stops at 400: a window of 390 gives 358, one of 800 gives
  // 400, which `page` centres.
  const width = Math.min(useWindowDimensions().width - 32, 400)
  const { bottom } = useSafeAreaInsets()
  // The ref must stay on the view that has `collapsable={false}`: Android may otherwise drop a
  // view that serves only layout, and there would be nothing to capture. For a like reason the
  // head has `fadeDuration={0}`, as Android's fade-in could be caught half done.
  const { poster, busy, share } = usePosterShare({
    capture: viewCapture.toPng,
    mimeType: 'image/png',
    title: '晒单赚积分',
    failureTitle: '海报没生成',
  })

  return (
    <ScrollView contentContainerStyle={[styles.page, { width, paddingBottom: bottom + 24 }]}>
      <View ref={poster} collapsable={false} style={styles.poster}>
        <View style={styles.frame}>
          <Image source={head} fadeDuration={0} style={styles.head} />
        </View>
        <Text style={styles.brand}>岚禾 LANHE</Text>
        <Text style={styles.slogan}>蒙古族现做小吃 · 现做，不可代发</Text>
        {isFields(order) && <OrderBox order={order} />}
        <InviteBox />
      </View>
      <MainButton label={busy ? '生成中…' : '📸 分享海报 · 晒单赚积分'} disabled={busy} onPress={share} />
      <Text style={styles.hint}>
        打开系统分享面板后选择微信/抖音；最终发布前请自行确认，好友注册说你的口令，俩人都得积分
      </Text>
      <Pressable
        accessibilityRole="button"
        onPress={() => navigation.navigate('Gallery')}
        style={({ pressed }) => [styles.gallery, pressed && styles.pressed]}
      >
        <Text style={styles.galleryText}>🖼 官方图库 · 高级大片随便发</Text>
      </Pressable>
    </ScrollView>
  )
}

/**
 * The order's fields are of unknown type, so each goes through `textOf` or `itemsLine` before it
 * is drawn. The pickup number ignores the system's text size, which keeps the big figure within
 * its box; the dishes are cut after three lines.
 */
function OrderBox({ order }: { order: Fields }) {
  return (
    <View style={styles.order}>
      <Text allowFontScaling={false} style={styles.number}>
        {textOf(order.pickup_no)}
      </Text>
      <Text style={styles.day}>{dayLine(new Date())}</Text>
      <Text numberOfLines={3} style={styles.items}>
        {itemsLine(order.items)}
      </Text>
    </View>
  )
}

function InviteBox() {
  // Without a number, as when nobody is signed in, just the sentence that names the inviter is
  // dropped; the title and the download address stay. With one, the number is written out in the
  // poster.
  const phone = useAuth(({ user }) => user?.phone_full)
  return (
    <View style={styles.invite}>
      <Text style={styles.inviteTitle}>🎁 下载岚禾App，跟AI说话就能点餐</Text>
      {phone ? (
        <Text style={styles.inviteLines}>{`进去后说：是 ${phone} 介绍我来的\n咱俩都得积分，1积分店里抵1元`}</Text>
      ) : null}
      <Text style={styles.address}>{APP_DOWNLOAD_URL}</Text>
    </View>
  )
}

/**
 * The frame's measures depend on each other: 96 less a border of 2 on both sides leaves the 92 of
 * `head`, and a radius of 48 with hidden overflow makes it a circle. Change them together.
 */
const styles = StyleSheet.create({
  page: { alignSelf: 'center', gap: 12, paddingTop: 16 },
  poster: { alignItems: 'center', padding: 16, paddingTop: 22, borderRadius: radii.xl, backgroundColor: dark.darkBg },
  frame: {
    width: 96,
    height: 96,
    borderRadius: 48,
    borderWidth: 2,
    borderColor: dark.gold,
    backgroundColor: dark.panel,
    overflow: 'hidden',
  },
  head: { width: 92, height: 92 },
  brand: { marginTop: 10, color: dark.gold, fontSize: 24, lineHeight: 32, fontWeight: '800' },
  slogan: { color: dark.muted, fontSize: 13, lineHeight: 20, textAlign: 'center' },
  order: {
    alignSelf: 'stretch',
    marginTop: 14,
    padding: 12,
    paddingTop: 4,
    borderRadius: radii.lg,
    borderWidth: 1,
    borderColor: led.amberDeep,
    backgroundColor: led.bg,
  },
  number: { color: led.amber, fontSize: 56, lineHeight: 72, fontWeight: '800', textAlign: 'center', ...led.glow },
  day: { color: led.amberDeep, fontSize: 13, lineHeight: 20, textAlign: 'center' },
  items: { marginTop: 6, color: dark.white, fontSize: 14, lineHeight: 22, textAlign: 'center' },
  invite: {
    alignSelf: 'stretch',
    gap: 6,
    marginTop: 12,
    padding: 12,
    borderRadius: radii.lg,
    backgroundColor: dark.panel,
  },
  inviteTitle: { color: dark.gold, fontSize: 14, lineHeight: 22, fontWeight: '700', textAlign: 'center' },
  inviteLines: { color: dark.white, fontSize: 13, lineHeight: 21, textAlign: 'center' },
  address: { color: dark.muted, fontSize: 12, lineHeight: 18, textAlign: 'center' },
  hint: { paddingHorizontal: 8, color: colors.muted, fontSize: 12, lineHeight: 18, textAlign: 'center' },
  gallery: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 48,
    borderRadius: 24,
    borderWidth: 1,
    borderColor: colors.line,
    backgroundColor: colors.panel,
  },
  galleryText: { color: colors.white, fontSize: 15, fontWeight: '600' },
  pressed: { opacity: 0.6 },
})
