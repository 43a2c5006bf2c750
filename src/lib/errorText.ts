/** A failure whose message is written for the person who uses the app. */
export class ToldError extends Error {
  /** What they read; "" where the message is the platform's after all. */
  told = this.message
}

/** What a person reads about a failure. Errors of the platform speak its own language, so they get a fixed text. */
export const errorText = (error: unknown, otherwise = '网络连不上'): string =>
  (error instanceof ToldError && error.told) || otherwise
