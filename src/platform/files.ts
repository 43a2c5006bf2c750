import { Directory, File, Paths } from 'expo-file-system'
import type { Files } from './contract'

const dirUri = (dir: Directory) => (dir.uri.endsWith('/') ? dir.uri : `${dir.uri}/`)

export const files: Files = {
  cacheDir: dirUri(Paths.cache),
  documentDir: dirUri(Paths.document),
  readBase64: (uri) => new File(uri).base64(),
  writeBase64: async (uri, base64) => {
    const file = new File(uri)
    file.create({ intermediates: true, overwrite: true })
    file.write(base64, { encoding: 'base64' })
  },
  copy: async (from, to) => {
    const target = new File(to)
    target.parentDirectory.create({ intermediates: true, idempotent: true })
    if (target.exists) target.delete()
    await new File(from).copy(target)
  },
  download: async (url, to) => {
    const target = new File(to)
    try {
      await File.downloadFileAsync(url, target, { idempotent: true })
    } catch (error) {
      // Android writes straight into the file.
      if (target.exists) target.delete()
      throw error
    }
  },
  remove: async (uri) => {
    const file = new File(uri)
    if (file.exists) file.delete()
  },
  exists: async (uri) => new File(uri).exists,
  list: async (dir) => {
    const folder = new Directory(dir)
    return folder.exists ? folder.list().map((entry) => entry.name) : []
  },
}
