/*
 * Lets post titles drift upwards over the stage as small buttons. The stage's flights store is
 * both started and read here: an effect runs it while the screen shows and no bubble needs the
 * sky, and each flight it holds becomes one animated item. A tap goes back to the stage with the
 * flight's post.
 */
import { useEffect, useEffectEvent, useMemo } from 'react'
import { StyleSheet, Text, View } from 'react-native'
import { Pressable } from '@/components/basic/Pressable'
import { useScreenShown } from '@/components/basic/useScreenShown'
import { useStore } from '@/lib/store'
import { Drifting } from '@/platform/views/Drifting'
import type { Flight, Sky, Stage } from '../stage/stage'
import { LAYER, stageStylesOf } from './stageStyles'

/**
 * at is the share of the flight that has passed. In a flight of 10 seconds a title is at its
 * clearest after 1.2 seconds and begins its last fade after 8.
 */
const FADE = [
  { at: 0, opacity: 0 },
  { at: 0.12, opacity: 0.95 },
  { at: 0.8, opacity: 0.85 },
  { at: 1, opacity: 0 },
]

interface Props {
  stage: Stage
  sky: Sky
  night: boolean
  reduce: boolean
}

/** Titles of recent posts rise and fade; each opens its post. They leave the sky to a bubble that needs it. */
export function FlowingPosts({ stage, sky, night, reduce }: Props) {
  const free = useStore(stage.lines, (view) => !view.needsSky)
  const floating = useScreenShown() && free
  // Gives the running flights the latest sky without making it a dependency, since each new sky
  // would else end the run and start another.
  const skyNow = useEffectEvent(() => sky)
  // What run returns becomes the effect's cleanup, called when floating, reduce or the stage
  // changes and on unmount.
  useEffect(() => (floating ? stage.flights.run(() => skyNow(), reduce) : undefined), [stage, floating, reduce])
  const flights = useStore(stage.flights)
  return (
    <View style={[StyleSheet.absoluteFill, styles.layer]}>
      {flights.map((flight) => (
        <FlowItem key={flight.key} flight={flight} night={night} onPress={() => stage.read(flight.post)} />
      ))}
    </View>
  )
}

function FlowItem({ flight, night, onPress }: { flight: Flight; night: boolean; onPress: () => void }) {
  const { post, left, top, rise, ms } = flight
  // The climb keeps pace with at: a rise of 100 gives y of 0, -12, -80 and -100.
  const poses = useMemo(() => FADE.map((pose) => ({ ...pose, y: -rise * pose.at })), [rise])
  const stageStyles = stageStylesOf(night)
  return (
    <Drifting playing poses={poses} ms={ms} style={[styles.place, { left: `${left}%`, top }]}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={`${post.who}：${post.text}`}
        testID="floating-title"
        hitSlop={8}
        onPress={onPress}
        style={[styles.pill, { backgroundColor: stageStyles.pill, borderColor: stageStyles.rim }]}
      >
        <Text numberOfLines={1} maxFontSizeMultiplier={1.2} style={[styles.title, { color: stageStyles.ink }]}>
          <Text style={[styles.who, { color: stageStyles.warm }]}>{post.who}</Text> {post.text}
        </Text>
      </Pressable>
    </Drifting>
  )
}

const styles = StyleSheet.create({
  layer: { zIndex: LAYER.titles, pointerEvents: 'box-none' },
  place: { position: 'absolute', maxWidth: '64%' },
  pill: { paddingHorizontal: 11, paddingVertical: 2, borderRadius: 12, borderWidth: StyleSheet.hairlineWidth },
  title: { fontSize: 13, lineHeight: 18 },
  who: { fontWeight: '700' },
})
