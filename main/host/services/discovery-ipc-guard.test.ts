import { expect, test, vi } from 'vitest';
import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import {
  type DiscoveryState,
  idleDiscoveryState as idle,
} from '../../../shared/contracts/discovery/discovery-state.ts';
import { DiagnosticError } from '../../core/diagnostics/diagnostic-error.ts';
import type { LocalIdentity } from '../../core/session/local-identity.ts';
import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';
import { DiscoveryIpcGuard } from './discovery-ipc-guard.ts';

const serverUrl = 'https://one.example';
const running: DiscoveryState = { ...idle, phase: 'RUNNING', projectId: 'p1', runId: 'r1' };
const interrupted: DiscoveryState = { ...running, phase: 'RECOVERY_REQUIRED', errorCode: 'ACTION_UNKNOWN' };

const startRequest = {
  selection: {
    projectId: 'p1',
    agentId: 'a1',
    deviceId: 'd1',
    deviceKeySnapshot: 'emulator-5554',
    packageSnapshot: 'app.example',
  },
  intent: {
    selectedModel: 'model',
    probeId: 'probe',
    idempotencyKey: 'key',
    consentTicket: crypto.randomUUID(),
  },
  locale: 'en',
};
const cancelRequest = {
  projectId: 'p1',
  runId: 'r1',
  intent: { idempotencyKey: 'key', preserveResults: true },
};
const answerRequest = {
  projectId: 'p1',
  runId: 'r1',
  interactionRef: crypto.randomUUID(),
  answer: {
    expectedRunVersion: 1,
    interactionVersion: 1,
    action: 'SKIP',
    answer: null,
    idempotencyKey: 'key',
  },
};

/** An application with one exploration, whose user, state and server can change under the guard's feet. */
function createApplication({ state = idle, busy = false, owner = null as LocalIdentity | null } = {}) {
  const world = { userId: 'ada', state, busy, owner, loggingIn: false, offline: false };
  const steer = vi.fn(async () => world.state);
  const start = vi.fn(async () => {
    Object.assign(world, { state: running, busy: true });
    return running;
  });
  const discoveryController = {
    isBusy: () => world.busy,
    getState: () => world.state,
    getRecoveryOwner: () => world.owner,
    reconcileRecovery: async () => world.state,
    start,
    cancel: steer,
    answer: steer,
  } as unknown as DiscoveryController;
  const invalidateDiscovery = vi.fn();
  const authorizeRun = vi.fn(async () => {});
  const getSession = async () => {
    if (world.offline) throw new TypeError('fetch failed');
    return { userId: world.userId, email: '', name: '', expiresAt: '2100-01-01T00:00:00Z' };
  };
  const guard = new DiscoveryIpcGuard({
    available: () => !world.loggingIn,
    auth: {
      getServerUrl: () => serverUrl,
      getLocalIdentity: () => ({ userId: world.userId, serverUrl }),
      getSession,
      getRecentSession: getSession,
    },
    authorizeRun,
    describeDevice: async () => 'Pixel 9',
    discoveryController,
    discoveryPreviewStore: {
      read: () => ({ success: true, projectId: 'p1', runId: 'r1', unchanged: true, preview: null }),
    },
    desktopServices: { invalidateDiscovery },
  });
  return { authorizeRun, guard, invalidateDiscovery, start, steer, world };
}

const refused = (code: string) => ({ success: false, error: { code } });

test('lets the one who started a run see, answer and stop it, and nobody else', async () => {
  const { authorizeRun, guard, steer, world } = createApplication();
  expect(await guard.handle('start', startRequest)).toEqual({ success: true, state: running });
  expect(await guard.handle('read', { projectId: 'p1' })).toEqual({ success: true, state: running });
  expect(await guard.handle('start', startRequest)).toEqual(refused('DEVICE_BUSY'));
  expect(await guard.handle('answer', answerRequest)).toMatchObject({ success: true });
  expect(await guard.handle('answer', { ...answerRequest, runId: 'r2' })).toEqual(refused('FORBIDDEN'));
  expect(await guard.handlePreview({ projectId: 'p1', runId: 'r1' })).toMatchObject({ success: true });
  expect(authorizeRun).toHaveBeenCalledWith({ projectId: 'p1', runId: 'r1' });

  const taken = { ...idle, phase: 'RECOVERY_REQUIRED', errorCode: 'DEVICE_BUSY' };
  const takenByOwn = { ...taken, exploredElsewhere: 'p1' };
  expect(await guard.handle('read', { projectId: 'p2' })).toEqual({ success: true, state: takenByOwn });
  world.userId = 'bob';
  steer.mockClear();
  expect(await guard.handle('read', { projectId: 'p1' })).toEqual({ success: true, state: taken });
  expect(await guard.handle('cancel', cancelRequest)).toEqual(refused('FORBIDDEN'));
  expect(await guard.handle('answer', answerRequest)).toEqual(refused('FORBIDDEN'));
  expect(await guard.handlePreview({ projectId: 'p1', runId: 'r1' })).toEqual(refused('FORBIDDEN'));
  expect(steer).not.toHaveBeenCalled();
});

