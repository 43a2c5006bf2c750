import { petAlign, petScale, talkLabel, talkRadius, themeOf } from '@/companion/look/lookRules'

const PLAIN = { bg: '#FBF7EE', ink: '#1F2D20', dim: '#7C7668', dark: false }
export const DEEP_GREEN = '#1F4A36'

export type FaceLook = ReturnType<typeof faceLookOf>

/** The user's own look on this screen. Its ground and ink count only if dark: the drawing has a light ground. */
export function faceLookOf(look: unknown) {
  const { bg, ink, dim, dark, accent } = themeOf(look)
  return {
    ...(look && dark ? { bg, ink, dim, dark } : PLAIN),
    scale: look ? petScale(look) : 1,
    align: look ? petAlign(look) : 'center',
    bar: look ? { label: talkLabel(look, 'face', '') || undefined, radius: talkRadius(look), accent } : {},
  }
}
