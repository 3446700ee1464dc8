import {
  DISCOVERY_CONTRACT_VERSION,
  DISCOVERY_PROTOCOL_VERSION,
} from '../../../../shared/contracts/discovery/discovery-capabilities.ts';
import {
  type DiscoveryErrorCode,
  DiscoveryPlatform,
} from '../../../../shared/contracts/discovery/discovery-codes.ts';
import { isDiscoveryStartable } from '../../../../shared/contracts/discovery/discovery-startable.ts';
import { getDesktopBridge } from '../../transport/get-desktop-bridge.ts';
import { fetchDiscoveryCapabilities } from '../scenario-authoring/generation-capabilities.ts';

export type DiscoveryAvailability = {
  canStart: boolean;
  /** Why no platform's apps can be explored. */
  reason: DiscoveryErrorCode | null;
  supportedPlatforms: DiscoveryPlatform[];
  serverUpdateRequired: boolean;
};

/** Whether this application and the service understand each other well enough, and for which platforms. */
export async function readDiscoveryAvailability(
  projectId: string,
  signal?: AbortSignal,
): Promise<DiscoveryAvailability> {
  const [server, local] = await Promise.all([
    fetchDiscoveryCapabilities(projectId, signal),
    getDesktopBridge().getDiscoveryCapabilities(),
  ]);
  const verdictOn = (platform: DiscoveryPlatform) => isDiscoveryStartable(local, server, platform);
  const supportedPlatforms = DiscoveryPlatform.options.filter((platform) => verdictOn(platform).canStart);
  const canStart = supportedPlatforms.length > 0;
  return {
    canStart,
    reason: canStart ? null : verdictOn('ANDROID').reason,
    supportedPlatforms,
    serverUpdateRequired:
      server.protocolVersion !== DISCOVERY_PROTOCOL_VERSION ||
      !server.contractVersions.includes(DISCOVERY_CONTRACT_VERSION),
  };
}
