import { type ConfigPlugin, withPodfileProperties } from 'expo/config-plugins'

/** The oldest iOS that the app's own Apple components run on: live activities begin here. */
const OLDEST_IOS = '16.4'

const withPodMinIOS: ConfigPlugin = (config) =>
  withPodfileProperties(config, (mod) => {
    mod.modResults['ios.deploymentTarget'] = OLDEST_IOS
    return mod
  })

export default withPodMinIOS
