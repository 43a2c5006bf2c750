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

const pick = async (options?: PictureOptions): Promise<Picture[]> =>
  picturesOf(await systemWindow(() => Picker.launchImageLibraryAsync(optionsFor(options))))

/**
 * For a picture that the user cuts, Android's picker writes two files, and tells of the second one alone. Several
 * photos are never looked through for such copies: some may still be on their way to the folder.
 */
async function pickToCut(options: PictureOptions): Promise<Picture[]> {
  const before = await files.list(PICKED)
  const chosen = await pick(options)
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
  choose: (options) => (options?.editing ? pickToCut(options) : pick(options)),
}
