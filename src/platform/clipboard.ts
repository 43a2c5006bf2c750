/*
 * Moves text to and from the phone's clipboard; `copy` drops the native result.
 */
import * as Native from 'expo-clipboard'
import type { Clipboard } from './contract'

export const clipboard: Clipboard = {
  copy: async (text) => {
    await Native.setStringAsync(text)
  },
  paste: () => Native.getStringAsync(),
}
