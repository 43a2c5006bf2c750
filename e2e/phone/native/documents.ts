import { File, Paths } from 'expo-file-system'
import { nativeModule } from './modules'
import { systemWindow } from './windows'

/** What the user will pick next. When there is none, they back out of the picker. */
export const documentsToPick: { name: string; text: string }[] = []

nativeModule('ExpoDocumentPicker', {
  getDocumentAsync: () =>
    systemWindow(() => {
      const picked = documentsToPick.shift()
      if (!picked) return { canceled: true, assets: null }
      const copy = new File(Paths.cache, `picked-${picked.name}`)
      copy.create()
      copy.write(picked.text)
      return { canceled: false, assets: [{ uri: copy.uri, name: picked.name, size: copy.size }] }
    }),
})
