import { Directory, File, Paths } from 'expo-file-system'
import { GRANTED, nativeModule } from './modules'
import { systemWindow } from './windows'

/** `sees` is the base64 of the next photo. Without one the user backs out of the camera. */
export const camera = { permission: GRANTED, sees: '' }

/** `holds` is the base64 of the photo that the user will choose. Without one they back out of the library. */
export const library = { holds: '' }

const BACKED_OUT = { canceled: true, assets: null }

/** Where the picker keeps its files. */
export const picked = new Directory(Paths.cache, 'ImagePicker')

function pickedFile(name: string): File {
  picked.create({ idempotent: true })
  const file = new File(picked, name)
  file.create({ overwrite: true })
  file.write('photo')
  return file
}

nativeModule('ExponentImagePicker', {
  getCameraPermissionsAsync: async () => camera.permission,
  requestCameraPermissionsAsync: async () => camera.permission,
  launchImageLibraryAsync: ({ allowsEditing }: { allowsEditing?: boolean }) =>
    systemWindow(() => {
      if (!library.holds) return BACKED_OUT
      // Android hands on a copy of the picture that was cut, and leaves that one behind.
      if (allowsEditing && process.env.EXPO_OS === 'android') pickedFile('cut.jpeg')
      const { uri } = pickedFile('copy.jpeg')
      return { canceled: false, assets: [{ uri, width: 4, height: 4, base64: library.holds }] }
    }),
  launchCameraAsync: async ({ base64 }: { base64?: boolean }) => {
    if (!camera.permission.granted) throw new Error('User rejected permissions')
    return systemWindow(() => {
      if (!camera.sees) return BACKED_OUT
      const photo = new File(Paths.cache, 'camera.jpg')
      photo.create()
      photo.write('photo')
      return { canceled: false, assets: [{ uri: photo.uri, width: 4, height: 3, base64: base64 ? camera.sees : null }] }
    })
  },
})
