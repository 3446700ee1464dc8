import type { ExecutionRequest } from '../../../core/data/mobile-runs/execution-request.ts';

/** What the user has chosen to run. Empty texts are still to be chosen. */
export type RunChoice = Omit<ExecutionRequest, 'purpose' | 'deviceId'> & {
  /** Null while the virtual device that was picked starts: no other one may take its place. */
  deviceId: string | null;
  /** Set only when it isn't the version's usual one. */
  purpose?: ExecutionRequest['purpose'];
};

const nothing = { testCaseId: '', appId: '', versionId: '', deviceId: '', purpose: undefined };
const { versionId, deviceId, purpose } = nothing;

/** The fields that are reset when a field changes. */
const dependents: Record<keyof RunChoice, Partial<RunChoice>> = {
  projectId: nothing,
  testCaseId: { versionId, purpose },
  appId: { versionId, deviceId, purpose },
  versionId: { purpose },
  deviceId: {},
  purpose: {},
};

export const emptyChoice = (projectId: string, testCaseId = ''): RunChoice => ({
  ...nothing,
  projectId,
  testCaseId,
});

export function changeChoice<Field extends keyof RunChoice>(
  choice: RunChoice,
  field: Field,
  value: RunChoice[Field],
): RunChoice {
  return { ...choice, ...dependents[field], [field]: value };
}
