import { CodeGenerator, type ConfigPlugin, withMainActivity } from 'expo/config-plugins'

const FORGET_OLD_LINK = `\
    // Android starts the app again with the link that first opened it. That was followed then, and may have ordered.
    val fromHistory = (intent.flags and android.content.Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (savedInstanceState != null || fromHistory) intent.data = null`

/** Has the app follow a link once, and not again whenever the system has ended it. */
const withLinksOnce: ConfigPlugin = (config) =>
  withMainActivity(config, (mod) => {
    mod.modResults.contents = CodeGenerator.mergeContents({
      tag: 'lanhe-links-once',
      src: mod.modResults.contents,
      newSrc: FORGET_OLD_LINK,
      anchor: /super\.onCreate\(/,
      offset: 0,
      comment: '    //',
    }).contents
    return mod
  })

export default withLinksOnce
