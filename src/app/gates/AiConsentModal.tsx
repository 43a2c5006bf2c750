import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, Text } from 'react-native'
import { type AiConsentStatus, closeAiConsent, setAiConsent, subscribeAiConsent } from '@/api/consent'
import { CardButton, CardLink, CardText, CardTitle, DimmedCard } from '@/components/basic/DimmedCard'
import { settings } from '@/constants/settings'
import { colors } from '@/constants/theme'
import { links } from '@/platform/links'
import { attempt } from '@/services/asking'

const SENT = [
  '· 你打的字、按住说的话（语音先转成文字，不保存原始录音）',
  '· 为了回答你需要的上下文：这次的对话、篮子里的菜、你告诉过豆卷的城市和称呼',
  '· 你主动拍的菜品照片、让豆卷整理的文章',
]

const refuse = () => void attempt('没改成', () => setAiConsent(false))

const openPolicy = () => void links.open(`https://${settings.siteHost}/privacy`).catch(() => {})

/** Explains what goes to the AI services and takes the user's answer. Shows when something asks for it. */
export function AiConsentModal() {
  const [status, setStatus] = useState<AiConsentStatus>({ state: null, asking: false })
  const [detailed, setDetailed] = useState(false)
  useEffect(() => subscribeAiConsent(setStatus), [])

  return (
    <DimmedCard above visible={status.state !== null && status.asking} onBack={closeAiConsent}>
      <CardTitle>让豆卷听懂你说的话</CardTitle>
      {detailed ? (
        <Details />
      ) : (
        <>
          <CardText>
            你跟豆卷说的话、打的字，会交给 AI 大模型来理解和回答。只用来回答你，不卖给任何人，不做广告。
          </CardText>
          <CardLink
            label="查看详情 ›"
            accessibilityRole="button"
            style={styles.target}
            onPress={() => setDetailed(true)}
          />
        </>
      )}
      <CardButton label="好的，开始聊" onPress={() => void setAiConsent(true)} />
      <CardButton label="先不用（只看菜单点餐）" quiet onPress={refuse} />
    </DimmedCard>
  )
}

function Details() {
  return (
    <ScrollView style={styles.details} nestedScrollEnabled persistentScrollbar>
      <Text style={styles.heading}>会发送什么</Text>
      <CardText>{SENT.join('\n')}</CardText>
      <Text style={styles.heading}>发给谁</Text>
      <CardText>
        经岚禾自己的服务器转交 <Text style={styles.bold}>北京火山引擎科技有限公司</Text>
        （字节跳动旗下「豆包大模型」、语音识别和语音合成服务），只用来理解你的话、生成豆卷的回答和声音。
      </CardText>
      <Text style={styles.heading}>不会做的事</Text>
      <CardText>
        不卖给任何人，不用于广告或追踪；数据存储在中国境内。火山引擎按合同对数据提供不低于本政策的保护。
        {'\n'}你可以随时在「我的 → 设置 → AI 数据共享」里撤回。详见 <CardLink label="隐私政策" onPress={openPolicy} />。
      </CardText>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  target: { marginVertical: -10, paddingVertical: 10 },
  details: { maxHeight: 360 },
  heading: { color: colors.white, fontSize: 15, fontWeight: '700', marginTop: 10, marginBottom: 4 },
  bold: { color: colors.white, fontWeight: '700' },
})
