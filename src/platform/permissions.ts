// biome-ignore lint/correctness/useReactNativePlatformComponents: the other phone has a stand-in, and is never asked
import { type Permission, PermissionsAndroid, type TurboModule, TurboModuleRegistry } from 'react-native'
import type { Permissions } from './contract'
import { dialogs } from './dialogs'
import { systemQuestion } from './systemQuestion'

interface System extends TurboModule {
  /** The user has refused once, and may be asked once more. */
  shouldShowRequestPermissionRationale(name: string): Promise<boolean>
}

const system = TurboModuleRegistry.get<System>('PermissionsAndroid')

// The library would explain by itself, but it asks the system whichever button was pressed.
async function mayAsk(name: string, { title, message, yes, no }: Parameters<Permissions['request']>[1]) {
  if (!(await system?.shouldShowRequestPermissionRationale(name))) return true
  return (await dialogs.show({ title, message, buttons: [{ text: no, style: 'cancel' }, { text: yes }] })) === 1
}

export const permissions: Permissions = {
  request: async (name, rationale) =>
    (await mayAsk(name, rationale)) ? systemQuestion(() => PermissionsAndroid.request(name as Permission)) : 'denied',
}
