import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { CardButton } from '@/components/basic/DimmedCard'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { dark } from '@/constants/theme'
import { textOf } from '@/lib/shape'
import { keepAwake } from '@/platform/keepAwake'
import { useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { Chat } from './Chat'
import { Stage } from './Stage'

export function LiveScreen() {
  const memberId = useAuth((state) => textOf(state.user?.id))
  useEffect(() => keepAwake.hold(), [])
  return (
    <View style={styles.screen}>
      <KeyboardSafeView safeBottom>
        <Stage />
        {memberId ? <Chat key={memberId} memberId={memberId} /> : <SignIn />}
      </KeyboardSafeView>
    </View>
  )
}

function SignIn() {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  return (
    <View style={styles.signIn}>
      <Text accessibilityRole="header" style={styles.title}>
        登录后查看和参与直播咨询
      </Text>
      <Text style={styles.line}>咨询内容会经过服务端过滤，并支持举报、拉黑和后台人工处置。</Text>
      <CardButton label="手机号注册 / 登录" onPress={() => navigation.navigate('Register')} />
    </View>
  )
}

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: dark.darkBg },
  signIn: { flex: 1, justifyContent: 'center', gap: 12, paddingHorizontal: 40 },
  title: { color: dark.white, fontSize: 18, fontWeight: '700', textAlign: 'center' },
  line: { marginBottom: 8, color: dark.muted, fontSize: 14, lineHeight: 22, textAlign: 'center' },
})
