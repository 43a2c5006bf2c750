import { loadAsync } from 'expo-font'
import type { Fonts } from './contract'

export const fonts: Fonts = {
  load: (family, asset) => loadAsync(family, asset),
}
