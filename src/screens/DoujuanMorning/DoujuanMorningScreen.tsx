/*
 * Draws the morning page and passes what the user does there to a Morning object. The outer
 * components only choose keys: a new route time or a new day remounts Visit, and with it the
 * Morning. useMorning builds that object once per mount and feeds it focus, user and city, while
 * the parts below read its view and voice stores and call its methods. Navigation asked for here
 * or by a reply ends in the one open callback, which ignores calls once the screen has lost focus.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useState } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { weatherLine } from '@/companion/alarms/weather'
import { useButler } from '@/companion/butler/butlerBook'
import { petText, useDoujuanActivity } from '@/companion/mascot/activity'
import { openTarget } from '@/companion/turn/openTarget'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { Icon, type IconName } from '@/components/basic/Icon'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { InView, PageScroll } from '@/components/basic/PageScroll'
import { Pressable } from '@/components/basic/Pressable'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { BodyCard } from '@/components/coach/BodyCard'
import { coachStyles } from '@/components/coach/coachStyles'
import { Pill } from '@/components/coach/Pill'
import { Section, Title } from '@/components/coach/Section'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { SpeechBox } from '@/components/mascot/SpeechBox'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { PAPER } from '@/constants/reading'
import { BREAKFAST_SAY, PICK_UP_SAY, WEIGHED_SAY } from '@/constants/sayings'
import { dayOf } from '@/lib/clock'
import { numberOf, textOf } from '@/lib/shape'
import { createStore, useStore } from '@/lib/store'
import { appStates } from '@/platform/appStates'
import { keyboards } from '@/platform/keyboards'
import { useAuth } from '@/services/account/auth'
import type { RouteParams } from '@/services/navigation'
import { createMorning, type Morning } from './morning'
import { agendaOf } from './today'

type Props = NativeStackScreenProps<RouteParams, 'DoujuanMorning'>
/**
 * A silent visit began because the day changed while the page stayed mounted. Its Morning starts
 * out stopped, so the hello is drawn but not spoken.
 */
type VisitProps = Props & { silent: boolean }

const MASCOT_SIZE = 170

/** Where 豆卷 wakes the user. */
export function DoujuanMorningScreen(props: Props) {
  // A later navigation with another `at` can reach the screen while it is still mounted. The
  // changed key then throws away the old visit, its greeting and its replies.
  return <Opened key={numberOf(props.route.params?.at)} {...props} />
}

/** Left open overnight, the page begins anew when the app returns. But only who opens it is greeted aloud. */
function Opened(props: Props) {
  const day = useDayOfReturn()
  // useState ignores its argument after the first render, so this stays the day of opening. Opened
  // on Monday and brought back on Tuesday, the key changes and silent turns true. Back on Monday
  // again, both values are equal and nothing restarts.
  const [openedOn] = useState(day)
  return <Visit key={day} silent={day !== openedOn} {...props} />
}

/** The day on which the app last came to the front. */
function useDayOfReturn(): string {
  const [day, setDay] = useState(() => dayOf(Date.now()))
  // Coming back on the same day sets an equal string, which React ignores, so the visit keeps its
  // reply line. Midnight passing with the app in front changes nothing until the next return.
  useEffect(() => appStates.onChange((state) => state === 'active' && setDay(dayOf(Date.now()))), [])
  return day
}

/**
 * The effects run in the order written. start, followUser and followCity load asynchronously, and
 * the greeting is offered once hello, body and weather have all come in. Focus has to be set by
 * then: a greeting offered while the screen is not in front counts as given and is not spoken
 * later.
 */
