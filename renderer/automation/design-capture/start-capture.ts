import { AppiumSetupError } from '../../../shared/contracts/devices/appium-setup.ts';
import type { DesignCaptureSession } from '../../../shared/contracts/devices/design-capture.ts';
import type { DeviceInfo } from '../../../shared/contracts/devices/device-info.ts';
import type { DiscoveryPlatform } from '../../../shared/contracts/discovery/discovery-codes.ts';
import { agentBridge } from '../../core/native-ports/devices/agent-bridge.ts';
import {
  AutomationConsentCancelledError,
  askAutomationConsent,
} from '../../core/native-ports/devices/automation-consent.ts';
import { automationEngineBridge } from '../../core/native-ports/devices/automation-engine-bridge.ts';
import { designCaptureBridge } from '../../core/native-ports/devices/design-capture-bridge.ts';
import { DesignCaptureClientError } from '../../core/native-ports/devices/design-capture-error.ts';

export type CaptureChoice = {
  projectId: string;
  platform: DiscoveryPlatform;
  device: DeviceInfo;
  /** The project's app on that platform, if it has one. */
  appId: string | null;
};

type Options = {
  /** Has the user install the engine; answers whether it is there now. */
  installEngine: (device: DeviceInfo) => Promise<boolean>;
  /** Fires when nobody waits for the app any more. */
  signal: AbortSignal;
};

/** Opens the project's app on a device. Answers nothing when the user has been asked for something and said no. */
export async function startCapture(
  { projectId, platform, device, appId }: CaptureChoice,
  { installEngine, signal }: Options,
): Promise<DesignCaptureSession | null> {
  if (!appId) throw new DesignCaptureClientError('TARGET_MISSING');
  const isEngineReady = await prepareEngine(device);
  signal.throwIfAborted();
  if (!isEngineReady && !(await installEngine(device))) return null;
  signal.throwIfAborted();

  if (!(await isServed(projectId))) throw new DesignCaptureClientError('BUSY');
  signal.throwIfAborted();

  const consentTicket = await askConsent({ projectId, device, appId });
  signal.throwIfAborted();
  if (!consentTicket) return null;

  const { deviceId } = device;
  const reply = await designCaptureBridge.start({ projectId, platform, deviceId, consentTicket });
  if (!reply.success) {
    throw new DesignCaptureClientError(reply.code, reply.sessionCleanupConfirmed === false);
  }
  if (signal.aborted) stopCapture(reply.session);
  signal.throwIfAborted();
  return reply.session;
}

/** Where this fails, the main process ends the session by itself once nobody reads its pictures. */
export function stopCapture({ sessionId }: DesignCaptureSession): void {
  designCaptureBridge.stop(sessionId).catch(() => {});
}

/** Answers false when the engine has to be installed first, which only the user may decide. */
async function prepareEngine({ platform }: DeviceInfo): Promise<boolean> {
  try {
    await automationEngineBridge.prepare({ platform, allowInstall: false });
    return true;
  } catch (error) {
    if (error instanceof AppiumSetupError && error.code === 'INSTALL_REQUIRED') return false;
    throw new DesignCaptureClientError('ENGINE_UNAVAILABLE');
  }
}

async function isServed(projectId: string): Promise<boolean> {
  const agent = await agentBridge.ensureProject(projectId).catch(() => undefined);
  return agent?.status === 'registered' && agent.projectIds.includes(projectId);
}

type Asked = { projectId: string; device: DeviceInfo; appId: string };

async function askConsent({ device: { deviceId, platform }, ...app }: Asked): Promise<string | null> {
  try {
    return await askAutomationConsent({ deviceId, platform, purpose: 'design-capture', ...app });
  } catch (error) {
    if (error instanceof AutomationConsentCancelledError) return null;
    throw error;
  }
}
