/**
 * Begins every step at once, in the given order. One that fails keeps no other from its work: what failed is the
 * answer, for whoever wants to tell it.
 */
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

/** Tells the first of the failures, if there is one. */
export function tellFailure([failure]: unknown[]): void {
  if (failure !== undefined) throw failure;
}
