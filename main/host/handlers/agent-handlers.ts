/*
 * Answers the page's requests about the agent, the worker and the consent to automation, and
 * leaves the work itself to the services. What is added here is order and refusal. Operations that
 * change the agent take their turn in the shared queue, and those that need a settled session fail
 * if a login is under way by then. Starting the worker and asking for consent do not queue: they
 * are refused at once while `activity` is busy.
 */
import type { HostActivity } from '../../core/activity/host-activity.ts';
import type { EnqueueOperation } from '../../core/activity/operation-queue.ts';
import type { AgentRegistry } from '../../core/agent/agent-registry.ts';
import { settleAll } from '../../core/cancellation/settle-all.ts';
import type { AutomationConsentService } from '../../core/consent/automation-consent-service.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { createMobileRunEngine } from '../../devices/mobile-run-engine.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import { endUserRuns } from '../lifecycle/stop-runs.ts';
import type { DesktopServices } from '../services/desktop-services.ts';
import type { Handlers } from './handler.ts';

type AgentHandlersOptions = {
  activity: HostActivity;
  enqueue: EnqueueOperation;
  agentRegistry: Pick<AgentRegistry, 'getState'>;
  consentService: Pick<AutomationConsentService, 'request'>;
  desktopServices: DesktopServices;
  readLocalOutboxSummary: ReturnType<typeof createMobileRunEngine>['readLocalOutboxSummary'];
  webRunService: Pick<WebRunService, 'stop'>;
  deviceBridge: Pick<DeviceBridge, 'onLogout'>;
};

export function createAgentHandlers({
  activity,
  enqueue,
  agentRegistry,
  consentService,
  desktopServices,
  readLocalOutboxSummary,
  webRunService,
  deviceBridge,
}: AgentHandlersOptions): Handlers<'agent' | 'worker' | 'automation'> {
  /** Waits for its turn first: a login may begin while the operation stands in line. */
  function enqueueOutsideLogin<Result>(operation: () => Promise<Result>): Promise<Result> {
    return enqueue(() => {
      if (activity.loginInProgress) throw new Error('LOGIN_REQUIRED');
      return operation();
    });
  }

  return {
    'agent:get-state': () => agentRegistry.getState(),
    'agent:ensure-project': (projectId) =>
      enqueueOutsideLogin(() => desktopServices.ensureProject(projectId)),
    'agent:register': (request) => enqueueOutsideLogin(() => desktopServices.register(request)),
    'agent:rotate': () =>
      enqueueOutsideLogin(async () => {
        // Web runs are stopped before the agent they may be using is renewed. `settleAll` waits
        // for the stop but lets a failed one pass, so a run that cannot be ended does not block
        // the renewal.
        await settleAll(() => webRunService.stop());
        return desktopServices.rotate();
      }),
    'agent:disconnect': () =>
      enqueue(async () => {
        // Queued without the login check, so a login under way does not refuse it. The runs end
        // before the agent goes, and a web run that cannot be stopped does not keep the agent from
        // being given up.
        await endUserRuns({ webRunService, deviceBridge });
        return desktopServices.disconnect();
      }),

    'worker:start': async (request) => {
      if (activity.isBusy) throw new Error('WORKER_UNAVAILABLE');
      return desktopServices.startWorker(request);
    },
    'worker:stop': () => {
      desktopServices.stopWorker();
      // Nothing is awaited in between, so the page gets the state right after the stop was asked
      // for.
      return desktopServices.getWorkerState();
    },
    'worker:get-state': () => desktopServices.getWorkerState(),
    'worker:get-outbox-summary': (query) =>
      activity.isBusy ? { status: 'session_changed' } : readLocalOutboxSummary(query),

    'automation:request-consent': (request) => {
      // This handler is not `async`, so it throws directly; the `async` listener in
      // `handleTrusted` turns that into a rejected answer.
      if (activity.isBusy) throw new Error('AUTOMATION_CONSENT_REQUIRED');
      return consentService.request(request);
    },
  };
}
