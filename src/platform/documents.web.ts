import { element } from './browser/dom.web'
import type { Documents } from './contract'

/** Many systems know no media type for Markdown, and would grey such files out. */
const withEndings = (types: string[]) => (types.includes('text/markdown') ? [...types, '.md'] : types)

export const documents: Documents = {
  pick: (types) =>
    new Promise((resolve) => {
      const input = element('input', 'display:none')
      input.type = 'file'
      input.accept = withEndings(types).join(',')
      const settle = () => {
        const file = input.files?.[0]
        input.remove()
        resolve(file ? { uri: URL.createObjectURL(file), name: file.name, size: file.size } : null)
      }
      input.onchange = settle
      input.oncancel = settle
      document.body.append(input)
      input.click()
    }),
}
