import { type AppiumSetupCode, AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { agentBridge } from '../../../core/data/computer/agent-bridge.ts';
import { automationEngineBridge } from '../../../core/data/computer/automation-engine-bridge.ts';

export type DevicePreparation = {
  /** Asks the user to remove what keeps the engine from starting; answers whether it runs now. */
  installEngine: (device: DeviceInfo, hindrance: AppiumSetupError) => Promise<boolean>;
  /** Fires when nobody waits for the device any more. */
  signal: AbortSignal;
};

/** `declined`: the user doesn't want the engine that the work needs. */
type Readiness = 'ready' | 'declined' | 'ENGINE_UNAVAILABLE' | 'BUSY';

/**
 * Starts the automation engine and connects this computer to the project. Comes before the consent, so that nobody
 * allows work that cannot begin.
 */
export async function prepareDeviceWork(
  projectId: string,
  device: DeviceInfo,
  // Without a signal it goes on although its screen is left.
  { installEngine, signal }: Pick<DevicePreparation, 'installEngine'> & Partial<DevicePreparation>,
): Promise<Readiness> {
  const hindrance = await startEngine(device.platform).catch(() => 'ENGINE_UNAVAILABLE' as const);
  signal?.throwIfAborted();
  if (hindrance === 'ENGINE_UNAVAILABLE') return hindrance;
  if (hindrance && !(await installEngine(device, hindrance))) return 'declined';
  signal?.throwIfAborted();

  const agent = await agentBridge.ensureProject(projectId).catch(() => undefined);
  signal?.throwIfAborted();
  return agent?.status === 'registered' && agent.projectIds.includes(projectId) ? 'ready' : 'BUSY';
}

/** What only the user can put right; the dialog that installs the engine says how. */
const usersCodes: readonly AppiumSetupCode[] = [
  'INSTALL_REQUIRED',
  'NODE_REQUIRED',
  'NODE_UNSUPPORTED',
  'PORT_IN_USE',
];

/** Answers what the user has to install or to end before the engine can start, if anything. */
export async function startEngine(platform: MobilePlatform): Promise<AppiumSetupError | undefined> {
  try {
    await automationEngineBridge.prepare({ platform, allowInstall: false });
    return undefined;
  } catch (error) {
    if (error instanceof AppiumSetupError && usersCodes.includes(error.code)) return error;
    throw error;
  }
}
