import {
  isDeviceReplaced,
  type WorkerStartRequest,
  type WorkerState,
} from '../../../../shared/contracts/mobile-runs/worker-state.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { askAutomationConsent } from './ask-automation-consent.ts';

export type WorkerDevice = Pick<WorkerStartRequest, 'deviceId' | 'platform'>;

const holdsDevices = new Set<WorkerState['blockedReason']>(['DEVICE_BUSY_INSPECTING', 'DISCOVERY_ACTIVE']);

const getState = (): Promise<WorkerState> => getDesktopBridge().getWorkerState();

/** Fails while anything uses a device of this computer, so that nobody is asked to allow work that cannot begin. */
async function assertDevicesFree(): Promise<void> {
  const { status, blockedReason } = await getState();
  const isWorking = ['polling', 'running', 'stopping'].includes(status);
  if (isWorking || holdsDevices.has(blockedReason)) throw new Error('WORKER_BUSY');
}

/**
 * Makes sure that the worker can serve the device: null when it already does, else what `start` needs. The main
 * process checks this again; the check here spares the user a useless question.
 */
async function prepareStart(device: WorkerDevice): Promise<WorkerStartRequest | null> {
  const state = await getState();
  if (holdsDevices.has(state.blockedReason)) throw new Error('WORKER_BUSY');
  if (['polling', 'running', 'stopping'].includes(state.status)) {
    const isServed = state.deviceId === device.deviceId && state.platform === device.platform;
    const isReplaced = isDeviceReplaced(state);
    if (isServed && !isReplaced && state.status !== 'stopping') return null;
    // The tests that wait for the emulator before it then run on this one, too.
    if (!isServed || !isReplaced) throw new Error('WORKER_BUSY');
  }
  return withConsent(device);
}

async function withConsent({ deviceId, platform }: WorkerDevice): Promise<WorkerStartRequest> {
  const consentTicket = await askAutomationConsent({ deviceId, platform, purpose: 'worker' });
  return { deviceId, platform, consentTicket };
}

/** Steers the worker that executes the queued mobile runs on one device of this computer. */
export const desktopWorkerClient = {
  assertDevicesFree,
  prepareStart,
  getState,
  /** Asks for the user's consent first when the request carries no ticket. */
  start: async (request: WorkerDevice & Partial<WorkerStartRequest>): Promise<WorkerState> => {
    const { deviceId, platform, consentTicket } = request;
    const allowed = consentTicket ? { deviceId, platform, consentTicket } : await withConsent(request);
    return getDesktopBridge().startWorker(allowed);
  },
  stop: (): Promise<WorkerState> => getDesktopBridge().stopWorker(),
};
