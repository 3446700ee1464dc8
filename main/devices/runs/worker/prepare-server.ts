import { type AppiumSetupCode, AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { raceAbort } from '../../../core/cancellation/race-abort.ts';
import { readServerStatus } from '../../connected/read-server-status.ts';
import type { AutomationEngine } from '../../engine/automation-engine.ts';
import { blocked, type WorkerCycleResult, waitingFor } from './worker-cycle-result.ts';

const statusLimitMs = 1000;
/** After these another try may succeed: a server that hung, for instance, has been ended by then. */
const passingCodes: readonly AppiumSetupCode[] = ['BUSY', 'PORT_IN_USE', 'SETUP_TIMEOUT', 'START_FAILED'];

export type ServerAccess = {
  /** The local automation server's address. */
  automationServer: string;
  currentEngine: () => Pick<AutomationEngine, 'ensure' | 'hasOwnServer'>;
};

/** Starts the automation server again if it is gone. Returns what keeps it from taking sessions. */
export async function prepareServer(
  { automationServer, currentEngine }: ServerAccess,
  platform: MobilePlatform,
  signal: AbortSignal,
): Promise<WorkerCycleResult | undefined> {
  const server = await readServerStatus(automationServer, { timeoutMs: statusLimitMs, signal });
  if (server.isReady) return undefined;
  try {
    await raceAbort(signal, () => currentEngine().ensure(platform, false));
    return undefined;
  } catch (error) {
    signal.throwIfAborted();
    const mayPass = error instanceof AppiumSetupError && passingCodes.includes(error.code);
    return mayPass ? waitingFor('APPIUM_UNAVAILABLE') : blocked('APPIUM_UNAVAILABLE');
  }
}
