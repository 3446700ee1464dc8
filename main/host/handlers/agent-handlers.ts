import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { EnqueueOperation } from '../../core/activity/operation-queue.ts';
import type { AgentStores } from '../../core/agent/agent-stores.ts';
import { removeLostAgent } from '../../core/agent/remove-lost-agent.ts';
import type { DeviceBridge } from '../../core/ports/device-ports.ts';
import type { WebRunService } from '../../core/ports/web-run-ports.ts';
import { settleAll } from '../lifecycle/settle-all.ts';
import { endUserRuns } from '../lifecycle/stop-runs.ts';
import type { DeviceServices } from '../services/device-services.ts';
import type { Handlers } from './handler.ts';

type AgentHandlersOptions = {
  activity: HostActivity;
  enqueue: EnqueueOperation;
  deviceServices: DeviceServices;
  webRunService: Pick<WebRunService, 'stop'>;
  deviceBridge: Pick<DeviceBridge, 'onLogout'>;
  agentStores: AgentStores;
};

export function createAgentHandlers({
  activity,
  enqueue,
  deviceServices,
  webRunService,
  deviceBridge,
  agentStores,
}: AgentHandlersOptions): Handlers<'agent' | 'worker' | 'automation'> {
  /** Waits for its turn first: a login may begin while the operation stands in line. */
  function enqueueOutsideLogin<Result>(operation: () => Promise<Result>): Promise<Result> {
    return enqueue(() => {
      if (activity.loginInProgress) throw new Error('LOGIN_REQUIRED');
      return operation();
    });
  }

  return {
    'agent:get-state': () => deviceServices.getState(),
    'agent:ensure-project': (projectId) => enqueueOutsideLogin(() => deviceServices.ensureProject(projectId)),
    'agent:register': (request) => enqueueOutsideLogin(() => deviceServices.register(request)),
    'agent:rotate': () =>
      enqueueOutsideLogin(async () => {
        await settleAll(() => webRunService.stop());
        return deviceServices.rotate();
      }),
    'agent:disconnect': () =>
      enqueue(async () => {
        await endUserRuns({ webRunService, deviceBridge });
        const agent = await deviceServices.disconnect();
        // Somebody who asks for it by hand gets rid of an agent that is damaged, too.
        const isUnreadable = agent.status === 'error' && agent.error === 'LOCAL_STORAGE_FAILED';
        return isUnreadable && removeLostAgent(agentStores)
          ? { ...agent, error: 'REVOCATION_UNCONFIRMED' }
          : agent;
      }),

    'worker:start': async (request) => {
      if (activity.isBusy) throw new Error('WORKER_UNAVAILABLE');
      return deviceServices.startWorker(request);
    },
    'worker:stop': async () => {
      await deviceServices.stopExecution();
      return deviceServices.getWorkerState();
    },
    'worker:get-state': () => deviceServices.getWorkerState(),
    'worker:get-outbox-summary': (query) =>
      activity.isBusy ? { status: 'session_changed' } : deviceServices.getLocalOutboxSummary(query),

    'automation:request-consent': (request) => {
      if (activity.isBusy) throw new Error('AUTOMATION_CONSENT_REQUIRED');
      return deviceServices.requestAutomationConsent(request);
    },
  };
}
