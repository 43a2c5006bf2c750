import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useRef, useState } from 'react'
import { Animated, ScrollView, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { openTarget } from '@/companion/turn/openTarget'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { Icon } from '@/components/basic/Icon'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { actOnNotices } from '@/components/cards/notices/noticeEffects'
import { Pill } from '@/components/coach/Pill'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { SpeechBox } from '@/components/mascot/SpeechBox'
import { useFit } from '@/components/mascot/useFit'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { PAPER } from '@/constants/reading'
import { numberOf, textOf } from '@/lib/shape'
import { useStore } from '@/lib/store'
import { keyboards } from '@/platform/keyboards'
import { useAuth } from '@/services/account/auth'
import { identityOf } from '@/services/account/identity'
import { goHome, type RouteParams } from '@/services/navigation'
import { type Butler, createButler } from './butler'

type Props = NativeStackScreenProps<RouteParams, 'DoujuanButler'>

const MASCOT_SIZE = 300

/** 豆卷 as the butler: alarms, notes, people's dates and the weather, all by talking. */
export function DoujuanButlerScreen(props: Props) {
  // Another user gets another butler: the speech box may hold a private note.
  return <ButlerPage key={useAuth(({ user }) => identityOf(user))} {...props} />
}

function useButlerTalk({ navigation, route }: Props): Butler {
  const [butler] = useState(() =>
    createButler({
      routes: navigation.getState().routeNames,
      open(target) {
        keyboards.dismiss()
        if (target.route === 'Home') goHome(navigation, target.params)
        else openTarget(navigation, target)
      },
      onCards: actOnNotices,
    }),
  )
  const shown = useScreenShown()
  useEffect(() => (shown ? butler.focus() : undefined), [shown, butler])

  // A reply may name this route, with anything for its parameters.
  const ask = textOf(route.params?.ask)
  const at = numberOf(route.params?.at)
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new `at` asks again
  useEffect(() => butler.greet(ask), [butler, ask, at])
  return butler
}

function ButlerPage(props: Props) {
  const butler = useButlerTalk(props)
  const { bottom } = useSafeAreaInsets()
  const speech = useRef<ScrollView>(null)

  function onText(text: string) {
    speech.current?.scrollTo({ y: 0, animated: false })
    return butler.onText(text)
  }

  return (
    <View style={styles.screen}>
      <KeyboardSafeView style={{ paddingBottom: Math.max(bottom, 12) }}>
        <View style={styles.stage}>
          <ScrollView ref={speech} persistentScrollbar style={styles.speech} contentContainerStyle={styles.aroundBox}>
            <Speech butler={butler} />
          </ScrollView>
          <Mascot butler={butler} />
          <Results butler={butler} />
        </View>
        <TalkBar
          hint="按住说吧"
          onText={onText}
          onLevel={butler.level.set}
          onState={butler.onTalkBar}
          style={styles.bar}
        />
      </KeyboardSafeView>
    </View>
  )
}

function Speech({ butler }: { butler: Butler }) {
  const sayText = useStore(butler.voice, (said) => said.sayText)
  return (
    <SpeechBox speaker="below">
      <Text role="status" aria-live="polite" style={styles.sayText}>
        {sayText}
      </Text>
      <AiGenLabel voice style={styles.aiLabel} />
    </SpeechBox>
  )
}

function Mascot({ butler }: { butler: Butler }) {
  const mood = useStore(butler.voice, (said) => said.mood)
  const level = useStore(butler.level)
  const { fitted, onLayout } = useFit(MASCOT_SIZE)
  return (
    <View onLayout={onLayout} style={styles.room}>
      <View style={styles.place}>
        <Animated.View style={fitted}>
          <DoujuanLive size={MASCOT_SIZE} state={mood} level={level} lively />
        </Animated.View>
      </View>
    </View>
  )
}

function Results({ butler }: { butler: Butler }) {
  const weatherText = useStore(butler.weatherText)
  const payShown = useStore(butler.payShown)
  if (!weatherText && !payShown) return <View style={styles.noResults} />
  return (
    <View style={[styles.results, !payShown && styles.weatherAlone]}>
      {weatherText !== '' && (
        <View style={styles.weather}>
          <Icon name="weather-partly-cloudy" size={20} color={PAPER.inkSoft} />
          <Text style={styles.weatherText}>{weatherText}</Text>
        </View>
      )}
      {payShown && <Pill dark label="确认买单" onPress={butler.pay} style={styles.pay} />}
    </View>
  )
}

const MARGIN = 16
/** Room for the weather and the button, so that they come and go without moving the mascot. */
const RESULTS_HEIGHT = 104

const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: PAPER.bgSoft },
  // The mascot keeps its place, and the box grows upwards.
  stage: { flex: 1, justifyContent: 'flex-end' },
  speech: { flexGrow: 0, flexShrink: 1 },
  aroundBox: { padding: MARGIN, paddingBottom: 20 },
  // When room is short, what is empty gives way first, then the mascot; only then does the box scroll.
  noResults: { flexShrink: 100_000, height: RESULTS_HEIGHT },
  weatherAlone: { flexShrink: 100_000, height: RESULTS_HEIGHT, minHeight: 40 },
  room: { flexShrink: 1000, height: MASCOT_SIZE, minHeight: 0, pointerEvents: 'none' },
  place: { position: 'absolute', inset: 0, justifyContent: 'center' },
  sayText: { color: PAPER.ink, fontSize: 17, lineHeight: 26, fontWeight: '600', textAlign: 'center' },
  aiLabel: { alignSelf: 'center' },
  results: {
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    minHeight: RESULTS_HEIGHT,
    paddingHorizontal: MARGIN,
  },
  weather: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  weatherText: { flexShrink: 1, color: PAPER.inkSoft, fontSize: 13, lineHeight: 19 },
  pay: { paddingHorizontal: 40 },
  bar: { marginTop: 4, marginHorizontal: MARGIN },
})
