import type { RunFence } from '../../../shared/contracts/discovery/run-fence.ts';
import { codeOf } from '../../core/diagnostics/request-log.ts';

/**
 * After a sign-out nobody can ask where the run stands, and the write that was under way may have moved it by a step.
 * The end is told at each place where that can have led; the service takes it only where the run really is.
 */
export async function settleGivenUp<Settled>(
  known: RunFence,
  settle: (at: RunFence) => Promise<Settled>,
): Promise<Settled> {
  const expectedRunVersion = known.expectedRunVersion + 1;
  for (const at of [known, { ...known, expectedRunVersion }]) {
    try {
      return await settle(at);
    } catch (error) {
      if (codeOf(error) !== 'VERSION_CONFLICT') throw error;
    }
  }
  return settle({ expectedRunVersion, executionEpoch: known.executionEpoch + 1 });
}
