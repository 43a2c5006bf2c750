import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { ScrollView, StyleSheet, Text } from 'react-native'
import { petText } from '@/companion/mascot/activity'
import { WritingButton } from '@/components/writing/WritingButton'
import { colors } from '@/constants/theme'
import { shortened } from '@/lib/shortened'
import type { RouteParams } from '@/services/navigation'

const QUOTED = 60
const PROMISE = '前台只显示网名，不显示手机号。'

/** What a guest sees in the editor's place. `seed` is what they came to make a letter of. */
export function SignInGate({ seed }: { seed: string }) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const invitation = seed
    ? `「${shortened(seed, QUOTED)}」\n\n要把它写成一封信寄出去，留个手机号就行，一分钟。`
    : '留个手机号，起个网名，就能把心里话说给豆卷听。'
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Text accessibilityRole="header" style={styles.heading}>
        {seed ? petText('你说的我都记着呢') : '先起个网名'}
      </Text>
      <Text style={styles.text}>{`${invitation}\n${PROMISE}`}</Text>
      <WritingButton
        label={seed ? '留手机号，寄出这封信' : '手机号一分钟进来'}
        gold
        onPress={() => navigation.navigate('Register')}
      />
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, justifyContent: 'center', gap: 18, padding: 32 },
  heading: { color: colors.white, fontSize: 22, fontWeight: '800', textAlign: 'center' },
  text: { marginBottom: 6, color: colors.muted, fontSize: 15, lineHeight: 24, textAlign: 'center' },
})
