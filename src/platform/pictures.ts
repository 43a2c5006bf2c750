import * as Picker from 'expo-image-picker'
import type { Picture, PictureOptions, Pictures } from './contract'
import { files } from './files'
import { systemWindow } from './systemWindow'

const optionsFor = ({
  quality = 0.8,
  base64,
  editing,
  aspect,
  limit = 1,
}: PictureOptions = {}): Picker.ImagePickerOptions => ({
  mediaTypes: ['images'],
  quality,
  base64,
  allowsEditing: editing,
  aspect,
  allowsMultipleSelection: limit > 1,
  selectionLimit: limit,
})

const picturesOf = (result: Picker.ImagePickerResult): Picture[] =>
  (result.assets ?? []).map((asset) => ({
    uri: asset.uri,
    width: asset.width,
    height: asset.height,
    mimeType: asset.mimeType ?? 'image/jpeg',
    ...(asset.base64 ? { base64: asset.base64 } : {}),
  }))

/** Where the picker keeps its files. */
const PICKED = `${files.cacheDir}ImagePicker/`

/** For a picture that the user cuts, Android's picker writes two files, and tells of the second one alone. */
async function choose(options?: PictureOptions): Promise<Picture[]> {
  const before = await files.list(PICKED)
  const chosen = picturesOf(await systemWindow(() => Picker.launchImageLibraryAsync(optionsFor(options))))
  // While many photos are still being written, another call answers at once, and would take them for such copies.
  if (!options?.editing) return chosen
  for (const name of await files.list(PICKED)) {
    const stays = before.includes(name) || chosen.some(({ uri }) => uri.endsWith(name))
    if (!stays) await files.remove(PICKED + name).catch(() => {})
  }
  return chosen
}

export const pictures: Pictures = {
  cameraPermission: () => Picker.getCameraPermissionsAsync(),
  requestCameraPermission: () => Picker.requestCameraPermissionsAsync(),
  take: async (options) =>
    picturesOf(await systemWindow(() => Picker.launchCameraAsync(optionsFor({ ...options, limit: 1 })))),
  choose,
}