function useMorning({ navigation, route, silent }: VisitProps) {
  const [morning] = useState(() =>
    createMorning({
      silent,
      // The call that opened the page was another day's.
      notifId: silent ? '' : textOf(route.params?.notifId),
      // A reply can wait for the safety gate before it opens the face screen. If the user has left
      // in the meantime, that late call ends here too.
      open(target) {
        // A sleepy double tap would order breakfast twice.
        if (!navigation.isFocused()) return
        keyboards.dismiss()
        openTarget(navigation, target)
      },
    }),
  )
  const shown = useScreenShown()
  // Selecting the id alone keeps other changes to the user from loading the body record again.
  const id = useAuth(({ user }) => user?.id)
  const { city, loaded } = useDoujuanActivity()
  useEffect(() => morning.start(), [morning])
  // morning.focus() returns its own undo, which React runs when the screen is covered or
  // unmounted. That undo also silences the voice.
  useEffect(() => (shown ? morning.focus() : undefined), [morning, shown])
  useEffect(() => morning.followUser({ id }), [morning, id])
  // The cleanup drops results still on their way for the previous city. nameCity stores a city
  // without putting its weather in the view; a change of city here is what fetches it.
  useEffect(() => morning.followCity(city), [morning, city])
  // Until the preference is loaded, an empty city may just mean unread, so the card waits rather
  // than flash up for someone who has named one.
  return { morning, asksForCity: loaded && !city }
}

function Visit(props: VisitProps) {
  const { morning, asksForCity } = useMorning(props)
  const { hello, body, replyLine } = useStore(morning.view)
  // The top inset pads the outer view and the bottom one the page itself: with a bottom inset of
  // 34 the page ends in 46 of padding.
  const { top, bottom } = useSafeAreaInsets()
  const [scrolled] = useState(() => createStore(0))
  const agenda = agendaOf(useButler())

  // Nothing shows until the phone has read how to greet: a page drawn without the hello would jump.
  if (!hello) return <View style={styles.screen} />
  // Conditions on strings and lengths are written as comparisons because `0 && …` yields 0, and
  // React Native rejects bare text inside a View. The Morning's methods are closures that do not
  // use `this`, so they can be passed as they are.
  return (
    <View style={[styles.screen, { paddingTop: top }]}>
      <KeyboardSafeView>
        <PageScroll scrolled={scrolled} style={[styles.page, { paddingBottom: bottom + 12 }]}>
          <Hello morning={morning} />
          <InView>
            <Section style={styles.replyCard}>
              {replyLine !== '' && (
                <View style={styles.replyLine}>
                  <Text role="status" aria-live="polite" style={styles.line}>
                    {replyLine}
                  </Text>
                  <AiGenLabel />
                </View>
              )}
              <TalkBar
                hint="按住，回豆卷一句"
                placeholder="比如：我已经起来了别催"
                onText={morning.reply}
                onState={morning.onTalkBar}
              />
            </Section>
          </InView>
          {asksForCity && <CityCard morning={morning} />}
          {agenda.length > 0 && (
            <Section style={styles.agenda}>
              <Title text={petText('今天豆卷替主人记着')} />
              {agenda.map(({ id, text }) => (
                <Text key={id} style={styles.line}>
                  {text}
                </Text>
              ))}
            </Section>
          )}
          {body?.week && (
            <BodyCard
              action={{ type: 'body.week', payload: body.week }}
              onNavigate={(route, params) => morning.open({ route, params })}
            />
          )}
          <WaysOn morning={morning} coached={Boolean(body?.line)} />
        </PageScroll>
      </KeyboardSafeView>
    </View>
  )
}

/**
 * The voice store is read here and not in Visit, so a mascot that starts or stops talking redraws
 * this part alone. Hello, weather and coach's line are the same parts that are offered to the
 * voice, so they can be read when no sound comes.
 */
function Hello({ morning }: { morning: Morning }) {
  const { hello, weather, body } = useStore(morning.view)
  const { mascot, caption } = useStore(morning.voice)
  const sky = weatherLine(weather)
  // A summary exists only with a weather record, which is why weather.city needs no check of its
  // own below.
  const summary = weather?.today?.summary
  return (
    <>
      <DoujuanLive size={MASCOT_SIZE} state={mascot} />
      <SpeechBox speaker="above" style={styles.box}>
        <Text role="heading" style={styles.hello}>
          {hello}
        </Text>
        {caption !== '' && <Text style={coachStyles.note}>{caption}</Text>}
        {sky !== '' && <Text style={styles.line}>{sky}</Text>}
        {body?.line ? <Text style={styles.line}>{body.line}</Text> : null}
        {summary ? <Text style={coachStyles.note}>{`${weather.city} · ${summary}`}</Text> : null}
        <AiGenLabel voice style={styles.aiLabel} />
      </SpeechBox>
    </>
  )
}

