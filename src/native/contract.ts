// What the app expects of its own native components. Each is absent (null) in a build without it.

export interface PaymentBridge {
  getDeviceId?(): Promise<unknown>
  /** Each takes the server's payment record as it came, opens the provider's app and resolves to its answer. */
  payAlipayApp?(payload: object): Promise<unknown>
  payWechatApp?(payload: object): Promise<unknown>
  /** Which of the two apps can take a payment on this phone. */
  getAvailability?(): unknown
}

/** The raw microphone as the component offers it. */
export interface MicStreamBridge {
  start(sampleRate: number, chunkMs: number): Promise<unknown>
  stop(): Promise<unknown>
  /** Gets the microphone ready ahead of a press, without listening. */
  warm?(sampleRate: number, chunkMs: number): Promise<unknown>
  release?(): Promise<unknown>
  /** Event support, which the framework asks for. */
  addListener?(event: string): void
  removeListeners?(count: number): void
}

/** 16-bit samples of one channel as base64 text, and how loud they are: 0 for silence. */
export interface MicChunk {
  data: string
  level: number | null
}

/** Raw microphone audio while someone speaks. Without the component only `start` fails. */
export interface MicStream {
  available: boolean
  canWarm: boolean
  warm(sampleRate?: number, chunkMs?: number): Promise<unknown>
  start(sampleRate?: number, chunkMs?: number): Promise<unknown>
  stop(): Promise<unknown>
  release(): Promise<unknown>
  onPcm(listener: (chunk: MicChunk) => void): { remove(): void }
  onError(listener: (error: { code: string }) => void): { remove(): void }
}

/** Shares straight to a chosen social app. */
export interface SocialShareBridge {
  /** Which channels it serves officially. */
  capabilities?: Record<string, boolean>
  share(media: { channel: string; uri: string; mimeType: string; title: string }): Promise<unknown>
}

export type VoiceRoomEvent = 'onRoomState' | 'onAgentState' | 'onAudioActivity' | 'onRtcSubtitle' | 'onRtcError'

/** The real-time room in which the user and the server's agent talk to each other. */
export interface VoiceRoomBridge {
  isAvailable(): unknown
  addListener(event: VoiceRoomEvent, handler: (payload: unknown) => void): { remove(): void }
  /** Settles when the request is taken; the outcome comes as "onRoomState". */
  join(appId: string, roomId: string, userId: string, token: string): Promise<unknown>
  setMuted(on: boolean): Promise<unknown>
  /** Cuts the agent's speech at once, and leaves the microphone open. */
  beginBargeIn(): Promise<unknown>
  resumeRemoteAudio(): Promise<unknown>
  /** May be called at any time, also when no room was joined. */
  leave(): Promise<unknown>
  sdkVersion?(): unknown
}
