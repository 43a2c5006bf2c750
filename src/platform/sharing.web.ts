import { element } from './browser/dom.web'
import { clipboard } from './clipboard'
import type { Sharing } from './contract'
import { dialogs } from './dialogs'
import { files } from './files'

// Where the browser has no share sheet, a file is downloaded and a text is copied.
export const sharing: Sharing = {
  canShareFile: async () => true,
  shareFile: async (uri, { mimeType, title }) => {
    const blob = await (await fetch(`data:${mimeType};base64,${await files.readBase64(uri)}`)).blob()
    const file = new File([blob], uri.split('/').pop() || 'lanhe', { type: mimeType })
    if (navigator.canShare?.({ files: [file] })) {
      await navigator.share({ files: [file], title }).catch(ignoreCancel)
      return
    }
    const link = element('a', '')
    link.href = URL.createObjectURL(file)
    link.download = file.name
    link.click()
    setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
  },
  shareText: async (text, { title }) => {
    if (navigator.share) {
      await navigator.share({ text, title }).catch(ignoreCancel)
      return 'sharedAction'
    }
    await clipboard.copy(text)
    await dialogs.show({ title, message: `已复制：\n${text}` })
    return null
  },
}

function ignoreCancel(error: unknown) {
  if (!(error instanceof DOMException && error.name === 'AbortError')) throw error
}
