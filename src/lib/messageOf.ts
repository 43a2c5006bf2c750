/** A failure's own words, for the log. What a person reads comes from `errorText`. */
export const messageOf = (error: unknown): string => (error instanceof Error ? error.message : String(error))
