import { getDocumentAsync } from 'expo-document-picker'
import type { Documents } from './contract'
import { systemWindow } from './systemWindow'

export const documents: Documents = {
  pick: async (types) => {
    const { assets } = await systemWindow(() => getDocumentAsync({ type: types, copyToCacheDirectory: true }))
    const file = assets?.[0]
    return file ? { uri: file.uri, name: file.name ?? '', size: file.size ?? null } : null
  },
}
