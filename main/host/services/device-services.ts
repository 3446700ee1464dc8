import type { AgentRegistration, AgentState } from '../../../shared/contracts/channels/agent-state.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type {
  InspectorOpenRequest,
  InspectorSaveRequest,
} from '../../../shared/contracts/devices/inspector.ts';
import type { WorkerStartRequest, WorkerState } from '../../../shared/contracts/mobile-runs/worker-state.ts';
import type { DeviceUse } from '../../core/activity/device-use.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import type { AutomationConsentService } from '../../core/consent/automation-consent-service.ts';
import type { WorkerConsent } from '../../core/consent/worker-consent.ts';
import type { ConsumeInspectorConsent } from '../../core/ports/consent-ports.ts';
import type { DeviceBridge } from '../../core/ports/device-ports.ts';
import type {
  DiscoveryController,
  DiscoveryOwnerJournal,
  DiscoveryPreviewStore,
} from '../../core/ports/discovery-ports.ts';
import type {
  CaptureInspectorScreen,
  DesignCapture,
  ExecutionStop,
  InspectorSessions,
  JobWorker,
  ReadLocalOutboxSummary,
  StopOptions,
} from '../../core/ports/worker-ports.ts';
import type { EndedSession } from '../../core/session/ended-session.ts';
import { settleAll } from '../lifecycle/settle-all.ts';
import { ensureProject } from './ensure-project.ts';
import { startWorker } from './start-worker.ts';

type DeviceServicesOptions = {
  auth: Pick<DesktopAuth, 'requestApi'>;
  deviceUse: DeviceUse;
  deviceBridge: Pick<DeviceBridge, 'listDevices'>;
  discoveryController: DiscoveryController;
  discoveryPreviewStore: DiscoveryPreviewStore;
  discoveryOwnerJournal: DiscoveryOwnerJournal;
  agentRegistry: AgentRegistry;
  ensureAgentProject: (projectId: string) => Promise<AgentState>;
  consentService: AutomationConsentService;
  consumeInspectorConsent: ConsumeInspectorConsent;
  workerConsent: WorkerConsent;
  jobWorker: JobWorker;
  readLocalOutboxSummary: ReadLocalOutboxSummary;
  inspectorSessions: InspectorSessions;
  captureInspectorScreen: CaptureInspectorScreen;
  designCapture: DesignCapture;
};

/** What the pages, the start and the shutdown ask of everything that uses devices. */
export function createDeviceServices(options: DeviceServicesOptions) {
  const { agentRegistry, consentService, designCapture, deviceUse } = options;
  const { discoveryController, discoveryPreviewStore, inspectorSessions, jobWorker, workerConsent } = options;

  function invalidateDiscovery(): void {
    discoveryPreviewStore.clear();
    discoveryController.invalidate();
  }

  /** Nothing the user allowed so far outlives a stop or a change of the agent. */
  function dropConsent(): void {
    workerConsent.drop();
    consentService.clear();
  }

  /** Whatever cannot be stopped must not keep the agent from being changed or given up. */
  async function pauseForAgentChange(clearAll = false): Promise<void> {
    await settleAll(invalidateDiscovery, dropConsent, () => jobWorker.pause(clearAll));
  }

  return {
    readDiscoveryPreview: discoveryPreviewStore.read.bind(discoveryPreviewStore),
    async retryDiscoveryRetention(): Promise<void> {
      if (!discoveryController.isBusy()) await options.discoveryOwnerJournal.retryCleanup();
    },
    resumeDiscoveryWaiting: discoveryController.resumeWaiting.bind(discoveryController),
    resumeDiscoveryExploration: discoveryController.resumeExploration.bind(discoveryController),
    resumeDiscoveryAssets: discoveryController.resumeAssets.bind(discoveryController),
    startDiscovery: discoveryController.start.bind(discoveryController),
    getDiscoveryState: discoveryController.getState.bind(discoveryController),
    getDiscoveryRecoveryOwner: discoveryController.getRecoveryOwner.bind(discoveryController),
    reconcileDiscoveryRecovery: discoveryController.reconcileRecovery.bind(discoveryController),
    isDiscoveryBusy: discoveryController.isBusy.bind(discoveryController),
    cancelDiscovery: discoveryController.cancel.bind(discoveryController),
    answerDiscovery: discoveryController.answer.bind(discoveryController),
    invalidateDiscovery,

    isDeviceAutomationBusy: () => deviceUse.isRefused('automationIdle'),
    withDeviceMaintenance: deviceUse.whileMaintaining.bind(deviceUse),

    async ensureWebProject(projectId: string): Promise<AgentState> {
      if (deviceUse.isRefused('webProject')) throw new Error('WORKER_BUSY');
      return options.ensureAgentProject(projectId);
    },
    withWebExecutionCredential: agentRegistry.withExecutionCredential.bind(agentRegistry),
    ensureProject: (projectId: string) => ensureProject(options, projectId),

    requestAutomationConsent: consentService.request.bind(consentService),

    openInspector: inspectorSessions.open.bind(inspectorSessions),
    validateInspectorTarget: inspectorSessions.validate.bind(inspectorSessions),
    saveInspectorScenario: (request: InspectorSaveRequest) =>
      inspectorSessions.save(request, (scenario) =>
        options.auth.requestApi({
          path: '/api/mobile-automation/scenarios',
          method: 'POST',
          body: scenario,
        }),
      ),
    registerInspectorMapping: inspectorSessions.registerMapping.bind(inspectorSessions),
    closeInspector: inspectorSessions.close.bind(inspectorSessions),
    captureInspector: (request: InspectorOpenRequest) =>
      deviceUse.whileCapturing(async () =>
        options.captureInspectorScreen(await options.consumeInspectorConsent(request)),
      ),

    startDesignCapture: designCapture.start.bind(designCapture),
    readDesignCaptureFrame: designCapture.readFrame.bind(designCapture),
    snapshotDesignCapture: designCapture.snapshot.bind(designCapture),
    stopDesignCapture: designCapture.stop.bind(designCapture),

    getWorkerState(): WorkerState {
      const state = jobWorker.getState();
      if (deviceUse.isCapturing) return { ...state, blockedReason: 'DEVICE_BUSY_INSPECTING' };
      if (discoveryController.isBusy()) return { ...state, blockedReason: 'DISCOVERY_ACTIVE' };
      return state;
    },
    getLocalOutboxSummary: options.readLocalOutboxSummary,
    startWorker: (request: WorkerStartRequest) => startWorker(options, request),
    async stopExecution(stop: StopOptions = {}): Promise<ExecutionStop> {
      // Whatever is slow to end, or cannot be ended, must not keep the worker running.
      const others = settleAll(invalidateDiscovery, () => designCapture.stopAll(), dropConsent);
      const { hadExecution, stopped } = await jobWorker.stop(stop);
      return { hadExecution, stopped: stopped && (await others).length === 0 };
    },

    getState: agentRegistry.getState.bind(agentRegistry),
    reportDeviceInventory: (devices: DeviceInfo[]) => agentRegistry.reportDeviceInventory(devices),
    async register(request: AgentRegistration): Promise<AgentState> {
      await pauseForAgentChange();
      return agentRegistry.register(request);
    },
    async rotate(): Promise<AgentState> {
      await pauseForAgentChange();
      return agentRegistry.rotate();
    },
    async disconnect(session?: EndedSession): Promise<AgentState> {
      await settleAll(
        () => pauseForAgentChange(true),
        () => designCapture.stopAll(),
      );
      return agentRegistry.disconnect(session);
    },
  };
}

export type DeviceServices = ReturnType<typeof createDeviceServices>;
