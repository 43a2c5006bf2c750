/*
 * Shows what today asks for: the training plan with a button to do it, and the meals eaten so far
 * against the day's targets. Both sections work out their figures from the record and the present
 * time on each render and keep no state. Buttons only call the page or its meal store; the result
 * comes back as a new `state`.
 */
import { StyleSheet, Text, View } from 'react-native'
import { todayTotals } from '@/companion/coach/bodyCards'
import { trainedToday } from '@/companion/coach/rules/edits'
import { todayPlan } from '@/companion/coach/rules/plans'
import { onDay } from '@/companion/coach/rules/units'
import type { BodyState } from '@/companion/coach/rules/weights'
import { Bar, type BarProps } from '@/components/coach/Bar'
import { coachStyles } from '@/components/coach/coachStyles'
import { shortClock } from '@/components/coach/figures'
import { MoveRow } from '@/components/coach/MoveRow'
import { Pill } from '@/components/coach/Pill'
import { Section, Title } from '@/components/coach/Section'
import type { Page } from '../state/page'

interface Props {
  page: Page
  state: BodyState
}

export function PlanSection({ page, state }: Props) {
  // The plan is asked for without the record, so what has been done today has to come from
  // trainedToday.
  const { kind, title, line, moves } = todayPlan()
  const trained = trainedToday(state.data, Date.now())
  // Strength opens the guided workout, and the training is finished from there; cardio is finished
  // by the tap itself. Other kinds get no button, nor does a day already trained. The number of
  // sets is written only above one: 3 sets give "3 组 × " before the reps, a single set gives the
  // reps alone.
  return (
    <Section>
      <Title text={title} praise={trained ? ' · 已完成 ✓' : ''} />
      <Text style={coachStyles.note}>{line}</Text>
      {moves.length > 0 && (
        <View style={coachStyles.ruled}>
          {moves.map(({ name, sets, reps }) => (
            <MoveRow key={name} name={name} amount={`${sets > 1 ? `${sets} 组 × ` : ''}${reps}`} />
          ))}
        </View>
      )}
      {!trained && kind === 'strength' && <Pill main label="跟着豆卷练" onPress={page.startWorkout} />}
      {!trained && kind === 'cardio' && <Pill main label="我骑完了" onPress={() => page.finishWorkout('cardio')} />}
    </Section>
  )
}

const Meter = (props: BarProps) => <Bar {...props} thickness={8} />

/**
 * Takes only the meal store out of the page, as every button here starts a way of adding a meal.
 */
export function MealSection({ page: { meal }, state }: Props) {
  // The list holds today's meals only, while the record goes on keeping those of other days.
  const meals = onDay(state.data.meals, Date.now())
  // Without targets there is nothing to measure the intake against, so a hint to weigh in replaces
  // both meters. The meals and the buttons below do not depend on it.
  const { intake, targets } = todayTotals(state)
  // A deficit of 0 counts as none and gives the text that eating enough will do. The argument of
  // shoot tells the camera (true) from the album (false).
  return (
    <Section>
      <Title text="今天吃" />
      {targets ? (
        <>
          <Meter label="热量" now={intake.kcal} goal={targets.kcal} unit="大卡" />
          <Meter label="蛋白质" now={intake.protein} goal={targets.protein} unit="克" />
          <Text style={coachStyles.note}>
            {`一天约 ${targets.kcal} 大卡`}
            {targets.deficit ? `（比平时少吃 ${targets.deficit}）` : '（吃够就行，不用少吃）'}
            {`、蛋白质 ${targets.protein} 克——肉蛋奶鱼豆腐都算。`}
          </Text>
        </>
      ) : (
        <Text style={coachStyles.note}>先记一次体重，豆卷就能算你一天该吃多少。</Text>
      )}
      <View style={coachStyles.row}>
        <Pill dark label="拍这顿饭" icon="camera-outline" style={styles.whole} onPress={() => meal.shoot(true)} />
        <Pill label="从相册选" style={styles.half} onPress={() => meal.shoot(false)} />
        <Pill label="点一下吃了啥" style={styles.half} onPress={meal.openPicker} />
      </View>
      {meals.length > 0 && (
        <View style={[coachStyles.ruled, styles.list]}>
          {meals.map(({ t, what, kcal, protein }, place) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: two meals can be alike in everything
            <Text key={place} style={coachStyles.note}>
              {`· ${shortClock(new Date(t).getHours(), new Date(t).getMinutes())} `}
              <Text style={coachStyles.text}>{what}</Text>
              {` · ${kcal} 大卡 · 蛋白质 ${protein} 克`}
            </Text>
          ))}
        </View>
      )}
    </Section>
  )
}

/**
 * The camera button takes a full row's width, and the other two share theirs evenly.
 */
const styles = StyleSheet.create({
  list: { gap: 6 },
  whole: { width: '100%', minHeight: 46 },
  half: { flex: 1 },
})
