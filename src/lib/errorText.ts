/** A failure whose message is written for the person who uses the app. */
export class ToldError extends Error {
  /** What that person reads; "" when the message turns out to be the platform's own. */
  told = this.message
}

/** What a person reads about a failure. Errors of the platform speak its own language, so they get a fixed text. */
export const errorText = (error: unknown, otherwise = '网络连不上'): string =>
  (error instanceof ToldError && error.told) || otherwise

/** For a reply that lacks what was asked for. */
export const INCOMPLETE = '服务器没有回完整'
