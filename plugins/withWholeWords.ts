import { AndroidConfig, type ConfigPlugin, withAndroidStyles } from 'expo/config-plugins'

/**
 * From Android 15 on, a text is drawn by the room that its strokes take, but React Native still measures it by the
 * letters' advance. Where the two differ, the last word would go to a line for which there is no room.
 */
const withWholeWords: ConfigPlugin = (config) =>
  withAndroidStyles(config, (mod) => {
    mod.modResults = AndroidConfig.Styles.assignStylesValue(mod.modResults, {
      add: true,
      parent: AndroidConfig.Styles.getAppThemeGroup(),
      name: 'android:useBoundsForWidth',
      value: 'false',
    })
    return mod
  })

export default withWholeWords
