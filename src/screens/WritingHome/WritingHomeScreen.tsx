import { useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import { Animated, type GestureResponderEvent, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { to, useAnimatedValue } from '@/components/basic/animation'
import { useLightStatusBar } from '@/components/basic/useLightStatusBar'
import { useReduceMotion } from '@/components/basic/useReduceMotion'
import { TalkBar } from '@/components/talk/TalkBar/TalkBar'
import { appChips, openDeliveryMenu } from '@/components/writing/appChips'
import { useStore } from '@/lib/store'
import { useNight } from '@/lib/useNight'
import type { Stage } from './stage/stage'
import { type StageNavigation, useStage } from './useStage'
import { FirstMeetChips } from './views/FirstMeetChips'
import { FlowingPosts } from './views/FlowingPosts'
import { JuryPlus } from './views/JuryPlus'
import { JuryTicker } from './views/JuryTicker'
import { Mascot } from './views/Mascot'
import { NightSky } from './views/NightSky'
import { Steppe } from './views/Steppe'
import { stageStylesOf } from './views/stageStyles'
import { TopBar } from './views/TopBar'
import { useFooting } from './views/useFooting'
import { WhisperBubble } from './views/WhisperBubble'

const INPUT_MODE_KEY = 'lanhe_home_input_mode_v1'
/** Of the top bar and the ticker. Titles keep below both, also while the ticker is still on its way. */
const BARS_HEIGHT = 88
const VEIL_MS = 220

/** The front door of the writing community: the mascot on the steppe, with the titles of new posts floating by. */
export function WritingHomeScreen() {
  const navigation = useNavigation<StageNavigation>()
  const stage = useStage(navigation)
  const night = useNight()
  const reduce = useReduceMotion()
  const insets = useSafeAreaInsets()
  const { width, height } = useWindowDimensions()
  const meeting = useStore(stage.lines, (view) => view.meeting)
  const footing = useFooting(meeting)
  const measured = footing.width > 0
  const sky = { height: height - insets.top, top: Math.max(footing.top, BARS_HEIGHT), bottom: footing.skyBottom }
  useLightStatusBar(night)

  const goDelivery = () => openDeliveryMenu(navigation)

  /** Only watches: the touch stays with whatever was touched. */
  function lookAtTouch({ nativeEvent: { pageX } }: GestureResponderEvent) {
    stage.gaze.set({ x: (pageX - width / 2) / (0.45 * width) })
    return false
  }

  return (
    <View style={[styles.screen, { backgroundColor: stageStylesOf(night).sky, paddingTop: insets.top }]}>
      <View style={styles.fill}>
        {measured && <Steppe night={night} footing={footing} />}
        <NightSky night={night} reduce={reduce} />
        <Veil stage={stage} above={insets.top} />
        <TopBar navigation={navigation} night={night} goDelivery={goDelivery} />
        <JuryTicker navigation={navigation} night={night} />
        <View
          testID="stage"
          style={styles.fill}
          onLayout={footing.onStageLayout}
          onStartShouldSetResponderCapture={lookAtTouch}
        >
          {measured && <Mascot stage={stage} footing={footing} night={night} />}
          {measured && <WhisperBubble stage={stage} footing={footing} night={night} reduce={reduce} />}
          {meeting && <FirstMeetChips night={night} onPress={stage.tapChip} onLayout={footing.onChipsLayout} />}
        </View>
        {measured && <FlowingPosts stage={stage} sky={sky} night={night} reduce={reduce} />}
        <JuryPlus navigation={navigation} night={night} />
        <TalkBar
          variant="pine"
          hint="按住 说给豆卷听"
          placeholder="跟豆卷说点什么…"
          defaultMode="type"
          rememberMode={INPUT_MODE_KEY}
          night={night}
          chips={appChips(navigation, { goDelivery, onHeard: stage.onHeard })}
          onText={stage.onHeard}
          onLevel={stage.level.set}
          onState={stage.setTalk}
          onPartial={stage.hearPartial}
          style={[styles.talk, { marginBottom: insets.bottom }]}
        />
      </View>
    </View>
  )
}

/** The world steps back while the user speaks. */
function Veil({ stage, above }: { stage: Stage; above: number }) {
  const recording = useStore(stage.lines, (view) => view.talk === 'rec')
  const opacity = useAnimatedValue()
  useEffect(() => to(opacity, recording ? 1 : 0, VEIL_MS).start(), [opacity, recording])
  return <Animated.View style={[StyleSheet.absoluteFill, styles.veil, { top: -above, opacity }]} />
}

const styles = StyleSheet.create({
  // The steppe and the glow reach beyond the edges, where a phone's browser would widen the page for them.
  screen: { flex: 1, overflow: 'hidden' },
  fill: { flex: 1 },
  veil: { backgroundColor: 'rgba(6,10,22,0.42)', pointerEvents: 'none' },
  talk: { paddingHorizontal: 12, paddingTop: 8, paddingBottom: 10 },
})
