/** `u:<id>` or `guest`; a caller that knows neither gives nothing. */
export type Who = string | null | undefined

export const keyOf = (identity: Who): string => identity || 'anon'
