import type { View } from 'react-native'
import { captureRef } from 'react-native-view-shot'
import type { ViewCapture } from './contract'

async function capture(view: View | null, format: 'png' | 'jpg', quality: number): Promise<string> {
  const path = await captureRef(view, { format, quality, result: 'tmpfile' })
  // Android gives an address, iOS a bare path.
  return path.startsWith('file://') ? path : `file://${path}`
}

export const viewCapture: ViewCapture = {
  toPng: (view) => capture(view, 'png', 1),
  toJpeg: (view, quality) => capture(view, 'jpg', quality),
}