/**
 * The card goes away by itself once a city is stored. Until then cityLine first says that the city
 * is being looked up, and then, if it is unknown, asks again. An answer from the safety gate
 * appears in the reply card instead.
 */
function CityCard({ morning }: { morning: Morning }) {
  const { cityLine } = useStore(morning.view)
  return (
    <InView>
      <Section>
        <View>
          <Title text={petText('主人在哪个城市？')} />
          <Text style={coachStyles.note}>告诉豆卷，以后每天早上替你看天气。只要城市名，不用定位。</Text>
        </View>
        {cityLine !== '' && (
          <Text role="status" aria-live="polite" style={styles.line}>
            {cityLine}
          </Text>
        )}
        <TalkBar hint="按住说城市" placeholder="比如：北京" onText={morning.nameCity} onState={morning.onTalkBar} />
      </Section>
    </InView>
  )
}

/**
 * The fixed sentences go to the face screen as if the user had said them, and the conversation
 * there acts on them. The main button only navigates: it does not record that the user is up, as a
 * reply can, and the voice ends because the screen loses focus.
 */
function WaysOn({ morning: { open, sayToFace }, coached }: { morning: Morning; coached: boolean }) {
  const dot = (
    <Text aria-hidden style={coachStyles.note}>
      ·
    </Text>
  )
  return (
    <View>
      {coached && <Link label="称好了，告诉豆卷 ›" onPress={() => sayToFace(WEIGHED_SAY)} />}
      <Pill main label="知道啦" onPress={() => open({ route: 'WritingHome' })} />
      <View style={styles.links}>
        <Link label="早饭老样子" icon="silverware-fork-knife" onPress={() => sayToFace(BREAKFAST_SAY)} />
        {dot}
        <Link label="预约到店取" onPress={() => sayToFace(PICK_UP_SAY)} />
        {dot}
        <Link label="豆卷管家" onPress={() => open({ route: 'DoujuanButler' })} />
      </View>
    </View>
  )
}

/**
 * The label serves as both the visible text and the accessible name, so the two cannot drift
 * apart.
 */
function Link({ label, icon, onPress }: { label: string; icon?: IconName; onPress: () => void }) {
  return (
    <Pressable
      role="button"
      aria-label={label}
      onPress={onPress}
      style={({ pressed }) => [styles.link, pressed && coachStyles.pressed]}
    >
      {icon && <Icon name={icon} size={15} color={PAPER.inkSoft} />}
      <Text style={styles.linkText}>{label}</Text>
    </Pressable>
  )
}

/**
 * The small links are 14 points of text in a row at least 44 high, which leaves room for a sleepy
 * thumb, and they wrap where the screen is narrow.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: PAPER.bgSoft },
  page: { gap: 12, paddingHorizontal: 16, paddingTop: 24 },
  box: { gap: 6, marginTop: 4 },
  hello: { color: PAPER.ink, fontSize: 20, lineHeight: 30, fontWeight: '700' },
  line: { color: PAPER.ink, fontSize: 15, lineHeight: 24 },
  aiLabel: { marginTop: 2 },
  // Narrow edges, or a small phone cuts off the example in the field.
  replyCard: { padding: 10 },
  replyLine: { marginTop: 4, marginHorizontal: 6 },
  agenda: { gap: 4 },
  links: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'center', marginTop: 4 },
  link: {
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    gap: 4,
    minHeight: 44,
    paddingHorizontal: 10,
  },
  linkText: { color: PAPER.inkSoft, fontSize: 14 },
})
