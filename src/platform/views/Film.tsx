import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect, useRef, useState } from 'react'
import { useStore } from '@/lib/store'
import { session } from '../sound/session'
import type { FilmProps } from './contract'

export function Film({ playing = true, ...props }: FilmProps) {
  const rests = useStore(session.filmsRest)
  const [mayBegin, setMayBegin] = useState(!rests)
  if (!mayBegin && !rests) setMayBegin(true)
  return mayBegin && <Player playing={playing && !rests} {...props} />
}

function Player({
  source,
  playing,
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
    return playing ? session.playFilm() : undefined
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
