/*
 * Shows the latest weight with its chart, the distance to the lean goal and the figures of the
 * week. The screen works out the weekly report once and hands it to both sections that need it, so
 * their numbers agree. New weights come from a connected scale or from the manual bar; both go
 * through the page and return as a new `state`. Weights are kept in kilograms and changes are
 * turned into 斤 just before they are shown.
 */
import { StyleSheet, Text, View } from 'react-native'
import { leanOf } from '@/companion/coach/bodyCards'
import { dayKey, toJin } from '@/companion/coach/rules/units'
import type { Trend, WeeklyReport } from '@/companion/coach/rules/weeklyReport'
import type { BodyState, WeightSummary } from '@/companion/coach/rules/weights'
import { petText } from '@/companion/mascot/activity'
import { InView } from '@/components/basic/PageScroll'
import { coachStyles, OLIVE } from '@/components/coach/coachStyles'
import { signed } from '@/components/coach/figures'
import { Pill } from '@/components/coach/Pill'
import { Section, Title } from '@/components/coach/Section'
import { Change, Jin, WeightChart } from '@/components/coach/Weight'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { PAPER } from '@/constants/reading'
import { useStore } from '@/lib/store'
import { DoujuanNative } from '@/native/doujuanNative'
import type { Page } from '../state/page'

const CHART = { height: 74, least: 8, range: 62, margin: 0.5 }
/**
 * Counts weighings, not days: with gaps in the record, the chart reaches back further than 30
 * days.
 */
const CHART_POINTS = 30

export function LeanSection({ state }: { state: BodyState }) {
  // Gives nothing when there is no body fat to judge by, and the hint to connect a scale shows
  // instead. The percentages in that hint are plain text, while the other two branches take theirs
  // from the result.
  const lean = leanOf(state)
  return (
    <Section>
      <Title text="目标：练出薄肌" />
      {!lean ? (
        <Text style={coachStyles.note}>
          连上体脂秤（小米体脂秤就行），豆卷就能算你离薄肌还差几个点。目标：男生 15%、女生 22% 体脂。
        </Text>
      ) : lean.reached ? (
        <Text style={[coachStyles.text, coachStyles.good]}>
          {`体脂 ${lean.now}%，已经到薄肌线（${lean.target}%）了！接下来守住、练得更结实。`}
        </Text>
      ) : (
        <>
          <Text style={coachStyles.text}>
            离薄肌还差 <Text style={styles.figure}>{lean.gap}</Text> 个点体脂
          </Text>
          <Text style={coachStyles.note}>
            {`现在 ${lean.now}% → 目标 ${lean.target}%。不光看体重：体脂往下、肌肉往上，才是薄肌。`}
          </Text>
        </>
      )}
    </Section>
  )
}

/**
 * Null means there is nothing to compare with, and the bracket is left out. A diff of 0 is a real
 * result and is still shown.
 */
const inWeek = ({ diff }: Trend) => (diff === null ? '' : `（一周 ${signed(diff)}）`)

