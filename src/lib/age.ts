/** A known age below 18. A missing or zero age is nobody's. */
export const isMinorAge = (age: unknown): boolean => Number(age) > 0 && Number(age) < 18
