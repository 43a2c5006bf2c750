import type { View } from 'react-native'
import { randomPart } from '@/lib/ids'
import type { ViewCapture } from './contract'
import { files } from './files'

/**
 * The framework draws a picture as a background, which a capture paints coarsely, and keeps an invisible
 * `img` beside it, which would be painted sharp. That one can stand in wherever it has the shape of its box.
 */
function showSharpTwins(view: HTMLElement) {
  for (const { width, height, naturalWidth, naturalHeight, style } of view.querySelectorAll('img')) {
    if (Math.abs(width / height - naturalWidth / naturalHeight) < 0.01)
      Object.assign(style, { opacity: '1', zIndex: '0' })
  }
}

async function capture(view: View | null, format: 'png' | 'jpg', quality: number): Promise<string> {
  if (!(view instanceof HTMLElement)) throw new Error('no view to capture')
  // This library paints the page by itself, and is far larger than any screen that needs it: so it is loaded late.
  const { default: paint } = await import('html2canvas')
  const canvas = await paint(view, {
    useCORS: true,
    logging: false,
    // As on a phone, what lies beyond rounded corners stays clear. A JPEG would make that black.
    backgroundColor: format === 'png' ? null : '#fff',
    onclone: (_page, copy) => showSharpTwins(copy),
  })
  const [, base64 = ''] = canvas.toDataURL(format === 'png' ? 'image/png' : 'image/jpeg', quality).split(',')
  const uri = `${files.cacheDir}capture_${Date.now()}_${randomPart(6)}.${format}`
  await files.writeBase64(uri, base64)
  return uri
}

export const viewCapture: ViewCapture = {
  toPng: (view) => capture(view, 'png', 1),
  toJpeg: (view, quality) => capture(view, 'jpg', quality),
}
