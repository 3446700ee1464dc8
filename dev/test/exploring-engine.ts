/*
 * Puts together a discovery engine from an agent's login and registry, a secure folder and a
 * device bridge, and adds the calls that a person at the screen would otherwise cause. Both ways
 * into a run, a new start and a resumption, first fetch a probe for the same model. A new start
 * also obtains a consent ticket before that. The consent service and the engine share one bridge,
 * so both look at the same devices.
 */
import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { DeviceUse } from '../../main/core/activity/device-use.ts';
import type { openComputer } from '../../main/core/agent/agent-computer.fixture.ts';
import { readCurrentAccount } from '../../main/core/agent/current-account.ts';
import { AutomationConsentService } from '../../main/core/consent/automation-consent-service.ts';
import type { SecureFolder } from '../../main/core/storage/secure-json-store.ts';
import { AdbManager } from '../../main/devices/android/adb-manager.ts';
import { DeviceBridge } from '../../main/devices/connected/device-bridge.ts';
import { IosManager } from '../../main/devices/ios/ios-manager.ts';
import { createDiscoveryEngine } from '../../main/discovery/discovery-engine.ts';
import type { ConsentPurpose } from '../../shared/contracts/devices/automation-consent.ts';
import type { DiscoveryRunRef } from '../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoverySelection } from '../../shared/contracts/discovery/discovery-selection.ts';
import { decodeFlatPicture } from './flat-picture.ts';

export const selectedModel = 'vrx/qwen3.8-flash';

export type PhoneTools = {
  /** The folder of an Android SDK whose adb knows the phone. */
  androidSdk: string;
  /** The address of the automation server. */
  automationServer: string;
};

/**
 * The `androidSdk` folder must be the root of the SDK, as adb is looked up below it in
 * `platform-tools`.
 */
export const openDeviceBridge = ({ androidSdk, automationServer }: PhoneTools) =>
  new DeviceBridge({
    android: new AdbManager(join(androidSdk, 'platform-tools/adb')),
    ios: new IosManager(),
    automationServer,
    getKnownSessions: () => [],
  });

/** The engine as the application has it after a start, also in a process without a test. */
export function openExploringEngine(
  { auth, registry }: ReturnType<typeof openComputer>,
  secureFolder: SecureFolder,
  phoneTools: PhoneTools,
  selection: DiscoverySelection,
  decodePicture = decodeFlatPicture,
) {
  const deviceBridge = openDeviceBridge(phoneTools);
  const asked: ConsentPurpose[] = [];
  // Consent needs nobody to click: `confirm` notes the purpose in `asked` and agrees at once. The
  // account is read anew whenever the service wants it, not once when the engine opens.
  const consentService = new AutomationConsentService({
    readAccount: () => readCurrentAccount(auth),
    deviceBridge,
    confirm: async ({ purpose }) => {
      asked.push(purpose);
      return true;
    },
  });
  // `deviceUse` gives fixed answers, so in this set-up discovery never counts as busy and the
  // worker always counts as stopped.
  const engine = createDiscoveryEngine({
    secureFolder,
    auth,
    agentRegistry: registry,
    consentService,
    deviceBridge,
    deviceUse: new DeviceUse({ isDiscoveryBusy: () => false, workerStatus: () => 'stopped' }),
    decodePicture,
    readIosSigning: async () => null,
    automationServer: phoneTools.automationServer,
  });
  const controller = engine.discoveryController;
  const { projectId, deviceKeySnapshot, packageSnapshot, platform } = selection;

  // Every call sends a fresh idempotency key, so each start or resumption asks for a probe of its
  // own. The cast is unchecked: the id lies two `data` levels deep in the reply.
  const probe = async () => {
    const body = { model: selectedModel, contractVersion: '1', idempotencyKey: randomUUID() };
    const path = `/api/projects/${projectId}/app-discovery/model-probes`;
    const reply = await auth.requestApi({ path, method: 'POST', body });
    return (reply as { data: { data: { probeId: string } } }).data.data.probeId;
  };
  return {
    ...engine,
    controller,
    consentService,
    /** The purposes for which the user was asked, in their order. */
    asked,
    probe,
    /** Explores on with a run that was left. */
    async resume(run: DiscoveryRunRef) {
      return controller.resumeExploration({ ...run, selectedModel, probeId: await probe() });
    },
    async start() {
      // Consent comes first: if the request rejects, neither a probe nor a run is begun. Platform
      // `IOS` becomes `ios`, and any other value becomes `android`.
      const consentTicket = await consentService.request({
        deviceId: deviceKeySnapshot,
        platform: platform === 'IOS' ? 'ios' : 'android',
        projectId,
        appId: packageSnapshot,
        purpose: 'discovery',
        language: 'ko',
      });
      const intent = { selectedModel, probeId: await probe(), idempotencyKey: randomUUID(), consentTicket };
      return controller.start(selection, intent, 'ko');
    },
  };
}
