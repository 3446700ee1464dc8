import type { IosSigningScope } from '../../../../shared/contracts/devices/ios-signing.ts';
import type { ExecutionCredential } from '../../../core/agent/agent-credential.ts';
import { joinSignals } from '../../../core/cancellation/cancellation.ts';
import type { LocalIdentity } from '../../../core/session/local-identity.ts';
import type { MobileSecretService } from '../../../core/vaults/mobile-secret-service.ts';
import { CaptureCollector } from '../../capture/capture-collector.ts';
import type { DeviceBridge } from '../../connected/device-bridge.ts';
import { isOwnServer } from '../../connected/is-own-server.ts';
import { freeDevice } from '../../sessions/free-device.ts';
import { proveSessionGone } from '../../sessions/prove-session-gone.ts';
import { SessionStarts } from '../../sessions/session-starts.ts';
import { readAgain } from '../../tools/read-again.ts';
import { type ReadIosSigning, resolveIosDeviceTarget } from '../../webdriver/ios-session-target.ts';
import { WebDriverClient } from '../../webdriver/webdriver-client.ts';
import { AgentWorker, type AgentWorkerOptions } from './agent-worker.ts';
import { iosDeviceUnavailable } from './passing-failure.ts';
import { prepareServer, type ServerAccess } from './prepare-server.ts';
import type { WorkerSelection } from './worker-selection.ts';

export type DeviceAccess = ServerAccess & {
  deviceBridge: Pick<DeviceBridge, 'listDevices' | 'readInstalledAndroidBuild' | 'hasAndroidApp'>;
  /** Fails once the user's consent to run tests on the device is over. */
  assertConsent: (account: LocalIdentity, selection: WorkerSelection) => void;
  mobileSecretVault: Pick<MobileSecretService, 'resolve'>;
  readIosSigning: ReadIosSigning;
};

type Work = Pick<
  AgentWorkerOptions,
  'outbox' | 'claimNote' | 'onEventTransfer' | 'onEventRefusal' | 'signal'
> & {
  credential: ExecutionCredential;
  selection: WorkerSelection;
};

/** Binds everything that a worker does on its device to the device, the account and the user's consent. */
export function openDevice(access: DeviceAccess, { credential, selection, signal, ...work }: Work) {
  const { automationServer: serverUrl, deviceBridge, mobileSecretVault, readIosSigning } = access;
  const { deviceId, platform } = selection;
  const { serverUrl: server, userId } = credential;
  const account: IosSigningScope = { serverUrl: server, userId };

  async function findIosDevice() {
    const devices = await deviceBridge.listDevices();
    const [device, ...others] = devices.filter((known) => known.deviceId === deviceId);
    const isReady = device?.platform === 'ios' && device.status === 'READY' && others.length === 0;
    if (!isReady) throw new Error(iosDeviceUnavailable);
    return device;
  }

  async function resolveIosTarget(callSignal: AbortSignal) {
    const limited = joinSignals(callSignal, signal);
    const device = await readAgain(limited, findIosDevice);
    return resolveIosDeviceTarget(device, account, limited, readIosSigning);
  }

  const sessionStarts = new SessionStarts({ serverUrl, deviceId });
  const sweep = (sweepSignal: AbortSignal) =>
    freeDevice({ serverUrl, deviceId, platform }, sessionStarts, sweepSignal);
  const driver = new WebDriverClient({
    serverUrl,
    platform,
    deviceId,
    transport: sessionStarts.transport,
    resolveIosTarget,
  });

  const worker = new AgentWorker({
    ...work,
    credential,
    driver,
    signal,
    async captureScreen(captureSignal, assertLease) {
      const collector = new CaptureCollector({
        driver,
        deviceId,
        platform,
        signal: joinSignals(captureSignal, signal),
        async assertLease() {
          access.assertConsent(credential, selection);
          await assertLease();
        },
      });
      const { screenshotBase64 } = await collector.capture(deviceId);
      return Buffer.from(screenshotBase64, 'base64');
    },
    async resolveSecret(projectId, name, secretSignal) {
      if (!(await isOwnServer(serverUrl))) throw new Error('AUTOMATION_SERVER_FOREIGN');
      return mobileSecretVault.resolve({ ...account, projectId }, name, joinSignals(secretSignal, signal));
    },
    readAndroidBuild: (appId, buildSignal) =>
      deviceBridge.readInstalledAndroidBuild(deviceId, appId, buildSignal),
    hasAndroidApp: (appId, appSignal) => deviceBridge.hasAndroidApp(deviceId, appId, appSignal),
    async proveSessionGone(proofSignal) {
      // A server that is gone has taken its sessions with it.
      await prepareServer(access, platform, proofSignal);
      await sessionStarts.haveBeenAnswered(proofSignal);
      await proveSessionGone(sweep, proofSignal);
    },
  });
  return { worker, sessionStarts, sweep, resolveIosTarget };
}
