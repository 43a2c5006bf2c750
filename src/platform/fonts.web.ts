import { addressOf } from './browser/media.web'
import type { Fonts } from './contract'

export const fonts: Fonts = {
  load: async (family, asset) => {
    document.fonts.add(await new FontFace(family, `url("${addressOf(asset)}")`).load())
  },
}
