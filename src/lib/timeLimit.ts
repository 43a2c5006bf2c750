import { TooLate, within } from './pause'

/** As `within`, for steps that must be told apart afterwards: the failure's message is `code`. */
export const timeLimit = <T>(promise: Promise<T>, ms: number, code: string): Promise<T> =>
  within(ms, promise).catch((error) => {
    throw error instanceof TooLate ? new Error(code) : error
  })