test('shows a run to its owner also while the server says nothing, but not against its word', async () => {
  const { authorizeRun, guard, world } = createApplication();
  await guard.handle('start', startRequest);
  const read = () => guard.handle('read', { projectId: 'p1' });
  const cause = new TypeError('fetch failed', { cause: new Error('ECONNRESET') });
  const silence = new DiscoveryContractError('INTERNAL_ERROR', [], { cause });
  for (const failure of [silence, new DiscoveryContractError('INTERNAL_ERROR')]) {
    authorizeRun.mockRejectedValueOnce(failure);
    expect(await read()).toEqual({ success: true, state: running });
  }
  world.offline = true;
  expect(await read()).toEqual({ success: true, state: running });
  world.offline = false;
  authorizeRun.mockRejectedValueOnce(new DiscoveryContractError('FORBIDDEN'));
  expect(await read()).toEqual(refused('FORBIDDEN'));
});

test('gives up a run whose user has left while it started', async () => {
  const { guard, invalidateDiscovery, start, world } = createApplication();
  start.mockImplementation(async () => {
    world.userId = 'bob';
    return running;
  });
  expect(await guard.handle('start', startRequest)).toEqual(refused('SESSION_EXPIRED'));
  expect(invalidateDiscovery).toHaveBeenCalledOnce();
});

test('refuses everything during a login, and a request that is none', async () => {
  const { guard, world } = createApplication({ state: running, busy: true });
  expect(await guard.handle('read', { projectId: 'p1', more: 1 })).toEqual(refused('INPUT_INVALID'));
  world.loggingIn = true;
  expect(await guard.handle('read', { projectId: 'p1' })).toEqual(refused('SESSION_EXPIRED'));
  expect(await guard.handle('cancel', cancelRequest)).toEqual(refused('SESSION_EXPIRED'));
});

test('shows what a crash left behind as idle, and why it failed to the one who saw it start', async () => {
  const afterRestart = createApplication({ state: interrupted, owner: { userId: 'ada', serverUrl } });
  expect(await afterRestart.guard.handle('read', { projectId: 'p1' })).toEqual({
    success: true,
    state: idle,
  });

  const { guard, world } = createApplication();
  await guard.handle('start', startRequest);
  Object.assign(world, { state: interrupted, busy: false });
  const withCode = { ...idle, errorCode: 'ACTION_UNKNOWN' };
  expect(await guard.handle('read', { projectId: 'p1' })).toEqual({ success: true, state: withCode });
  world.userId = 'bob';
  expect(await guard.handle('read', { projectId: 'p1' })).toEqual({ success: true, state: idle });
});

test('names the run that has to be recovered first, with its device, to its owner', async () => {
  const previousConnection = {
    projectId: 'p1',
    packageSnapshot: 'app.example',
    deviceKeySnapshot: 'emulator-5554',
  };
  const { guard } = createApplication({
    state: { ...interrupted, previousConnection },
    busy: true,
    owner: { userId: 'ada', serverUrl },
  });
  expect(await guard.handle('read', { projectId: 'p2' })).toMatchObject({
    state: {
      projectId: null,
      recoveryTarget: { projectId: 'p1', runId: 'r1' },
      previousConnection: { deviceLabel: 'Pixel 9' },
    },
  });
});

test('tells which fields and which request failed, the latter to the owner alone', async () => {
  const { guard, start, steer, world } = createApplication();
  start.mockRejectedValueOnce(new DiscoveryContractError('INPUT_INVALID', ['secretField', 'projectId']));
  expect(await guard.handle('start', startRequest)).toEqual({
    success: false,
    error: { code: 'INPUT_INVALID', paths: ['projectId'] },
  });
  start.mockRejectedValueOnce(new TypeError('x is undefined'));
  expect(await guard.handle('start', startRequest)).toEqual(refused('INTERNAL_ERROR'));

  const diagnostic = { endpoint: '/api/projects/:id' } as DiagnosticError['diagnostic'];
  Object.assign(world, { state: running });
  steer.mockRejectedValue(new DiagnosticError('LEASE_LOST', [], diagnostic));
  expect(await guard.handle('cancel', cancelRequest)).toEqual({
    success: false,
    error: { code: 'LEASE_LOST', diagnostic },
  });
  steer.mockImplementation(async () => {
    world.userId = 'bob';
    throw new DiagnosticError('LEASE_LOST', [], diagnostic);
  });
  expect(await guard.handle('cancel', cancelRequest)).toEqual(refused('LEASE_LOST'));
});
