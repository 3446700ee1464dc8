import { RuntimeBudget } from '../../../shared/contracts/discovery/discovery-runtime.ts';
import { ensure, withCodes } from '../run/ensure.ts';
import { isSameFence } from '../run/run-position.ts';
import type { CommandFence } from '../run/runtime-context.ts';
import {
  type ExplorationSelection,
  greatestSequence,
  runIdentityFields,
  type SessionSelection,
} from '../run/session-records.ts';
import { postToRun, type RunCaller } from '../service/post-to-run.ts';

/** Asks what the run may still do. */
export async function readRuntimeBudget(
  caller: RunCaller,
  command: CommandFence,
  signal: AbortSignal,
): Promise<RuntimeBudget> {
  const budget = await withCodes('INTERNAL_ERROR', () =>
    postToRun(caller, 'runtime', command, RuntimeBudget, signal),
  );
  ensure(budget.runId === caller.runId && isSameFence(budget, command), 'PROTOCOL_UNSUPPORTED');
  return budget;
}

const lastingFields = [...runIdentityFields, 'selectedModel', 'configurationHash', 'promptVersion'] as const;

/** What the next segment begins with, or that nothing is left for it. */
export function deriveExplorationSelection(
  selection: SessionSelection,
  budget: RuntimeBudget,
  elapsedMs: number,
): ExplorationSelection {
  ensure(
    lastingFields.every((field) => selection[field] === budget[field]),
    'VERSION_CONFLICT',
  );
  const { lastObservationSequence, remainingActions, executionEpoch } = budget;
  const remainingActiveMs = budget.remainingActiveMs - Math.ceil(elapsedMs);
  const isOver =
    remainingActiveMs <= 0 ||
    budget.explorationLimitReached ||
    remainingActions === 0 ||
    lastObservationSequence >= greatestSequence;
  ensure(!isOver, 'QUOTA_EXCEEDED');
  const { configurationHash: _hash, promptVersion: _version, selectedModel: _model, ...identity } = selection;
  return { ...identity, executionEpoch, lastObservationSequence, remainingActions, remainingActiveMs };
}
