import type { AppiumSetupError } from '../../../../shared/contracts/devices/appium-setup.ts';
import type { VirtualDevice } from '../../../../shared/contracts/devices/virtual-devices.ts';
import type { DiscoveryPlatform } from '../../../../shared/contracts/discovery/discovery-codes.ts';
import { DiscoveryContractError } from '../../../../shared/contracts/discovery/discovery-contract-error.ts';
import type { DiscoveryStartRequest } from '../../../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoveryState } from '../../../../shared/contracts/discovery/discovery-state.ts';
import type { Language } from '../../../../shared/contracts/primitives.ts';
import { askAutomationConsent } from '../../../core/data/computer/ask-automation-consent.ts';
import { discoveryClient } from '../../../core/data/discovery/discovery-client.ts';
import type { AgentDevice } from '../../../core/data/mobile-runs/mobile-run-records.ts';
import { DISCOVERY_MODEL_ID, isProbeValid } from '../../../core/data/model-probes/model-probe.ts';
import { startEngine } from '../../devices/engine/prepare-device-work.ts';
import type { EngineUser } from '../../devices/engine/use-engine-installation.tsx';
import { isLiveDiscovery } from '../live-discovery.ts';

export type PreparationStep = 'state' | 'engine' | 'device' | 'model';

export type StartChoice = {
  projectId: string;
  agentId: string;
  platform: DiscoveryPlatform;
  /** The project's app on that platform. */
  appId: string;
  /** A running device, or a virtual one that has to be started first. */
  target: { device: AgentDevice } | { virtualDevice: VirtualDevice };
};

export type StartOperations = {
  /** Fires when the choice no longer holds; then the exploration must not begin. */
  signal: AbortSignal;
  onStep: (step: PreparationStep | undefined) => void;
  readState: () => Promise<DiscoveryState>;
  /** Asks the user to remove what keeps the engine from starting; answers whether it runs now. */
  installEngine: (device: EngineUser, hindrance: AppiumSetupError, signal: AbortSignal) => Promise<boolean>;
  /** Starts a virtual device, and answers it as the service knows it. */
  bootDevice: (id: string) => Promise<AgentDevice | undefined>;
  send: (request: DiscoveryStartRequest) => Promise<unknown>;
};

/**
 * Prepares the engine, the device and the model, asks for the user's consent, and starts the exploration. Does nothing
 * more when the user declines to install the engine.
 */
export async function beginDiscovery(
  choice: StartChoice,
  locale: Language,
  { signal, onStep, ...operations }: StartOperations,
): Promise<void> {
  const within = async <Result>(step: PreparationStep | undefined, work: Promise<Result>) => {
    onStep(step);
    const result = await work;
    signal.throwIfAborted();
    return result;
  };

  if (isLiveDiscovery(await within('state', operations.readState()))) return;

  const { platform } = describeTarget(choice);
  const hindrance = await within('engine', startEngine(platform));
  if (hindrance) {
    const installation = operations.installEngine(describeTarget(choice), hindrance, signal);
    if (!(await within(undefined, installation))) return;
  }

  const device =
    'device' in choice.target
      ? choice.target.device
      : await within('device', operations.bootDevice(choice.target.virtualDevice.id));
  if (!device) throw new DiscoveryContractError('DEVICE_DISCONNECTED');

  const { projectId, agentId, appId } = choice;
  const probe = await within('model', discoveryClient.probe(projectId, DISCOVERY_MODEL_ID, signal));
  const consent = askAutomationConsent({
    deviceId: device.deviceKey,
    platform,
    purpose: 'discovery',
    projectId,
    appId,
  });
  const consentTicket = await within(undefined, consent);
  if (!isProbeValid(probe)) throw new DiscoveryContractError('MODEL_UNAVAILABLE');

  await operations.send({
    selection: {
      projectId,
      agentId,
      deviceId: device.id,
      deviceKeySnapshot: device.deviceKey,
      platform: choice.platform,
      packageSnapshot: appId,
    },
    intent: {
      selectedModel: DISCOVERY_MODEL_ID,
      probeId: probe.probeId,
      idempotencyKey: crypto.randomUUID(),
      consentTicket,
    },
    locale,
  });
}

export function describeTarget({ target, platform: name }: StartChoice): EngineUser {
  const platform = name === 'IOS' ? 'ios' : 'android';
  if ('virtualDevice' in target) {
    const { id, name: model } = target.virtualDevice;
    return { deviceId: id, platform, model };
  }
  const { deviceKey, model } = target.device;
  return { deviceId: deviceKey, platform, ...(model && { model }) };
}
