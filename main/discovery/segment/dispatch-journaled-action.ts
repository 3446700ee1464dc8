/*
 * Takes one command through the journal: planned, permitted by the service, marked as under way,
 * done on the device, observed and acknowledged. A plan that comes back as OBSERVED goes straight
 * to the acknowledgement, so the device is not touched again. Any other phase except PLANNED is
 * refused with ACTION_UNKNOWN.
 */
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import { ActionCommand } from '../../../shared/contracts/discovery/exploring/discovery-action.ts';
import { recordLocalError } from '../../core/diagnostics/run-logged.ts';
import type { DiscoveryActionEntry, DiscoveryActionJournal } from '../journals/action-journal.ts';
import { ensure, parseOrFail } from '../run/ensure.ts';

type DispatchHooks = {
  /** Gets the service's permission. */
  authorize: () => Promise<void>;
  assertCurrent: () => Promise<void>;
  /** Touches the device. */
  dispatch: () => Promise<void>;
  observe: () => Promise<{ observationRef: string }>;
  acknowledge: (entry: DiscoveryActionEntry) => Promise<void>;
};

/**
 * Carries an action out at most once, whatever happens in between: each step is written down before the next one can
 * have an effect.
 */
export async function dispatchJournaledAction(
  journal: DiscoveryActionJournal,
  given: ActionCommand,
  hooks: DispatchHooks,
): Promise<void> {
  const command = parseOrFail(ActionCommand, given);
  const { actionKey } = command;
  let entry = journal.plan(command);
  ensure(entry.phase === 'PLANNED' || entry.phase === 'OBSERVED', 'ACTION_UNKNOWN');
  if (entry.phase === 'PLANNED') {
    await hooks.authorize();
    // Written before the device is touched. Should the program stop after this, the journal holds
    // DISPATCHING, a phase the check above refuses.
    journal.mark(actionKey, 'PLANNED', 'DISPATCHING');
    entry = await carryOut(journal, actionKey, hooks);
  }
  await hooks.acknowledge(entry);
  journal.acknowledge(actionKey);
}

async function carryOut(
  journal: DiscoveryActionJournal,
  actionKey: string,
  { assertCurrent, dispatch, observe }: DispatchHooks,
): Promise<DiscoveryActionEntry> {
  let stage = 'ACTION_PREFLIGHT';
  try {
    await assertCurrent();
    stage = 'ACTION_DISPATCH';
    await dispatch();
    stage = 'ACTION_OBSERVE';
    const { observationRef } = await observe();
    return journal.mark(actionKey, 'DISPATCHING', 'OBSERVED', observationRef);
  } catch (error) {
    recordLocalError(stage, error);
    // Even a failure before the dispatch ends here, as UNKNOWN; the recorded stage tells how far
    // it got, and the original error stays reachable as the cause.
    journal.mark(actionKey, 'DISPATCHING', 'UNKNOWN');
    throw new DiscoveryContractError('ACTION_UNKNOWN', [], { cause: error });
  }
}
