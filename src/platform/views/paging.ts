import type { Paging } from './contract'

/** A phone's row of pages stops at each by itself, and there is always a finger to turn them. */
export const paging: Paging = {
  builtIn: true,
  row: {},
  page: {},
  moving: {},
  grip: {},
  edgesTurn: false,
  onArrowKey: () => () => {},
}
