import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useState } from 'react'
import { ScrollView, StyleSheet, Text } from 'react-native'
import { onAlarmChanged } from '@/companion/alarms/alarmPlan/alarmPlan'
import { OutcomeText } from '@/components/basic/OutcomeText'
import { colors } from '@/constants/theme'
import { useStore } from '@/lib/store'
import { appStates } from '@/platform/appStates'
import { AlarmCard } from './AlarmCard'
import { createAlarmForm } from './alarmForm'

/** The bedtime reminder and the wake call, set by hand. Changing a time switches its reminder on. */
export function DoujuanAlarmScreen() {
  const [form] = useState(createAlarmForm)
  const { plan, status, trouble } = useStore(form)
  useFocusEffect(
    useCallback(() => {
      void form.open()
      const stopWatching = appStates.onChange((next) => next === 'active' && void form.back())
      // What was said on another screen may be carried out only now.
      const stopListening = onAlarmChanged(form.open)
      return () => {
        stopWatching()
        stopListening()
      }
    }, [form]),
  )

  return (
    <ScrollView contentContainerStyle={styles.page}>
      <Text style={styles.lead}>像定闹铃一样：到点豆卷提醒你睡、到点叫你起。不想要就关掉，一条都不弹。</Text>
      <AlarmCard
        icon="weather-night"
        title="睡觉时间"
        subtitle="到点提醒你放下手机睡觉"
        on={plan.bedOn}
        hour={plan.bedHour}
        minute={plan.bedMinute}
        onSwitch={(bedOn) => form.change({ bedOn })}
        onTime={(bedHour, bedMinute) => form.change({ bedOn: true, bedHour, bedMinute })}
      />
      <AlarmCard
        icon="weather-sunny"
        title="起床时间"
        subtitle="到点叫醒你，顺便问一句早餐吃啥（岚禾早餐 6:30 开卖）"
        on={plan.wakeOn}
        hour={plan.wakeHour}
        minute={plan.wakeMinute}
        onSwitch={(wakeOn) => form.change({ wakeOn })}
        onTime={(wakeHour, wakeMinute) => form.change({ wakeOn: true, wakeHour, wakeMinute })}
      />
      {status !== '' && (
        <OutcomeText role="status" style={[styles.status, trouble && styles.trouble]}>
          {status}
        </OutcomeText>
      )}
      <Text style={styles.note}>提醒只在你的手机上定。跟豆卷聊天时，这两个时间会一起发给豆卷。</Text>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { padding: 16, paddingBottom: 32, gap: 12 },
  lead: { color: colors.muted, fontSize: 14, lineHeight: 21 },
  status: { color: colors.success, fontSize: 14, lineHeight: 21, fontWeight: '600' },
  trouble: { color: colors.danger },
  note: { color: colors.fog, fontSize: 12, lineHeight: 18 },
})
