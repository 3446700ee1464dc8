/*
 * The life of an exploration, of which there is one at a time:
 * 1. `DiscoveryController` notes in the owner journal that a run begins, and `launchDiscovery` reserves it at the
 *    service.
 * 2. `runDiscoverySession` takes the run's lease, then begins a session on the device (`session/`).
 * 3. `CheckpointLoop` explores: the service's AI sees screen after screen and decides what to do there (`segment/`).
 * 4. For a question to the user the session ends, and another one begins after the answer (`questions/`).
 * 5. After the exploration the session ends, and the service learns that the device is free (`ending/`).
 * 6. The AI makes the results, for which no device is needed (`assets/`). Then the run's journals are removed.
 * The journals survive a crash (`journals/`). They tell which run it was, whether its session may still be on the
 * device, and which action was under way. The next launch shows the run as `RECOVERY_REQUIRED`, and beginning a new one
 * cancels it (`recovery/`). It could also go on, once the old session is gone, but no screen offers that yet.
 */

import type { DeviceUse } from '../core/activity/device-use.ts';
import type { AgentRegistry } from '../core/agent/agent-registry.ts';
import type { DesktopAuth } from '../core/auth/desktop-auth.ts';
import type { AutomationConsentService } from '../core/consent/automation-consent-service.ts';
import type { DecodePicture } from '../core/picture.ts';
import type { SecureFolder } from '../core/storage/secure-json-store.ts';
import type { DeviceBridge } from '../devices/connected/device-bridge.ts';
import { type ReadIosSigning, resolveIosDeviceTarget } from '../devices/webdriver/ios-session-target.ts';
import { DiscoveryController } from './controller/discovery-controller.ts';
import { openDiscoveryOwnerJournal } from './journals/owner-journal.ts';
import { openRunJournals } from './journals/run-journals.ts';
import { prepareProjectLogo } from './logo/prepare-project-logo.ts';
import { DiscoveryPreviewStore } from './preview/preview-store.ts';
import { cancelRecoveredRun } from './recovery/cancel-recovered-run.ts';
import { lookupRunByStartKey, verifyRunCleanup } from './recovery/find-left-run.ts';
import { withRecoveryAgent } from './recovery/recovery-agent.ts';
import { resumeAssetPhase } from './recovery/resume-asset-phase.ts';
import { resumeExplorationRecovery } from './recovery/resume-exploration.ts';
import { resumeWaitingRecovery } from './recovery/resume-waiting.ts';
import { bindDiscoveryUserAccess } from './service/discovery-user-access.ts';
import { DeviceReadiness } from './start/device-readiness.ts';
import type { EngineParts } from './start/engine-parts.ts';
import { launchDiscovery } from './start/launch-discovery.ts';

type DiscoveryEngineOptions = {
  secureFolder: SecureFolder;
  auth: Pick<DesktopAuth, 'createDiscoveryUserControl' | 'createDiscoveryUserStart'>;
  agentRegistry: AgentRegistry;
  consentService: AutomationConsentService;
  deviceBridge: DeviceBridge;
  deviceUse: DeviceUse;
  decodePicture: DecodePicture;
  readIosSigning: ReadIosSigning;
  /** The local automation server's address. */
  automationServer: string;
};

/** Explores apps with the help of the service's AI. */
export function createDiscoveryEngine(options: DiscoveryEngineOptions) {
  const { secureFolder, agentRegistry, consentService, deviceBridge, automationServer, decodePicture } =
    options;
  const userAccess = bindDiscoveryUserAccess(options.auth);
  const journal = openDiscoveryOwnerJournal(secureFolder);
  const previewStore = new DiscoveryPreviewStore(decodePicture);
  const isLocallyBusy = () => options.deviceUse.isRefused('discovery');

  const parts: EngineParts = {
    userAccess,
    agentLender: agentRegistry,
    consentService,
    readiness: new DeviceReadiness({ deviceBridge, isLocallyBusy }),
    openJournals: (scope, selection) => openRunJournals(secureFolder, automationServer, scope, selection),
    runtime: {
      telemetry: previewStore,
      decodePicture,
      prepareProjectLogo: (selection, signal) =>
        prepareProjectLogo(userAccess, selection, decodePicture, signal),
      async resolveIosTarget(deviceKey, identity, signal) {
        const devices = await deviceBridge.listIosDevices(signal);
        const device = devices.find(({ deviceId }) => deviceId === deviceKey);
        return resolveIosDeviceTarget(
          device ?? { platform: 'ios' },
          identity,
          signal,
          options.readIosSigning,
        );
      },
    },
  };
  const cancelParts = {
    ...parts,
    stopAndroidAutomation: deviceBridge.stopAndroidAutomation.bind(deviceBridge),
    retryPendingRevocation: agentRegistry.retryPendingRevocation.bind(agentRegistry),
  };

  const discoveryController = new DiscoveryController({
    journal,
    isExternallyBusy: isLocallyBusy,
    launch: (launch) => launchDiscovery(parts, launch),
    async readIdentity(projectId, signal) {
      const { identity, dispose } = userAccess.createDiscoveryUserStart(projectId, signal);
      dispose();
      return identity;
    },
    recovery: {
      resumeExploration: (...recovery) => resumeExplorationRecovery(parts, journal, ...recovery),
      resumeWaiting: (...recovery) => resumeWaitingRecovery(parts, journal, ...recovery),
      resumeAssets: (record, request, signal, hooks) =>
        withRecoveryAgent(parts, record, signal, (agent) =>
          resumeAssetPhase(agent, { ...request, owner: journal, hooks }),
        ),
      cancel: (...cancellation) => cancelRecoveredRun(cancelParts, ...cancellation),
      lookupRun: (record, signal) => lookupRunByStartKey(userAccess, record, signal),
      verifyCleanup: (record, signal) => verifyRunCleanup(userAccess, record, signal),
    },
  });
  return {
    discoveryController,
    createDiscoveryUserControl: userAccess.createDiscoveryUserControl,
    discoveryPreviewStore: previewStore,
    discoveryOwnerJournal: journal,
  };
}
