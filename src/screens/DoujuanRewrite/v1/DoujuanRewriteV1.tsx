import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import type { RewriteResult, TuningCard } from '@/api/tuning'
import { diffLines } from '@/companion/look/terminal'
import { petText } from '@/companion/mascot/activity'
import { presentTuner } from '@/companion/persona/tuner'
import { AiGenLabel } from '@/components/basic/AiGenLabel'
import { TerminalLines } from '@/components/talk/TerminalLines'
import { WorkButton } from '@/components/talk/WorkButton'
import { radii } from '@/constants/theme'
import { workshop } from '@/constants/workshopStyles'
import { useStore } from '@/lib/store'
import { APP_DOWNLOAD_URL, shareInvite } from '@/services/share'
import { CardView, Changed, Refused, UndoLine } from '../parts/Panels'
import { useFlow } from '../parts/useFlow'
import { WriteView } from '../parts/WriteView'
import { PROUD_TITLE } from '../parts/words'
import { changesOf, shareTextOf } from './changeLines'
import { createHabitsFlow, type HabitsFlow, type HabitsState, titleOf } from './habitsFlow'
import { RunningView } from './RunningView'

const LEAD =
  '写一段话，说说想把我改成什么样：怎么叫你、口头禅、早上怎么叫你、睡前干什么、看到你说什么就做什么。安全、钱、订单和别人的数据我改不了——那些是锁死的。'

/** The older rewrite: habits only, never the look. */
export function DoujuanRewriteV1({ firstCard }: { firstCard?: TuningCard | null }) {
  const flow = useFlow(() => createHabitsFlow(presentTuner, firstCard))
  const state = useStore(flow)
  const { phase, result, shown, card, care, draft } = state

  if (phase === 'running') return <RunningView result={result} shown={shown} onSkip={flow.skip} />
  if (phase !== 'write' && result) return <ResultView flow={flow} state={state} result={result} />
  return (
    <WriteView
      heading={PROUD_TITLE}
      lead={LEAD}
      placeholder="比如：以后叫我老沈，早上叫我的时候热闹点，睡前讲个故事，看到我说累就念一封信……"
      icon="hammer-wrench"
      care={care}
      draft={draft}
      onRun={flow.run}
    >
      <CardView card={card} />
    </WriteView>
  )
}

function ResultView({ flow, state, result }: { flow: HabitsFlow; state: HabitsState; result: RewriteResult }) {
  const insets = useSafeAreaInsets()
  const { phase, card, undoing, undone, undoError } = state
  const done = phase === 'done'
  const changes = changesOf(result)
  const share = () =>
    shareInvite({ title: PROUD_TITLE, url: APP_DOWNLOAD_URL, text: shareTextOf(result) }).catch(() => {})

  return (
    <ScrollView contentContainerStyle={[styles.page, { paddingBottom: insets.bottom + 32 }]}>
      <View>
        <Text accessibilityRole="header" aria-live="polite" style={styles.title}>
          {titleOf(state)}
        </Text>
        <Text style={styles.reply}>{undone ? '这次改动撤掉了，豆卷回到上一版。' : petText(result.reply)}</Text>
        {!undone && <AiGenLabel dark />}
      </View>
      {!undone && <Changed changed={result.changed} />}
      <Refused title="这些我改不了（记进「主人想要的功能」了）" refused={result.refused} />
      {changes.length > 0 && (
        <View style={styles.terminal}>
          <TerminalLines lines={diffLines(changes)} stressed />
        </View>
      )}
      <CardView card={card} />
      <View style={styles.buttons}>
        {done && !undone && <WorkButton label="撤回这次改动" disabled={undoing} onPress={flow.undo} />}
        {done && <WorkButton label="分享我的豆卷" onPress={share} />}
        <WorkButton kind="main" label="再改一段" onPress={flow.writeAgain} />
      </View>
      {undone && <UndoLine text="已撤回，豆卷回到上一版了。" />}
      {undoError ? <UndoLine text={`撤回没成：${undoError}`} failed /> : null}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  page: { gap: 12, padding: 16 },
  title: { color: workshop.ink, fontSize: 21, lineHeight: 30, fontWeight: '800' },
  reply: { marginVertical: 4, color: workshop.ink, fontSize: 15, lineHeight: 23 },
  terminal: { padding: 14, borderRadius: radii.md, backgroundColor: workshop.terminal },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
})
