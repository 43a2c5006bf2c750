import type { Fonts } from './contract'
import { addressOf } from './media.web'

export const fonts: Fonts = {
  load: async (family, asset) => {
    document.fonts.add(await new FontFace(family, `url("${addressOf(asset)}")`).load())
  },
}
