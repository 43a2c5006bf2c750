import {
  CommonActions,
  createNavigationContainerRef,
  type NavigationProp,
  type NavigationState,
  StackActions,
} from '@react-navigation/native'
import type { MenuItem } from '@/api/menu'
import { APP_VERSION } from '@/api/server'
import type { DineMode } from '@/constants/dineMode'
import type { Fields } from '@/lib/shape'

// Route names and their parameters: the vocabulary by which every screen, card, link and
// notification names a destination. Screens are known to the route table alone.

export interface FaceParams {
  /** Sent as if the user had typed it, once per `at`. */
  say?: string
  at?: number
  /** Opens the log, and again for each new value. */
  history?: boolean | number
  order?: boolean
}

export interface HomeParams {
  say?: string
  at?: number
  voice?: boolean
  deliverSay?: string
}

/** A running sleep timer of the read-aloud bar, which passes from one letter to the next. */
export interface SleepTimer {
  minutes: number
  /** When it fires, in ms. */
  endsAt: number
}

export type RouteParams = {
  /** `bedtime` changes nothing: the stage follows the clock by itself. */
  WritingHome: { bedtime?: number } | undefined
  WritingEditor:
    | {
        draftId?: string
        kind?: string
        mode?: 'talk' | 'type' | 'upload'
        seed?: string
        seedKind?: string
        topic?: string
        at?: number
      }
    | undefined
  WritingPost: { id: string; queue?: string[]; autoListen?: boolean; justPublished?: boolean; sleep?: SleepTimer }
  WritingMine: undefined
  WritingAuthor: { id: string }
  WritingAgent: { key: string }
  WritingAvatar: { next?: string; nextParams?: Fields; nickname?: string } | undefined
  WritingSquare: undefined
  WritingRead: { id: string }
  /** `fresh`: the id of a post that was just published; "" when the answer that named it was lost. */
  WritingMe: { fresh?: string; at?: number } | undefined
  Home: HomeParams | undefined
  Menu: undefined
  DishDetail: { item: MenuItem }
  Cart: { dineMode?: DineMode; partySize?: number; reserveAt?: string } | undefined
  Delivery: { returnTo?: 'Cart'; mode?: 'delivery' | 'shipping'; prefill?: Fields } | undefined
  Live: undefined
  Gallery: undefined
  Checkin: { orderId?: string } | undefined
  ReviewWall: { dish?: string } | undefined
  DouyinRedeem: undefined
  Pickup: { order?: Fields; autoPay?: boolean } | undefined
  SharePoster: { order?: Fields } | undefined
  Profile: undefined
  DoujuanAlarm: undefined
  DoujuanButler: { ask?: string; at?: number } | undefined
  /** Every new `at` begins the morning afresh, also on a screen that was left open. */
  DoujuanMorning: { notifId?: string; at?: number } | undefined
  DoujuanSkills: undefined
  DoujuanRewrite: undefined
  DoujuanVersions: undefined
  DoujuanSlim: { coach?: number; say?: string; at?: number } | undefined
  Register: undefined
  Legal: { path?: string; title?: string } | undefined
  InfoList: { kind?: string } | undefined
  About: undefined
  BlockedUsers: undefined
  MemberCard: undefined
  DoujuanFace: FaceParams | undefined
  StoredValueAgreement: undefined
}

export type RouteName = keyof RouteParams

type Navigation = Pick<NavigationProp<RouteParams>, 'dispatch' | 'getState'>

/** The one handle for navigations that start outside a screen. */
export const navigator = createNavigationContainerRef<RouteParams>()

const TRY_AGAIN_MS = 300

/** Runs a navigation as soon as the navigator is there. `go` reads the app's state only then. */
export function navigateWhenReady(go: () => void): void {
  if (navigator.isReady()) go()
  else setTimeout(() => navigateWhenReady(go), TRY_AGAIN_MS)
}

/** Opens a screen as an instance of its own, also above another one of the same route. */
function openFresh(navigation: Pick<Navigation, 'dispatch'>, name: RouteName, key: string, params?: object) {
  navigation.dispatch((state: NavigationState) => {
    const at = state.routes.findIndex((route) => route.key === key)
    const below = at < 0 ? state.routes : state.routes.slice(0, at)
    const routes = [...below, { name, key, params }]
    return CommonActions.reset({ ...state, routes, index: routes.length - 1 } as Parameters<
      typeof CommonActions.reset
    >[0])
  })
}

/** Opens the face screen: a fresh one for every new `at`, else the one shown takes the parameters. */
export function goFace(navigation: Pick<Navigation, 'dispatch'>, params?: FaceParams): void {
  if (params?.at) openFresh(navigation, 'DoujuanFace', `face-${params.at}`, params)
  else navigation.dispatch(CommonActions.navigate('DoujuanFace', params))
}

/** Brings the one home chat to the top; the parameters join those it has. */
export function goHome(navigation: Navigation, params?: HomeParams): void {
  const { routes } = navigation.getState()
  const top = routes[routes.length - 1]
  if (top?.name !== 'Home') navigation.dispatch(StackActions.popTo('Home', params, { merge: true }))
  else if (params) navigation.dispatch({ ...CommonActions.setParams(params), source: top.key })
}

/** Closes every screen between the first one and the one that is shown. */
export function closeCovered(): void {
  const state = navigator.isReady() ? navigator.getRootState() : undefined
  if (!state || state.routes.length <= 2) return
  const routes = state.routes.filter((_, at) => at === 0 || at === state.index)
  navigator.reset({ ...state, routes, index: 1 })
}

/** A plain "replace" takes the topmost screen, which after a wait may be another. This one takes the caller, if it is still there. */
export function replaceScreen(navigation: Navigation, name: RouteName, params?: object): void {
  navigation.dispatch({ ...StackActions.replace(name, params), target: navigation.getState().key })
}

interface Opener {
  navigate(name: 'Legal' | 'WritingSquare', params?: Fields): void
}

export const openGame = (navigation: Opener): void =>
  navigation.navigate('Legal', { title: '苇溪庄街坊', path: `/j/prep?src=app&av=${APP_VERSION}` })

export const openSquare = (navigation: Opener): void => navigation.navigate('WritingSquare')
