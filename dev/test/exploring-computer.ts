import { randomUUID } from 'node:crypto';
import { join } from 'node:path';
import { vi } from 'vitest';
import { AdbManager } from '../../main/devices/android/adb-manager.ts';
import { DeviceBridge } from '../../main/devices/bridge/device-bridge.ts';
import { IosManager } from '../../main/devices/ios/ios-manager.ts';
import { createDiscoveryEngine } from '../../main/discovery/discovery-engine.ts';
import { setUpComputer } from '../../main/host/agent/agent-computer.fixture.ts';
import { readCurrentAccount } from '../../main/host/agent/current-account.ts';
import { AutomationConsentService } from '../../main/host/consent/automation-consent-service.ts';
import { DeviceUse } from '../../main/host/services/device-use.ts';
import type {
  DiscoveryAnswer,
  DiscoveryRunRef,
} from '../../shared/contracts/discovery/discovery-requests.ts';
import type { DiscoverySelection } from '../../shared/contracts/discovery/discovery-selection.ts';
import type { DiscoveryState } from '../../shared/contracts/discovery/discovery-state.ts';
import type { Devices } from '../devices/devices.ts';
import { pixel } from '../devices/sample-phones.ts';
import type { Service } from '../service/service.ts';

const projectId = 'prj_dalmuri';
const selectedModel = 'vrx/qwen3.8-flash';

/** A computer of Seoyeon's that can explore the sample app on a phone of its own. */
export async function openExploringComputer(
  service: Service,
  { phones, environment }: Devices,
  automationServer: string,
) {
  const { auth, registry, folder, name, restart } = setUpComputer(service);
  const serial = randomUUID();
  phones.plugIn({ ...pixel, serial });
  const deviceBridge = new DeviceBridge({
    android: new AdbManager(join(environment.ANDROID_SDK_ROOT, 'platform-tools/adb')),
    ios: new IosManager(),
    automationServer,
    getKnownSessions: () => [],
  });
  const agent = await registry.register({ name: name.slice(-50), projectIds: [projectId] });
  if (!('agentId' in agent) || !agent.agentId) throw new Error('This computer is no agent');
  const { agentId } = agent;
  await registry.reportDeviceInventory(await deviceBridge.listDevices());
  const { records } = service.control;
  const phone = phones.inHand(serial);
  const device = records.agentDevices.where({ agentId, deviceKey: serial }).first();
  const selection: DiscoverySelection = {
    projectId,
    agentId,
    deviceId: device?.id ?? '',
    deviceKeySnapshot: serial,
    platform: 'ANDROID',
    packageSnapshot: 'example.dalmuri.app',
  };

  /** The engine as the application has it after a start. */
  const openEngine = (computer = { auth, registry }) => {
    const consentService = new AutomationConsentService({
      readAccount: () => readCurrentAccount(computer.auth),
      deviceBridge,
      confirm: async () => true,
    });
    const engine = createDiscoveryEngine({
      secureFolder: folder,
      auth: computer.auth,
      agentRegistry: computer.registry,
      consentService,
      deviceBridge,
      deviceUse: new DeviceUse({ isDiscoveryBusy: () => false, workerStatus: () => 'stopped' }),
      decodePicture: () => undefined,
      readIosSigning: async () => null,
      automationServer,
    });
    const controller = engine.discoveryController;
    const probe = async () => {
      const body = { model: selectedModel, contractVersion: '1', idempotencyKey: randomUUID() };
      const path = `/api/projects/${projectId}/app-discovery/model-probes`;
      const reply = await computer.auth.requestApi({ path, method: 'POST', body });
      return (reply as { data: { data: { probeId: string } } }).data.data.probeId;
    };
    /** As long as the machine needs. */
    const reach = (...phases: DiscoveryState['phase'][]) =>
      vi.waitFor(
        () => {
          const state = controller.getState();
          if (!phases.includes(state.phase)) throw new Error(`${state.phase} ${state.errorCode ?? ''}`);
          return state;
        },
        { timeout: 300_000, interval: 20 },
      );
    const answer = (
      run: DiscoveryRunRef,
      interactionRef: string,
      action: DiscoveryAnswer['action'],
      localInputs?: DiscoveryAnswer['localInputs'],
    ) =>
      controller.answer(run, interactionRef, {
        expectedRunVersion: records.discoveryRuns.find(run.runId)?.version ?? 0,
        interactionVersion: 1,
        action,
        answer: null,
        idempotencyKey: randomUUID(),
        ...(localInputs && { localInputs }),
      });
    return {
      ...engine,
      controller,
      answer,
      consentService,
      probe,
      async start() {
        const target = {
          deviceId: serial,
          platform: 'android',
          projectId,
          appId: selection.packageSnapshot,
        } as const;
        const consentTicket = await consentService.request({
          ...target,
          purpose: 'discovery',
          language: 'ko',
        });
        const intent = { selectedModel, probeId: await probe(), idempotencyKey: randomUUID(), consentTicket };
        return controller.start(selection, intent, 'ko');
      },
      reach,
      /** Lets the run go on whenever it needs somebody at the phone, until it is over. */
      async finish() {
        for (;;) {
          const { question, projectId, runId } = await reach('WAITING_USER', 'FINISHED', 'RECOVERY_REQUIRED');
          if (!question) return controller.getState();
          const run = { projectId: projectId ?? '', runId: runId ?? '' };
          phone.touch({ trail: [{ screen: 'tonight' }], isOpen: true });
          await answer(run, question.interactionRef, 'CONTINUE');
        }
      },
    };
  };
  return { selection, serial, phone, folder, openEngine, restart };
}
