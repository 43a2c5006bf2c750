import { AndroidConfig, type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins'

/**
 * What the voice room component `LanheVolcRtc` needs of the Android project. The component itself is
 * linked when it is there; a phone without a microphone may still install the app and type.
 */
const withVolcRtc: ConfigPlugin = (config) =>
  withAndroidManifest(config, (mod) => {
    AndroidConfig.Permissions.ensurePermission(mod.modResults, 'android.permission.BLUETOOTH_CONNECT')
    const manifest = mod.modResults.manifest as { 'uses-feature'?: { $: Record<string, string> }[] }
    const features = manifest['uses-feature'] ?? []
    const name = 'android.hardware.microphone'
    if (!features.some((feature) => feature.$['android:name'] === name)) {
      features.push({ $: { 'android:name': name, 'android:required': 'false' } })
    }
    manifest['uses-feature'] = features
    return mod
  })

export default withVolcRtc
