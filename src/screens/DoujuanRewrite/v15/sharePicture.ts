import type { View } from 'react-native'
import { files } from '@/platform/files'
import { viewCapture } from '@/platform/viewCapture'
import { injectPngAigcMetadata, shareLocalMedia } from '@/services/share'
import { PROUD_TITLE } from '../parts/words'

/** Hands a view to the share sheet as a picture that carries the label for AI-made content, if that can be written. */
export async function sharePicture(view: View | null): Promise<void> {
  const plain = await viewCapture.toPng(view)
  const labelled = await injectPngAigcMetadata(plain).catch(() => null)
  if (labelled) files.remove(plain).catch(() => {})
  await shareLocalMedia({ uri: labelled?.uri ?? plain, mimeType: 'image/png', title: PROUD_TITLE })
}
