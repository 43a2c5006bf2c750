import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { daysTogether, petText, useDoujuanActivity } from '@/companion/mascot/activity'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { food } from '@/constants/foodStyles'
import { colors, radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { keyboards } from '@/platform/keyboards'
import type { Lesson } from './lesson'
import { SmallButton, shared } from './parts'

const FIRST_LINE = '主人教我点本事吧！这样说：以后我说『出门』，你就告诉我天气、提醒我带钥匙。'

export function Pupil({ lesson, unlocks }: { lesson: Lesson; unlocks: string[] }) {
  const { line, mood } = useStore(lesson)
  useDoujuanActivity()
  return (
    <View style={styles.pupil}>
      <DoujuanLive size={130} state={mood} wear={unlocks} dance={unlocks.includes('dance')} />
      <View style={styles.speech}>
        <Text role="status" aria-live="polite" style={styles.line}>
          {line ?? petText(FIRST_LINE)}
        </Text>
        <Text style={shared.note}>今天是你和豆卷认识的第{daysTogether()}天</Text>
      </View>
    </View>
  )
}

export function TeachCard({ lesson }: { lesson: Lesson }) {
  const { teachOn, busy, pending } = useStore(lesson)
  if (!teachOn) {
    return (
      <View style={shared.card}>
        <Text style={shared.text}>教本事这个功能还没开放。</Text>
      </View>
    )
  }

  function teach(text: string) {
    keyboards.dismiss()
    return lesson.teach(text)
  }

  return (
    <View style={shared.card}>
      <Text role="heading" style={shared.title}>
        教豆卷一个本事
      </Text>
      <Text style={shared.text}>
        说一句口令，豆卷就帮你办一串事。会的：说一句话、定时提醒、看天气、记一笔、念一封信、打开页面、陪你点吃的、定叫醒。
      </Text>
      <View>
        {/* Only hidden: the card keeps its height, and someone who types goes on typing. */}
        <View aria-hidden={busy} style={busy && styles.hidden}>
          <TalkBar
            hint="按住说，教豆卷一个本事"
            placeholder="以后我说『出门』，你就告诉我天气"
            onText={teach}
            onState={lesson.followBar}
          />
        </View>
        {busy && <ActivityIndicator aria-label="豆卷在想" color={food.basket} style={StyleSheet.absoluteFill} />}
      </View>
      {pending && (
        <View style={styles.answers}>
          <SmallButton kind="main" label="对，记住" style={styles.answer} onPress={() => void lesson.confirm(true)} />
          <SmallButton kind="plain" label="不对" style={styles.answer} onPress={() => void lesson.confirm(false)} />
        </View>
      )}
      <Text style={shared.note}>
        {petText('也可以在面对面直接跟豆卷说。「我不吃香菜」这种口味，豆卷聊天时就记住了；生日纪念日去豆卷管家记。')}
      </Text>
    </View>
  )
}

const styles = StyleSheet.create({
  pupil: { flexDirection: 'row', alignItems: 'center', gap: 14, paddingLeft: 4, paddingTop: 4 },
  speech: {
    flex: 1,
    gap: 6,
    padding: 14,
    borderRadius: radii.lg,
    borderBottomLeftRadius: 4,
    backgroundColor: colors.panel,
  },
  line: { color: colors.white, fontSize: 15, lineHeight: 22 },
  hidden: { opacity: 0, pointerEvents: 'none' },
  answers: { flexDirection: 'row', gap: 10 },
  answer: { flex: 1 },
})
