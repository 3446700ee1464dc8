import { DiscoveryContractError } from '../../../shared/contracts/discovery-contract-error.ts';
import type { OutboxStatusQuery, OutboxStatusReply } from '../../../shared/contracts/outbox-status.ts';
import type {
  AndroidHelperBaselines,
  AndroidSessionPreparation,
  AutomationEngine,
  DeviceBridge,
  VirtualDeviceSetup,
  VirtualDevices,
} from './device-ports.ts';
import {
  type DiscoveryController,
  type DiscoveryOwnerJournal,
  type DiscoveryPreviewStore,
  idleDiscoveryState,
} from './discovery-ports.ts';
import type { LocalApprovalService, WebCredentialService, WebRunService } from './web-run-ports.ts';
import type { DesignCapture, InspectorSessions, JobWorker } from './worker-ports.ts';

/**
 * Stands where this build has no engine. Nothing of it runs, so whoever stops it or looks at it is told the
 * truth; whoever wants work done is refused, with the code that pages know for it.
 */
function absent<Engine extends object>(refusal: string | Error, truths: Partial<Engine> = {}): Engine {
  return new Proxy(truths, {
    get: (known, name) => (name in known ? Reflect.get(known, name) : refuse(refusal)),
  }) as Engine;
}

function refuse(refusal: string | Error): () => never {
  return () => {
    throw typeof refusal === 'string' ? new Error(refusal) : refusal;
  };
}

const nothing = () => {};

const noWebRun = {
  status: 'IDLE',
  projectId: null,
  runId: null,
  errorCode: null,
  cleanupConfirmed: true,
} as const;

export const absentEngines = {
  deviceBridge: absent<DeviceBridge>('DEVICES_UNAVAILABLE', {
    initializeRunner: nothing,
    stopRunner: nothing,
    emergencyStop: () => ({ success: true, timestamp: Date.now() }),
    onLogout: nothing,
    cancelActiveRun: () => ({ cancelled: false, message: '' }),
    listDevices: async () => [],
    getDeviceSessionStates: async () => [],
    getDiagnostics: async () => ({
      nodeVersion: process.version,
      platform: process.platform,
      adbAvailable: false,
      appiumRunning: false,
      devicesConnectedCount: 0,
      inventoryErrors: [
        { platform: 'android', code: 'UNAVAILABLE' },
        { platform: 'ios', code: 'UNAVAILABLE' },
      ],
      agentStatus: 'idle',
    }),
  }),
  createAutomationEngine: () =>
    absent<AutomationEngine>('SETUP_FAILED', { driverInstalled: async () => false, stop: nothing }),
  setAndroidSessionPreparation: nothing as (preparation: AndroidSessionPreparation) => void,
  androidHelperBaselines: absent<AndroidHelperBaselines>('STORAGE_UNAVAILABLE'),
  virtualDevices: absent<VirtualDevices>('SDK_UNAVAILABLE', {
    list: async () => ({ devices: [], unavailable: ['android', 'ios'] }),
  }),
  virtualDeviceSetup: absent<VirtualDeviceSetup>('TOOLS_UNAVAILABLE', {
    state: { phase: 'IDLE', platform: null, progress: null, license: null, licenseId: null, error: null },
    cancel: nothing,
  }),

  jobWorker: absent<JobWorker>('WORKER_UNAVAILABLE', {
    getState: () => ({ status: 'stopped' }),
    pause: nothing,
    stop: async () => ({ hadExecution: false, stopped: true }),
  }),
  readLocalOutboxSummary: async ({ userId, serverUrl }: OutboxStatusQuery): Promise<OutboxStatusReply> => ({
    status: 'unavailable',
    scope: { userId, serverUrl },
  }),
  inspectorSessions: absent<InspectorSessions>('INSPECTOR_UNAVAILABLE', { close: async () => {} }),
  captureInspectorScreen: refuse('INSPECTOR_UNAVAILABLE'),
  designCapture: absent<DesignCapture>('ENGINE_UNAVAILABLE', {
    start: async () => ({ success: false, code: 'ENGINE_UNAVAILABLE' }),
    readFrame: async () => null,
    snapshot: async () => ({ success: false, code: 'ENDED' }),
    stop: async () => {},
    stopAll: async () => {},
  }),

  discoveryController: absent<DiscoveryController>(new DiscoveryContractError('PROTOCOL_UNSUPPORTED'), {
    isBusy: () => false,
    getState: () => idleDiscoveryState,
    getRecoveryOwner: () => null,
    invalidate: nothing,
  }),
  createDiscoveryUserControl: refuse(new DiscoveryContractError('PROTOCOL_UNSUPPORTED')),
  discoveryPreviewStore: absent<DiscoveryPreviewStore>('PROTOCOL_UNSUPPORTED', { clear: nothing }),
  discoveryOwnerJournal: absent<DiscoveryOwnerJournal>('STORAGE_UNAVAILABLE', { retryCleanup: nothing }),

  webRunService: absent<WebRunService>('START_FAILED', {
    start: async () => ({ ok: false, errorCode: 'BROWSER_UNAVAILABLE' }),
    stop: async () => noWebRun,
    state: () => noWebRun,
    recover: async () => noWebRun,
    selectProject: nothing,
    hasPending: () => false,
    setConfirmation: nothing,
  }),
  webCredentialService: absent<WebCredentialService>('STORAGE_UNAVAILABLE', { clear: nothing }),
  localApprovalService: absent<LocalApprovalService>('STORAGE_UNAVAILABLE'),
};
