import type { NativeStackNavigationOptions } from '@react-navigation/native-stack'
import type { ComponentType } from 'react'
import { textOf } from '@/lib/shape'
import { LanheChatScreen } from '@/screens/Home/LanheChatScreen'
import type { RouteName, RouteParams } from '@/services/navigation'

// Every route of the app, in one place: its title, its header, and where its screen comes from.
// A screen's code is loaded when its route is first opened.

// biome-ignore lint/suspicious/noExplicitAny: each screen types its own properties
export type Screen = ComponentType<any>

/** The first screen alone comes with the app's first script. */
type Code = { screen: Screen; load?: never } | { screen?: never; load: () => Promise<Screen> }

type Route<Name extends RouteName> = Code & {
  title?: string | ((params: NonNullable<RouteParams[Name]>) => string)
  options?: NativeStackNavigationOptions
}

const NO_HEADER = { headerShown: false }

// Titles are made outside the screen's own guard, from parameters that a reply may have named: they must not throw.
const LISTS = new Map<unknown, string>([
  ['sdk', '第三方SDK清单'],
  ['data', '个人信息收集清单'],
  ['perm', '权限清单'],
])

export const screens: { [Name in RouteName]: Route<Name> } = {
  WritingHome: {
    options: NO_HEADER,
    load: () => import('@/screens/WritingHome/WritingHomeScreen').then((file) => file.WritingHomeScreen),
  },
  WritingEditor: {
    title: '说给豆卷听',
    load: () => import('@/screens/WritingEditor/WritingEditorScreen').then((file) => file.WritingEditorScreen),
  },
  WritingPost: {
    title: '',
    options: NO_HEADER,
    load: () => import('@/screens/WritingPost/WritingPostScreen').then((file) => file.WritingPostScreen),
  },
  WritingMine: {
    title: '我的文字',
    load: () => import('@/screens/WritingMine/WritingMineScreen').then((file) => file.WritingMineScreen),
  },
  WritingAuthor: {
    title: '',
    load: () => import('@/screens/WritingAuthor/WritingAuthorScreen').then((file) => file.WritingAuthorScreen),
  },
  WritingAgent: {
    title: 'AI 网友',
    load: () => import('@/screens/WritingAgent/WritingAgentScreen').then((file) => file.WritingAgentScreen),
  },
  WritingAvatar: {
    title: '做一个你',
    load: () => import('@/screens/WritingAvatar/WritingAvatarScreen').then((file) => file.WritingAvatarScreen),
  },
  WritingSquare: {
    title: '大家在写',
    options: { headerBackVisible: false, headerLeft: () => null, headerTitleAlign: 'center' },
    load: () => import('@/screens/WritingSquare/WritingSquareScreen').then((file) => file.WritingSquareScreen),
  },
  WritingRead: {
    options: NO_HEADER,
    load: () => import('@/screens/WritingRead/WritingReadScreen').then((file) => file.WritingReadScreen),
  },
  WritingMe: {
    options: NO_HEADER,
    load: () => import('@/screens/WritingMe/WritingMeScreen').then((file) => file.WritingMeScreen),
  },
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
  Live: {
    title: '店里现场 · 直播',
    load: () => import('@/screens/Live/LiveScreen').then((file) => file.LiveScreen),
  },
  Gallery: {
    title: '岚禾图库',
    load: () => import('@/screens/Gallery/GalleryScreen').then((file) => file.GalleryScreen),
  },
  Checkin: {
    title: '吃完晒一张',
    load: () => import('@/screens/Checkin/CheckinScreen').then((file) => file.CheckinScreen),
  },
  ReviewWall: {
    title: '吃过的人说',
    load: () => import('@/screens/ReviewWall/ReviewWallScreen').then((file) => file.ReviewWallScreen),
  },
  DouyinRedeem: {
    title: '抖音券兑换',
    load: () => import('@/screens/DouyinRedeem/DouyinRedeemScreen').then((file) => file.DouyinRedeemScreen),
  },
  Pickup: {
    title: '取餐',
    options: { headerBackVisible: false, headerLeft: () => null },
    load: () => import('@/screens/Pickup/PickupScreen').then((file) => file.PickupScreen),
  },
  SharePoster: {
    title: '晒单赚积分',
    load: () => import('@/screens/SharePoster/SharePosterScreen').then((file) => file.SharePosterScreen),
  },
  Profile: {
    title: '会员与订单',
    options: { animation: 'slide_from_right' },
    load: () => import('@/screens/Profile/ProfileScreen').then((file) => file.ProfileScreen),
  },
  DoujuanAlarm: {
    title: '豆卷闹钟',
    load: () => import('@/screens/DoujuanAlarm/DoujuanAlarmScreen').then((file) => file.DoujuanAlarmScreen),
  },
  DoujuanButler: {
    title: '豆卷管家',
    load: () => import('@/screens/DoujuanButler/DoujuanButlerScreen').then((file) => file.DoujuanButlerScreen),
  },
  DoujuanMorning: {
    options: NO_HEADER,
    load: () => import('@/screens/DoujuanMorning/DoujuanMorningScreen').then((file) => file.DoujuanMorningScreen),
  },
  DoujuanSkills: {
    title: '豆卷的本事',
    load: () => import('@/screens/DoujuanSkills/DoujuanSkillsScreen').then((file) => file.DoujuanSkillsScreen),
  },
  DoujuanRewrite: {
    title: '改我的豆卷',
    load: () => import('@/screens/DoujuanRewrite/DoujuanRewriteScreen').then((file) => file.DoujuanRewriteScreen),
  },
  DoujuanVersions: {
    title: '我的豆卷版本史',
    load: () => import('@/screens/DoujuanVersions/DoujuanVersionsScreen').then((file) => file.DoujuanVersionsScreen),
  },
  DoujuanSlim: {
    options: NO_HEADER,
    load: () => import('@/screens/DoujuanSlim/DoujuanSlimScreen').then((file) => file.DoujuanSlimScreen),
  },
  Register: {
    title: '进入岚禾',
    load: () => import('@/screens/Register/RegisterScreen').then((file) => file.RegisterScreen),
  },
  Legal: {
    title: (params) => textOf(params.title) || '协议',
    load: () => import('@/screens/Legal/LegalScreen').then((file) => file.LegalScreen),
  },
  InfoList: {
    title: (params) => LISTS.get(params.kind) ?? '清单',
    load: () => import('@/screens/InfoList/InfoListScreen').then((file) => file.InfoListScreen),
  },
  About: { title: '关于岚禾', load: () => import('@/screens/About/AboutScreen').then((file) => file.AboutScreen) },
  BlockedUsers: {
    title: '已拉黑用户',
    load: () => import('@/screens/BlockedUsers/BlockedUsersScreen').then((file) => file.BlockedUsersScreen),
  },
  MemberCard: {
    title: '会员卡',
    load: () => import('@/screens/MemberCard/MemberCardScreen').then((file) => file.MemberCardScreen),
  },
  DoujuanFace: {
    options: NO_HEADER,
    load: () => import('@/screens/DoujuanFace/DoujuanFaceScreen').then((file) => file.DoujuanFaceScreen),
  },
  StoredValueAgreement: {
    title: '会员储值协议',
    load: () =>
      import('@/screens/StoredValueAgreement/StoredValueAgreementScreen').then(
        (file) => file.StoredValueAgreementScreen,
      ),
  },
}
