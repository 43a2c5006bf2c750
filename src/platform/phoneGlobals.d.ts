// What the phone's engine has beyond the language and the framework's own types.
// Only `tsconfig.phone.json` reads this file: Node and the browser bring their own.

declare function queueMicrotask(step: () => void): void
declare function atob(base64: string): string
declare function btoa(bytes: string): string

declare class TextDecoder {
  decode(bytes?: Uint8Array, options?: { stream: boolean }): string
}

interface ReadableStream<T> {
  getReader(): {
    read(): Promise<{ done: false; value: T } | { done: true; value?: undefined }>
    cancel(): Promise<void>
  }
}
