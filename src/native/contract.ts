// What the app expects of its own native components. Each is absent (null) in a build without it.

export interface PaymentBridge {
  getDeviceId?(): Promise<unknown>
}
