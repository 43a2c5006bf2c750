import { AndroidConfig, type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins'

/** What people change in the system's settings while the app is open. */
const CHANGES = ['fontScale', 'density', 'locale', 'layoutDirection', 'fontWeightAdjustment', 'colorMode']

/**
 * Has the app draw itself anew after such a change. Otherwise Android makes a new activity: what was open is gone,
 * and the library for photos and camera, which knows only the first activity, opens neither until the app ends.
 */
const withLastingActivity: ConfigPlugin = (config) =>
  withAndroidManifest(config, (mod) => {
    const { $: activity } = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults)
    const handled = activity['android:configChanges']?.split('|') ?? []
    activity['android:configChanges'] = [...new Set([...handled, ...CHANGES])].join('|')
    return mod
  })

export default withLastingActivity
