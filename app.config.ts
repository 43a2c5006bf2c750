/*
 * Gives Expo the settings from which the native iOS and Android projects are made. settings.appId
 * names the app on both platforms and, with "group." before it, its iOS app group, so a change
 * there renames all three. The permission texts and the schemes of other apps stand in constants
 * because several of them go both to a platform's own section and to a plugin. The object is put
 * together on the machine that builds, so APPLE_TEAM_ID comes from that machine's environment, not
 * from the phone.
 */
import type { ExpoConfig } from 'expo/config'
import { settings } from './src/constants/settings.ts'

/**
 * iOS shows such a string when it asks for the permission, so each has to match what the app
 * really does with the data. healthWrite, for one, says that nothing is written to Health at
 * present, and must change before any code writes there. camera, photos, microphone, location and
 * motion are used twice, in infoPlist and in plugin options; one constant keeps the two from
 * drifting apart. savePicture, healthRead and healthWrite go to infoPlist alone.
 */
const texts = {
  camera:
    '面对面聊天时，豆卷用前置摄像头在手机里判断你脸的位置，好转过来看着你说话，不录像、不存图、不上传；你主动拍照找菜、拍饭估热量、给文章或信配图、打卡时也会用到相机，照片只在你确认发送后才上传。',
  photos:
    '从相册里选你挑中的那一张照片，用来设置头像、给文章或信配图、拍饭估热量和打卡；只读取你选中的照片，确认发送后才上传。',
  savePicture: '只在你分享海报或图片、自己选「存储图像」时使用，把那一张存进相册；这项权限看不到你相册里的照片。',
  microphone:
    '按住说话时用麦克风听你说话，让豆卷听懂你的话（聊天、写信、设提醒、点餐），或在你主动发起实时语音通话时使用；松手即停，不在后台录音。',
  location:
    '只在你填写收货地址、点「用当前定位」时使用一次，把你所在位置换成文字地址帮你填好；不在后台定位，不用于其他用途。',
  motion:
    '岚禾不会读取你的运动与健身活动，也不会弹窗请求这项权限。App 用的定位组件里自带相关代码，苹果要求写这条说明。',
  healthRead:
    '豆卷陪你瘦：只读取「健康」里的体重、体脂率和去脂体重，在手机里算趋势、陪你一起变轻。只有你在豆卷里同意「把身体数据给豆卷参考」后，相关数字才会随你的对话发给岚禾服务器用来回答你；不用于广告或追踪。',
  healthWrite:
    '豆卷陪你瘦目前不往「健康」里写任何数据；以后如果要把你在豆卷里手动记的体重同步回「健康」，会先单独问你。',
}

/** Schemes of the other apps that 豆卷 may open. */
const OTHER_APPS = [
  'weixin',
  'snssdk1128',
  'alipays',
  'openapp.jdmobile',
  'taobao',
  'imeituan',
  'pinduoduo',
  'baidumap',
]

/**
 * buildNumber (a string) and versionCode (a whole number) count separately, and a store wants a
 * higher one with a new upload. iOS answers canOpenURL with false for a scheme that
 * LSApplicationQueriesSchemes leaves out; an entry in OTHER_APPS lands there and in the list for
 * withDoujuanIntents, while the map, phone and message schemes differ by platform and are added at
 * each place. blockedPermissions also takes out what a library's manifest brings in. If
 * APPLE_TEAM_ID is unset or empty, the spread adds no key at all.
 */
