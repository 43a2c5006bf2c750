import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect, useRef } from 'react'
import type { FilmProps } from './contract'

export function Film({
  source,
  playing = true,
  loop = false,
  muted = false,
  mixes = false,
  controls = false,
  fit = 'cover',
  onEnd,
  onError,
  onReady,
  style,
}: FilmProps) {
  const player = useVideoPlayer(source, (made) => {
    made.loop = loop
    made.muted = muted
    made.audioMixingMode = muted || mixes ? 'mixWithOthers' : 'doNotMix'
  })
  const events = useRef({ onEnd, onError, onReady })
  events.current = { onEnd, onError, onReady }

  useEffect(() => {
    const subscriptions = [
      player.addListener('playToEnd', () => events.current.onEnd?.()),
      player.addListener('statusChange', ({ status }) => {
        if (status === 'error') events.current.onError?.()
        if (status === 'readyToPlay') events.current.onReady?.()
      }),
    ]
    return () => {
      for (const subscription of subscriptions) subscription.remove()
    }
  }, [player])

  useEffect(() => {
    try {
      if (playing) player.play()
      else player.pause()
    } catch {
      events.current.onError?.()
    }
  }, [player, playing])

  return (
    <VideoView
      player={player}
      style={style}
      contentFit={fit}
      nativeControls={controls}
      allowsPictureInPicture={false}
      // Android's usual surface can't fade.
      surfaceType="textureView"
    />
  )
}
