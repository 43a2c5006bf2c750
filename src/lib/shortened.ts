import { cutText } from './text'

/** The text, or its first `units` and an ellipsis. */
export const shortened = (text: string, units: number): string =>
  text.length > units ? `${cutText(text, units)}…` : text
