import { beforeEach, expect, test, vi } from 'vitest';
import { idleDiscoveryState as idle } from '../../../../shared/contracts/discovery/discovery-state.ts';
import { configureApiClient } from '../../transport/api-client.ts';
import { desktopBridgeAdapter } from '../../transport/desktop-bridge-adapter.ts';
import { discoveryClient } from './discovery-client.ts';

const ids = { projectId: 'p1', runId: 'r1' };
const stopping = { ...idle, ...ids, phase: 'STOPPING' };
const run = {
  ...ids,
  serverTime: '2026-01-01T09:00:00Z',
  version: 2,
  executionEpoch: 1,
  status: 'EXPLORING',
  lastEventSequence: 4,
  isOwner: true,
  selectedModel: 'vrx/model',
  packageSnapshot: 'example.app',
  counts: { screens: 1, actions: 1, modelCalls: 1, decisionCalls: 1, assetCalls: 0, activeMs: 1 },
  createdAt: '2026-01-01T09:00:00Z',
  completedAt: null,
  completionReason: null,
  errorCode: null,
  interaction: null,
};
const capabilities = { protocolVersion: 4, contractVersions: ['1'], platforms: ['ANDROID', 'IOS'] };

const reply = vi.fn();
const answer = vi.fn();
beforeEach(() => {
  vi.resetAllMocks();
  const method = async () => answer();
  vi.stubGlobal('desktopBridge', {
    requestApi: async () => ({ status: 200, data: { code: 200, data: reply() }, headers: {} }),
    cancelApiRequest: async () => {},
    startDiscovery: method,
    getDiscoveryState: method,
    cancelDiscovery: method,
    answerDiscovery: method,
    getDiscoveryPreview: method,
    getDiscoveryCapabilities: async () => capabilities,
  });
  configureApiClient({ adapter: desktopBridgeAdapter, onUnauthorized: () => {} });
});

const cancel = () =>
  discoveryClient.cancel({ ...ids, intent: { idempotencyKey: 'key', preserveResults: true } });
const results = () => discoveryClient.results('p1', 'r1');
const traces = () => discoveryClient.traces('p1', 'r1', { limit: 4 });
const probe = () => discoveryClient.probe('p1', 'vrx/model');
const page = { ...ids, afterSequence: 0, nextSequence: 0, lastEventSequence: 0, hasMore: false, events: [] };
const proof = { model: 'vrx/model', actualModel: 'm', contractVersion: '1', probeId: 'x' };

test.for<[string, () => Promise<unknown>, { says?: unknown; serves?: unknown }, code: string | null]>([
  ['no project yet', () => discoveryClient.read({ projectId: 'p1' }), { says: idle }, null],
  [
    'the state of another project',
    () => discoveryClient.read({ projectId: 'p2' }),
    { says: stopping },
    'PROTOCOL_UNSUPPORTED',
  ],
  ['the stop of another run', cancel, { says: { ...stopping, runId: 'r2' } }, 'PROTOCOL_UNSUPPORTED'],
  [
    'a state that breaks the contract',
    cancel,
    { says: { ...stopping, phase: 'GONE' } },
    'PROTOCOL_UNSUPPORTED',
  ],
  ['results', results, { serves: { run, createdDesigns: 1, createdTestCases: 0 } }, null],
  [
    'results of another project',
    results,
    { serves: { run: { ...run, projectId: 'p2' }, createdDesigns: 1, createdTestCases: 0 } },
    'PROTOCOL_UNSUPPORTED',
  ],
  [
    'a run of somebody else',
    () => discoveryClient.run('p1', 'r1'),
    { serves: { ...run, isOwner: false } },
    'FORBIDDEN',
  ],
  ['records', traces, { serves: page }, null],
  [
    'records from another place',
    traces,
    { serves: { ...page, afterSequence: 2, nextSequence: 2, lastEventSequence: 2 } },
    'PROTOCOL_UNSUPPORTED',
  ],
  ['a proof that has just expired', probe, { serves: { ...proof, expiresAt: 0 } }, 'PROTOCOL_UNSUPPORTED'],
  ['a proof', probe, { serves: { ...proof, expiresAt: Number.MAX_SAFE_INTEGER } }, null],
])('%s', async ([, ask, { says, serves }, code]) => {
  answer.mockReturnValue({ success: true, state: says });
  reply.mockReturnValue(serves);
  if (code) await expect(ask()).rejects.toMatchObject({ code });
  else await expect(ask()).resolves.toBeDefined();
});

test('nothing wrong leaves the page, and a refusal says what was wrong with it', async () => {
  await expect(discoveryClient.traces('p1', 'r1', { limit: 5 })).rejects.toMatchObject({
    code: 'INPUT_INVALID',
  });
  expect(reply).not.toHaveBeenCalled();

  const paths = ['probeId', 'consentTicket'];
  answer.mockReturnValue({ success: false, error: { code: 'INPUT_INVALID', paths } });
  await expect(cancel()).rejects.toMatchObject({ code: 'INPUT_INVALID', paths });

  vi.stubGlobal('desktopBridge', undefined);
  await expect(cancel()).rejects.toMatchObject({ code: 'PROTOCOL_UNSUPPORTED' });
  await expect(discoveryClient.read({ projectId: '' })).rejects.toMatchObject({ code: 'INPUT_INVALID' });
});

test.for<[object, object]>([
  [{}, { canStart: true, reason: null, supportedPlatforms: ['ANDROID', 'IOS'] }],
  [{ platforms: ['IOS'] }, { canStart: true, reason: null, supportedPlatforms: ['IOS'] }],
  [{ enabled: false }, { canStart: false, reason: 'FEATURE_DISABLED', serverUpdateRequired: false }],
  [{ protocolVersion: 3 }, { canStart: false, reason: 'PROTOCOL_UNSUPPORTED', serverUpdateRequired: true }],
])('a service with %o', async ([difference, availability]) => {
  reply.mockReturnValue({ ...capabilities, enabled: true, ...difference });
  expect(await discoveryClient.availability('p1')).toMatchObject(availability);
});
