import type { NativeStackNavigationOptions } from '@react-navigation/native-stack'
import type { ComponentType } from 'react'
import { textOf } from '@/lib/shape'
import { LanheChatScreen } from '@/screens/Home/LanheChatScreen'
import type { RouteName, RouteParams } from '@/services/navigation'

// Every route of the app, in one place: its title, its header, and where its screen comes from.
// A screen's code is loaded when its route is first opened.

// biome-ignore lint/suspicious/noExplicitAny: each screen types its own properties
export type Screen = ComponentType<any>

interface Route<Name extends RouteName> {
  title?: string | ((params: NonNullable<RouteParams[Name]>) => string)
  options?: NativeStackNavigationOptions
  /** The first screen alone comes with the app's first script. */
  screen?: Screen
  load?: () => Promise<Screen>
}

const NO_HEADER = { headerShown: false }

// Titles are made outside the screen's own guard, from parameters that a reply may have named: they must not throw.
const LISTS = new Map<unknown, string>([
  ['sdk', '第三方SDK清单'],
  ['data', '个人信息收集清单'],
  ['perm', '权限清单'],
])

export const screens: { [Name in RouteName]: Route<Name> } = {
  WritingHome: { options: NO_HEADER },
  WritingEditor: { title: '说给豆卷听' },
  WritingPost: { title: '' },
  WritingMine: { title: '我的文字' },
  WritingAuthor: { title: '' },
  WritingAgent: { title: 'AI 网友' },
  WritingAvatar: { title: '做一个你' },
  WritingSquare: { title: '大家在写' },
  WritingRead: { options: NO_HEADER },
  WritingMe: { options: NO_HEADER },
  Home: { options: NO_HEADER, screen: LanheChatScreen },
  Menu: { title: '看图点餐', load: () => import('@/screens/Menu/MenuScreen').then((file) => file.MenuScreen) },
  DishDetail: {
    title: '菜品详情',
    load: () => import('@/screens/DishDetail/DishDetailScreen').then((file) => file.DishDetailScreen),
  },
  Cart: { title: '购物车', load: () => import('@/screens/Cart/CartScreen').then((file) => file.CartScreen) },
  Delivery: {
    title: '外卖到家',
    load: () => import('@/screens/Delivery/DeliveryScreen').then((file) => file.DeliveryScreen),
  },
  Live: { title: '店里现场 · 直播' },
  Gallery: { title: '岚禾图库' },
  Checkin: { title: '吃完晒一张' },
  ReviewWall: { title: '吃过的人说' },
  DouyinRedeem: {
    title: '抖音券兑换',
    load: () => import('@/screens/DouyinRedeem/DouyinRedeemScreen').then((file) => file.DouyinRedeemScreen),
  },
  Pickup: {
    title: '取餐',
    options: { headerBackVisible: false, headerLeft: () => null },
    load: () => import('@/screens/Pickup/PickupScreen').then((file) => file.PickupScreen),
  },
  SharePoster: { title: '晒单赚积分' },
  Profile: { title: '会员与订单', options: { animation: 'slide_from_right' } },
  DoujuanAlarm: {
    title: '豆卷闹钟',
    load: () => import('@/screens/DoujuanAlarm/DoujuanAlarmScreen').then((file) => file.DoujuanAlarmScreen),
  },
  DoujuanButler: { title: '豆卷管家' },
  DoujuanMorning: { options: NO_HEADER },
  DoujuanSkills: { title: '豆卷的本事' },
  DoujuanRewrite: { title: '改我的豆卷' },
  DoujuanVersions: { title: '我的豆卷版本史' },
  DoujuanSlim: {
    options: NO_HEADER,
    load: () => import('@/screens/DoujuanSlim/DoujuanSlimScreen').then((file) => file.DoujuanSlimScreen),
  },
  Register: {
    title: '进入岚禾',
    load: () => import('@/screens/Register/RegisterScreen').then((file) => file.RegisterScreen),
  },
  Legal: { title: (params) => textOf(params.title) || '协议' },
  InfoList: { title: (params) => LISTS.get(params.kind) ?? '清单' },
  About: { title: '关于岚禾' },
  BlockedUsers: { title: '已拉黑用户' },
  MemberCard: {
    title: '会员卡',
    load: () => import('@/screens/MemberCard/MemberCardScreen').then((file) => file.MemberCardScreen),
  },
  DoujuanFace: { options: NO_HEADER },
  StoredValueAgreement: {
    title: '会员储值协议',
    load: () =>
      import('@/screens/StoredValueAgreement/StoredValueAgreementScreen').then(
        (file) => file.StoredValueAgreementScreen,
      ),
  },
}
