import { useCallback, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DEMO_STEP_MS, DEMO_STEPS } from '@/companion/mascot/widgetInvite'
import { CardButton, CardText } from '@/components/basic/DimmedCard'
import { useTimers } from '@/lib/useTimers'
import { MockPhone } from './MockPhone'

const LAST = DEMO_STEPS.length - 1
/** The first step stays longer by this, so that it can be read before anything moves. */
const FIRST_STEP_MORE_MS = 200

/** Plays the way to the widget on a drawn phone. */
export function WidgetDemo({ onClose }: { onClose: () => void }) {
  const [index, setIndex] = useState(0)
  const { after, clear } = useTimers()
  const play = useCallback(() => {
    clear()
    setIndex(0)
    for (let next = 1; next <= LAST; next++) after(next * DEMO_STEP_MS + FIRST_STEP_MORE_MS, () => setIndex(next))
  }, [after, clear])
  useEffect(play, [play])

  const step = DEMO_STEPS[index] ?? DEMO_STEPS[0]
  return (
    <>
      <MockPhone step={step} />
      <CardText style={styles.caption}>{`${index + 1}. ${step.caption}`}</CardText>
      <View>
        <CardButton label="知道啦" onPress={onClose} />
        <View style={index < LAST && styles.early}>
          <CardButton quiet label="再看一遍" disabled={index < LAST} onPress={play} />
        </View>
      </View>
    </>
  )
}

const styles = StyleSheet.create({
  caption: { textAlign: 'center' },
  early: { opacity: 0.35 },
})
