import { join } from 'node:path';
import type { DeviceInfo } from '../../shared/contracts/devices/device-info.ts';
import type { OutboxStatusQuery } from '../../shared/contracts/mobile-runs/outbox-status.ts';
import type { AgentRegistry } from '../core/agent/agent-registry.ts';
import type { DesktopAuth } from '../core/auth/desktop-auth.ts';
import { createAssertWorkerConsent } from '../core/consent/assert-worker-consent.ts';
import type { WorkerConsent } from '../core/consent/worker-consent.ts';
import { type CreateInspectorOptions, createInspector } from './inspector/create-inspector.ts';
import { removeOutboxes } from './runs/outbox/outbox-files.ts';
import type { OutboxIdentity } from './runs/outbox/outbox-identity.ts';
import { hasUnsentResults } from './runs/outbox-summary/has-unsent-results.ts';
import { OutboxActivity } from './runs/outbox-summary/outbox-activity.ts';
import { readLocalOutboxSummary } from './runs/outbox-summary/read-local-outbox-summary.ts';
import { ClaimMemory } from './runs/worker/claim-memory.ts';
import { JobWorkerLoop } from './runs/worker/job-worker-loop.ts';
import { runWorkerCycle, type WorkerCycleOptions } from './runs/worker/run-worker-cycle.ts';

type MobileRunEngineOptions = CreateInspectorOptions &
  Omit<WorkerCycleOptions, 'outboxFolder' | 'outboxActivity' | 'claimMemory' | 'assertConsent'> & {
    userData: string;
    auth: Pick<DesktopAuth, 'getLocalIdentity'>;
    agentRegistry: Pick<AgentRegistry, 'stopExecution'>;
    workerConsent: WorkerConsent;
  };

/** Runs mobile tests and captures screens of the devices that they run on. */
export function createMobileRunEngine(options: MobileRunEngineOptions) {
  const { agentRegistry, auth, userData, workerConsent } = options;
  const outboxFolder = join(userData, 'mobile-outbox');
  const outboxActivity = new OutboxActivity();
  const claimMemory = new ClaimMemory();

  const jobWorker = new JobWorkerLoop({
    runCycle: (selection, onClaim, signal) =>
      runWorkerCycle(
        { ...options, outboxFolder, outboxActivity, claimMemory, assertConsent },
        selection,
        onClaim,
        signal,
      ),
    stopExecution: (stop) => agentRegistry.stopExecution(stop),
  });
  const assertConsent = createAssertWorkerConsent({ jobWorker, workerConsent });
  const outboxContext = {
    directory: outboxFolder,
    identity: () => auth.getLocalIdentity(),
    activity: outboxActivity,
  };

  return {
    jobWorker,
    /** Hears of a virtual device that has just started. */
    noteVirtualDevice: (id: string, { deviceId }: DeviceInfo) =>
      jobWorker.checkDevice((selection) => {
        const chosen = claimMemory.emulators.get(selection);
        return selection.deviceId === deviceId && chosen !== undefined && id !== `android:${chosen}`;
      }),
    readLocalOutboxSummary: (query: OutboxStatusQuery) => readLocalOutboxSummary(outboxContext, query),
    hasUnsentResults: (agent: OutboxIdentity) => hasUnsentResults(outboxFolder, agent, outboxActivity),
    removeOutboxes: (agent: OutboxIdentity) => removeOutboxes(outboxFolder, agent),
    ...createInspector(options),
  };
}
