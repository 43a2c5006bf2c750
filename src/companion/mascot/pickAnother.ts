/** One of the lines by chance, but not the one said last. */
export function pickAnother(lines: readonly string[], previous: string | undefined, random: () => number): string {
  const others = lines.filter((line) => line !== previous)
  return others[Math.floor(random() * others.length)] ?? lines[0] ?? ''
}
