import { beforeEach, expect, test, vi } from 'vitest';
import { describeApiError } from '../../errors/describe-api-error.ts';
import { openSession } from '../../session/page-session.fixture.tsx';
import { RequestFailure } from '../../transport/request-failure.ts';
import { localOutboxClient } from './local-outbox-client.ts';
import { mobileAutomationApi } from './mobile-automation-api.ts';
import { InspectorSaveUnavailableError } from './save-inspector-version.ts';
import { useMobileRun } from './use-automation-runs.ts';

const bridge = { requestApi: vi.fn(), saveInspectorScenario: vi.fn(), getLocalOutboxSummary: vi.fn() };
beforeEach(() => {
  vi.resetAllMocks();
  vi.stubGlobal('desktopBridge', bridge);
});

const refusal = { code: 409, data: null, messageKey: 'api.error.mobileRun.retryConflict' };
const refusalText = describeApiError(new RequestFailure('refused', { status: 409, data: refusal })).message;

test.for([
  ['bytes', new TextEncoder().encode(JSON.stringify(refusal)), refusalText],
  ['a record', refusal, refusalText],
  ['a picture', Uint8Array.of(0xff, 0xd8), describeApiError(undefined).message],
])('a refused download is explained although it says why in %s', async ([, data, text]) => {
  bridge.requestApi.mockResolvedValue({ status: 409, data, headers: {} });
  const { signal } = new AbortController();
  const failure = await mobileAutomationApi.artifactContent('art_1', signal).catch((error) => error);
  expect(describeApiError(failure).message).toBe(text);
});

test('a scenario with picked elements is saved, refused, or cannot be checked at all', async () => {
  const save = () => mobileAutomationApi.saveInspectorVersion({} as never);
  bridge.saveInspectorScenario
    .mockResolvedValueOnce({ status: 200, data: { code: 200, data: { id: 'v1' } }, headers: {} })
    .mockResolvedValueOnce({ status: 409, data: refusal, headers: {} })
    .mockRejectedValueOnce(new Error('INSPECTOR_UNAVAILABLE'));
  expect(await save()).toEqual({ id: 'v1' });
  const refused = await save().catch((error) => error);
  expect(refused instanceof RequestFailure && describeApiError(refused).message).toBe(refusalText);
  await expect(save()).rejects.toBeInstanceOf(InspectorSaveUnavailableError);
  vi.stubGlobal('desktopBridge', undefined);
  await expect(save()).rejects.toBeInstanceOf(InspectorSaveUnavailableError);
});

const scope = { userId: 'u1', serverUrl: 'https://qa.example' };
const selection = { projectId: 'p1', runId: 'r1' };
const counts = {
  ...{ pendingEvents: 3, pendingArtifacts: 1, retryingEvents: 0, retryingArtifacts: 0 },
  ...{ quarantinedEvents: 0, quarantinedArtifacts: 1, oldestPendingAt: null },
};
const ready = {
  ...{ status: 'ready', scope, selection, account: counts, run: counts },
  ...{ reasons: [], checkedAt: '2026-12-23T10:00:00.000Z' },
};

test.for([
  [ready, 'ready'],
  [{ ...ready, scope: { ...scope, userId: 'u2' } }, 'session_changed'],
  [{ ...ready, selection: { ...selection, runId: 'r2' } }, 'unavailable'],
  [{ ...ready, selection: null, run: null }, 'unavailable'],
  [{ status: 'unavailable', scope: { ...scope, userId: 'u2' } }, 'session_changed'],
] as const)('what waits on this computer is shown to whom it belongs: %#', async ([answer, status]) => {
  bridge.getLocalOutboxSummary.mockResolvedValue(answer);
  expect((await localOutboxClient.summary({ ...scope, selection })).status).toBe(status);
});

test('a run of another project reaches no screen', async () => {
  const run = {
    ...{ id: 'r1', projectId: 'p2', status: 'COMPLETED', attempts: [], reflections: [] },
    ...{ scenarioSnapshot: { steps: [] }, scenarioVersion: { testCaseId: 't1' } },
  };
  bridge.requestApi.mockResolvedValue({ status: 200, data: { code: 200, data: run }, headers: {} });
  const read = openSession().use(() => useMobileRun('p1', 'r1', true));
  await vi.waitFor(() => expect(read.current.error).toMatchObject({ message: 'Run project mismatch' }));
});
