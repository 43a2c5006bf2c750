/** Whether a step went through, for callers to whom the cause of a failure makes no difference. */
export const succeeds = (step: Promise<unknown>): Promise<boolean> =>
  step.then(
    () => true,
    () => false,
  )
