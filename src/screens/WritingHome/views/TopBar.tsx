/*
 * Lays out the stage's top row: one sign at the left, and promotions, human help and the user's
 * own page at the right. The left sign goes back when the navigation has somewhere to go back to,
 * and else opens the chat history. The bar keeps no state; the signed-in user comes from the
 * account store.
 */
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { Avatar } from '@/components/basic/Avatar'
import { Icon } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { HomePromoCard } from '@/components/promotions/HomePromoCard'
import { HumanHelpButton } from '@/components/talk/HumanHelpSheet'
import { useAuth } from '@/services/account/auth'
import { goFace } from '@/services/navigation'
import type { StageNavigation } from '../useStage'
import { LAYER, stageStylesOf } from './stageStyles'

interface Props {
  navigation: StageNavigation
  night: boolean
  goDelivery: () => void
}

export function TopBar({ navigation, night, goDelivery }: Props) {
  // May be empty when nobody is signed in: the last sign then shows a plain icon for the avatar,
  // yet leads to the same page.
  const user = useAuth((state) => state.user)
  const { icon } = stageStylesOf(night)
  // canGoBack is asked at each render and not watched, so the left sign changes only when the bar
  // renders again. Date.now() gives each tap on the history its own value, which tells a repeated
  // request from the one before.
  return (
    <View style={styles.bar}>
      {navigation.canGoBack() ? (
        <Sign name="返回" onPress={() => navigation.goBack()}>
          <Icon name="chevron-left" size={30} color={icon} />
        </Sign>
      ) : (
        <Sign name="跟豆卷的聊天记录" onPress={() => goFace(navigation, { history: Date.now() })}>
          <Icon name="history" size={24} color={icon} />
        </Sign>
      )}
      <View style={styles.right}>
        <HomePromoCard
          user={user}
          night={night}
          onLogin={() => navigation.navigate('Register')}
          onOpenDelivery={goDelivery}
          onOpenReviews={() => navigation.navigate('ReviewWall')}
        />
        <HumanHelpButton night={night} />
        <Sign name="我的主页" onPress={() => navigation.navigate('WritingMe')}>
          {user ? (
            <Avatar initial={user.name} seed={user.id} uri={user.writer_avatar_url} size={28} />
          ) : (
            <Icon name="account-outline" size={26} color={icon} />
          )}
        </Sign>
      </View>
    </View>
  )
}

/**
 * Gives each sign the same box of 44 by 44, so drawings of 24 to 30 are equally easy to hit and
 * line up. name is what a screen reader says.
 */
function Sign({ name, onPress, children }: { name: string; onPress: () => void; children: ReactNode }) {
  return (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={name}
      onPress={onPress}
      style={({ pressed }) => [styles.sign, pressed && styles.pressed]}
    >
      {children}
    </Pressable>
  )
}

const styles = StyleSheet.create({
  bar: {
    zIndex: LAYER.topBar,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingHorizontal: 4,
  },
  right: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  sign: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  pressed: { opacity: 0.6 },
})
