import { z } from 'zod';
import { ScopeId } from '../../../shared/contracts/primitives.ts';
import { isDistinct } from '../../../shared/contracts/record-rule.ts';
import { LocalWebBoundaryError } from '../../../shared/contracts/web-runs/local-web-boundary-error.ts';
import type { WebRunSnapshot } from '../../../shared/contracts/web-runs/web-run-snapshot.ts';
import { verifyRunSnapshot } from '../snapshot/verify-run-snapshot.ts';
import type { WebExecutionRequest } from './web-execution.ts';
import { WebExecutionScope } from './web-execution-scope.ts';

const StepIds = z.record(ScopeId, ScopeId);

/** Proves that script, environment and scope belong to one run, and that each step is known to the service. */
export function checkExecutionRequest(request: WebExecutionRequest): WebRunSnapshot {
  ScopeId.parse(request.runId);
  const scope = WebExecutionScope.parse(request.scope);
  const snapshot = verifyRunSnapshot(request.snapshot, request.inputHash);
  const stepIds = StepIds.parse(request.stepIds);
  const { source, environment, environmentHash, script } = snapshot;
  const { steps } = script.definition;
  const belongsTogether =
    source.testCase.projectId === scope.projectId &&
    environment.id === scope.environmentId &&
    environmentHash === scope.environmentHash &&
    Object.keys(stepIds).length === steps.length &&
    isDistinct(Object.values(stepIds)) &&
    steps.every(({ id }) => Object.hasOwn(stepIds, id));
  if (!belongsTogether) throw new LocalWebBoundaryError('INPUT_INVALID');
  return snapshot;
}
