/*
 * Checks the accent, background and ink colours of a palette against the brand's rules and gives a
 * sentence for each breach. Each hex colour is turned into hue, saturation and lightness first,
 * since the rules are ranges of these.
 */
import type { UiSpec } from '@/constants/uiSpec'

/** What the brand's colour rules have against one colour: no pure white, no silver, no red, orange or pink. */
function problemsOf(name: string, hex: string): string[] {
  if (!/^#[\da-f]{6}$/i.test(hex)) return [`${name} 不是 #RRGGBB`]
  const part = (from: number) => Number.parseInt(hex.slice(from, from + 2), 16) / 255
  const [r, g, b] = [part(1), part(3), part(5)]
  const most = Math.max(r, g, b)
  const least = Math.min(r, g, b)
  const range = most - least
  const light = (most + least) / 2
  // A grey has no range; the check also keeps pure white from dividing 0 by 0.
  const saturation = range ? range / (1 - Math.abs(2 * light - 1)) : 0

  let hue = 0
  if (range && most === r) hue = 60 * (((g - b) / range) % 6)
  else if (range && most === g) hue = 60 * ((b - r) / range + 2)
  else if (range) hue = 60 * ((r - g) / range + 4)
  if (hue < 0) hue += 360

  const problems: string[] = []
  if (least >= 0.99) problems.push(`${name} 是纯白`)
  if (saturation < 0.06 && light > 0.78 && light < 0.99) problems.push(`${name} 像亮银`)
  // Red lies at both ends of the circle, hence two ranges. #C04020 has a hue of 12, a saturation
  // of 0.71 and a lightness of 0.44, so it is caught.
  if (saturation > 0.25 && light > 0.2 && light < 0.85 && (hue < 45 || hue > 290)) {
    problems.push(`${name} 是红/橙/粉色相`)
  }
  return problems
}

export const colorRuleProblems = ({ palette }: UiSpec): string[] => [
  ...Object.entries(palette.accent).flatMap(([key, { hex }]) => problemsOf(`accent.${key}`, hex)),
  ...Object.entries(palette.base).flatMap(([key, { bg, ink }]) => [
    ...problemsOf(`base.${key}.bg`, bg),
    ...problemsOf(`base.${key}.ink`, ink),
  ]),
]
