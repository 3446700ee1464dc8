import type { LocalDataCleanup } from '../../../shared/contracts/channels/update-status.ts';
import { AgentRecord, type RevocationTarget } from '../../core/agent/agent-revocation-journal.ts';
import type { AgentStores } from '../../core/agent/agent-stores.ts';
import type { DesktopAuth } from '../../core/auth/desktop-auth.ts';
import { settleAll, settleInTurn, tellFailure } from '../../core/cancellation/settle-all.ts';
import { removeAllAside } from '../../core/storage/put-aside.ts';
import type { SecureFolder } from '../../core/storage/secure-json-store.ts';
import type { IosSigningService } from '../../core/vaults/ios-signing-service.ts';
import type { MobileSecretService } from '../../core/vaults/mobile-secret-service.ts';
import type { DeviceBridge } from '../../devices/connected/device-bridge.ts';
import type { DiscoveryController } from '../../discovery/controller/discovery-controller.ts';
import type { WebCredentialIpcHandler } from '../../web-runs/credentials/web-credential-ipc-handler.ts';
import type { WebRunService } from '../../web-runs/web-run-engine.ts';
import type { DesktopServices } from '../services/desktop-services.ts';

export type LocalData = {
  deviceBridge: Pick<DeviceBridge, 'emergencyStop' | 'onLogout'>;
  desktopServices: Pick<DesktopServices, 'disconnect'>;
  auth: Pick<DesktopAuth, 'logout'>;
  mobileSecretVault: Pick<MobileSecretService, 'clear'>;
  iosSigningVault: Pick<IosSigningService, 'clear'>;
  webRunService: Pick<WebRunService, 'stop' | 'forget'>;
  webCredentialService: Pick<WebCredentialIpcHandler, 'clear'>;
  discoveryController: Pick<DiscoveryController, 'renew'>;
  /** Removes the results of mobile runs that an agent has not sent. */
  removeOutboxes: (agent: RevocationTarget) => void;
  agentStores: AgentStores;
  secureFolder: SecureFolder;
  /** Pictures of projects, which the pages have loaded. */
  clearPageCache: () => Promise<void>;
};

/**
 * Removes what the user has left on this computer. The vaults come first, as they need neither server nor
 * session. A step that fails keeps none of the others from being taken; the first failure is told at the end.
 */
export async function cleanLocalData(data: LocalData): Promise<LocalDataCleanup> {
  const { credentialStore } = data.agentStores;
  const { data: agent } = AgentRecord.safeParse(credentialStore.load());
  const runs = await settleAll(
    // If something of the run is left, `forget` fails below.
    () => data.webRunService.stop().catch(() => {}),
    () => data.deviceBridge.emergencyStop(),
  );
  const failures = await settleInTurn(
    () => data.mobileSecretVault.clear(),
    () => data.iosSigningVault.clear(),
    () => data.webCredentialService.clear(),
    () => data.webRunService.forget(),
    async () => {
      const agent = await data.desktopServices.disconnect();
      if ('error' in agent) throw new Error(agent.error);
    },
    () => {
      // Nobody can send them any more, unless the computer is still this agent.
      if (agent && !credentialStore.hasValue()) data.removeOutboxes(agent);
    },
    () => data.discoveryController.renew(),
    () => data.auth.logout(),
    () => removeAllAside(data.secureFolder.path),
    () => data.deviceBridge.onLogout(),
    () => data.clearPageCache(),
  );
  tellFailure([...failures, ...runs]);
  return {
    success: true,
    clearedItems: [
      'local_execution_state',
      'user_and_agent_credentials',
      'ios_signing_settings',
      'mobile_test_secrets',
      'local_runner_state',
    ],
  };
}
