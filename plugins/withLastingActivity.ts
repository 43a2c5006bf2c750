import { AndroidConfig, type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins'

/** What changes while the app is open: people set it in the system's settings, or connect a mouse or a gamepad. */
const SETTINGS = ['fontScale', 'density', 'locale', 'layoutDirection', 'fontWeightAdjustment', 'colorMode']
const DEVICES = ['navigation', 'touchscreen']

/**
 * Has the app draw itself anew after such a change. Otherwise Android makes a new activity: what was open is gone,
 * and the library for photos and camera, which knows only the first activity, opens neither until the app ends.
 */
const withLastingActivity: ConfigPlugin = (config) =>
  withAndroidManifest(config, (mod) => {
    const { $: activity } = AndroidConfig.Manifest.getMainActivityOrThrow(mod.modResults)
    const handled = activity['android:configChanges']?.split('|') ?? []
    activity['android:configChanges'] = [...new Set([...handled, ...SETTINGS, ...DEVICES])].join('|')
    return mod
  })

export default withLastingActivity
