import { useNavigation } from '@react-navigation/native'
import { StyleSheet, Text, View } from 'react-native'
import { colors } from '@/constants/theme'
import { CardButton } from './DimmedCard'

/** Stands in for a screen or a page that can't be shown. */
export function NotOpened({ onRetry }: { onRetry: () => void }) {
  const navigation = useNavigation()
  return (
    <View style={styles.middle}>
      <Text accessibilityRole="alert" style={styles.text}>
        这一页没打开
      </Text>
      <View style={styles.buttons}>
        <CardButton label="再试一次" onPress={onRetry} />
        {navigation.canGoBack() && <CardButton label="返回" quiet onPress={navigation.goBack} />}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 20 },
  text: { color: colors.muted, fontSize: 17 },
  buttons: { width: 200, gap: 4 },
})
