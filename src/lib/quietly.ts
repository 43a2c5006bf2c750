/** For a step whose failure changes nothing for the caller, such as stopping a player that is already gone. */
export function quietly(step: () => void): void {
  try {
    step()
  } catch {
    // A caller who has to know of the failure must not use this.
  }
}

/** The same for a step that takes time. One that throws or rejects gives false. */
export const quietlyAsync = (step: () => unknown): Promise<unknown> =>
  Promise.resolve()
    .then(step)
    .catch(() => false)
