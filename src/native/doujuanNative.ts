// The companion's own place outside the app: a widget on the home screen, live activities for the
// wake alarm and for an order, links handed to the app, face tracking and health samples.
// No platform that this app is built for has it today; what is here answers "absent" to everything.

export interface WidgetState {
  /** How the companion calls the user. */
  call: string
  wakeAt: number | null
  /** "07:30" */
  wakeText: string | null
  weather: string | null
  note: { title: string; at: number } | null
  order: {
    pickupNo: string | null
    status: string
    line: string | null
    etaAt: number | null
    updatedAt: number
  } | null
  updatedAt: number
}

export interface OrderProgress {
  status: string
  /** 0 when ready, -1 when nobody knows. */
  etaMinutes: number
  /** Orders before this one, -1 when nobody knows. */
  ahead: number
  line: string
}

export interface OrderActivityState extends OrderProgress {
  orderId: string
  pickupNo: string
  title: string
}

export interface FaceEvent {
  found: boolean
  x?: number
  y?: number
}

export interface HealthSample {
  t: number
  v: number
}

export interface DoujuanNative {
  available: boolean
  /** Whether the widget took it. */
  setWidgetState(state: WidgetState): boolean
  /** The oldest link handed to the app, once. */
  consumeLaunch(): string | null
  addLaunchListener(listener: (link: string) => void): { remove(): void }
  startWakeActivity(wakeAt: number, line: string, call: string): Promise<unknown>
  endWakeActivity(): Promise<number>
  startOrderActivity(state: OrderActivityState): Promise<unknown>
  updateOrderActivity(orderId: string, progress: OrderProgress): Promise<unknown>
  /** `final` stays to be seen for some seconds. */
  endOrderActivity(orderId: string, final: OrderProgress | null, seconds: number): Promise<number>
  cameraAuthorized(): boolean
  requestCamera(): Promise<boolean>
  startFaceTrack(): boolean
  stopFaceTrack(): void
  addFaceListener(listener: (event: FaceEvent) => void): () => void
  healthAvailable(): boolean
  requestHealth(): Promise<boolean>
  healthSamples(kind: 'weight' | 'fat' | 'lean', days: number): Promise<HealthSample[]>
}

export const DoujuanNative: DoujuanNative = {
  available: false,
  setWidgetState: () => false,
  consumeLaunch: () => null,
  addLaunchListener: () => ({ remove: () => {} }),
  startWakeActivity: async () => null,
  endWakeActivity: async () => 0,
  startOrderActivity: async () => null,
  updateOrderActivity: async () => false,
  endOrderActivity: async () => 0,
  cameraAuthorized: () => false,
  requestCamera: async () => false,
  startFaceTrack: () => false,
  stopFaceTrack: () => {},
  addFaceListener: () => () => {},
  healthAvailable: () => false,
  requestHealth: async () => false,
  healthSamples: async () => [],
}
