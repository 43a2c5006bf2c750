import * as Picker from 'expo-image-picker'
import type { Picture, PictureOptions, Pictures } from './contract'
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

export const pictures: Pictures = {
  cameraPermission: () => Picker.getCameraPermissionsAsync(),
  requestCameraPermission: () => Picker.requestCameraPermissionsAsync(),
  take: async (options) =>
    picturesOf(await systemWindow(() => Picker.launchCameraAsync(optionsFor({ ...options, limit: 1 })))),
  choose: async (options) => picturesOf(await systemWindow(() => Picker.launchImageLibraryAsync(optionsFor(options)))),
}