const config: ExpoConfig = {
  name: '岚禾',
  slug: 'lanhe',
  version: '1.3.0',
  orientation: 'portrait',
  icon: './assets/icon.png',
  userInterfaceStyle: 'dark',
  scheme: 'lanhe',
  ios: {
    bundleIdentifier: settings.appId,
    supportsTablet: false,
    buildNumber: '89',
    infoPlist: {
      ITSAppUsesNonExemptEncryption: false,
      LSApplicationQueriesSchemes: [...OTHER_APPS, 'iosamap', 'maps', 'tel', 'sms'],
      UIBackgroundModes: ['audio'],
      NSSupportsLiveActivities: true,
      // From iOS 27 on, only the screen that shows can change the status bar.
      UIViewControllerBasedStatusBarAppearance: true,
      NSCameraUsageDescription: texts.camera,
      NSPhotoLibraryUsageDescription: texts.photos,
      // The share sheet offers to save a picture, and iOS ends an app that doesn't say why.
      NSPhotoLibraryAddUsageDescription: texts.savePicture,
      NSMicrophoneUsageDescription: texts.microphone,
      NSLocationWhenInUseUsageDescription: texts.location,
      NSHealthShareUsageDescription: texts.healthRead,
      NSHealthUpdateUsageDescription: texts.healthWrite,
      NSMotionUsageDescription: texts.motion,
    },
    entitlements: {
      'com.apple.security.application-groups': [`group.${settings.appId}`],
      'com.apple.developer.healthkit': true,
      'com.apple.developer.healthkit.access': [],
    },
    ...(process.env.APPLE_TEAM_ID ? { appleTeamId: process.env.APPLE_TEAM_ID } : {}),
  },
  android: {
    package: settings.appId,
    // The system's backup would take the notes and the body record off the phone.
    allowBackup: false,
    adaptiveIcon: {
      backgroundColor: '#0F3D2E',
      foregroundImage: './assets/android-icon-foreground.png',
      backgroundImage: './assets/android-icon-background.png',
      monochromeImage: './assets/android-icon-monochrome.png',
    },
    versionCode: 31,
    blockedPermissions: [
      'android.permission.READ_PHONE_STATE',
      'android.permission.SYSTEM_ALERT_WINDOW',
      'android.permission.FOREGROUND_SERVICE_MEDIA_PROJECTION',
      // Comes with the library that tells a shake; the app counts no steps.
      'android.permission.ACTIVITY_RECOGNITION',
    ],
    permissions: [
      'android.permission.RECORD_AUDIO',
      'android.permission.INTERNET',
      'android.permission.ACCESS_NETWORK_STATE',
      'android.permission.MODIFY_AUDIO_SETTINGS',
      'android.permission.BLUETOOTH_CONNECT',
      'android.permission.ACCESS_COARSE_LOCATION',
      'android.permission.ACCESS_FINE_LOCATION',
      'android.permission.USE_EXACT_ALARM',
      'android.permission.SCHEDULE_EXACT_ALARM',
      // Asks the user nothing. Without it the phone reports its movement too seldom to tell a shake.
      'android.permission.HIGH_SAMPLING_RATE_SENSORS',
    ],
  },
  web: { favicon: './assets/favicon.png', bundler: 'metro', output: 'single' },
  plugins: [
    ['expo-audio', { microphonePermission: texts.microphone, enableBackgroundPlayback: true }],
    [
      'expo-location',
      {
        locationWhenInUsePermission: texts.location,
        locationAlwaysPermission: false,
        locationAlwaysAndWhenInUsePermission: false,
        motionUsagePermission: texts.motion,
        isIosBackgroundLocationEnabled: false,
        isAndroidBackgroundLocationEnabled: false,
      },
    ],
    [
      'expo-image-picker',
      { photosPermission: texts.photos, cameraPermission: texts.camera, microphonePermission: texts.microphone },
    ],
    [
      'expo-splash-screen',
      { image: './assets/android-icon-foreground.png', imageWidth: 200, backgroundColor: '#0F3D2E' },
    ],
    ['expo-notifications', { icon: './assets/notification-icon.png', color: '#0F3D2E' }],
    'expo-sharing',
    'expo-video',
    './plugins/withVolcRtc.ts',
    // Built with Xcode 27, an app without scenes ends at its start.
    ['expo-build-properties', { ios: { enableSceneSupport: true } }],
    './plugins/withPodMinIOS.ts',
    ['./plugins/withDoujuanIntents.ts', [...OTHER_APPS, 'androidamap', 'geo']],
    './plugins/withLastingActivity.ts',
    './plugins/withWholeWords.ts',
    './plugins/withLinksOnce.ts',
    './plugins/withLastingAlarms.ts',
    './plugins/withPings.ts',
    './plugins/withNoTransfer.ts',
    'expo-font',
  ],
}

export default config
