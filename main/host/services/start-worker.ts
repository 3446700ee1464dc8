import { WorkerStartRequest, type WorkerState } from '../../../shared/contracts/mobile-runs/worker-state.ts';
import type { DeviceUse } from '../../core/activity/device-use.ts';
import type { AutomationConsentService } from '../../core/consent/automation-consent-service.ts';
import type { WorkerConsent } from '../../core/consent/worker-consent.ts';
import type { JobWorkerLoop } from '../../devices/runs/worker/job-worker-loop.ts';

type WorkerStartOptions = {
  deviceUse: DeviceUse;
  jobWorker: Pick<JobWorkerLoop, 'start'>;
  consentService: Pick<AutomationConsentService, 'consume'>;
  workerConsent: WorkerConsent;
};

/** Starts the job worker on a device for which the user has just given his consent. */
export async function startWorker(
  { deviceUse, jobWorker, consentService, workerConsent }: WorkerStartOptions,
  request: WorkerStartRequest,
): Promise<WorkerState> {
  const { consentTicket, ...selection } = WorkerStartRequest.parse(request);
  const assertFree = () => {
    if (deviceUse.isRefused('worker')) throw new Error('WORKER_BUSY');
  };
  assertFree();
  const grant = await consentService.consume(consentTicket, { ...selection, purpose: 'worker' });
  // Somebody else may have taken a device while the ticket was checked.
  assertFree();
  const state = jobWorker.start(selection);
  workerConsent.give(grant);
  return state;
}
