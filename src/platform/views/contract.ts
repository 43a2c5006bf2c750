import type { ReactNode, Ref } from 'react'
import type { ImageStyle, ModalProps, ScrollView, StyleProp, ViewStyle } from 'react-native'
import type { MediaSource, Unsubscribe } from '../contract'

// What the app expects of the views that a phone and a browser draw or move in different ways.

/** What both twins of `Film` take. */
export interface FilmProps {
  source: MediaSource
  playing?: boolean
  loop?: boolean
  muted?: boolean
  /** Leaves other sound playing, as a muted film always does. */
  mixes?: boolean
  /** Shows the player's own buttons. */
  controls?: boolean
  fit?: 'cover' | 'contain'
  onReady?: () => void
  onEnd?: () => void
  /** Also called when the platform refuses to start it. */
  onError?: () => void
  style?: StyleProp<ViewStyle>
}

/** A window over the whole app. */
export interface ModalWindowProps extends ModalProps {
  /** Shows above an open window, for a question about a press in it. Other windows may wait until that is closed. */
  above?: boolean
}

/** How a view stands at one moment of its drift, from 0 to 1. `y` is in points, `turn` in degrees. */
export interface Pose {
  at: number
  opacity?: number
  y?: number
  scale?: number
  turn?: number
}

/** What both twins of `Drifting` take. A drift begins anew when its poses, its length or `playing` change. */
export interface DriftingProps {
  /** From `at` 0 to `at` 1; between two poses the view moves evenly. */
  poses: readonly Pose[]
  ms: number
  loop?: boolean
  /** While false it stands in its first pose. */
  playing: boolean
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

/** What both twins of `PrivatePicture` take. */
export interface PrivatePictureProps {
  source: { uri: string; headers?: Record<string, string> }
  onLoad?: () => void
  style?: StyleProp<ImageStyle>
}

export interface PageViewHandle {
  /** Runs a script in the page that shows now. */
  run(script: string): void
}

/** What both twins of `PageView` take. A page speaks by `window.ReactNativeWebView.postMessage(text)`. */
export interface PageViewProps {
  url: string
  title: string
  /** Which addresses may use the camera and the microphone, and send messages. */
  trusts(url: string): boolean
  /** Asked about every address that a page wants to go to. */
  mayLoad(url: string): boolean
  /** Run in every page, whoever it belongs to: before its own scripts, and when it has loaded. */
  before: string
  after: string
  onMessage(text: string): void
  onLoaded(): void
  /** No page came, or the server sent an error in its place. */
  onFailed(): void
  /** The page stays put: no insets of the system's, and no bounce at its ends. */
  fullScreen?: boolean
  ref?: Ref<PageViewHandle>
}

/**
 * Keeps the mouse wheel for a list until it is at its end: the chat around it would take every turn
 * for itself. Gives the function that ends this.
 */
export type KeepWheel = (list: ScrollView | null, onWheel: () => void) => Unsubscribe | undefined

/** A row of pages that are turned one at a time. */
export interface Paging {
  /** For `pagingEnabled`. Where it is false, the styles of the row and of each page do the same. */
  builtIn: boolean
  row: ViewStyle
  page: ViewStyle
  /** For what shrinks or fades while a page turns: a browser would paint all its words anew for every frame. */
  moving: ViewStyle
  /** For a view over the pages that takes drags itself: a browser would scroll or select instead. */
  grip: ViewStyle
  /** A mouse can't swipe: where there may be one, a page's edges and the arrow keys turn it. */
  edgesTurn: boolean
  /** Not while a field or a dialog has the keys. */
  onArrowKey(listener: (step: -1 | 1) => void): Unsubscribe
}
