import type { AgentRegistration, AgentState } from '../../../shared/contracts/channels/agent-state.ts';
import type { WorkerStartRequest, WorkerState } from '../../../shared/contracts/mobile-runs/worker-state.ts';
import type { DeviceUse } from '../../core/activity/device-use.ts';
import type { ExecutionStop, StopOptions } from '../../core/agent/agent-executions.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import { settleAll } from '../../core/cancellation/settle-all.ts';
import type { AutomationConsentService } from '../../core/consent/automation-consent-service.ts';
import type { WorkerConsent } from '../../core/consent/worker-consent.ts';
import type { EndedSession } from '../../core/session/ended-session.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { DesignCaptureService } from '../../devices/design-capture/design-capture-service.ts';
import type { JobWorkerLoop } from '../../devices/runs/worker/job-worker-loop.ts';
import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';
import type { DiscoveryPreviewStore } from '../../discovery/preview/preview-store.ts';
import { ensureProject } from './ensure-project.ts';
import { startWorker } from './start-worker.ts';

type DesktopServicesOptions = {
  deviceUse: DeviceUse;
  deviceBridge: Pick<DeviceBridge, 'listDevices'>;
  discoveryController: DiscoveryController;
  discoveryPreviewStore: DiscoveryPreviewStore;
  agentRegistry: AgentRegistry;
  ensureAgentProject: (projectId: string) => Promise<AgentState>;
  consentService: AutomationConsentService;
  workerConsent: WorkerConsent;
  jobWorker: JobWorkerLoop;
  designCapture: DesignCaptureService;
};

/** What concerns several of the engines that use devices in the agent's name; the rest is asked of each itself. */
export function createDesktopServices(options: DesktopServicesOptions) {
  const { agentRegistry, consentService, designCapture, deviceUse } = options;
  const { discoveryController, discoveryPreviewStore, jobWorker, workerConsent } = options;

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
    invalidateDiscovery,

    getWorkerState(): WorkerState {
      const state = jobWorker.getState();
      if (deviceUse.isCapturing) return { ...state, blockedReason: 'DEVICE_BUSY_INSPECTING' };
      if (discoveryController.usesDevice()) return { ...state, blockedReason: 'DISCOVERY_ACTIVE' };
      return state;
    },
    startWorker: (request: WorkerStartRequest) => startWorker(options, request),
    /** Leaves alone what runs beside it: a web test, or an exploration whose end waits for the service. */
    stopWorker(): void {
      dropConsent();
      jobWorker.stopAlone();
    },
    /** Ends all that works in the agent's name. */
    async stopExecution(stop: StopOptions = {}): Promise<ExecutionStop> {
      // Whatever is slow to end, or cannot be ended, must not keep the worker running.
      const others = settleAll(invalidateDiscovery, () => designCapture.stopAll(), dropConsent);
      const { hadExecution, stopped } = await jobWorker.stop(stop);
      return { hadExecution, stopped: stopped && (await others).length === 0 };
    },

    ensureProject: (projectId: string) => ensureProject(options, projectId),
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

export type DesktopServices = ReturnType<typeof createDesktopServices>;
