import { useState } from 'react'
import { StyleSheet } from 'react-native'
import { BASE_URL } from '@/api/server'
import { CardButton, CardLink, CardText, CardTitle, DimmedCard } from '@/components/basic/DimmedCard'
import { colors } from '@/constants/theme'
import { links } from '@/platform/links'

const POINTS = [
  '· 注册需要手机号，用于账号与订单',
  '· 语音点餐使用麦克风，按下说话时才申请；可打字替代',
  '· AI 点餐对话由境内已备案大模型生成，界面有明确标识',
  '· 我们不接入广告与统计 SDK，不做用户画像',
  '· 你可随时在"我的-设置"中注销账号',
]

const REFUSED = '不同意将无法使用岚禾。你可以再看看协议，或退出应用。'
/** An acceptance counts once it is stored. Without this line the button would seem dead. */
const NOT_KEPT = '手机没能存下你的同意。看看存储空间是不是满了，再点一次。'

const openPage = (path: string) => void links.open(BASE_URL + path).catch(() => {})

/** Nothing of the app shows before the user has accepted the agreement and the privacy policy. */
export function PrivacyGate({ visible, onAccept }: { visible: boolean; onAccept: () => Promise<void> }) {
  const [warning, setWarning] = useState('')
  return (
    <DimmedCard visible={visible}>
      <CardTitle>欢迎来岚禾</CardTitle>
      <CardText>
        在使用前，请阅读并同意
        <CardLink label="《用户协议》" onPress={() => openPage('/terms')} />
        和
        <CardLink label="《隐私政策》" onPress={() => openPage('/privacy')} />。{'\n\n'}要点：{'\n'}
        {POINTS.join('\n')}
      </CardText>
      {warning !== '' && <CardText style={styles.warning}>{warning}</CardText>}
      <CardButton label="同意并继续" onPress={() => void onAccept().catch(() => setWarning(NOT_KEPT))} />
      <CardButton label="不同意" quiet onPress={() => setWarning(REFUSED)} />
    </DimmedCard>
  )
}

const styles = StyleSheet.create({
  warning: { color: colors.danger },
})
