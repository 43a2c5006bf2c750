/**
 * Runs steps strictly one after another. Each call gives its own step's promise;
 * a step that fails does not hold up the next.
 */
export function createChain() {
  let last: Promise<unknown> = Promise.resolve()
  return <T>(step: () => Promise<T> | T): Promise<T> => {
    const run = last.then(step)
    last = run.catch(() => {})
    return run
  }
}
