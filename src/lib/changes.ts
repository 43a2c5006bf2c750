/**
 * What changes on the screen while an answer is on its way. The answer may have been made before, and would undo it:
 * a heart that has just filled would be empty again. So the same changes are made to the answer.
 */
export function createChanges<Shown>() {
  const noted: ((shown: Shown) => Shown)[] = []
  return {
    note(change: (shown: Shown) => Shown) {
      noted.push(change)
      return change
    },
    /** Call it at the moment of asking. */
    async madeTo(answer: Promise<Shown>): Promise<Shown> {
      const before = noted.length
      let shown: Shown = await answer
      for (const change of noted.slice(before)) shown = change(shown)
      return shown
    },
  }
}
