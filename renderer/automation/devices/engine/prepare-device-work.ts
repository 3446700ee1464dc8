import { AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import type { DeviceInfo } from '../../../../shared/contracts/devices/device-info.ts';
import type { MobilePlatform } from '../../../../shared/contracts/primitives.ts';
import { agentBridge } from '../../../core/data/computer/agent-bridge.ts';
import { automationEngineBridge } from '../../../core/data/computer/automation-engine-bridge.ts';

export type DevicePreparation = {
  /** Asks the user to install the engine; answers whether it is installed now. */
  installEngine: (device: DeviceInfo) => Promise<boolean>;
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
  const isEngineThere = await startEngine(device.platform).catch(() => undefined);
  signal?.throwIfAborted();
  if (isEngineThere === undefined) return 'ENGINE_UNAVAILABLE';
  if (!isEngineThere && !(await installEngine(device))) return 'declined';
  signal?.throwIfAborted();

  const agent = await agentBridge.ensureProject(projectId).catch(() => undefined);
  signal?.throwIfAborted();
  return agent?.status === 'registered' && agent.projectIds.includes(projectId) ? 'ready' : 'BUSY';
}

/** Answers false when the engine isn't installed: only the user may decide to install it. */
export async function startEngine(platform: MobilePlatform): Promise<boolean> {
  try {
    await automationEngineBridge.prepare({ platform, allowInstall: false });
    return true;
  } catch (error) {
    if (error instanceof AppiumSetupError && error.code === 'INSTALL_REQUIRED') return false;
    throw error;
  }
}
