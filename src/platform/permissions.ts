// biome-ignore lint/correctness/useReactNativePlatformComponents: the other phone has a stand-in, and is never asked
import { type Permission, PermissionsAndroid } from 'react-native'
import type { Permissions } from './contract'
import { systemQuestion } from './systemQuestion'

export const permissions: Permissions = {
  request: (name, { title, message, yes, no }) =>
    systemQuestion(() =>
      PermissionsAndroid.request(name as Permission, { title, message, buttonPositive: yes, buttonNegative: no }),
    ),
}