export function WeightSection({ page, state, week }: { page: Page; state: BodyState; week: WeeklyReport }) {
  const manualOpen = useStore(page.manualOpen)
  // Takes the end of the list, so the newest weights must come last. With fewer than 30 it takes
  // them all.
  const points = state.weights.slice(-CHART_POINTS)
  // The key is compared with the `day` of each weight, so both must be made by the same dayKey.
  const today = dayKey(Date.now())
  const { healthOn } = state.data.profile
  // The marked place is looked up in the shortened list, because that is what the chart draws; it
  // is -1 when today has no weight. Connecting and syncing exclude each other: the first needs
  // health data to be available on the device and not yet switched on, the second needs it
  // switched on. Syncing is the same reload that runs on focus.
  return (
    <Section>
      {state.sum ? <Latest sum={state.sum} /> : <Title text={petText('还没有体重，先称一下？')} />}
      <WeightChart
        weights={points.map(({ v }) => v)}
        size={CHART}
        marked={points.findIndex(({ day }) => day === today)}
      />
      {(week.fat || week.lean) && (
        <View>
          {week.fat && <Text style={coachStyles.note}>{`体脂 ${week.fat.now}%${inWeek(week.fat)}`}</Text>}
          {week.lean && <Text style={coachStyles.note}>{`去脂体重 ${week.lean.now} 公斤${inWeek(week.lean)}`}</Text>}
        </View>
      )}
      <View style={coachStyles.row}>
        {!healthOn && DoujuanNative.healthAvailable() && (
          <Pill label="连上体重秤" icon="scale-bathroom" style={styles.wide} onPress={page.connectHealth} />
        )}
        {healthOn === true && <Pill label="同步秤" icon="sync" style={styles.wide} onPress={page.reloadRecord} />}
        <Pill
          label="手动记"
          icon="pencil-outline"
          aria-expanded={manualOpen}
          style={styles.wide}
          onPress={() => page.manualOpen.set(!manualOpen)}
        />
      </View>
      {manualOpen && (
        <InView justOpened>
          <TalkBar hint="按住说：今天 98.5 公斤" placeholder="98.5 公斤 / 197 斤" onText={page.addWeight} />
        </InView>
      )}
    </Section>
  )
}

function Latest({ sum: { kg, jin, today, at, vsPrev, vsFirst, count } }: { sum: WeightSummary }) {
  const date = new Date(at)
  // getMonth counts from 0, hence the + 1: a weight of 5 March reads "3月5日".
  const day = today ? '今天' : `${date.getMonth() + 1}月${date.getDate()}日`
  // A null vsPrev means no earlier weight to compare with, while a change of 0 is still shown. The
  // change since the first day needs more than one weight. A kilogram is two 斤, so 0.5 in the
  // record is shown as 1.
  return (
    <View style={coachStyles.apart}>
      <View>
        <Jin jin={jin} size={42} />
        <Text style={coachStyles.note}>{`${kg} 公斤 · ${day}`}</Text>
      </View>
      <View style={styles.changes}>
        {vsPrev !== null && <Change since="比上次" jin={toJin(vsPrev)} unit=" 斤" />}
        {count > 1 && <Change since="比第一天" jin={toJin(vsFirst)} unit=" 斤" />}
      </View>
    </View>
  )
}

export function WeekSection({ state, week }: { state: BodyState; week: WeeklyReport }) {
  const lean = leanOf(state)
  // Falls back to 0 both when the week has no body fat and when its diff is null, so the
  // comparison below needs no further checks.
  const fatChange = week.fat?.diff ?? 0
  // Only a fall in body fat is mentioned, with its sign turned: -0.4 reads as 0.4 points lost. A
  // rise or no change adds nothing. The whole line goes once the goal is reached.
  return (
    <Section>
      <Title text="这周成绩单" />
      <Text style={coachStyles.text}>{week.line}</Text>
      {lean && !lean.reached && (
        <Text style={[coachStyles.text, coachStyles.good]}>
          {`离薄肌还差 ${lean.gap} 个点体脂${fatChange < 0 ? `（这周掉了 ${-fatChange} 个点）` : ''}`}
        </Text>
      )}
      <View style={coachStyles.apart}>
        <Stat count={week.days} label="称了几天" />
        <Stat count={week.trained} label="练了几次" />
        <Stat count={week.mealDays} label="记饭几天" />
      </View>
    </Section>
  )
}

/**
 * `accessible` joins the figure and its label into one element, so a screen reader says them
 * together and not as two loose texts.
 */
const Stat = ({ count, label }: { count: number; label: string }) => (
  <View accessible aria-label={`${label} ${count}`} style={styles.stat}>
    <Text style={styles.figure}>{count}</Text>
    <Text style={coachStyles.note}>{label}</Text>
  </View>
)

const styles = StyleSheet.create({
  changes: { flexShrink: 1, alignItems: 'flex-end', gap: 2 },
  wide: { flexGrow: 1 },
  figure: { color: OLIVE, fontSize: 28, lineHeight: 34, fontWeight: '800' },
  stat: { flex: 1, alignItems: 'center', paddingVertical: 10, borderRadius: 14, backgroundColor: PAPER.bgSoft },
})
