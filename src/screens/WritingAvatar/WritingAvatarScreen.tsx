/*
 * Leads the user through making an avatar and a pen name, then goes on to the screen they were
 * heading for. One maker, created with the screen, holds the progress; its `step` selects the
 * component to draw, and that component drives the maker on. When the maker reports a finished
 * profile, `onMade` stores it, refreshes the account and replaces this screen by the next one.
 */
import type { NativeStackScreenProps } from '@react-navigation/native-stack'
import { useEffect, useRef, useState } from 'react'
import { ScrollView, StyleSheet, Text } from 'react-native'
import { KeyboardSafeView } from '@/components/basic/KeyboardSafeView'
import { Paper } from '@/components/writing/LetterPaper'
import { PAPER } from '@/constants/reading'
import { radii } from '@/constants/theme'
import { isFields, textOf } from '@/lib/shape'
import { useStore } from '@/lib/store'
import { dialogs } from '@/platform/dialogs'
import { files } from '@/platform/files'
import { pictures } from '@/platform/pictures'
import { auth } from '@/services/account/auth'
import { type RouteParams, replaceScreen } from '@/services/navigation'
import { rememberWriterProfile } from '@/services/writing/writerProfile'
import { createAvatarMaker } from './avatarMaker'
import { DrawingStep, NameStep, PickStep } from './PictureSteps'
import { TagsStep } from './TagsStep'

/**
 * The keys must cover every value of the maker's `step`, as the component is looked up without a
 * fallback. Each one is given the maker, whether it uses it or not.
 */
const STEPS = { tags: TagsStep, drawing: DrawingStep, pick: PickStep, name: NameStep }

/** People on the way to these screens came to read, so they are told why they need an avatar. */
const READING = ['WritingSquare', 'Legal']

export function WritingAvatarScreen({ navigation, route }: NativeStackScreenProps<RouteParams, 'WritingAvatar'>) {
  // `onMade` is created once, with the first render, and would keep seeing that render's params.
  // The ref is renewed on each render, so it reads the latest target.
  const params = useRef(route.params)
  params.current = route.params

  // The initializer runs once, so the maker and all that was entered survive later renders. The
  // nickname from the route is therefore only a starting value.
  const [maker] = useState(() =>
    createAvatarMaker(
      {
        ask: dialogs.show,
        choosePicture: pictures.choose,
        removeFile: files.remove,
        // The profile is stored and the account refreshed before the check for leaving, so both
        // happen even if the user is gone; only the navigation is skipped.
        onMade(profile) {
          rememberWriterProfile(profile)
          void auth.refreshMe()
          // The user may have left before the server accepted it.
          if (!navigation.getState().routes.some(({ key }) => key === route.key)) return
          // A target that this navigator does not know, or none at all, leads to `WritingEditor`.
          const { next, nextParams } = params.current ?? {}
          // A reply of the companion may name anything.
          const name = navigation.getState().routeNames.find((known) => known === next) ?? 'WritingEditor'
          // Params are passed on only if they pass `isFields`; otherwise the next screen gets
          // none.
          replaceScreen(navigation, name, isFields(nextParams) ? nextParams : undefined)
        },
      },
      textOf(route.params?.nickname),
    ),
  )
  // Opens the maker once, after the first render. React takes what an effect returns as its
  // cleanup, so `open` must return nothing or such a function.
  useEffect(maker.open, [])

  // Selects the step alone, as the rest of the state is read by the step's own component.
  const step = useStore(maker, (state) => state.step)
  const Step = STEPS[step]
  // On the way to `WritingSquare` the subtitle starts with the reason; on the way to
  // `WritingEditor`, or without a target, it only says what others will see.
  const invitation = READING.includes(textOf(route.params?.next)) ? '做好就能看大家写的，你也能写一篇；' : ''
  return (
    <KeyboardSafeView safeBottom style={styles.ground}>
      {/* Each step begins at its top. */}
      <ScrollView key={step} keyboardShouldPersistTaps="handled" contentContainerStyle={styles.content}>
        <Paper style={styles.paper}>
          <Text accessibilityRole="header" style={styles.title}>
            做一个你
          </Text>
          <Text style={styles.subtitle}>{`${invitation}别人只会看到你的头像和网名`}</Text>
          <Step maker={maker} />
        </Paper>
      </ScrollView>
    </KeyboardSafeView>
  )
}

const styles = StyleSheet.create({
  ground: { backgroundColor: PAPER.deep },
  content: { padding: 12 },
  paper: { gap: 14, padding: 20, borderRadius: radii.lg },
  title: { color: PAPER.ink, fontSize: 24, lineHeight: 32, fontWeight: '800' },
  subtitle: { marginTop: -10, color: PAPER.inkSoft, fontSize: 13, lineHeight: 20 },
})
