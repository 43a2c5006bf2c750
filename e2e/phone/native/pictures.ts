import { File, Paths } from 'expo-file-system'
import { GRANTED, nativeModule } from './modules'
import { systemWindow } from './windows'

/** `sees` is the base64 of the next photo. Without one the user backs out of the camera. */
export const camera = { permission: GRANTED, sees: '' }

const BACKED_OUT = { canceled: true, assets: null }

nativeModule('ExponentImagePicker', {
  getCameraPermissionsAsync: async () => camera.permission,
  requestCameraPermissionsAsync: async () => camera.permission,
  launchImageLibraryAsync: () => systemWindow(() => BACKED_OUT),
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
