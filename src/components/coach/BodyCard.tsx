import { type ComponentType, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import type { ActionEnvelope } from '@/api/companion'
import { CONSENT_GIVEN, CONSENT_REFUSED, KEEP_ON_PHONE } from '@/companion/coach/consentTalk'
import { cardHidden, cardLabel } from '@/companion/look/lookRules'
import { getUiSpec } from '@/companion/look/lookStore'
import { Pressable } from '@/components/basic/Pressable'
import { PAPER } from '@/constants/reading'
import { radii } from '@/constants/theme'
import { type CardKey, uiSpec } from '@/constants/uiSpec'
import { type Fields, fieldsOf } from '@/lib/shape'
import { Bar } from './Bar'
import { coachStyles, NAVY } from './coachStyles'
import { MoveRow } from './MoveRow'
import { NO_SHOT, shootForCard } from './mealPhoto'
import { Pill } from './Pill'
import { mealIn, planIn, weekIn, weightIn } from './payloads'
import { Change, Jin, WeightChart } from './Weight'

/** A button whose handler is missing is not drawn. */
interface Handlers {
  onSendText?: (text: string) => void
  onNavigate?: (route: 'DoujuanSlim', params?: { coach: number }) => void
}

type Props = Handlers & { payload: Fields }

const CARDS = new Map<string, ComponentType<Props>>([
  ['body.weight', WeightCard],
  ['body.plan', PlanCard],
  ['body.meal', MealCard],
  ['body.week', WeekCard],
  ['body.consent', ConsentCard],
])

const CHART = { height: 42, least: 6, range: 34, margin: 0.3 }

/** The card under the coach's answer. It shows its payload, and never touches the body record. */
export function BodyCard({
  action: { type = '', payload },
  onSendText,
  onNavigate,
}: Handlers & { action: ActionEnvelope }) {
  if (cardHidden(getUiSpec(), type)) {
    const name = uiSpec.cards[type as CardKey].zh
    return <Text style={coachStyles.note}>{`${name}先收起来了 · 说「把${name}放出来」就回来`}</Text>
  }
  const Card = CARDS.get(type)
  if (!Card) return null
  return (
    <View style={styles.card}>
      <Card payload={fieldsOf(payload)} onSendText={onSendText} onNavigate={onNavigate} />
    </View>
  )
}

function WeightCard({ payload, onNavigate }: Props) {
  const { jin, vsPrev, vsFirst, streak, bars, fat, leanGap, leanTarget } = weightIn(payload)
  const toLean = leanGap === null ? '' : ` · 离薄肌（${leanTarget}%）还差 ${leanGap} 个点`
  return (
    <>
      <View style={coachStyles.apart}>
        <Jin jin={jin} size={32} />
        <View style={styles.changes}>
          {vsPrev !== null && <Change since="比上次" jin={vsPrev} />}
          {vsFirst !== null && <Change since="比第一天" jin={vsFirst} />}
          {streak > 1 && <Text style={[coachStyles.note, coachStyles.good]}>{`连称 ${streak} 天`}</Text>}
        </View>
      </View>
      <WeightChart weights={bars} size={CHART} marked={bars.length - 1} />
      {fat !== null && <Text style={[coachStyles.note, styles.fat]}>{`体脂 ${fat}%${toLean}`}</Text>}
      <Detail onNavigate={onNavigate} />
    </>
  )
}

function PlanCard({ payload, onSendText, onNavigate }: Props) {
  const { kind, title, moves, trained } = planIn(payload)
  const done = kind === 'cardio' ? '骑完了' : '练完了'
  return (
    <>
      <Text style={coachStyles.title}>
        {cardLabel(getUiSpec(), 'body.plan', title)}
        {trained && <Text style={coachStyles.good}> · 已完成 ✓</Text>}
      </Text>
      {moves.length > 0 && (
        <View>
          {moves.map((move, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a plan may name a move twice
            <MoveRow key={place} {...move} />
          ))}
        </View>
      )}
      {!trained && kind !== 'rest' && (
        <View style={coachStyles.row}>
          {kind === 'strength' && onNavigate && (
            <Pill
              dark
              label="跟我练"
              style={styles.wide}
              onPress={() => onNavigate('DoujuanSlim', { coach: Date.now() })}
            />
          )}
          {onSendText && <Pill label={`我${done}`} style={styles.wide} onPress={() => onSendText(done)} />}
        </View>
      )}
    </>
  )
}

function MealCard({ payload, onSendText, onNavigate }: Props) {
  const { what, kcal, protein, todayKcal, goalKcal, todayProtein, goalProtein, ask } = mealIn(payload)
  const [{ busy, hint }, setShot] = useState(NO_SHOT)
  return (
    <>
      {what !== '' && (
        <Text style={coachStyles.title}>
          {what}
          <Text style={[coachStyles.note, styles.estimate]}>{` · 约 ${kcal} 大卡 · 蛋白质 ${protein} 克`}</Text>
        </Text>
      )}
      {todayKcal !== null && <Bar label="今天热量" now={todayKcal} goal={goalKcal} unit="大卡" />}
      {todayProtein !== null && <Bar label="今天蛋白质" now={todayProtein} goal={goalProtein} unit="克" />}
      {onSendText && (
        <Pill
          label="拍一张"
          icon="camera-outline"
          dark={ask}
          busy={busy}
          onPress={() => void shootForCard(setShot, onSendText)}
        />
      )}
      {hint !== '' && (
        <Text aria-live="polite" style={coachStyles.note}>
          {hint}
        </Text>
      )}
      {!ask && <Detail onNavigate={onNavigate} />}
    </>
  )
}

function WeekCard({ payload, onNavigate }: Props) {
  const { line, leanGap, days, trained, mealDays } = weekIn(payload)
  const figure = (what: string, count: number, unit: string) => (
    <Text style={coachStyles.note}>
      {what} <Text style={styles.count}>{count}</Text> {unit}
    </Text>
  )
  return (
    <>
      <Text style={coachStyles.title}>{cardLabel(getUiSpec(), 'body.week', '这周成绩单')}</Text>
      {line !== '' && <Text style={coachStyles.text}>{line}</Text>}
      {leanGap !== null && <Text style={[coachStyles.text, coachStyles.good]}>{`离薄肌还差 ${leanGap} 个点体脂`}</Text>}
      <View style={[coachStyles.row, coachStyles.apart, coachStyles.ruled]}>
        {figure('称了', days, '天')}
        {figure('练了', trained, '次')}
        {figure('记饭', mealDays, '天')}
      </View>
      <Detail onNavigate={onNavigate} />
    </>
  )
}

function ConsentCard({ onSendText }: Props) {
  return (
    <>
      <Text style={coachStyles.title}>要我帮你算体重和吃的，得把这些数据发给豆卷的大脑</Text>
      <Text style={coachStyles.note}>
        只发体重、体脂、吃了多少这类摘要，不发照片；夜里整理记忆时不记这些数字。随时在「我的」里撤。
      </Text>
      {onSendText && (
        <View style={coachStyles.row}>
          <Pill dark label="好，发吧" style={styles.wide} onPress={() => onSendText(CONSENT_GIVEN)} />
          <Pill label={KEEP_ON_PHONE} style={styles.wide} onPress={() => onSendText(CONSENT_REFUSED)} />
        </View>
      )}
    </>
  )
}

function Detail({ onNavigate }: Handlers) {
  if (!onNavigate) return null
  return (
    <Pressable
      role="button"
      aria-label="看详细"
      onPress={() => onNavigate('DoujuanSlim')}
      style={({ pressed }) => [styles.detail, pressed && coachStyles.pressed]}
    >
      <Text style={coachStyles.note}>看详细 ›</Text>
    </Pressable>
  )
}

const styles = StyleSheet.create({
  card: {
    gap: 10,
    padding: 12,
    borderRadius: radii.md,
    borderWidth: 1,
    borderColor: PAPER.line,
    backgroundColor: PAPER.bg,
  },
  changes: { flexShrink: 1, alignItems: 'flex-end' },
  fat: { color: NAVY, fontSize: 12 },
  estimate: { fontWeight: '400' },
  count: { color: PAPER.ink, fontSize: 18, lineHeight: 24, fontWeight: '800' },
  wide: { flexGrow: 1 },
  // Room for the finger: a browser ignores `hitSlop`.
  detail: { alignSelf: 'flex-end', margin: -8, padding: 8 },
})
