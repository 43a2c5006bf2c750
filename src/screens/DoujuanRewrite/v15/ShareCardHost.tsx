import { type Ref, useRef } from 'react'
import { Image, ScrollView, StyleSheet, Text, View } from 'react-native'
import type { ShareCard } from '@/companion/persona/shareCard'
import { Icon } from '@/components/basic/Icon'
import { useLightStatusBar } from '@/components/basic/useLightStatusBar'
import { useOnePress } from '@/components/basic/useOnePress'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { MONOSPACE } from '@/components/talk/TerminalLines'
import { WorkButton } from '@/components/talk/WorkButton'
import { radii } from '@/constants/theme'
import { workshop } from '@/constants/workshopStyles'
import { ModalWindow } from '@/platform/views/ModalWindow'
import head from '../../../../assets/doujuan/head.webp'
import { PROUD_TITLE } from '../parts/words'
import { sharePicture } from './sharePicture'

interface Props {
  card: ShareCard
  previewing: boolean
  onClose: () => void
}

const WIDTH = 360

/** The share card twice: in the preview, and beside the screen, where the capture finds it once the preview is gone. */
export function ShareCardHost({ card, previewing, onClose }: Props) {
  const face = useRef<View>(null)
  const [, press] = useOnePress()
  const visible = useScreenShown() && previewing
  useLightStatusBar(visible)

  const share = () => {
    onClose()
    press(() => sharePicture(face.current).catch(() => {}))
  }

  return (
    <>
      <View aria-hidden style={styles.aside}>
        <ShareFace ref={face} card={card} />
      </View>
      <ModalWindow
        transparent
        statusBarTranslucent
        animationType="fade"
        aria-label="分享卡"
        visible={visible}
        onRequestClose={onClose}
      >
        <ScrollView style={styles.veil} contentContainerStyle={styles.middle}>
          <View style={styles.preview}>
            <ShareFace card={card} />
            <Text style={styles.tip}>只放这几句通用的变化和版本号；不带你的原话、称呼、手机号和身体数据。</Text>
            <View style={styles.buttons}>
              <WorkButton kind="main" label="分享出去" onPress={share} />
              <WorkButton label="先不分享" onPress={onClose} />
            </View>
          </View>
        </ScrollView>
      </ModalWindow>
    </>
  )
}

function ShareFace({ card, ref }: { card: ShareCard; ref?: Ref<View> }) {
  return (
    <View ref={ref} collapsable={false} style={styles.face}>
      <View style={styles.top}>
        <View>
          <Image source={head} resizeMode="contain" fadeDuration={0} style={styles.head} />
          <Icon name="hard-hat" size={42} color={workshop.hat} style={styles.hat} />
        </View>
        <View style={styles.names}>
          <Text style={styles.heading}>{PROUD_TITLE}</Text>
          <Text style={styles.versions}>{`${card.from ?? ''} → ${card.to ?? ''}`}</Text>
        </View>
      </View>
      {card.lines.length > 0 && (
        <View style={styles.terminal}>
          {card.lines.map((line) => (
            <Text key={line} style={styles.line}>{`+ ${line}`}</Text>
          ))}
          {card.fields.map((field) => (
            <Text key={field} style={styles.field}>{`  "${field}" ✓`}</Text>
          ))}
        </View>
      )}
      <Text style={styles.foot}>岚禾 App · 豆卷共创 · 含 AI 生成内容</Text>
    </View>
  )
}

const styles = StyleSheet.create({
  aside: { position: 'absolute', top: 0, left: -2 * WIDTH, width: WIDTH, pointerEvents: 'none' },
  veil: { backgroundColor: 'rgba(2,6,4,0.98)' },
  middle: { flexGrow: 1, alignItems: 'center', justifyContent: 'center', paddingHorizontal: 16, paddingVertical: 48 },
  preview: { width: '100%', maxWidth: WIDTH, gap: 16 },
  tip: { color: workshop.dim, fontSize: 13, lineHeight: 20, textAlign: 'center' },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },

  face: {
    gap: 14,
    padding: 20,
    borderWidth: StyleSheet.hairlineWidth,
    borderColor: workshop.gold,
    backgroundColor: workshop.base,
  },
  top: { flexDirection: 'row', alignItems: 'center', gap: 14, marginTop: 8 },
  head: { width: 84, height: 84 },
  hat: { position: 'absolute', left: 23, top: -13 },
  names: { flex: 1, gap: 6 },
  heading: { color: workshop.ink, fontSize: 19, lineHeight: 26, fontWeight: '800' },
  versions: { color: workshop.gold, fontFamily: MONOSPACE, fontSize: 15, lineHeight: 21 },
  terminal: { padding: 14, borderRadius: radii.md, backgroundColor: workshop.terminal },
  line: { color: workshop.green, fontFamily: MONOSPACE, fontSize: 14, lineHeight: 24 },
  field: { color: workshop.dim, fontFamily: MONOSPACE, fontSize: 11.5, lineHeight: 19 },
  foot: { color: workshop.dim, fontSize: 11, lineHeight: 16, textAlign: 'right' },
})
