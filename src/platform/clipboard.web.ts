/*
 * Moves text through the browser's clipboard; a refusal rejects the promise.
 */
import type { Clipboard } from './contract'

export const clipboard: Clipboard = {
  copy: (text) => navigator.clipboard.writeText(text),
  paste: () => navigator.clipboard.readText(),
}
