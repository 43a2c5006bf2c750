import { type ConfigPlugin, withAndroidManifest } from 'expo/config-plugins'

/** Schemes of the other apps that 豆卷 may open; Android hides apps that are not declared here. */
const SCHEMES = ['weixin', 'snssdk1128', 'alipays', 'openapp.jdmobile', 'taobao', 'imeituan', 'pinduoduo', 'baidumap']

const withDoujuanIntents: ConfigPlugin = (config) =>
  withAndroidManifest(config, (mod) => {
    const manifest = mod.modResults.manifest as { queries?: Record<string, unknown>[] }
    const intents = SCHEMES.map((scheme) => ({
      action: [{ $: { 'android:name': 'android.intent.action.VIEW' } }],
      data: [{ $: { 'android:scheme': scheme } }],
    }))
    manifest.queries = [...(manifest.queries ?? []), { intent: intents }]
    return mod
  })

export default withDoujuanIntents
