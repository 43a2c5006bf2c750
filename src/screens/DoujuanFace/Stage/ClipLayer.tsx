import { useEffect, useEffectEvent, useState } from 'react'
import { Animated, StyleSheet } from 'react-native'
import type { ClipFace, FaceName } from '@/companion/mascot/stageFace'
import { to, useAnimatedValue } from '@/components/basic/animation'
import { Film } from '@/platform/views/Film'
import { FACE_CLIPS } from './pictures'

const FADE_IN_MS = 220
const FADE_OUT_MS = 260

/** One showing of a clip. */
interface Take {
  /** Counts the changes of face; only the take of the latest one is wanted. */
  change: number
  source: number
  muted: boolean
}

const hasClip = (face: FaceName): face is ClipFace => Object.hasOwn(FACE_CLIPS, face)

/**
 * Plays a face's clip once, when the face changes to it. Each take has a player of its own, which lives only as long
 * as it is seen: a player that changed its source would show an empty frame in between.
 */
export function ClipLayer({ face, muted }: { face: FaceName; muted: boolean }) {
  const [latest, setLatest] = useState({ face: 'idle' as FaceName, change: 0 })
  const [takes, setTakes] = useState<Take[]>([])
  if (face !== latest.face) {
    const change = latest.change + 1
    setLatest({ face, change })
    if (hasClip(face)) setTakes([...takes, { change, source: FACE_CLIPS[face], muted: muted || face !== 'dance' }])
  }

  return takes.map((take) => (
    <Clip
      key={take.change}
      take={take}
      wanted={take.change === latest.change}
      onGone={() => setTakes((now) => now.filter((other) => other !== take))}
    />
  ))
}

function Clip({ take, wanted, onGone }: { take: Take; wanted: boolean; onGone: () => void }) {
  const [ready, setReady] = useState(false)
  const [over, setOver] = useState(false)
  const opacity = useAnimatedValue()
  const gone = useEffectEvent(onGone)

  const leaving = over || !wanted
  // Until its first picture is there, the still face stays.
  const visible = ready && !leaving
  useEffect(() => {
    if (visible) to(opacity, 1, FADE_IN_MS).start()
    if (leaving) to(opacity, 0, FADE_OUT_MS).start(() => gone())
  }, [opacity, visible, leaving])

  return (
    <Animated.View style={[StyleSheet.absoluteFill, { opacity }]}>
      <Film
        source={take.source}
        muted={take.muted}
        mixes
        fit="contain"
        onReady={() => setReady(true)}
        onEnd={() => setOver(true)}
        onError={() => setOver(true)}
        style={styles.film}
      />
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  film: { width: '100%', height: '100%' },
})
