const SHADES = ['#1C1C1E', '#22201C', '#1E2422', '#26221B', '#1F1F24', '#2A2521'] as const

/** The same ground for the same person, on every phone. */
export function avatarShade(seed?: string | number | null, initial?: string | null): string {
  const key = String(seed || initial || '')
  let hash = 0
  for (let at = 0; at < key.length; at++) hash = (hash * 31 + key.charCodeAt(at)) >>> 0
  return SHADES[hash % SHADES.length]!
}
