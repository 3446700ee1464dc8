import type { DiscoverySelection } from '../../../shared/contracts/discovery/discovery-selection.ts';
import type { MobilePlatform } from '../../../shared/contracts/primitives.ts';
import type { AutomationConsentService } from '../../core/consent/automation-consent-service.ts';
import type { RunJournals } from '../journals/run-journals.ts';
import type { DiscoveryScope } from '../run/discovery-scope.ts';
import type { AgentLender, RunHooks } from '../run/run-hooks.ts';
import type { SessionRuntime } from '../run-discovery-session.ts';
import type { DiscoveryUserAccess } from '../service/discovery-user-access.ts';
import type { DeviceReadiness } from './device-readiness.ts';

/** What a start and every recovery of a run work with. */
export type EngineParts = {
  userAccess: DiscoveryUserAccess;
  agentLender: AgentLender;
  consentService: Pick<AutomationConsentService, 'request' | 'consume'>;
  readiness: DeviceReadiness;
  openJournals: (scope: DiscoveryScope, selection: DiscoverySelection) => RunJournals;
  runtime: Omit<SessionRuntime, keyof RunHooks>;
};

/** The device and app for which the user gives his consent. */
export const consentTarget = ({
  deviceKeySnapshot,
  platform,
  projectId,
  packageSnapshot,
}: DiscoverySelection) => ({
  deviceId: deviceKeySnapshot,
  platform: platform.toLowerCase() as MobilePlatform,
  projectId,
  appId: packageSnapshot,
});
