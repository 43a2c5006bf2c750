import { useEffect, useRef } from 'react'
import { StyleSheet } from 'react-native'
import { addressOf } from '../browser/media.web'
import type { FilmProps } from './contract'

/** A page that was not touched yet may not sound; the film is worth seeing all the same. */
async function start(film: HTMLVideoElement) {
  try {
    await film.play()
  } catch (error) {
    if (film.muted || (error as Error).name !== 'NotAllowedError') throw error
    film.muted = true
    await film.play()
  }
}

export function Film({
  source,
  playing = true,
  loop = false,
  muted = false,
  controls = false,
  fit = 'cover',
  onEnd,
  onError,
  onReady,
  style,
}: FilmProps) {
  const video = useRef<HTMLVideoElement>(null)
  const failed = useRef(onError)
  failed.current = onError

  // biome-ignore lint/correctness/useExhaustiveDependencies: a new source loads a new film, which has to be started
  useEffect(() => {
    const film = video.current
    if (!film) return
    if (!playing) film.pause()
    else {
      start(film).catch((error: Error) => {
        if (error.name !== 'AbortError') failed.current?.()
      })
    }
  }, [playing, source])

  // Off the page a film keeps its connection until it is collected, and a camera's never ends.
  useEffect(() => {
    const film = video.current
    return () => {
      if (!film || film.isConnected) return
      film.removeAttribute('src')
      film.load()
    }
  }, [])

  return (
    <video
      ref={video}
      src={addressOf(source)}
      loop={loop}
      muted={muted}
      controls={controls}
      playsInline
      disablePictureInPicture
      onLoadedData={onReady}
      onEnded={onEnd}
      onError={onError}
      style={{ ...(StyleSheet.flatten(style) as React.CSSProperties), objectFit: fit }}
    />
  )
}
