import type { View } from 'react-native'
import { captureRef } from 'react-native-view-shot'
import { randomPart } from '@/lib/ids'
import type { ViewCapture } from './contract'
import { files } from './files'

async function capture(view: View | null, format: 'png' | 'jpg', quality: number): Promise<string> {
  const path = await captureRef(view, { format, quality, result: 'tmpfile' })
  // Android gives an address, iOS a bare path.
  const made = path.startsWith('file://') ? path : `file://${path}`
  // The library's folder may lie outside the cache, from which a deleted account's pictures are removed.
  const uri = `${files.cacheDir}capture_${Date.now()}_${randomPart(6)}.${format}`
  await files.copy(made, uri)
  files.remove(made).catch(() => {})
  return uri
}

export const viewCapture: ViewCapture = {
  toPng: (view) => capture(view, 'png', 1),
  toJpeg: (view, quality) => capture(view, 'jpg', quality),
}
