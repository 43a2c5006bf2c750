/*
 * Shows one scrolling page about the user's body, plan, meals and weight, with a meal sheet and a
 * guided workout over it. One page object, made per user id, holds the stores and actions; the
 * sections read from it and call back into it. Its record is null until the first load, and a
 * spinner stands in for the page until then. Gaining focus and coming back to the foreground both
 * reload the record, and a changed record flows down as `state`. Requests in the route params are
 * followed only once a record is there.
 */
import { useFocusEffect } from '@react-navigation/native'
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { memo, useCallback, useEffect, useMemo, useState } from 'react'
import { ActivityIndicator, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { isMinor } from '@/companion/coach/rules/refusal'
import { weeklyReport } from '@/companion/coach/rules/weeklyReport'
import { type BodyState, streak } from '@/companion/coach/rules/weights'
import { Icon } from '@/components/basic/Icon'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { PageScroll } from '@/components/basic/PageScroll'
import { Pressable } from '@/components/basic/Pressable'
import { coachStyles, OLIVE } from '@/components/coach/coachStyles'
import { PAPER } from '@/constants/reading'
import { createStore, useStore } from '@/lib/store'
import { appStates } from '@/platform/appStates'
import { useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { BodySection, detailsKey, SetupCard } from './sections/Profile'
import { Echo, Speech } from './sections/Speech'
import { MealSection, PlanSection } from './sections/TodaySections'
import { LeanSection, WeekSection, WeightSection } from './sections/WeightSections'
import { CoachModal } from './sheets/CoachModal'
import { MealSheet } from './sheets/MealSheet'
import { createPage, createRequests, type Page } from './state/page'

const FOOT_NOTE =
  '豆卷不是医生。有慢性病、在吃药或者怀孕，先问医生再减。体重、体脂、吃的记录只存在你的手机里；豆卷念出来时不带你的数字（声音在云端合成）；拍饭的照片会发去认一次、不保存。'

/** Everything that the coach keeps, to be seen and changed. */
export function DoujuanSlimScreen({ navigation, route }: NativeStackScreenProps<RouteParams, 'DoujuanSlim'>) {
  const { top } = useSafeAreaInsets()
  // Another user gets another page: nothing open, half typed or on its way passes from one to the next.
  const id = useAuth(({ user }) => user?.id)
  // The sections and sheets get their stores from this object, so a new id swaps them together. A
  // page made on each render would lose whatever is open or half typed.
  const page = useMemo(() => createPage({ id }), [id])
  const state = useStore(page.record)

  // The callback is memoized on the page because useFocusEffect runs again whenever it gets a new
  // function. Without that, a reload that changes the record would render, run the effect and
  // reload again.
  useFocusEffect(
    useCallback(() => {
      page.voice.focus()
      void page.reloadRecord()
      // Left open in the evening and taken up in the morning, it must show the new day.
      const stop = appStates.onChange((next) => next === 'active' && void page.reloadRecord())
      // Runs when the screen loses focus, unmounts or gets another page, so the voice and the app
      // state listener of the old page are let go before the new page takes over.
      return () => {
        stop()
        page.voice.blur()
      }
    }, [page]),
  )

  // Passed as an initializer, so createRequests runs on mount and its one function outlives a
  // change of page.
  const [follow] = useState(createRequests)
  const loaded = state !== null
  // Depends on whether a record is there, not on the record itself: a weight or meal added later
  // does not follow the same params again. New params or a new page do run it.
  useEffect(() => {
    if (loaded) void follow(page, route.params)
  }, [loaded, follow, page, route.params])

  // The hooks stand above this return, since React needs the same hooks in the same order on every
  // render.
  if (!state) {
    return (
      <View style={[styles.screen, styles.middle]}>
        <ActivityIndicator aria-label="正在打开" color={OLIVE} />
      </View>
    )
  }
  // The two sheets are mounted beside the sections and get stores, not values. They open and close
  // by what their store holds, without a flag here.
  return (
    <View style={[styles.screen, { paddingTop: top }]}>
      <View style={styles.header}>
        <Pressable
          role="button"
          aria-label="返回"
          onPress={() => navigation.goBack()}
          style={({ pressed }) => [styles.back, pressed && coachStyles.pressed]}
        >
          <Icon name="chevron-left" size={28} color={PAPER.ink} />
        </Pressable>
        <Text role="heading" style={styles.title}>
          详细
        </Text>
      </View>
      <Sections page={page} state={state} />
      <MealSheet meal={page.meal} />
      <CoachModal workout={page.workout} onDone={() => page.finishWorkout('strength')} />
    </View>
  )
}

/**
 * Memoized on page and state, so a render of the screen that changes neither stops here and the
 * weekly report is not worked out again.
 */
const Sections = memo(function Sections({ page, state }: { page: Page; state: BodyState }) {
  const { bottom } = useSafeAreaInsets()
  // The scroll offset lives in a store that PageScroll is given and Echo reads, so it is not React
  // state of this component.
  const [scrolled] = useState(() => createStore(0))
  const { weights, fats, leans, data } = state
  const { profile, workouts, meals } = data
  // `paused` is left out on purpose: whoever opens this page is asking for the report, also during a pause.
  const week = weeklyReport({ weights, fats, leans, workouts, meals })
  // Without a goal the setup card shows, and choosing one takes it away. The lean section needs
  // the goal 'lean', and minors get no plan. Echo stands outside PageScroll so that it stays in
  // view while the page scrolls.
  return (
    <KeyboardSafeView>
      <PageScroll scrolled={scrolled} style={[styles.page, { paddingBottom: bottom + 24 }]}>
        <Speech voice={page.voice} streak={streak(weights)} />
        {!profile.goal && <SetupCard key={detailsKey(profile)} profile={profile} onDone={page.finishSetup} />}
        {profile.goal === 'lean' && <LeanSection state={state} />}
        <WeightSection page={page} state={state} week={week} />
        {!isMinor(profile) && <PlanSection page={page} state={state} />}
        <MealSection page={page} state={state} />
        <WeekSection state={state} week={week} />
        <BodySection page={page} profile={profile} />
        <Text style={styles.footNote}>{FOOT_NOTE}</Text>
      </PageScroll>
      <Echo voice={page.voice} scrolled={scrolled} />
    </KeyboardSafeView>
  )
})

/**
 * Also the title's right margin: 48 on the left for the button and 48 on the right leave the title
 * centred on the screen.
 */
const BACK_SIZE = 48

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: PAPER.bgSoft },
  middle: { alignItems: 'center', justifyContent: 'center' },
  header: { flexDirection: 'row', alignItems: 'center', paddingHorizontal: 4 },
  back: { alignItems: 'center', justifyContent: 'center', width: BACK_SIZE, height: BACK_SIZE },
  title: { flex: 1, marginRight: BACK_SIZE, color: PAPER.ink, fontSize: 17, fontWeight: '700', textAlign: 'center' },
  page: { gap: 12, paddingHorizontal: 16, paddingTop: 12 },
  footNote: {
    marginTop: 4,
    paddingHorizontal: 8,
    color: PAPER.inkSoft,
    fontSize: 12,
    lineHeight: 19,
    textAlign: 'center',
  },
})
