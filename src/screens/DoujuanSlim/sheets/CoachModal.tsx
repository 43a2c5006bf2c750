/*
 * Leads through the strength moves set by set, with a rest between them. The whole position is one
 * value in the workout store: move, set and rest, or null when no workout is open. Finishing a set
 * writes the next position with its rest, and useRest then counts down until the button comes
 * back. The last set calls onDone and leaves the store to the caller; closing the sheet or
 * stopping early sets it to null.
 */
import { useEffect, useState } from 'react'
import { ScrollView, StyleSheet, Text, View } from 'react-native'
import { STRENGTH } from '@/companion/coach/rules/plans'
import { coachStyles, OLIVE } from '@/components/coach/coachStyles'
import { fillPercent } from '@/components/coach/figures'
import { Pill } from '@/components/coach/Pill'
import { DoujuanLive } from '@/components/mascot/DoujuanLive/DoujuanLive'
import { PAPER } from '@/constants/reading'
import { type Store, useStore } from '@/lib/store'
import { haptics } from '@/platform/haptics'
import { afterSet, type CoachState, restLeft } from '../state/workout'
import { Link, Sheet } from './Sheet'

/**
 * Four looks a second, so the shown second lags the clock by little even when a tick comes late.
 */
const TICK_MS = 250

interface Props {
  workout: Store<CoachState | null>
  onDone(): void
}

/**
 * The guided workout. It keeps to the strength moves also when midnight brings another plan, and it is tall:
 * to be read from the floor, with next to no ground beside it on which a stray touch would end it.
 */
export function CoachModal({ workout, onDone }: Props) {
  const coach = useStore(workout)
  // Called also while no workout is open, since a hook may not be skipped; a rest of 0 then starts
  // no timer.
  const left = useRest(coach?.rest ?? 0)
  return (
    <Sheet label="跟着豆卷练" onClose={() => workout.set(null)} style={styles.fill}>
      {coach && <CurrentSet coach={coach} left={left} setCoach={workout.set} onDone={onDone} />}
    </Sheet>
  )
}

/** The seconds of rest that are left. Its end can be felt. */
function useRest(rest: number): number {
  // Holds a time that moves once a second, only so that the view draws again.
  const [, setTicked] = useState(0)
  useEffect(() => {
    // 0 stands for no rest, so the first set and a skipped rest need no timer.
    if (!rest) return
    const timer = setInterval(() => {
      const left = restLeft(rest, Date.now())
      // Within one second the value stays the same and React has nothing to draw. Adding `rest`
      // keeps two rests apart: if one was skipped at 59, a bare 59 would still be stored, and the
      // next rest's step from 60 to 59 would not be drawn.
      setTicked(rest + left * 1000)
      // The tick is stored before this check, so the 0 is drawn and the button returns. Clearing
      // the timer first makes the tap felt once.
      if (left > 0) return
      clearInterval(timer)
      haptics.tap('medium')
    }, TICK_MS)
    // Skipping the rest or closing the workout changes `rest`, which ends the timer here before it
    // can signal an end of its own.
    return () => clearInterval(timer)
  }, [rest])
  // Worked out from the clock on each draw and not counted down, so ticks held back in the
  // background do not lengthen the rest.
  return restLeft(rest, Date.now())
}

interface SetProps {
  coach: CoachState
  left: number
  setCoach(next: CoachState | null): void
  onDone(): void
}

function CurrentSet({ coach, left, setCoach, onDone }: SetProps) {
  // `i` counts moves from 0 and `set` counts from 1. During a rest they already point at the set
  // that comes next.
  const { i, set } = coach
  const move = STRENGTH[i]
  // An index beyond the list draws an empty sheet instead of failing on a missing move.
  if (!move) return null
  // Asks only whether anything follows this set. The result is compared with null and dropped, so
  // the time passed in does not matter.
  const isLast = afterSet(coach, STRENGTH, 0) === null

  // Changes nothing but the rest, because the position has already moved on.
  function skipRest() {
    haptics.tap('medium')
    setCoach({ ...coach, rest: 0 })
  }

  // Moves before the current one are full and those after it empty. The current one counts
  // finished sets only: in set 2 of 3 it is filled for 1 of 3. While a rest runs, the timer takes
  // the button's place, so the next set cannot be ticked off early.
  return (
    <>
      <View aria-hidden style={styles.progress}>
        {STRENGTH.map(({ name, sets }, place) => (
          <View key={name} style={styles.track}>
            <View
              style={[styles.done, { width: `${place < i ? 100 : place > i ? 0 : fillPercent(set - 1, sets)}%` }]}
            />
          </View>
        ))}
      </View>
      <ScrollView contentContainerStyle={styles.content}>
        <Text style={coachStyles.note}>{`第 ${i + 1} / ${STRENGTH.length} 个动作`}</Text>
        <Text role="heading" style={styles.name}>
          {move.name}
        </Text>
        <Text aria-live="polite" style={styles.set}>{`第 ${set} / ${move.sets} 组 · ${move.reps}`}</Text>
        <View style={styles.mascot}>
          <DoujuanLive size={190} state={left > 0 ? 'idle' : 'energetic'} />
        </View>
        <Text style={styles.tip}>{`要领：${move.tip}`}</Text>
      </ScrollView>
      {left > 0 ? (
        <View role="timer" style={styles.rest}>
          <Text style={styles.restText}>
            歇一会儿 <Text style={styles.seconds}>{left}</Text> 秒
          </Text>
        </View>
      ) : (
        <Pill
          main
          label={isLast ? '全部做完！' : '做完这组'}
          style={styles.button}
          onPress={() => (isLast ? onDone() : setCoach(afterSet(coach, STRENGTH, Date.now())))}
        />
      )}
      <View style={styles.links}>
        {left > 0 && <Link label="不歇了" onPress={skipRest} />}
        <Link label="今天先到这" onPress={() => setCoach(null)} />
      </View>
    </>
  )
}

/**
 * The timer and the button share a height of 64, so the layout does not jump when one replaces the
 * other.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  progress: { flexDirection: 'row', gap: 6, marginTop: 6 },
  track: { flex: 1, height: 6, borderRadius: 3, backgroundColor: 'rgba(94,107,69,0.2)', overflow: 'hidden' },
  done: { height: '100%', backgroundColor: OLIVE },
  content: { flexGrow: 1, alignItems: 'center', gap: 8, paddingTop: 24, paddingBottom: 16 },
  name: { color: PAPER.ink, fontSize: 24, lineHeight: 34, fontWeight: '800', textAlign: 'center' },
  set: { color: OLIVE, fontSize: 19, lineHeight: 28, fontWeight: '700', textAlign: 'center' },
  mascot: { flexGrow: 1, justifyContent: 'center', paddingVertical: 12 },
  tip: {
    alignSelf: 'stretch',
    padding: 14,
    borderRadius: 16,
    backgroundColor: PAPER.bgSoft,
    color: PAPER.ink,
    fontSize: 16,
    lineHeight: 25,
  },
  button: { minHeight: 64, borderRadius: 32 },
  rest: { justifyContent: 'center', minHeight: 64, borderRadius: 32, backgroundColor: PAPER.deep },
  restText: { color: PAPER.inkSoft, fontSize: 17, textAlign: 'center' },
  seconds: { color: PAPER.ink, fontSize: 30, fontWeight: '800', fontVariant: ['tabular-nums'] },
  // Far apart: a second tap on the first link must not land on the other, which then moves to the middle.
  links: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', columnGap: 72 },
})
