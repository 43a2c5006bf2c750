import type { ReactNode } from 'react'
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { Pressable } from '@/components/basic/Pressable'
import { CUSTOMER_SERVICE_EMAIL, CUSTOMER_SERVICE_WECOM_URL, filings } from '@/constants/company'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { links } from '@/platform/links'
import config from '../../../app.config'

const AI_SERVICES = [
  '· 豆包 Seed 2.0 Mini（Fast 配置）— 文字点餐理解与回复',
  '· 豆包流式语音识别 — 按住说话转文字',
  '· 豆包 TTS 2.0、Vivi 2.0 声音 — AI 语音播报',
  '· 火山 RTC 与对话式 AI — 用户主动发起的实时音频通话',
  '· 豆包 SeedEdit 3.0 图像编辑 — 用户主动选择的打卡照片 AI 美化',
  '· 豆包文字模型 — 打卡/晒单社交文案',
]

const AI_NOTES = [
  '服务端可在审核允许范围内更新同系列模型；实际提供者与数据处理见隐私政策。',
  'AI 内容会显示相应标识；用户不得在复制、保存或分享时故意删除。AI 只协助服务，菜品、价格和订单以页面确认为准。',
]

const open = (url: string) => void links.open(url).catch(() => {})

export function AboutScreen() {
  const { bottom } = useSafeAreaInsets()
  return (
    <ScrollView contentContainerStyle={[styles.content, { paddingBottom: bottom + 24 }]}>
      <View style={styles.head}>
        <Image source={require('../../../assets/icon.png')} resizeMethod="resize" style={styles.icon} />
        <Text style={styles.name}>岚禾</Text>
        <Text style={styles.hint}>版本 {config.version}</Text>
      </View>

      <Block title="运营主体">
        <Text style={styles.line}>内蒙古松果叮当供应链有限公司</Text>
      </Block>

      <Block title="客服与内容安全投诉">
        <Text selectable style={styles.line}>
          客服邮箱：{CUSTOMER_SERVICE_EMAIL}
        </Text>
        <Opener label="发送客服邮件" url={`mailto:${CUSTOMER_SERVICE_EMAIL}`} />
        {CUSTOMER_SERVICE_WECOM_URL ? (
          <Opener label="打开企业微信客服" url={CUSTOMER_SERVICE_WECOM_URL} />
        ) : (
          <Text style={styles.hint}>企业微信客服入口待开通；开通前由上方邮箱受理。</Text>
        )}
      </Block>

      <Block title="AI 能力说明">
        {[...AI_SERVICES, ...AI_NOTES].map((line) => (
          <Text key={line} style={AI_NOTES.includes(line) ? styles.hint : styles.line}>
            {line}
          </Text>
        ))}
      </Block>

      <Block title="备案信息">
        <Text style={styles.line}>网站备案号：{filings.site}</Text>
        <Text style={styles.line}>APP 备案号：{filings.app}</Text>
        <Pressable accessibilityRole="link" style={styles.target} onPress={() => open(`https://${filings.lookupHost}`)}>
          <Text style={[styles.line, styles.link]}>工信部备案查询：{filings.lookupHost}</Text>
        </Pressable>
      </Block>
    </ScrollView>
  )
}

function Block({ title, children }: { title: string; children: ReactNode }) {
  return (
    <View style={styles.block}>
      <Text accessibilityRole="header" style={styles.title}>
        {title}
      </Text>
      {children}
    </View>
  )
}

function Opener({ label, url }: { label: string; url: string }) {
  return (
    <Pressable
      accessibilityRole="button"
      onPress={() => open(url)}
      style={({ pressed }) => [styles.button, pressed && styles.pressed]}
    >
      <Text style={styles.buttonText}>{label}</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  content: { gap: 10, padding: 16 },
  head: { alignItems: 'center', gap: 4, paddingVertical: 14 },
  icon: { width: 84, height: 84, marginBottom: 6, borderRadius: 20 },
  name: { color: food.goldInk, fontSize: 24, fontWeight: '800' },
  block: { gap: 8, padding: 16, borderRadius: radii.lg, backgroundColor: colors.panel },
  title: { color: food.goldInk, fontSize: 16, fontWeight: '700' },
  line: { color: colors.white, fontSize: 14, lineHeight: 22 },
  hint: { color: colors.muted, fontSize: 12, lineHeight: 19 },
  target: { marginVertical: -9, paddingVertical: 9 },
  link: { color: food.goldInk, textDecorationLine: 'underline' },
  button: {
    alignItems: 'center',
    justifyContent: 'center',
    minHeight: 44,
    borderRadius: 22,
    borderWidth: 1.5,
    borderColor: colors.goldDeep,
  },
  pressed: { backgroundColor: food.goldTint },
  buttonText: { color: food.goldInk, fontSize: 15, fontWeight: '700' },
})
