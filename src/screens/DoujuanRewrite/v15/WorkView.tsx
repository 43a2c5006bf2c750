/*
 * Shows one run of the rewrite flow in three stages: no `result` yet means the server is still
 * being waited for, a result while running means the replay, and after that the run is settled.
 * The stage arrives as a snapshot, and the buttons call back into `flow` or navigate. The one
 * piece of state held here is whether the share card is open. The waiting time bypasses the
 * snapshot: the two small components that print it read it from `flow.waited`.
 */
import { type NavigationProp, useNavigation } from '@react-navigation/native'
import { memo, useState } from 'react'
import { Animated, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { petText } from '@/companion/mascot/activity'
import { safeShareCardOf } from '@/companion/persona/shareCard'
import { Icon } from '@/components/basic/Icon'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { TerminalLines } from '@/components/talk/TerminalLines'
import { WorkButton } from '@/components/talk/WorkButton'
import { workshop } from '@/constants/workshopStyles'
import { useStore } from '@/lib/store'
import type { RouteParams } from '@/services/navigation'
import { Changed, Refused, UndoLine } from '../parts/Panels'
import { Terminal } from '../parts/Terminal'
import { useBeat } from '../parts/useBeat'
import { canUndo, type RewriteFlow, type RewriteState, titleOf } from './rewriteFlow'
import { ShareCardHost } from './ShareCardHost'

/** The companion at work on itself, and what came of it. */
export function WorkView({ flow, state }: { flow: RewriteFlow; state: RewriteState }) {
  const navigation = useNavigation<NavigationProp<RouteParams>>()
  const insets = useSafeAreaInsets()
  const [previewing, setPreviewing] = useState(false)
  const { phase, result, check, lines, shown, undo, undone } = state
  // True during both the wait and the replay, so the JSX tests `result` first. `flow.skip` does
  // nothing until there is a result, which is why its button must not appear earlier.
  const running = phase === 'running'
  // A settled run can also be 'failed'. It then still offers the history and another try, but no
  // undo, share card or way to the home screen.
  const done = phase === 'done'

  return (
    <View style={[styles.page, { paddingBottom: insets.bottom + 16 }]}>
      <View style={styles.rig}>
        <Worker running={running} done={done} />
        <View style={styles.words}>
          <Text accessibilityRole="header" aria-live="polite" style={styles.title}>
            {titleOf(state)}
          </Text>
          <Text style={styles.sub}>
            {!result ? <Waited flow={flow} /> : running ? '回放服务端真实流水' : petText(result.reply)}
          </Text>
        </View>
      </View>

      <Terminal>
        <TerminalLines lines={lines.slice(0, shown)} running={running} stressed />
        {!running && <Changed changed={result?.changed} />}
        {!running && <Refused title="没改的" refused={result?.refused} padlocks />}
        {undo && <UndoLine text={undo.text} failed={undo.state === 'fail'} />}
      </Terminal>

      <View style={styles.buttons}>
        {!result ? (
          <LeaveButton flow={flow} onPress={navigation.goBack} />
        ) : running ? (
          <WorkButton kind="text" label="跳过动画" onPress={flow.skip} />
        ) : (
          <>
            {done && result.ui_changed && !check?.waits && (
              <WorkButton kind="main" label="去首页看看" onPress={() => navigation.navigate('WritingHome')} />
            )}
            {canUndo(state) && <WorkButton label="撤回这次" onPress={flow.undo} />}
            {done && <WorkButton label="看分享卡" onPress={() => setPreviewing(true)} />}
            <WorkButton label="版本史" onPress={() => navigation.navigate('DoujuanVersions')} />
            <WorkButton label="再改一段" onPress={flow.writeAgain} />
          </>
        )}
      </View>

      {done && result && (
        <ShareCardHost
          card={safeShareCardOf(result, undone)}
          previewing={previewing}
          onClose={() => setPreviewing(false)}
        />
      )}
    </View>
  )
}

/**
 * Turns the flow's milliseconds into text with one decimal, so 1200 reads as 1.2s.
 */
const useWaited = (flow: RewriteFlow) => useStore(flow.waited, (ms) => `${(ms / 1000).toFixed(1)}s`)

/**
 * Returns a bare string, so it has to stay inside a Text: React Native does not allow text
 * straight in a View.
 */
function Waited({ flow }: { flow: RewriteFlow }) {
  return `等服务端 ${useWaited(flow)}`
}

/**
 * Pressing it leaves the screen without cancelling the request; `send` goes on and stores the
 * look.
 */
function LeaveButton({ flow, onPress }: { flow: RewriteFlow; onPress: () => void }) {
  return <WorkButton kind="text" label={`收起（服务端接着办，${useWaited(flow)}）`} onPress={onPress} />
}

/**
 * Takes two booleans and not the state, so `memo` can skip it while the replay changes `shown`
 * line by line.
 */
const Worker = memo(function Worker({ running, done }: { running: boolean; done: boolean }) {
  const translateY = useBeat(running, 160).interpolate({ inputRange: [0, 1], outputRange: [0, 3] })
  return (
    <View style={styles.worker}>
      <DoujuanLive size={78} shadow={false} state={done ? 'happy' : 'thinking'} />
      <Icon name="hard-hat" size={22} color={workshop.hat} style={styles.hat} />
      <Animated.View style={[styles.keyboard, { transform: [{ translateY }] }]}>
        <Icon name="keyboard" size={24} color={workshop.green} />
      </Animated.View>
    </View>
  )
})

/**
 * `tabular-nums` gives the digits equal width, so the counting seconds don't make the text jitter.
 * The hat and the keyboard are placed absolutely against the worker's box and take no room in the
 * row.
 */
const styles = StyleSheet.create({
  page: { flex: 1, gap: 12, padding: 16 },
  rig: { flexDirection: 'row', alignItems: 'center', gap: 18 },
  worker: { alignSelf: 'flex-start', marginTop: 10 },
  hat: { position: 'absolute', left: 18, top: -12 },
  keyboard: { position: 'absolute', right: -10, bottom: 0 },
  words: { flex: 1, gap: 4 },
  title: { color: workshop.ink, fontSize: 17, lineHeight: 24, fontWeight: '700' },
  sub: { color: workshop.dim, fontSize: 13.5, lineHeight: 20, fontVariant: ['tabular-nums'] },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
