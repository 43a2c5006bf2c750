import { type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins'

/** Lets 豆卷 open other apps, given by their schemes: Android hides every app that is not declared. */
const withDoujuanIntents: ConfigPlugin<string[]> = (config, schemes) =>
  withAndroidManifest(config, (mod) => {
    const manifest = mod.modResults.manifest as { queries?: Record<string, unknown>[] }
    const intents = schemes.map((scheme) => ({
      action: [{ $: { 'android:name': 'android.intent.action.VIEW' } }],
      data: [{ $: { 'android:scheme': scheme } }],
    }))
    manifest.queries = [...(manifest.queries ?? []), { intent: intents }]
    return mod
  })

export default withDoujuanIntents
