/*
 * Draws the row at the top: signs on the left, the mascot's name with the count of days in the
 * middle, and the way to the food on the right. The left side depends on the navigation: with a
 * screen to go back to, it offers the way back and the chat history, otherwise a single sign that
 * leads to `WritingHome`. Apart from going back, the buttons act through `face`, which opens the
 * log or goes to a route.
 */
import { useNavigation } from '@react-navigation/native'
import { StyleSheet, Text, View } from 'react-native'
import { daysTogether, useDoujuanActivity } from '@/companion/mascot/activity'
import type { Face } from '@/companion/turn/face/face'
import { Icon, type IconName } from '@/components/basic/Icon'
import { Pressable } from '@/components/basic/Pressable'
import { DEEP_GREEN, type FaceLook } from './faceLook'

export function TopBar({ face, look }: { face: Face; look: FaceLook }) {
  const navigation = useNavigation()
  // Draws the bar again when the number of days may have changed: with the stored first day, and as time passes.
  useDoujuanActivity()

  // The face is told before the navigation starts, while this screen is still in place. The button
  // for it is drawn only if `canGoBack()` is true, so `goBack()` has somewhere to go.
  function back() {
    face.leaveFace()
    navigation.goBack()
  }

  // A plain function, called while drawing. As a component defined in here it would be a new type
  // on each draw, and React would mount its buttons afresh, losing a press under way.
  const sign = (icon: IconName, label: string, size: number, onPress: () => void) => (
    <Pressable
      accessibilityRole="button"
      accessibilityLabel={label}
      onPress={onPress}
      style={({ pressed }) => [styles.sign, pressed && styles.pressed]}
    >
      <Icon name={icon} size={size} color={look.ink} />
    </Pressable>
  )

  return (
    <View style={styles.bar}>
      <View style={styles.side}>
        {navigation.canGoBack() ? (
          <>
            {sign('chevron-left', '返回', 30, back)}
            {sign('history', '跟豆卷的聊天记录', 22, face.openLog)}
          </>
        ) : (
          sign('email-outline', '听听别人的故事', 22, () => face.go({ route: 'WritingHome' }))
        )}
      </View>
      <Pressable
        accessibilityRole="button"
        accessibilityHint="看看豆卷的本事"
        onPress={() => face.go({ route: 'DoujuanSkills' })}
        style={({ pressed }) => [styles.middle, pressed && styles.pressed]}
      >
        <Text style={[styles.title, { color: look.ink }]}>豆卷</Text>
        <Text numberOfLines={1} style={[styles.days, { color: look.dim }]}>
          今天是你和豆卷认识的第{daysTogether()}天
        </Text>
      </Pressable>
      <View style={[styles.side, styles.right]}>
        <Pressable
          accessibilityRole="button"
          accessibilityLabel="点餐外卖"
          hitSlop={8}
          onPress={() => face.go({ route: 'Home' })}
          style={({ pressed }) => [styles.store, pressed && styles.pressed]}
        >
          <Icon name="silverware-fork-knife" size={14} color="#FFFFFF" />
          <Text style={styles.storeText}>点餐</Text>
        </Pressable>
      </View>
    </View>
  )
}

/**
 * Both sides are 84 wide, room for two signs of 42, so the title stays in the middle even when the
 * left side holds just one.
 */
const styles = StyleSheet.create({
  bar: { height: 44, flexDirection: 'row', alignItems: 'center', paddingHorizontal: 4, zIndex: 1 },
  side: { width: 84, flexDirection: 'row' },
  right: { justifyContent: 'flex-end', paddingRight: 8 },
  sign: { width: 42, height: 44, alignItems: 'center', justifyContent: 'center' },
  middle: { flex: 1, alignItems: 'center' },
  title: { fontSize: 17, lineHeight: 22, fontWeight: '700' },
  days: { fontSize: 11, lineHeight: 15 },
  store: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 4,
    height: 30,
    paddingHorizontal: 12,
    borderRadius: 15,
    backgroundColor: DEEP_GREEN,
  },
  storeText: { color: '#FFFFFF', fontSize: 13, fontWeight: '700' },
  pressed: { opacity: 0.6 },
})
