import { DiscoveryContractError } from '../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { WebRunState } from '../../../shared/contracts/web-runs/web-run-state.ts';
import type {
  AndroidHelperBaselines,
  AndroidSessionPreparation,
  AutomationEngine,
  DeviceBridge,
  VirtualDeviceSetup,
  VirtualDevices,
} from './device-ports.ts';
import {
  type CreateDiscoveryUserControl,
  type DiscoveryController,
  type DiscoveryOwnerJournal,
  type DiscoveryPreviewStore,
  idleDiscoveryState,
} from './discovery-ports.ts';
import type { LocalApprovalService, WebCredentialService, WebRunService } from './web-run-ports.ts';
import type {
  CaptureInspectorScreen,
  DesignCapture,
  InspectorSessions,
  JobWorker,
  ReadLocalOutboxSummary,
} from './worker-ports.ts';

/*
 * Stands where this build has no engine. Nothing of it runs, so whoever stops it or looks at it is told the
 * truth; whoever wants work done is refused, with the code that pages know for it.
 */

function refuse(code: string) {
  return async (): Promise<never> => {
    throw new Error(code);
  };
}

async function refuseDiscovery(): Promise<never> {
  throw new DiscoveryContractError('PROTOCOL_UNSUPPORTED');
}

const nothing = () => {};

const deviceBridge: DeviceBridge = {
  initializeRunner: nothing,
  stopRunner: nothing,
  emergencyStop: () => ({ success: true, timestamp: Date.now() }),
  onLogout: nothing,
  cancelActiveRun: () => ({ cancelled: false, message: '현재 진행 중인 실행 작업이 없습니다.' }),
  listDevices: async () => [],
  listAndroidDevices: async () => [],
  getDeviceSessionStates: async () => [],
  getAndroidAutomationHelpers: refuse('DEVICES_UNAVAILABLE'),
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
};

const automationEngine: AutomationEngine = {
  ensure: refuse('SETUP_FAILED'),
  driverInstalled: async () => false,
  stop: nothing,
};

const androidHelperBaselines: AndroidHelperBaselines = {
  prepare: refuse('STORAGE_UNAVAILABLE'),
  cleanup: async () => ({ ok: false, code: 'STORAGE_UNAVAILABLE' }),
};

const virtualDevices: VirtualDevices = {
  list: async () => ({ devices: [], unavailable: ['android', 'ios'] }),
  start: refuse('SDK_UNAVAILABLE'),
  openAppStore: refuse('SDK_UNAVAILABLE'),
};

const virtualDeviceSetup: VirtualDeviceSetup = {
  state: { phase: 'IDLE', platform: null, progress: null, license: null, licenseId: null, error: null },
  start: () => {
    throw new Error('TOOLS_UNAVAILABLE');
  },
  answer: nothing,
  cancel: nothing,
};

const jobWorker: JobWorker = {
  getState: () => ({ status: 'stopped' }),
  start: () => {
    throw new Error('WORKER_UNAVAILABLE');
  },
  pause: nothing,
  stop: async () => ({ hadExecution: false, stopped: true }),
};

const readLocalOutboxSummary: ReadLocalOutboxSummary = async ({ userId, serverUrl }) => ({
  status: 'unavailable',
  scope: { userId, serverUrl },
});

const inspectorSessions: InspectorSessions = {
  open: refuse('INSPECTOR_UNAVAILABLE'),
  validate: refuse('INSPECTOR_UNAVAILABLE'),
  save: refuse('INSPECTOR_UNAVAILABLE'),
  registerMapping: refuse('INSPECTOR_UNAVAILABLE'),
  close: async () => {},
};

const captureInspectorScreen: CaptureInspectorScreen = refuse('INSPECTOR_UNAVAILABLE');

const designCapture: DesignCapture = {
  start: async () => ({ success: false, code: 'ENGINE_UNAVAILABLE' }),
  readFrame: async () => null,
  snapshot: async () => ({ success: false, code: 'ENDED' }),
  stop: async () => {},
  stopAll: async () => {},
};

const discoveryController: DiscoveryController = {
  isBusy: () => false,
  getState: () => idleDiscoveryState,
  getRecoveryOwner: () => null,
  reconcileRecovery: refuseDiscovery,
  start: refuseDiscovery,
  resumeWaiting: refuseDiscovery,
  resumeExploration: refuseDiscovery,
  resumeAssets: refuseDiscovery,
  cancel: refuseDiscovery,
  answer: refuseDiscovery,
  invalidate: nothing,
};

const createDiscoveryUserControl: CreateDiscoveryUserControl = () => ({
  readRun: refuseDiscovery,
  dispose: nothing,
});

const discoveryPreviewStore: DiscoveryPreviewStore = {
  read: () => ({ success: false, error: { code: 'PROTOCOL_UNSUPPORTED' } }),
  clear: nothing,
};

const discoveryOwnerJournal: DiscoveryOwnerJournal = { retryCleanup: nothing };

const noWebRun: WebRunState = {
  status: 'IDLE',
  projectId: null,
  runId: null,
  errorCode: null,
  cleanupConfirmed: true,
};

const webRunService: WebRunService = {
  start: async () => ({ ok: false, errorCode: 'BROWSER_UNAVAILABLE' }),
  stop: async () => noWebRun,
  state: () => noWebRun,
  recover: async () => noWebRun,
  selectProject: nothing,
  hasPending: () => false,
  setConfirmation: nothing,
};

const webCredentialService: WebCredentialService = {
  register: refuse('STORAGE_UNAVAILABLE'),
  list: refuse('STORAGE_UNAVAILABLE'),
  remove: refuse('STORAGE_UNAVAILABLE'),
  clear: nothing,
};

const localApprovalService: LocalApprovalService = {
  list: refuse('STORAGE_UNAVAILABLE'),
  revoke: refuse('STORAGE_UNAVAILABLE'),
};

export const absentEngines = {
  deviceBridge,
  createAutomationEngine: () => automationEngine,
  setAndroidSessionPreparation: nothing as (preparation: AndroidSessionPreparation) => void,
  androidHelperBaselines,
  virtualDevices,
  virtualDeviceSetup,
  jobWorker,
  readLocalOutboxSummary,
  inspectorSessions,
  captureInspectorScreen,
  designCapture,
  discoveryController,
  createDiscoveryUserControl,
  discoveryPreviewStore,
  discoveryOwnerJournal,
  webRunService,
  webCredentialService,
  localApprovalService,
};
