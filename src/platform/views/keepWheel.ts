import type { KeepWheel } from './contract'

/** A phone has no wheel. */
export const keepWheel: KeepWheel = () => undefined
