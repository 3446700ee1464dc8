import { expect, test, vi } from 'vitest';
import { failureAnalysisApi } from './failure-analysis-api.ts';

const [id, requestRef, hash] = [crypto.randomUUID(), crypto.randomUUID(), 'a'.repeat(64)];
const context = { projectId: 'p1', runId: 'r1', attemptId: 'a1', locale: 'en' } as const;
const request = {
  ...context,
  model: 'vrx/model',
  probeId: 'probe',
  confirmedAnalysis: true as const,
  expectedEvidenceHash: hash,
  idempotencyKey: crypto.randomUUID(),
};
const result = {
  schemaVersion: '1',
  requestRef,
  evidenceRef: hash,
  classification: 'UNKNOWN',
  summary: 'The button is gone.',
  findings: [{ eventRef: 'event_1', explanation: 'It was not found.', checks: ['CHECK_APP_BUILD'] }],
  requiresReview: true,
  originalResultPreserved: true,
};
const done = {
  ...context,
  id,
  requestRef,
  evidenceHash: hash,
  status: 'REVIEW_REQUIRED',
  selectedModel: request.model,
  actualModel: 'model-1',
  reservedProviderAttempts: 1,
  usage: null,
  costStatus: 'UNAVAILABLE',
  result,
  errorCode: null,
  contentRedactedAt: null,
  createdAt: '2026-01-01T09:00:00Z',
  updatedAt: '2026-01-01T09:00:05Z',
  completedAt: '2026-01-01T09:00:05Z',
};
const processing = { ...done, status: 'PROCESSING', actualModel: null, result: null, completedAt: null };
const redacted = (contentRedactedAt: string) => ({ ...done, result: null, contentRedactedAt });
const failed = { ...done, status: 'FAILED', actualModel: null, result: null };

function answer(status: number, data: unknown): void {
  const requestApi = async () => ({ status, data: { code: status, data }, headers: {} });
  vi.stubGlobal('desktopBridge', { requestApi, cancelApiRequest: async () => {} });
}

test.for([
  ['finished', 200, done, true],
  ['going on', 202, processing, true],
  ['finished while it goes on', 202, done, false],
  ['going on while it is finished', 200, processing, false],
  ['about another run', 200, { ...done, runId: 'r2' }, false],
  ['with the result of another request', 200, { ...done, result: { ...result, requestRef: id } }, false],
  ['that keeps its content for a month', 200, redacted('2026-01-31T09:00:05Z'), true],
  ['that keeps its content for less', 200, redacted('2026-01-30T09:00:05Z'), false],
  ['failed for a reason', 200, { ...failed, errorCode: 'AI_TIMEOUT' }, true],
  ['failed without a reason', 200, failed, false],
] as const)('an analysis %s', async ([, status, record, isTaken]) => {
  answer(status, record);
  const reply = failureAnalysisApi.request(request);
  if (isTaken) expect(await reply).toEqual(record);
  else await expect(reply).rejects.toThrow('PROTOCOL_UNSUPPORTED');
});

test('what the model has thought up beyond the known codes costs nothing else', async () => {
  const [finding] = result.findings;
  const checks = ['ASK_THE_TEAM', 'CHECK_APP_BUILD'];
  answer(200, {
    ...done,
    result: { ...result, classification: 'WEATHER', findings: [{ ...finding, checks }] },
  });
  expect(await failureAnalysisApi.request(request)).toEqual(done);
});

test('a page of earlier analyses has to lead on', async () => {
  const { selectedModel, createdAt } = done;
  const entry = { id, selectedModel, status: 'REVIEW_REQUIRED', contentRedactedAt: null, createdAt };
  const page = {
    ...{ ...context, evidenceHash: hash, classification: 'UNKNOWN', originalVerdict: 'FAILED' },
    ...{ sourceStepCount: 1, executionStepCount: 1, failedEventCount: 1 },
    ...{ analysisEnabled: true, requiresReview: true, recentAnalyses: [entry], nextCursor: id },
  };
  answer(200, page);
  expect(await failureAnalysisApi.preview(context)).toEqual(page);
  await expect(failureAnalysisApi.preview({ ...context, cursor: id })).rejects.toThrow(
    'PROTOCOL_UNSUPPORTED',
  );
  answer(200, { ...page, nextCursor: requestRef });
  await expect(failureAnalysisApi.preview(context)).rejects.toThrow('PROTOCOL_UNSUPPORTED');
});
