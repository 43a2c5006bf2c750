import { useEffect } from 'react'
import { ActivityIndicator, Animated, StyleSheet, Text, View } from 'react-native'
import type { TalkBarState } from '@/companion/turn/talkStates'
import { repeat, to, useAnimatedValue, wave } from '@/components/basic/animation'
import { Icon } from '@/components/basic/Icon'
import { useMeant } from '@/components/basic/Pressable'
import { useTimers } from '@/lib/useTimers'
import { BAR_STYLES, type TalkVariant } from './barStyles'

const BREATH_MS = 1800
/** Longer than the second press of a finger that presses twice. */
const STAYS_MS = 200
const NAME = '按住说话'
const SLOP = { top: 14, bottom: 14, left: 8, right: 8 }

interface Props {
  state: TalkBarState
  variant: TalkVariant
  idleLabel: string
  radius?: number
  accent?: string
  onDown: () => void
  onUp: () => void
  /** The finger was taken away in mid-sentence. */
  onCut: () => void
}

/** Listens while it is held. The finger may slide off it: only lifting it ends the press. */
export function TalkButton({ state, variant, idleLabel, radius, accent, onDown, onUp, onCut }: Props) {
  const barStyle = BAR_STYLES[variant]
  const breath = useBreath(Boolean(barStyle.breathes) && state === 'idle')
  const label = { idle: idleLabel, rec: barStyle.recordingLabel, asr: '豆卷在听写…' }[state]
  const listen = useMeant(onDown, NAME)
  const { after, clear } = useTimers()
  const outlined = accent !== undefined && (variant === 'glass' || variant === 'wechat')

  return (
    <Animated.View style={[styles.fill, breath]}>
      <View
        accessible
        accessibilityRole="button"
        accessibilityLabel={NAME}
        hitSlop={SLOP}
        onStartShouldSetResponderCapture={() => true}
        onResponderTerminationRequest={() => false}
        onResponderGrant={(event) => {
          // A press that seems meant for another button: whoever stays on this one wants to speak.
          if (listen(event) === false) after(STAYS_MS, onDown)
          // Otherwise a page that the bar stands in would scroll, and take the finger away.
          return true
        }}
        onResponderRelease={() => {
          clear()
          onUp()
        }}
        onResponderTerminate={() => {
          clear()
          onCut()
        }}
        style={[
          styles.button,
          barStyle.talk,
          radius !== undefined && { borderRadius: radius },
          outlined && { borderWidth: 1, borderColor: accent },
          state === 'rec' && barStyle.recording,
        ]}
      >
        {state === 'asr' ? (
          <ActivityIndicator size={20} color={barStyle.ink} />
        ) : (
          <Icon name="microphone" size={20} color={barStyle.ink} />
        )}
        <Text numberOfLines={1} style={[styles.label, barStyle.label, { color: barStyle.ink }]}>
          {label}
        </Text>
      </View>
    </Animated.View>
  )
}

function useBreath(on: boolean) {
  const breath = useAnimatedValue()
  useEffect(() => {
    if (!on) return
    breath.setValue(0)
    return repeat(to(breath, 1, BREATH_MS, wave), to(breath, 0, BREATH_MS, wave))
  }, [on, breath])
  if (!on) return null
  return {
    opacity: breath.interpolate({ inputRange: [0, 1], outputRange: [0.82, 1] }),
    transform: [{ scale: breath.interpolate({ inputRange: [0, 1], outputRange: [1, 1.025] }) }],
  }
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 8,
    paddingHorizontal: 16,
    cursor: 'pointer',
    userSelect: 'none',
  },
  label: { flexShrink: 1, userSelect: 'none' },
})
