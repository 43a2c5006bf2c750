import type { Clipboard } from './contract'

export const clipboard = {
  copy: (text) => navigator.clipboard.writeText(text),
  paste: () => navigator.clipboard.readText(),
} satisfies Clipboard
