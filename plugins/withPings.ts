import { CodeGenerator, type ConfigPlugin, withMainApplication } from 'expo/config-plugins'

const PING = `\
    // A connection that dies without a word, as in a lift, would otherwise be kept, and fail every request for minutes.
    // On a slow network the answer to a ping waits behind pictures: a shorter interval would break off their download.
    com.facebook.react.modules.network.OkHttpClientProvider.setOkHttpClientFactory {
      com.facebook.react.modules.network.OkHttpClientProvider.createClientBuilder(this)
        .pingInterval(30, java.util.concurrent.TimeUnit.SECONDS)
        .build()
    }`

/** Has Android notice a dead connection to the server, and make a new one. */
const withPings: ConfigPlugin = (config) =>
  withMainApplication(config, (mod) => {
    mod.modResults.contents = CodeGenerator.mergeContents({
      tag: 'lanhe-pings',
      src: mod.modResults.contents,
      newSrc: PING,
      anchor: /super\.onCreate\(/,
      offset: 1,
      comment: '    //',
    }).contents
    return mod
  })

export default withPings
