// The other apps that the companion can open, and where their pages are.

export const OTHER_HOSTS = {
  taobaoSearch: 's.taobao.com',
  taobaoMobile: 'm.taobao.com',
  jdSearch: 'so.m.jd.com',
  jdMobile: 'm.jd.com',
  pddMobile: 'mobile.yangkeduo.com',
  /** The app's package name, which its own links have in the place of a host. */
  pddPackage: 'com.xunmeng.pinduoduo',
  amapUri: 'uri.amap.com',
}

export interface OtherApp {
  label: string
  scheme: string
  /** Where the scheme on Apple devices is another. */
  iosScheme?: string
  /** Host of the page that stands in when the app is not installed. */
  site?: string
}

/** By the id that the companion's tools use. */
export const OTHER_APPS: ReadonlyMap<string, OtherApp> = new Map([
  ['wechat', { label: '微信', scheme: 'weixin://' }],
  ['douyin', { label: '抖音', scheme: 'snssdk1128://' }],
  ['alipay', { label: '支付宝', scheme: 'alipays://' }],
  ['jd', { label: '京东', scheme: 'openapp.jdmobile://', site: OTHER_HOSTS.jdMobile }],
  ['taobao', { label: '淘宝', scheme: 'taobao://', site: OTHER_HOSTS.taobaoMobile }],
  ['amap', { label: '高德地图', scheme: 'androidamap://', iosScheme: 'iosamap://' }],
  ['meituan', { label: '美团', scheme: 'imeituan://' }],
  ['pdd', { label: '拼多多', scheme: 'pinduoduo://', site: OTHER_HOSTS.pddMobile }],
  ['baidumap', { label: '百度地图', scheme: 'baidumap://' }],
])

/** An app that is not in the table goes by its id. */
export const appLabel = (id?: string | null): string => OTHER_APPS.get(id ?? '')?.label ?? id ?? ''
