/** Query keys of web tests. Each list begins with its project's key, so that one change can refresh it all. */
export const webRunKeys = {
  project: (projectId: string) => ['web-automation-runs', projectId],
  history: (projectId: string, recordId: string) => ['web-automation-runs', projectId, 'history', recordId],
  detail: (projectId: string, runId: string) => ['web-automation-runs', projectId, 'detail', runId],
  review: (projectId: string, runId: string) => ['web-automation-runs', projectId, 'review', runId],
  cancel: (projectId: string) => ['web-automation-runs', projectId, 'cancel'],
};

export const webExecutionKeys = {
  project: (projectId: string) => ['web-execution', projectId],
  setup: (projectId: string, recordId: string, environmentId: string, beforeVersion = 0) => [
    'web-execution',
    projectId,
    'setup',
    recordId,
    environmentId,
    beforeVersion,
  ],
  context: (projectId: string, runId: string) => ['web-execution', projectId, 'context', runId],
  evidence: (projectId: string, runId: string) => ['web-execution', projectId, 'evidence', runId],
};

export const webScriptGenerationKeys = {
  project: (projectId: string) => ['web-script-generations', projectId],
  setup: (projectId: string, testCaseId: string, environmentId: string) => [
    'web-script-generations',
    projectId,
    'setup',
    testCaseId,
    environmentId,
  ],
  detail: (projectId: string, generationId: string, scopeKey: string) => [
    'web-script-generations',
    projectId,
    'detail',
    generationId,
    scopeKey,
  ],
  lookup: (projectId: string, scopeKey: string, idempotencyKey: string) => [
    'web-script-generations',
    projectId,
    'lookup',
    scopeKey,
    idempotencyKey,
  ],
};

/** What this computer's own run is doing, whichever project asks. */
export const nativeWebRunKeys = {
  all: ['native-web-run'],
  state: (projectId: string) => ['native-web-run', projectId],
};
