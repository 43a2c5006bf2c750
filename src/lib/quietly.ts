/** For a step whose failure changes nothing for the caller, such as stopping a player that is already gone. */
export function quietly(step: () => void): void {
  try {
    step()
  } catch {
    // Whoever wants to know does not come here.
  }
}
