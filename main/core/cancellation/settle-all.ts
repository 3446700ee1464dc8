/** Begins all steps at once, in the given order, and answers the errors of those that failed. Never fails itself. */
export async function settleAll(...steps: (() => unknown)[]): Promise<unknown[]> {
  const results = await Promise.allSettled(steps.map(async (step) => step()));
  return results.flatMap((result) => (result.status === 'rejected' ? [result.reason] : []));
}

/** The same with one step after another. */
export async function settleInTurn(...steps: (() => unknown)[]): Promise<unknown[]> {
  const failures: unknown[] = [];
  for (const step of steps) failures.push(...(await settleAll(step)));
  return failures;
}

/** Throws the first of the failures, if there is one. */
export function tellFailure([failure]: unknown[]): void {
  if (failure !== undefined) throw failure;
}
