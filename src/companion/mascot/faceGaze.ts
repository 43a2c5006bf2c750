import { useIsFocused } from '@react-navigation/native'
import { useEffect, useEffectEvent } from 'react'
import { DoujuanNative } from '@/native/doujuanNative'

/** Where the user's face is, from -1 (left) to 1 (right), and when it was seen. */
export interface Gaze {
  x: number
  y: number
  t: number
}

export const faceGazeAvailable = () => DoujuanNative.available

/** Tells where the user's face is while the screen is on top. Without face tracking it doesn't ask for the camera. */
export function useFaceGaze(onGaze: (gaze: Gaze) => void, { ask = false, enabled = true } = {}): void {
  const watching = useIsFocused() && enabled && faceGazeAvailable()
  const seen = useEffectEvent(onGaze)

  useEffect(() => {
    if (!watching) return
    let left = false
    let stopListening = () => {}
    const start = async () => {
      const allowed = DoujuanNative.cameraAuthorized() || (ask && (await DoujuanNative.requestCamera()))
      if (!allowed || left) return
      stopListening = DoujuanNative.addFaceListener(({ found, x = 0, y = 0 }) => found && seen({ x, y, t: Date.now() }))
      DoujuanNative.startFaceTrack()
    }
    start().catch(() => {})
    return () => {
      left = true
      stopListening()
      DoujuanNative.stopFaceTrack()
    }
  }, [watching, ask])
}
