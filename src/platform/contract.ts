// What the app expects of the phone. Every facility has one contract here and two twins beside it:
// `x.ts` for the phone, `x.web.ts` for the browser. Both are checked against the contract.
// A facility that is missing answers "denied" or "absent"; it never throws when the app starts.
// `sound/` and `views/` keep their contracts in the same way; `browser/` is what the browser's twins share.

import type { View } from 'react-native'

export type Unsubscribe = () => void

/** Address of a file, or the number that `require` gives for a picture or sound shipped with the app. */
export type MediaSource = string | number | { uri: string; headers?: Record<string, string> }

export interface KeyValueStore {
  /** null when nothing is stored; rejects when the value can't be read. */
  get(key: string): Promise<string | null>
  set(key: string, value: string): Promise<void>
  remove(...keys: string[]): Promise<void>
}

export interface Files {
  /** Folder for files that the system may delete, with a slash at its end. */
  cacheDir: string
  /** Folder for files that stay, with a slash at its end. */
  documentDir: string
  readBase64(uri: string): Promise<string>
  writeBase64(uri: string, base64: string): Promise<void>
  copy(from: string, to: string): Promise<void>
  /** Fetches an address into a file, over an older one. Rejects on a refusal too, and leaves no half file. */
  download(url: string, to: string): Promise<void>
  /** A file that is already gone is no failure. */
  remove(uri: string): Promise<void>
  exists(uri: string): Promise<boolean>
  /** Names (not addresses) of the files in a folder. */
  list(dir: string): Promise<string[]>
}

/** In a browser the app may be open several times over one storage. */
export interface Tabs {
  /** Runs a step while no other tab runs one of that name. */
  alone<T>(name: string, step: () => Promise<T>): Promise<T>
  /** Reaches the other tabs as JSON, after all that this one has stored. */
  tell(topic: string, message: unknown): void
  onTold(topic: string, listener: (message: unknown) => void): Unsubscribe
}

export interface HttpRequest {
  method?: string
  headers?: Record<string, string>
  body?: string
  signal?: AbortSignal
}

export interface HttpReply {
  ok: boolean
  status: number
  headers: { get(name: string): string | null }
  body: ReadableStream<Uint8Array> | null
  text(): Promise<string>
}

export interface Http {
  /** Resolves when the reply's head has arrived; the body streams. */
  fetch(url: string, request?: HttpRequest): Promise<HttpReply>
}

export interface Socket {
  onopen: (() => void) | null
  onmessage: ((event: { data: unknown }) => void) | null
  onerror: (() => void) | null
  onclose: (() => void) | null
  /** Bytes not yet handed to the network; 0 where the platform does not tell. */
  readonly bufferedAmount: number
  readonly readyState: number
  send(data: string | ArrayBuffer): void
  close(): void
}

export interface Sockets {
  /** A browser can't send headers on a socket: there they are left out. */
  open(url: string, headers?: Record<string, string>): Socket
}

export interface Permission {
  granted: boolean
  /** False once the system will not ask the user again. */
  canAskAgain: boolean
}

/** Android's runtime permissions for which no other facility asks. */
export interface Permissions {
  /** The rationale is shown when the system wants one. Resolves to the system's word, such as "granted". */
  request(name: string, rationale: { title: string; message: string; yes: string; no: string }): Promise<string>
}

export interface NotificationContent {
  title: string
  body: string
  data?: Record<string, unknown>
  /** Android channel; made with `ensureChannel`. */
  channelId?: string
  /** A category set with `setCategory`, for its action buttons. */
  categoryId?: string
  sound?: boolean
  vibrate?: number[]
}

export type NotificationTrigger =
  | { type: 'now' }
  | { type: 'date'; at: number }
  | { type: 'daily'; hour: number; minute: number }
  /** Months count from 0, as in `Date`. */
  | { type: 'yearly'; month: number; day: number; hour: number; minute: number }

export interface ScheduledNotification {
  id: string
  content: NotificationContent
  trigger: NotificationTrigger | { type: 'unknown' }
}

export interface NotificationResponse {
  /** Identifier of the notification's request; a daily notification keeps it. */
  id: string
  /** When this notification was delivered, in ms. */
  date: number
  /** The action button pressed, or a word of the platform's own for the notification itself. */
  action: string
  data: Record<string, unknown>
  /** What came with a notification sent from outside the app, else null. */
  payload: Record<string, unknown> | null
}

export interface NotificationChannel {
  id: string
  name: string
  description?: string
  importance: 'default' | 'high' | 'max'
  vibrate?: number[]
  sound?: boolean
}

export interface Notifications {
  permission(): Promise<Permission>
  requestPermission(): Promise<Permission>
  /** Creates or updates it. Rejects when the user has switched it off: nothing that goes to it is shown or sounds. */
  ensureChannel(channel: NotificationChannel): Promise<void>
  /** Whether the user has silenced it: what goes to it is shown, and doesn't sound. */
  isMuted(channel: NotificationChannel): Promise<boolean>
  setCategory(id: string, actions: { id: string; title: string; opensApp: boolean }[]): Promise<void>
  /** While the app is open, only the kinds in `RINGS_IN_OPEN_APP` are shown and sound. */
  silenceInForeground(): void
  /** Resolves to the identifier; a given identifier replaces the notification that has it. */
  schedule(content: NotificationContent, trigger: NotificationTrigger, id?: string): Promise<string>
  /** Rejects when the list can't be read. */
  scheduled(): Promise<ScheduledNotification[]>
  /** Rejects when it may still ring; one that is gone already is no failure. */
  cancel(id: string): Promise<void>
  /** What the notification list shows now. Rejects when that can't be read. */
  shown(): Promise<{ id: string; content: NotificationContent }[]>
  /** Takes a shown notification out of the notification list. */
  dismiss(id: string): Promise<void>
  onResponse(listener: (response: NotificationResponse) => void): Unsubscribe
  /** The response that opened the app, if one did. Handed out once. */
  lastResponse(): Promise<NotificationResponse | null>
}

