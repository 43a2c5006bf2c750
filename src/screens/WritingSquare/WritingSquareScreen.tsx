/*
 * Frames the square's web page with native parts: a way home and the user's own picture in the
 * header, a talk bar at the bottom. The screen keeps no state; the page, the bar and the delivery
 * menu get its `navigation`, while the picture finds its own and follows the signed-in user by
 * itself.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native'
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useLayoutEffect } from 'react'
import { StyleSheet } from 'react-native'
import { Avatar } from '@/components/basic/Avatar'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { Pressable } from '@/components/basic/Pressable'
import { openDeliveryMenu } from '@/components/writing/appChips'
import { BottomTalk } from '@/components/writing/BottomTalk'
import { HomePill } from '@/components/writing/HomePill'
import { SquareWeb } from '@/components/writing/SquarePage/SquarePage'
import { SQUARE } from '@/constants/squareStyles'
import { device } from '@/platform/device'
import { useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'

/** What everybody writes. */
export function WritingSquareScreen({ navigation }: NativeStackScreenProps<RouteParams, 'WritingSquare'>) {
  // A layout effect runs before the screen is painted, so the header doesn't first appear without
  // these two buttons.
  useLayoutEffect(
    () =>
      navigation.setOptions({
        headerLeft: () => <HomePill word="‹ 豆卷" color={SQUARE.pine} style={styles.inHeader} />,
        headerRight: () => <OwnAvatar />,
      }),
    [navigation],
  )
  return (
    <KeyboardSafeView>
      <SquareWeb path="/j/w" title="大家在写" navigation={navigation} />
      <BottomTalk navigation={navigation} goDelivery={() => openDeliveryMenu(navigation)} />
    </KeyboardSafeView>
  )
}

/**
 * Reads the user here and not in the screen, so a new picture or a sign-out redraws the avatar
 * without setting the header options again. With nobody signed in, the initial is 我 and the seed
 * 'me'.
 */
function OwnAvatar() {
  const { navigate } = useNavigation<NavigationProp<RouteParams>>()
  const user = useAuth((state) => state.user)
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel="我的主页"
      hitSlop={10}
      onPress={() => navigate('WritingMe')}
      style={({ pressed }) => [styles.inHeader, pressed && styles.pressed]}
    >
      <Avatar size={28} initial={user?.name || '我'} seed={user?.id ?? 'me'} uri={user?.writer_avatar_url} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  // A phone's header keeps its buttons off the edges by itself.
  inHeader: { marginHorizontal: device.os === 'web' ? 14 : 0 },
  pressed: { opacity: 0.6 },
})
