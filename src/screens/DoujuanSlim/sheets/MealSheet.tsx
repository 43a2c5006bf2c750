/*
 * Leads one meal from a photo or a tapped list of foods to an entry in the record. The meal store
 * says which step is on: checking the photo, showing the result, or picking foods by hand. The
 * components here only draw that step and call the store, which moves it on; a null state leaves
 * the sheet empty. Both ways end in logMeal with an estimate of the same shape.
 */
import { useEffect, useState } from 'react'
import { ActivityIndicator, Image, ScrollView, StyleSheet, Text, useWindowDimensions, View } from 'react-native'
import { subscribeAiConsent } from '@/api/consent'
import { FOODS, sumFoods } from '@/companion/coach/rules/foods'
import type { MealEstimate } from '@/companion/coach/rules/record'
import { petText } from '@/companion/mascot/activity'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { coachStyles, OLIVE } from '@/components/coach/coachStyles'
import { Pill } from '@/components/coach/Pill'
import { Title } from '@/components/coach/Section'
import { PAPER } from '@/constants/reading'
import { radii } from '@/constants/theme'
import { useStore } from '@/lib/store'
import type { Meal, MealSheetState } from '../state/meal'
import { Link, Sheet } from './Sheet'

/**
 * Used for the recognised meal and for the sum of picked foods, so both read alike.
 */
const about = ({ kcal, protein }: MealEstimate) => `约 ${kcal} 大卡 · 蛋白质 ${protein} 克`

export function MealSheet({ meal }: { meal: Meal }) {
  const state = useStore(meal)
  // Follows a change of the window, so the limit below stays right after a rotation: a height of
  // 800 allows 704.
  const { height } = useWindowDimensions()
  // The sheet stays hidden while the AI consent is asked for: without that, no photo was sent.
  const [consentAsked, setConsentAsked] = useState(false)
  // The subscription returns its own unsubscribe, which the effect hands to React as cleanup. The
  // empty dependency list keeps one subscription for as long as the sheet is mounted.
  useEffect(() => subscribeAiConsent(({ asking }) => setConsentAsked(asking)), [])
  // Only the content is held back while consent is asked for. The meal state is left alone, so the
  // same step shows again afterwards.
  return (
    <Sheet label="记一顿饭" onClose={meal.close} style={{ maxHeight: height * 0.88 }}>
      {state && !consentAsked && <Content meal={meal} state={state} />}
    </Sheet>
  )
}

function Content({ meal, state }: { meal: Meal; state: MealSheetState }) {
  // The buttons stand outside the ScrollView and stay in reach under a long list of foods. A
  // picker that has a photo follows a check that gave no result, hence its other title. While
  // checking there is no cancel link; the sheet's own onClose still leads to meal.close.
  return (
    <>
      <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
        {state.photo !== undefined && (
          <Image source={{ uri: state.photo }} aria-label="这顿饭的照片" style={styles.photo} />
        )}
        {state.step === 'checking' && (
          <View style={styles.checking}>
            <ActivityIndicator color={OLIVE} />
            <Text style={coachStyles.text}>豆卷在看这顿饭…</Text>
          </View>
        )}
        {state.step === 'result' && (
          <View style={styles.result}>
            <Title text={state.meal.what} />
            <Text style={[coachStyles.title, coachStyles.good]}>{about(state.meal)}</Text>
            {state.meal.tip !== '' && <Text style={coachStyles.text}>{petText(state.meal.tip)}</Text>}
            <AiGenLabel />
          </View>
        )}
        {state.step === 'picker' && (
          <>
            <Title text={state.photo ? petText('豆卷这会儿没看清，主人点一下吃了啥？') : '这顿吃了啥？点几下就行'} />
            <Foods meal={meal} picks={state.picks} />
          </>
        )}
      </ScrollView>
      {state.step === 'result' && <Pill main label="记下这顿" onPress={() => meal.logMeal(state.meal)} />}
      {state.step === 'picker' && <Sum meal={meal} picks={state.picks} />}
      {state.step !== 'checking' && <Link label="算了" onPress={meal.close} />}
    </>
  )
}

/**
 * `picks` holds one food id per portion, so the same id may occur several times and the number of
 * portions is never stored apart.
 */
interface PickerProps {
  meal: Meal
  picks: string[]
}

// The chips have fixed places, and the sum has its room from the start: nothing moves under a finger that taps twice.

const Foods = ({ meal, picks }: PickerProps) => (
  <View style={styles.foods}>
    {FOODS.map(({ id, name }) => {
      // Counts the repeats of this id: two of the same food give 2 and the label "×2", one gives
      // the bare name. A long press asks the store to take one off again.
      const portions = picks.filter((picked) => picked === id).length
      return (
        <Pill
          key={id}
          label={portions > 1 ? `${name} ×${portions}` : name}
          dark={portions > 0}
          accessibilityHint={portions > 0 ? '已选，长按减一份' : undefined}
          style={styles.food}
          onPress={() => meal.pick(id)}
          onLongPress={() => meal.unpick(id)}
        />
      )
    })}
  </View>
)

function Sum({ meal, picks }: PickerProps) {
  // The estimate that is shown is the very one that is logged, so the user stores what they have
  // read.
  const sum = sumFoods(picks)
  // With no picks the text is empty but stays mounted, which keeps its place and lets the live
  // region announce the first sum. The button is disabled then, so an empty meal cannot be logged
  // from here.
  return (
    <>
      <Text aria-live="polite" style={[coachStyles.note, styles.sum]}>
        {picks.length > 0 && (
          <>
            <Text style={coachStyles.good}>{`合计${about(sum)}`}</Text>（长按减一份）
          </>
        )}
      </Text>
      <Pill main label="记下这顿" disabled={picks.length === 0} onPress={() => meal.logMeal(sum)} />
    </>
  )
}

/**
 * `flexGrow: 0` lets the list be only as tall as its content, so a short step gives a low sheet.
 * Foods start from 30% of the width, which puts three in a row.
 */
const styles = StyleSheet.create({
  scroll: { flexGrow: 0 },
  content: { gap: 12 },
  photo: { width: '100%', height: 180, borderRadius: radii.lg, backgroundColor: PAPER.deep },
  checking: { flexDirection: 'row', alignItems: 'center', justifyContent: 'center', gap: 10, minHeight: 72 },
  result: { gap: 4, paddingBottom: 16 },
  foods: { flexDirection: 'row', flexWrap: 'wrap', gap: 6 },
  food: { flexGrow: 1, flexBasis: '30%', paddingHorizontal: 2 },
  sum: { minHeight: 36, paddingVertical: 8, textAlign: 'center' },
})