export interface DialogButton {
  text: string
  style?: 'default' | 'cancel' | 'destructive'
}

export interface Dialogs {
  /**
   * Resolves to the index of the button pressed, or -1 when the dialog was dismissed.
   * Without buttons it shows one that says "好".
   */
  show(dialog: { title: string; message?: string; buttons?: DialogButton[]; dismissable?: boolean }): Promise<number>
}

export interface Links {
  /** The link that opened the app and was not heard yet, or null. */
  initial(): Promise<string | null>
  onLink(listener: (url: string) => void): Unsubscribe
  /** Opens a page or another app; rejects when nothing can open it. */
  open(url: string): Promise<void>
  /** The app's own page of the system settings. */
  openSettings(): Promise<void>
}

export type AppStateName = 'active' | 'inactive' | 'background'

export interface AppStates {
  current(): AppStateName
  onChange(listener: (state: AppStateName) => void): Unsubscribe
}

export interface StatusBar {
  /** "light" is light text on a dark ground. */
  set(look: { style: 'light' | 'dark'; hidden: boolean }): void
}

export interface KeepAwake {
  /** The screen stays on until the returned function is called. */
  hold(): Unsubscribe
}

export interface Back {
  /** The system's back action; a listener that answers true has dealt with it. Latest listener first. */
  onBack(listener: () => boolean): Unsubscribe
}

export interface Keyboards {
  /** The keyboard has appeared; `top` is its top edge in screen coordinates. */
  onShown(listener: (top: number) => void): Unsubscribe
  onHidden(listener: () => void): Unsubscribe
  /** Brings the keyboard up for a field, also for one that has the focus already. */
  typeIn(field: { focus(): void; blur(): void } | null): void
  dismiss(): void
}

export interface ReduceMotion {
  current(): Promise<boolean>
  onChange(listener: (reduced: boolean) => void): Unsubscribe
}

export interface ScreenReader {
  /** Has it read a text out, behind what it is reading. Without a screen reader nothing happens. */
  read(text: string): void
}

export interface Haptics {
  /** Wait and vibrate in turn, in ms, as in [0, 400, 250, 400]. */
  vibrate(pattern: number[]): void
  /** Ends a pattern that is still running. */
  stop(): void
  tap(strength: 'light' | 'medium' | 'heavy'): void
  notice(kind: 'success' | 'warning' | 'error'): void
}

/** Along the phone's three axes, in g. Gravity counts: a phone at rest feels 1. */
export interface Acceleration {
  x: number
  y: number
  z: number
}

export interface Motion {
  /** Samples about so often until the returned function is called; none where there is no sensor. */
  watch(everyMs: number, listener: (sample: Acceleration) => void): Unsubscribe
}

export interface Picture {
  uri: string
  width: number
  height: number
  mimeType: string
  base64?: string
}

export interface PictureOptions {
  /** 0 to 1, for JPEG. */
  quality?: number
  base64?: boolean
  /** Lets the user cut the picture; `aspect` as [width, height]. */
  editing?: boolean
  aspect?: [number, number]
  /** Most pictures to choose; 1 when absent. */
  limit?: number
}

export interface Pictures {
  cameraPermission(): Promise<Permission>
  requestCameraPermission(): Promise<Permission>
  /** An empty list when the user chose none. */
  take(options?: PictureOptions): Promise<Picture[]>
  choose(options?: PictureOptions): Promise<Picture[]>
}

export interface PickedDocument {
  /** A copy of the app's own, which whoever picked it deletes. */
  uri: string
  name: string
  /** In bytes; null where the platform does not tell. */
  size: number | null
}

export interface Documents {
  /** One file of these media types; null when the user chose none. */
  pick(types: string[]): Promise<PickedDocument | null>
}

export interface Sharing {
  canShareFile(): Promise<boolean>
  shareFile(uri: string, options: { mimeType: string; title: string }): Promise<void>
  /** Resolves to the action that the platform reports, or null. */
  shareText(text: string, options: { subject: string; title: string }): Promise<string | null>
}

export interface ViewCapture {
  /**
   * Paints a view into a temporary PNG file and gives its "file://" address; rejects when there is no view.
   * The view needs `collapsable={false}` and a ground of its own. It may lie outside the screen.
   */
  toPng(view: View | null): Promise<string>
  /** The same for a view with a photo in it. A JPEG has no clear parts: the view's corners must be square. */
  toJpeg(view: View | null, quality: number): Promise<string>
}

export interface Clipboard {
  copy(text: string): Promise<void>
  paste(): Promise<string>
}

export interface Fonts {
  /** Resolves once texts can name the family; `asset` is a font shipped with the app. */
  load(family: string, asset: number): Promise<void>
}

export interface Device {
  os: 'android' | 'ios' | 'web'
  osVersion: string
  /** In a browser the host that served the app, else null. */
  pageHost: string | null
}
